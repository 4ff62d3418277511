#pragma once
#include "HyxSurfaceOnSurface.h"

class HyxProcOffsetSurface : public HyxSurfaceOnSurface {
  HyxDeclareInterface(HyxProcOffsetSurface, HyxSurfaceOnSurface)

  virtual double GetOffset() const = 0;
};
