#pragma once
#include "HyxSurface.h"

class HyxIForeignSurface : public HyxSurface {
  HyxDeclareInterface(HyxIForeignSurface, HyxSurface)
};
