#pragma once
#include "HyxPoint.h"

class HyxSurParam;

// A point at a position on a surface. It keeps the surface in the model, and takes its coordinates from there whenever
// it is asked, so it follows every change. The position stays the same patch and local parameters, and may lie beyond
// the limits. Asking for the coordinates raises an error once the surface has lost that patch, or the point is removed.
// A point that has lost its patch can't be saved.
class HyxPointOnSurface : public HyxPoint {
  HyxDeclareInterface(HyxPointOnSurface, HyxPoint)

  virtual HyxSurface* GetSurface() const = 0;
  virtual void GetParam(HyxSurParam&) const = 0;
};
