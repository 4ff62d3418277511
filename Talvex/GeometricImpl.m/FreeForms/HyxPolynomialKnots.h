#pragma once
#include "../Knots/HyxKnotDraft.h"

// The knots of polynomial arcs that are one unit long each, from 0 on, and that only share their ends.
inline HyxKnotVector HyxPolynomialKnots(int arcCount, int degree, const HyxTolerance& tolerance) {
  std::vector<double> knots(arcCount + size_t{1});
  for (int i = 0; i <= arcCount; ++i) knots[i] = i;
  std::vector<int> multiplicities(knots.size(), degree);
  multiplicities.front() = degree + 1;
  multiplicities.back() = degree + 1;
  return HyxMakeKnotVector(degree, false, knots, multiplicities, tolerance);
}
