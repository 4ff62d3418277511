#pragma once
#include "HyxSurface.h"

// A surface whose shape an application supplies: it is evaluated through its HyxForeignSurfaceData, which is one of its
// attributes.
class HyxIForeignSurface : public HyxSurface {
  HyxDeclareInterface(HyxIForeignSurface, HyxSurface)
};
