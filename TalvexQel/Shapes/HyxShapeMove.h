#pragma once
#include "HyxMathTransformation.h"

// An affine map that moves a shape: in space, or in the plane (u, v, 0) for a curve on a surface.
struct HyxShapeMove {
  HyxMathTransformation map;
  bool isSimilitude = true;
  double ratio = 1;   // by which lengths and parameters grow; 1 unless it is a similitude
};

// The map of space that moves the plane (u, v, 0) as the given one moves (u, v).
inline HyxMathTransformation HyxInPlaneOfZ0(const HyxMathTransformation2D& map) {
  const double* const c = map.c;
  return {HyxMath3x3Matrix::FromColumns({c[0], c[1], 0}, {c[2], c[3], 0}, HyxMathK), {c[4], c[5], 0}};
}
