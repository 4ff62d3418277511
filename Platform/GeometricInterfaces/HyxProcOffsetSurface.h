#pragma once
#include "HyxSurfaceOnSurface.h"

// The surface base(u, v) + offset * normal(u, v), with the unit normal of the base. It differs from a HyxOffsetSurface
// only in its type, and is made by CreateProcOffsetSurface.
class HyxProcOffsetSurface : public HyxSurfaceOnSurface {
  HyxDeclareInterface(HyxProcOffsetSurface, HyxSurfaceOnSurface)

  // The offset is a length. It is negative for a surface that lies against the normal of the base.
  virtual double GetOffset() const = 0;
};
