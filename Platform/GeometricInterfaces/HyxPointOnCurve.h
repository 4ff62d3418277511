#pragma once
#include "HyxPoint.h"

class HyxCrvParam;

// A point at a position on a curve. It keeps the curve in the model, and takes its coordinates from there whenever it
// is asked, so it follows every change. The position stays the same arc and local parameter, and may lie beyond the
// limits. Asking for the coordinates raises an error once the curve has lost that arc, or the point is removed. A point
// that has lost its arc can't be saved.
class HyxPointOnCurve : public HyxPoint {
  HyxDeclareInterface(HyxPointOnCurve, HyxPoint)

  virtual HyxCurve* GetCurve() const = 0;
  virtual void GetParam(HyxCrvParam&) const = 0;
};
