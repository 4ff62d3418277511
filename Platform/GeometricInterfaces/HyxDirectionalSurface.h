#pragma once
#include "HyxSurface.h"

class HyxDirectionalSurface : public HyxSurface {
  HyxDeclareInterface(HyxDirectionalSurface, HyxSurface)
};
