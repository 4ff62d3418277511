#pragma once
#include "HyxSurfaceOnSurface.h"

class HyxNonLinearTransfoSurface : public HyxSurfaceOnSurface {
  HyxDeclareInterface(HyxNonLinearTransfoSurface, HyxSurfaceOnSurface)
};
