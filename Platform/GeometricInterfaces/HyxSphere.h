#pragma once
#include "HyxElementarySurface.h"

// The sphere O + r cos(b) R(a) + r sin(b) Z, with the radius r, the longitude a and the latitude b. Its parameters are
// not these angles but lengths: u = r a and v = r b. The maximal limits in v reach from pole to pole.
// HyxElementarySurface explains O, R(a) and Z, and which axis systems and longitudes are refused.
class HyxSphere : public HyxElementarySurface {
  HyxDeclareInterface(HyxSphere, HyxElementarySurface)

  virtual double GetRadius() const = 0;

  // The parallel angles are the longitudes of the limits, and the meridian angles are their latitudes.
  virtual double GetParallelStartAngle() const = 0;
  virtual double GetParallelEndAngle() const = 0;
  virtual double GetMeridianStartAngle() const = 0;
  virtual double GetMeridianEndAngle() const = 0;

  // The limits keep their angles, so their u and v grow with the radius. A radius below the resolution raises
  // HyxTalvexInputError::InvalidInputValueLargerThanR.
  virtual void SetRadius(double radius) = 0;

  // Defines the sphere anew. The radius is checked as by SetRadius. A meridian angle outside -pi/2 to pi/2 raises
  // HyxTalvexInputError::InvalidInputValueBeetweenR, and a meridian start that is not below its end
  // HyxTalvexInputError::BadOrder.
  virtual void Set(const HyxMathAxis&, double radius, double parallelStart, double parallelEnd, double meridianStart,
                   double meridianEnd) = 0;
};
