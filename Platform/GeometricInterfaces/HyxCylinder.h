#pragma once
#include "HyxElementarySurface.h"

// The cylinder O + r R(a) + v Z, with the radius r. Both parameters are lengths: u = r a, and v is the signed length
// along the axis from O. The maximal limits in v reach across the whole model. HyxElementarySurface explains O, R(a)
// and Z, and which angles are refused.
class HyxCylinder : public HyxElementarySurface {
  HyxDeclareInterface(HyxCylinder, HyxElementarySurface)

  virtual double GetRadius() const = 0;
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
  virtual double GetStartLength() const = 0;
  virtual double GetEndLength() const = 0;
  virtual void GetCylinderParam(double& radius, double& startAngle, double& endAngle, double& startLength,
                                double& endLength) const = 0;

  // Does the work of SetRadius, SetAngle and SetLength in one change, and refuses what they refuse.
  virtual void SetCylinderParam(double radius, double startAngle, double endAngle, double startLength,
                                double endLength) = 0;

  // The limits keep their angles, so their u grows with the radius. A radius below the resolution raises
  // HyxTalvexInputError::InvalidInputValueLargerThanR.
  virtual void SetRadius(double radius) = 0;

  // Sets the limits in u, and moves the seam to the start angle.
  virtual void SetAngle(double start, double end) = 0;

  // Sets the limits in v. A length beyond the maximal limits raises HyxTalvexInputError::InvalidInputValueBeetweenR, a
  // start that is not below the end HyxTalvexInputError::BadOrder, and two lengths that are less than the resolution
  // apart HyxTalvexInputError::InvalidInputValueLargerThanR.
  virtual void SetLength(double start, double end) = 0;
};
