#pragma once
#include "HyxSurface.h"

// A surface whose mathematics an application supplies: it is evaluated through the HyxForeignSurfaceData of its
// creation.
//
// This library doesn't create this kind: CreateForeignSurface always answers null.
class HyxIForeignSurface : public HyxSurface {
  HyxDeclareInterface(HyxIForeignSurface, HyxSurface)
};
