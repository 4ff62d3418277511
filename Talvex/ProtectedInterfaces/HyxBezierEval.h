#pragma once
#include "HyxPatchEval.h"

// Evaluates Bezier arcs in steps that grow with the degree. The B-splines of HyxArcBasis take its square.
namespace HyxBezier {

// The index of the control point at the nearer end. Random ratios would mislead a branch.
inline int NearerEnd(double t, int degree) { return static_cast<int>(t >= 0.5) * degree; }

// The value at the ratio t of an arc whose control points are valueAt(0) to valueAt(degree). At 0 and 1 it is exactly
// the control point there.
[[gnu::always_inline]] inline auto Sum(auto degree, double t, auto valueAt) {
  const auto& binomial = binomials[degree];
  const double rest = 1 - t;
  double power = 1;
  auto sum = valueAt(0);
  for (int i = 1; i <= degree; ++i) {
    power *= t;
    sum = rest * sum + power * binomial[i] * valueAt(i);
  }
  return sum;
}

template <int order> [[gnu::always_inline]] inline auto DifferenceAt(int i, auto valueAt) {
  if constexpr (order == 0) return valueAt(i);
  else return DifferenceAt<order - 1>(i + 1, valueAt) - DifferenceAt<order - 1>(i, valueAt);
}

// Writes the value to sums[0], and derivative k by t to sums[k].
template <int order> [[gnu::always_inline]] inline void SumJet(auto degree, double t, auto valueAt, auto* sums) {
  if constexpr (order > 0) SumJet<order - 1>(degree, t, valueAt, sums);
  sums[order] = {};
  if (degree < order) return;
  double factor = 1;
  for (int i = 0; i < order; ++i) factor *= degree - i;
  sums[order] = factor * Sum(degree - order, t, [&](int i) { return DifferenceAt<order>(i, valueAt); });
}

// Turns derivatives by the ratio of an arc into those by its local parameter.
template <int order> [[gnu::always_inline]] inline void FromRatioToLocal(double length, HyxMathVector* jet) {
  double power = 1;
  for (int k = 1; k <= order; ++k) {
    power *= length;
    jet[k] = jet[k] / power;
  }
}

// Calls action(the degree, the control points of the Bezier arc as a function), given that function for the curve.
// Both count from 0 on this arc.
[[gnu::always_inline]] inline void WithControlPoints(const HyxBezierArc& arc, auto valueAt, auto action) {
  HyxWithDegree(arc.degree, [&](auto degree) {
    if constexpr (std::is_same_v<decltype(degree), int>) {
      if (arc.startShare + arc.endShare > 0) {
        const auto start = valueAt(0) + arc.startShare * (valueAt(1) - valueAt(0));
        const auto end = valueAt(degree) + arc.endShare * (valueAt(degree - 1) - valueAt(degree));
        return action(degree, [&](int i) { return i == 0 ? start : i == degree ? end : valueAt(i); });
      }
    }
    action(degree, valueAt);
  });
}

}

// Writes the point at the local parameter to jet[0], and derivative k to jet[k]. The weights are null if the curve is
// not rational.
template <int order>
[[gnu::always_inline]] inline void HyxEvalBezierArc(const HyxBezierArc& arc, const HyxMathPoint* points,
                                                    const double* weights, double local, HyxMathVector* jet) {
  const double t = local / arc.length;
  points += arc.firstVertex;
  if (!weights) {
    HyxBezier::WithControlPoints(
        arc, [&](int i) { return points[i] - HyxMathO; },
        [&](auto degree, auto pointAt) { HyxBezier::SumJet<order>(degree, t, pointAt, jet); });
  } else {
    // This is Leibniz' rule on w C, solved for the derivatives of C. The points are taken relative to the nearer end,
    // so that no digits are lost to their distance from the origin.
    weights += arc.firstVertex;
    const HyxMathPoint origin = points[HyxBezier::NearerEnd(t, arc.degree)];
    HyxPatch::Weighted sums[order + 1];
    HyxBezier::WithControlPoints(
        arc,
        [&](int i) {
          return weights[i] * HyxPatch::Weighted{points[i] - origin, 1};
        },
        [&](auto degree, auto valueAt) { HyxBezier::SumJet<order>(degree, t, valueAt, sums); });
    const double inverse = 1 / sums[0].weight;
    for (int k = 0; k <= order; ++k) {
      HyxMathVector rest = sums[k].vector;
      for (int j = 1; j <= k; ++j) rest -= HyxBezier::binomials[k][j] * sums[j].weight * jet[k - j];
      jet[k] = inverse * rest;
    }
    jet[0] += origin - HyxMathO;
  }
  HyxBezier::FromRatioToLocal<order>(arc.length, jet);
}
