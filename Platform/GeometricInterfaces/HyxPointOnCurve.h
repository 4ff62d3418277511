#pragma once
#include "HyxPoint.h"

class HyxCrvParam;

// A point at a position on a curve. It keeps the curve in the model, and takes its coordinates from there whenever it
// is asked, so it follows every change. The position may lie beyond the limits. It keeps its global parameter when the
// curve gets another definition, which is refused if the point couldn't go on there. Asking a removed point for its
// coordinates raises an error.
class HyxPointOnCurve : public HyxPoint {
  HyxDeclareInterface(HyxPointOnCurve, HyxPoint)

  virtual HyxCurve* GetCurve() const = 0;
  virtual void GetParam(HyxCrvParam&) const = 0;
};
