#pragma once
#include "HyxSurface.h"

class HyxSweepSurface : public HyxSurface {
  HyxDeclareInterface(HyxSweepSurface, HyxSurface)

  virtual HyxNurbsSurface* GetNurbsSurface() const = 0;
};
