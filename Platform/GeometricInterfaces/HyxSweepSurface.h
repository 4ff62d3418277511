#pragma once
#include "HyxSurface.h"

// The result of a sweep, whose shape a NURBS surface carries.
//
// This library doesn't create this kind: CreateSweepSurface always answers null.
class HyxSweepSurface : public HyxSurface {
  HyxDeclareInterface(HyxSweepSurface, HyxSurface)

  virtual HyxNurbsSurface* GetNurbsSurface() const = 0;
};
