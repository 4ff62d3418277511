#pragma once
#include "HyxSurfaceOnSurface.h"

// These two are as smooth as their base.
class HyxLinearTransfoSurface : public HyxSurfaceOnSurface {
  HyxDeclareInterface(HyxLinearTransfoSurface, HyxSurfaceOnSurface)
};
