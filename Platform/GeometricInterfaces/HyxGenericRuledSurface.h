#pragma once
#include "HyxSurface.h"

class HyxMathSetOfPointsND;

// This surface and the next four have one knot vector, in u, and are smooth in v.
class HyxGenericRuledSurface : public HyxSurface {
  HyxDeclareInterface(HyxGenericRuledSurface, HyxSurface)

  // Dimensions and the two integers (0, 3) are as at creation; joined on at the first or last knot, whichever the new
  // parameters meet.
  virtual void Extend(const HyxMathSetOfPointsND* params, const HyxMathSetOfPointsND* values,
                      const HyxMathSetOfPointsND* first, const HyxMathSetOfPointsND* second, int, int) = 0;
};
