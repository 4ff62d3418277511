#pragma once
#include "HyxSurface.h"

// The result of a sweep, whose shape a NURBS surface carries. It has the parameters of that surface and follows its
// changes, and has limits of its own.
class HyxSweepSurface : public HyxSurface {
  HyxDeclareInterface(HyxSweepSurface, HyxSurface)

  virtual HyxNurbsSurface* GetNurbsSurface() const = 0;
};
