#pragma once
#include "HyxSurface.h"

class HyxMathSetOfPointsNDWithVectors;

// The surface that a moving circle sweeps, given by a set of points with their derivatives. It has knots in u only, and
// is smooth in v.
//
// This library doesn't create this kind: CreateCircularSweep always answers null.
class HyxCircularSweep : public HyxSurface {
  HyxDeclareInterface(HyxCircularSweep, HyxSurface)

  // Answers a new set of the points that define the surface, whose parameters are the knots in u. The caller deletes
  // it.
  virtual HyxMathSetOfPointsNDWithVectors* CreateSetOfPoints() const = 0;
};
