#pragma once
#include "HyxSurface.h"

class HyxChamferSurface : public HyxSurface {
  HyxDeclareInterface(HyxChamferSurface, HyxSurface)
};
