#pragma once
#include "HyxPCurve.h"

// As HyxSplineCurve.
class HyxPSpline : public HyxPCurve {
  HyxDeclareInterface(HyxPSpline, HyxPCurve)

  virtual void GetPointAndTangent(int arc, HyxSurParam&, HyxMathVector2D&) const = 0;
};
