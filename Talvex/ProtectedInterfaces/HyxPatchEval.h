#pragma once
#include "HyxArcBasis.h"

// The control points of a surface, row after row; a row has one index in u. The weights are null if the surface is not
// rational.
struct HyxControlGrid {
  const HyxMathPoint* points;
  const double* weights;
  int rows, columns;
};

namespace HyxPatch {

inline int Following(int vertex, int count) { return vertex + 1 < count ? vertex + 1 : 0; }

// Sums valueAt(index of a control point) over the B-splines of one patch. sums[k][l] becomes the derivative of that sum
// k times by u and l times by v, for k + l up to the order. Derivatives come from differences, as in HyxEvalArc.
template <int Order>
HYX_ALWAYS_INLINE inline void Sum(const HyxControlGrid& grid, const auto& inU, const auto& inV, auto valueAt,
                                  HyxWeightedVector (&sums)[Order + 1][Order + 1]) {
  HyxWeightedVector firstOfRows{};
  int row = inU.GetFirstVertex();
  for (int i = 0; i <= inU.GetDegree(); ++i) {
    const HyxWeightedVector first = valueAt(row * grid.columns + inV.GetFirstVertex());
    HyxWeightedVector along[Order + 1] = {inV[0][0] * first};
    int column = inV.GetFirstVertex();
    for (int j = 1; j <= inV.GetDegree(); ++j) {
      column = Following(column, grid.columns);
      const HyxWeightedVector value = valueAt(row * grid.columns + column);
      along[0] += inV[0][j] * value;
      for (int l = 1; l <= Order; ++l) along[l] += inV[l][j] * (value - first);
    }
    if (i == 0) firstOfRows = along[0];
    for (int l = 0; l <= Order; ++l) sums[0][l] += inU[0][i] * along[l];
    for (int k = 1; k <= Order; ++k) {
      sums[k][0] += inU[k][i] * (along[0] - firstOfRows);
      for (int l = 1; k + l <= Order; ++l) sums[k][l] += inU[k][i] * along[l];
    }
    row = Following(row, grid.rows);
  }
}

// This is Leibniz' rule on w S, solved for the derivatives of S.
template <int Order> HYX_ALWAYS_INLINE inline void DivideByWeight(HyxWeightedVector (&jet)[Order + 1][Order + 1]) {
  const double inverse = 1 / jet[0][0].Weight();
  double weights[Order + 1][Order + 1];
  for (int k = 0; k <= Order; ++k) {
    for (int l = 0; k + l <= Order; ++l) {
      weights[k][l] = jet[k][l].Weight();
      for (int i = 0; i <= k; ++i) {
        for (int j = i == 0 ? 1 : 0; j <= l; ++j)
          jet[k][l] -= HyxBezier::binomials[k][i] * HyxBezier::binomials[l][j] * weights[i][j] * jet[k - i][l - j];
      }
      jet[k][l] = inverse * jet[k][l];
    }
  }
}

template <int Order>
HYX_ALWAYS_INLINE inline void EvalPolynomial(const HyxControlGrid& grid, const auto& inU, const auto& inV, auto& jet) {
  HyxWeightedVector sums[Order + 1][Order + 1] = {};
  Sum<Order>(
      grid, inU, inV, [&](int index) { return HyxWeightedVector(grid.points[index], 0); }, sums);
  for (int k = 0; k <= Order; ++k)
    for (int l = 0; k + l <= Order; ++l) jet(k, l) = sums[k][l].Vector();
}

// The points are taken relative to a control point of the patch, so that no digits are lost to their distance from the
// origin.
template <int Order>
HYX_ALWAYS_INLINE inline void EvalRational(const HyxControlGrid& grid, const auto& inU, const auto& inV, auto& jet) {
  const HyxWeightedVector origin(grid.points[inU.GetFirstVertex() * grid.columns + inV.GetFirstVertex()], 0);
  const auto valueAt = [&](int index) {
    return grid.weights[index] * (HyxWeightedVector(grid.points[index], 1) - origin);
  };
  HyxWeightedVector sums[Order + 1][Order + 1] = {};
  Sum<Order>(grid, inU, inV, valueAt, sums);
  DivideByWeight<Order>(sums);
  sums[0][0] += origin;
  for (int k = 0; k <= Order; ++k)
    for (int l = 0; k + l <= Order; ++l) jet(k, l) = sums[k][l].Vector();
}

}

// Evaluates one patch of a surface, over an arc in u and one in v. The arcs count from 0, without index offset, and are
// not checked; the locals are distances from their starts. jet(k, l) is the vector that takes the derivative k times by
// u and l times by v, for k + l up to the order, which is 3 at most.
template <int Order>
void HyxEvalPatch(const HyxKnotVector& u, int arcU, double localU, const HyxKnotVector& v, int arcV, double localV,
                  const HyxControlGrid& grid, HyxFixed<Order> order, auto& jet) {
  const auto evaluate = [&](auto degreeU, auto degreeV) {
    const HyxArcBasis inU(u, degreeU, arcU, localU, order);
    const HyxArcBasis inV(v, degreeV, arcV, localV, order);
    if (grid.weights) HyxPatch::EvalRational<Order>(grid, inU, inV, jet);
    else HyxPatch::EvalPolynomial<Order>(grid, inU, inV, jet);
  };
  HyxWithDegree(u.GetDegree(),
                [&](auto degreeU) { HyxWithDegree(v.GetDegree(), [&](auto degreeV) { evaluate(degreeU, degreeV); }); });
}
