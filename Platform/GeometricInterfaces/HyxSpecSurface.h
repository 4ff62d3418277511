#pragma once
#include "HyxSurface.h"

class HyxSpecSurface : public HyxSurface {
  HyxDeclareInterface(HyxSpecSurface, HyxSurface)
};
