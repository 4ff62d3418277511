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

// A point times its weight, and the weight. In these coordinates a rational surface is a polynomial.
struct Weighted {
  Weighted operator-(const Weighted& other) const { return {vector - other.vector, weight - other.weight}; }
  Weighted operator+(const Weighted& other) const { return {vector + other.vector, weight + other.weight}; }
  void operator+=(const Weighted& other) {
    vector += other.vector;
    weight += other.weight;
  }
  friend Weighted operator*(double s, const Weighted& x) { return {s * x.vector, s * x.weight}; }

  HyxMathVector vector;
  double weight = 0;
};

inline int Following(int vertex, int count) { return vertex + 1 < count ? vertex + 1 : 0; }

// Sums valueAt(index of a control point) over the B-splines of one patch. sums[k][l] becomes the derivative of that sum
// k times by u and l times by v, for k + l up to the order. Derivatives come from differences, as in HyxEvalArc.
template <int Order, class Value>
[[gnu::always_inline]] inline void Sum(const HyxControlGrid& grid, const auto& inU, const auto& inV, auto valueAt,
                                       Value (&sums)[Order + 1][Order + 1]) {
  Value firstRow[Order + 1];
  int row = inU.GetFirstVertex();
  for (int i = 0; i <= inU.GetDegree(); ++i) {
    const Value first = valueAt(row * grid.columns + inV.GetFirstVertex());
    Value along[Order + 1] = {inV[0][0] * first};
    int column = inV.GetFirstVertex();
    for (int j = 1; j <= inV.GetDegree(); ++j) {
      column = Following(column, grid.columns);
      const Value value = valueAt(row * grid.columns + column);
      along[0] += inV[0][j] * value;
      for (int l = 1; l <= Order; ++l) along[l] += inV[l][j] * (value - first);
    }
    for (int l = 0; l <= Order; ++l) {
      sums[0][l] += inU[0][i] * along[l];
      if (i == 0) {
        firstRow[l] = along[l];
      } else {
        for (int k = 1; k + l <= Order; ++k) sums[k][l] += inU[k][i] * (along[l] - firstRow[l]);
      }
    }
    row = Following(row, grid.rows);
  }
}

template <int Order> void EvalPolynomial(const HyxControlGrid& grid, const auto& inU, const auto& inV, auto& jet) {
  HyxMathVector sums[Order + 1][Order + 1];
  const auto pointAt = [points = grid.points](int index) { return points[index] - HyxMathO; };
  Sum<Order>(grid, inU, inV, pointAt, sums);
  for (int k = 0; k <= Order; ++k)
    for (int l = 0; k + l <= Order; ++l) jet(k, l) = sums[k][l];
}

// This is Leibniz' rule on w S, solved for the derivatives of S. The points are taken relative to a control point of
// the patch, so that no digits are lost to their distance from the origin.
template <int Order> void EvalRational(const HyxControlGrid& grid, const auto& inU, const auto& inV, auto& jet) {
  const HyxMathPoint origin = grid.points[inU.GetFirstVertex() * grid.columns + inV.GetFirstVertex()];
  Weighted sums[Order + 1][Order + 1];
  const auto weightedAt = [&](int index) { return grid.weights[index] * Weighted{grid.points[index] - origin, 1}; };
  Sum<Order>(grid, inU, inV, weightedAt, sums);
  for (int k = 0; k <= Order; ++k) {
    for (int l = 0; k + l <= Order; ++l) {
      HyxMathVector rest = sums[k][l].vector;
      for (int i = 0; i <= k; ++i) {
        for (int j = i == 0 ? 1 : 0; j <= l; ++j)
          rest -= HyxBezier::binomials[k][i] * HyxBezier::binomials[l][j] * sums[i][j].weight * jet(k - i, l - j);
      }
      jet(k, l) = rest / sums[0][0].weight;
    }
  }
  jet(0, 0) += origin - HyxMathO;
}

}

// Evaluates one patch of a surface, over an arc in u and one in v. The arcs count from 0, without index offset, and are
// not checked; the locals are distances from their starts. jet(k, l) is the vector that takes the derivative k times by
// u and l times by v, for k + l up to the order, which is 3 at most.
template <int Order>
void HyxEvalPatch(const HyxKnotVector& u, int arcU, double localU, const HyxKnotVector& v, int arcV, double localV,
                  const HyxControlGrid& grid, HyxFixed<Order> order, auto& jet) {
  const auto evaluate = [&](auto degreeU, auto degreeV) {
    const HyxArcBasis inU = HyxBasisOfArc(u, degreeU, arcU, localU, order);
    const HyxArcBasis inV = HyxBasisOfArc(v, degreeV, arcV, localV, order);
    if (grid.weights) HyxPatch::EvalRational<Order>(grid, inU, inV, jet);
    else HyxPatch::EvalPolynomial<Order>(grid, inU, inV, jet);
  };
  HyxWithDegree(u.GetDegree(),
                [&](auto degreeU) { HyxWithDegree(v.GetDegree(), [&](auto degreeV) { evaluate(degreeU, degreeV); }); });
}
