/*
 * Rebuilds a math bipar as a free-form one for the tests: its nU * nV control points are gathered
 * in a set first, then passed on with knots, counts and weights.
 */
#pragma once
#include "HyxFrFNurbsBipar.h"
#include "HyxMathSetOfPoints.h"
#include "TalvexMath/Bipars.h"

// The same surface as a free-form bipar, without limits.
inline HyxFrFNurbsBipar FreeBiparOf(const HyxMathNurbsBipar& bipar) {
  const int nU = bipar.GetNumberOfCPsU(), nV = bipar.GetNumberOfCPsV();
  const HyxMathSetOfPoints points(nU * nV, bipar.GetControlPoints());
  return {bipar.GetSoftwareConfiguration(),
          &points,
          bipar.IsRational(),
          bipar.GetKnotVectorU(),
          bipar.GetKnotVectorV(),
          nU,
          nV,
          bipar.GetWeights(),
          HyxGetDefaultTolerance()};
}
