#pragma once
#include "HyxSurfaceOnSurface.h"

// One order less smooth than its base.
class HyxOffsetSurface : public HyxSurfaceOnSurface {
  HyxDeclareInterface(HyxOffsetSurface, HyxSurfaceOnSurface)

  virtual double GetOffset() const = 0;
};
