#pragma once
#include "HyxSurface.h"

class HyxMathSetOfPointsNDWithVectors;

class HyxCircularSweep : public HyxSurface {
  HyxDeclareInterface(HyxCircularSweep, HyxSurface)

  // the caller's; its parameters are the knots in u
  virtual HyxMathSetOfPointsNDWithVectors* CreateSetOfPoints() const = 0;
};
