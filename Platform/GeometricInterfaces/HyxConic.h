#pragma once
#include "HyxCurve.h"

struct HyxMathPlane;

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
