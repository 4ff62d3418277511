#pragma once
#include <cstddef>

// The coefficients of one piecewise polynomial, within a larger array. Arcs count from 0.
struct HyxPieces {
  double operator()(int arc, int power) const { return first[arc * arcStride + power * powerStride]; }

  const double* first;
  size_t arcStride, powerStride;
};
