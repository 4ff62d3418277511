#pragma once
#include "HyxPoint.h"

class HyxSurParam;

// A point at a position on a surface. It keeps the surface in the model, and takes its coordinates from there whenever
// it is asked, so it follows every change. The position may lie beyond the limits. It keeps its global parameters when
// the surface gets another definition, which is refused if the point couldn't go on there. Asking a removed point for
// its coordinates raises an error.
class HyxPointOnSurface : public HyxPoint {
  HyxDeclareInterface(HyxPointOnSurface, HyxPoint)

  virtual HyxSurface* GetSurface() const = 0;
  virtual void GetParam(HyxSurParam&) const = 0;
};
