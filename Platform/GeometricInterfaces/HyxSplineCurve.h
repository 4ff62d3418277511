#pragma once
#include "HyxCurve.h"

// Has a knot vector; a simple knot of a cubic is only C1.
class HyxSplineCurve : public HyxCurve {
  HyxDeclareInterface(HyxSplineCurve, HyxCurve)

  // At the start of the arc; last arc + 1: at the end of the curve.
  virtual void GetPointAndTangent(int arc, HyxMathPoint&, HyxMathVector&) const = 0;
};
