#pragma once
#include "HyxMathBox.h"
#include "HyxMathTransformation.h"

// An affine map that moves a shape: in space, or in the plane (u, v, 0) for a curve on a surface.
struct HyxShapeMove {
  HyxMathTransformation map;
  bool isSimilitude = true;
  double ratio = 1;   // by which lengths and parameters grow; 1 unless it is a similitude
};

// The image of a vector that may be infinite along some axes. Where it then reaches to no end, its coordinates are
// infinite, and not the difference of two infinite numbers, which is none.
inline HyxMathVector HyxImageOfBoundless(const HyxMath3x3Matrix& matrix, const HyxMathVector& v) {
  HyxMathVector image = matrix * v;
  if (std::isfinite(image.SquareNorm())) [[likely]]
    return image;
  for (int i = 0; i < 3; ++i) {
    image[i] = 0;
    for (int j = 0; j < 3; ++j) {
      const double part = matrix.a[i][j] == 0 ? 0 : matrix.a[i][j] * v[j];
      image[i] = std::isinf(image[i]) && std::isinf(part) ? image[i] : image[i] + part;
    }
  }
  return image;
}

// The box around the image of a box that isn't empty.
inline HyxMathBox HyxBoxAroundImage(const HyxMathTransformation& map, const HyxMathBox& box) {
  HyxMathBox image;
  for (int i = 0; i < 3; ++i) {
    image.Low[i] = image.High[i] = map.Vector[i];
    for (int j = 0; j < 3; ++j) {
      const auto [low, high] = std::minmax({map.Matrix.a[i][j] * box.Low[j], map.Matrix.a[i][j] * box.High[j]});
      image.Low[i] += low;
      image.High[i] += high;
    }
  }
  return image;
}

// The map of space that moves the plane (u, v, 0) as the given one moves (u, v).
inline HyxMathTransformation HyxInPlaneOfZ0(const HyxMathTransformation2D& map) {
  const double* const c = map.c;
  return {HyxMath3x3Matrix::FromColumns({c[0], c[1], 0}, {c[2], c[3], 0}, HyxMathK), {c[4], c[5], 0}};
}
