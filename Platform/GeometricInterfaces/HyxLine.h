#pragma once
#include "HyxCurve.h"

struct HyxMathLine;
struct HyxMathPlane;

class HyxLine : public HyxCurve {
  HyxDeclareInterface(HyxLine, HyxCurve)

  virtual HyxMathPoint GetOrigin() const = 0;
  virtual void GetOrigin(HyxMathPoint&) const = 0;
  virtual HyxMathDirection GetDirection() const = 0;
  virtual void GetDirection(HyxMathDirection&) const = 0;
  virtual void SetOrigin(const HyxMathPoint&) = 0;
  virtual void SetDirection(const HyxMathDirection&) = 0;
  virtual void Set(const HyxMathPoint&, const HyxMathDirection&) = 0;
  virtual void Set(const HyxMathLine&) = 0;
};

// Angles are radians.
class HyxConic : public HyxCurve {
  HyxDeclareInterface(HyxConic, HyxCurve)

  virtual HyxMathPoint GetOrigin() const = 0;
  virtual void GetOrigin(HyxMathPoint&) const = 0;
  virtual HyxMathPlane GetAxis() const = 0;
  virtual void GetSupport(HyxMathPlane&) const = 0;   // the same plane
  virtual double GetEccentricity() const = 0;
  virtual void SetOrigin(const HyxMathPoint&) = 0;
};

class HyxCircle : public HyxConic {
  HyxDeclareInterface(HyxCircle, HyxConic)

  virtual double GetRadius() const = 0;
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
  virtual void SetRadius(double) = 0;
  virtual void Set(double radius, const HyxMathPlane&, double start, double end) = 0;
};

class HyxEllipse : public HyxConic {
  HyxDeclareInterface(HyxEllipse, HyxConic)

  virtual double GetMajorRadius() const = 0;
  virtual double GetMinorRadius() const = 0;
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
};

class HyxParabola : public HyxConic {
  HyxDeclareInterface(HyxParabola, HyxConic)

  virtual double GetFocal() const = 0;
};

class HyxHyperbola : public HyxConic {
  HyxDeclareInterface(HyxHyperbola, HyxConic)

  virtual double GetMajorRadius() const = 0;   // half axes
  virtual double GetMinorRadius() const = 0;
};
