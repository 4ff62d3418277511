/*
 * Differentiates v / |v| once or twice from v and its derivatives; the array versions convert and
 * call the vector ones. A zero v has no direction, so the result and the returned 1 / |v| are then
 * 0.
 */
#include "HyxDerivNormedVector.h"

namespace {

HyxMathVector VectorOf(const double v[3]) { return {v[0], v[1], v[2]}; }

void Store(const HyxMathVector& v, double out[3]) {
  out[0] = v.x;
  out[1] = v.y;
  out[2] = v.z;
}

}

double HyxDerivNormedVector(const HyxMathVector& v, const HyxMathVector& first, HyxMathVector& result) {
  const double norm = v.Norm();
  if (norm == 0) {
    result = {};
    return 0;
  }
  const double r = 1 / norm;
  // Only the part of first across v turns the direction: v = (2, 0, 0) and first = (1, 4, 0) give
  // (0, 2, 0).
  result = (first - (v * first) * (r * r) * v) * r;
  return r;
}

void HyxDerivNormedVector(const double v[3], const double first[3], double result[3]) {
  HyxMathVector derivative;
  HyxDerivNormedVector(VectorOf(v), VectorOf(first), derivative);
  Store(derivative, result);
}

double HyxSecondDerivNormedVector(const HyxMathVector& v, const HyxMathVector& first, const HyxMathVector& second,
                                  HyxMathVector& result) {
  const double norm = v.Norm();
  if (norm == 0) {
    result = {};
    return 0;
  }
  const double r = 1 / norm;
  const double a = v * first;
  const double b = a * (r * r);
  // By the product rule the answer is r'' v + 2 r' first + r second, where r' = -b r and r'' = k
  // r.
  const double k = (3 * b * a - first * first - v * second) * (r * r);
  result = (second - 2 * b * first + k * v) * r;
  return r;
}

void HyxSecondDerivNormedVector(const double v[3], const double first[3], const double second[3], double result[3]) {
  HyxMathVector derivative;
  HyxSecondDerivNormedVector(VectorOf(v), VectorOf(first), VectorOf(second), derivative);
  Store(derivative, result);
}
