#pragma once
#include "HyxSurface.h"

class HyxDraftSurface : public HyxSurface {
  HyxDeclareInterface(HyxDraftSurface, HyxSurface)

  virtual const HyxSurface* GetDefinition() const = 0;   // the surface that defines it; null = broken
};
