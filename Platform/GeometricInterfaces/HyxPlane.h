#pragma once
#include "HyxSurface.h"

struct HyxMathAxis;
struct HyxMathPlane;

class HyxPlane : public HyxSurface {
  HyxDeclareInterface(HyxPlane, HyxSurface)

  virtual HyxMathPlane GetAxis() const = 0;
  virtual void GetAxis(HyxMathPlane&) const = 0;
  virtual void GetAxis(HyxMathPoint& origin, HyxMathDirection& first, HyxMathDirection& second) const = 0;
  virtual void GetNormal(HyxMathPoint& origin, HyxMathVector& normal) const = 0;
  virtual void SetAxis(const HyxMathPlane&) = 0;
};

// Surface around an axis system. The kinds below list their defining values first, in the order in which creations take them behind the axis
// system. Angles are radians.
class HyxElementarySurface : public HyxSurface {
  HyxDeclareInterface(HyxElementarySurface, HyxSurface)

  virtual HyxMathAxis GetAxis() const = 0;
  virtual void GetAxis(HyxMathAxis&) const = 0;
  virtual void GetAxis(HyxMathPoint& origin, HyxMathVector& first, HyxMathVector& second, HyxMathVector& third) const = 0;
  virtual void SetOrigin(const HyxMathPoint&) = 0;
};

// Parallel angles are longitudes, meridian angles latitudes.
class HyxSphere : public HyxElementarySurface {
  HyxDeclareInterface(HyxSphere, HyxElementarySurface)

  virtual double GetRadius() const = 0;
  virtual double GetParallelStartAngle() const = 0;
  virtual double GetParallelEndAngle() const = 0;
  virtual double GetMeridianStartAngle() const = 0;
  virtual double GetMeridianEndAngle() const = 0;
  virtual void SetRadius(double) = 0;
  virtual void Set(const HyxMathAxis&, double radius, double parallelStart, double parallelEnd, double meridianStart, double meridianEnd) = 0;
};

class HyxCylinder : public HyxElementarySurface {
  HyxDeclareInterface(HyxCylinder, HyxElementarySurface)

  virtual double GetRadius() const = 0;
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
  virtual double GetStartLength() const = 0;
  virtual double GetEndLength() const = 0;
  virtual void GetCylinderParam(double& radius, double& startAngle, double& endAngle, double& startLength, double& endLength) const = 0;
  virtual void SetCylinderParam(double radius, double startAngle, double endAngle, double startLength, double endLength) = 0;
  virtual void SetRadius(double) = 0;
  virtual void SetAngle(double start, double end) = 0;
  virtual void SetLength(double start, double end) = 0;
};

// u = UScale * angle, v = VScale * length along the rule + VShift. A copy takes over the scales.
class HyxCone : public HyxElementarySurface {
  HyxDeclareInterface(HyxCone, HyxElementarySurface)

  virtual double GetSemiAngle() const = 0;
  virtual double GetStartRadius() const = 0;
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
  virtual double GetStartRuleLength() const = 0;
  virtual double GetEndRuleLength() const = 0;
  virtual double GetConeAngle() const = 0;   // twice the half angle
  virtual double GetUScale() const = 0;
  virtual double GetVScale() const = 0;
  virtual double GetVShift() const = 0;
  virtual double GetDilation() const = 0;   // factor on all lengths, 1 unless set
  virtual double GetRadiusAtV(double v) const = 0;
  virtual HyxMathPoint GetApex() const = 0;
  virtual void GetApex(HyxMathPoint&) const = 0;
  virtual void Set(const HyxMathAxis&, double semiAngle, double startRadius, double startAngle, double endAngle, double startRuleLength,
                   double endRuleLength) = 0;
  virtual void SetLength(double start, double end) = 0;
  virtual void SetSemiAngle(double) = 0;
  virtual void SetRadius(double) = 0;
  virtual void SetUScale(double) = 0;
  virtual void SetVScale(double) = 0;
  virtual void SetVShift(double) = 0;
  virtual void SetDilation(double) = 0;
};

// u and v are scale * angle.
class HyxTorus : public HyxElementarySurface {
  HyxDeclareInterface(HyxTorus, HyxElementarySurface)

  virtual double GetMajorRadius() const = 0;
  virtual double GetMajorStartAngle() const = 0;
  virtual double GetMajorEndAngle() const = 0;
  virtual double GetMinorRadius() const = 0;
  virtual double GetMinorStartAngle() const = 0;
  virtual double GetMinorEndAngle() const = 0;
  virtual double GetUScale() const = 0;
  virtual double GetVScale() const = 0;
  virtual void SetUScale(double) = 0;
  virtual void SetVScale(double) = 0;
  virtual void SetVShift(double) = 0;   // the angle of the lowest v
};
