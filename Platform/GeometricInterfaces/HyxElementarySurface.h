#pragma once
#include "HyxSurface.h"

struct HyxMathAxis;

// Surface around an axis system. The kinds below list their defining values first, in the order in which creations take
// them behind the axis system. Angles are radians.
class HyxElementarySurface : public HyxSurface {
  HyxDeclareInterface(HyxElementarySurface, HyxSurface)

  virtual HyxMathAxis GetAxis() const = 0;
  virtual void GetAxis(HyxMathAxis&) const = 0;
  virtual void GetAxis(HyxMathPoint& origin, HyxMathVector& first, HyxMathVector& second,
                       HyxMathVector& third) const = 0;
  virtual void SetOrigin(const HyxMathPoint&) = 0;
};
