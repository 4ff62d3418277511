#pragma once
#include "HyxSurface.h"

struct HyxMathPlane;

class HyxPlane : public HyxSurface {
  HyxDeclareInterface(HyxPlane, HyxSurface)

  virtual HyxMathPlane GetAxis() const = 0;
  virtual void GetAxis(HyxMathPlane&) const = 0;
  virtual void GetAxis(HyxMathPoint& origin, HyxMathDirection& first, HyxMathDirection& second) const = 0;
  virtual void GetNormal(HyxMathPoint& origin, HyxMathVector& normal) const = 0;
  virtual void SetAxis(const HyxMathPlane&) = 0;
};
