#pragma once
#include "HyxSurfaceOnSurface.h"

// The surface at a constant distance from its base: base(u, v) + offset * normal(u, v), with the unit normal of the
// base.
//
// It is one order less smooth than its base, so it jumps where the base has an edge. Its third derivatives are
// estimated from differences. An offset beyond a centre of curvature of the base is not refused: the surface turns over
// there, and its normal with it.
class HyxOffsetSurface : public HyxSurfaceOnSurface {
  HyxDeclareInterface(HyxOffsetSurface, HyxSurfaceOnSurface)

  // The offset is a length. It is negative for a surface that lies against the normal of the base.
  virtual double GetOffset() const = 0;
};
