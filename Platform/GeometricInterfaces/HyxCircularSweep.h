#pragma once
#include "HyxSurface.h"

class HyxMathSetOfPointsNDWithVectors;

class HyxCircularSweep : public HyxSurface {
  HyxDeclareInterface(HyxCircularSweep, HyxSurface)

  virtual HyxMathSetOfPointsNDWithVectors* CreateSetOfPoints() const = 0;   // the caller's; its parameters are the knots in u
};
