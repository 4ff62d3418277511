#pragma once
#include "HyxPatchEval.h"

// Evaluates Bezier arcs in steps that grow with the degree. The B-splines of HyxArcBasis take its square.
namespace HyxBezier {

// Difference k of neighbouring points.
template <int k> HYX_ALWAYS_INLINE inline HyxWeightedVector Difference(const HyxWeightedVector* points) {
  if constexpr (k == 0) return *points;
  else return Difference<k - 1>(points + 1) - Difference<k - 1>(points);
}

// Writes the value and the derivatives by the local parameter, from the order + 1 points that de Casteljau's scheme has
// left at the ratio t: each further step gives one of them. The ratio grows at that rate along the arc.
template <int order>
HYX_ALWAYS_INLINE inline void LastSteps(int degree, double t, double rate, const HyxWeightedVector* points,
                                        HyxWeightedVector* jet) {
  double factor = 1;
  for (int k = 0; k < order; ++k) factor *= (degree - k) * rate;
  jet[order] = factor * Difference<order>(points);
  if constexpr (order > 0) {
    HyxWeightedVector next[order];
    for (int i = 0; i < order; ++i) next[i] = (1 - t) * points[i] + t * points[i + 1];
    LastSteps<order - 1>(degree, t, rate, next, jet);
  }
}

// Evaluates an arc whose control points are valueAt(0) to valueAt(degree). All but the last steps of de Casteljau's
// scheme are taken at once, as sums over the Bezier basis of the lower degree.
template <int order>
HYX_ALWAYS_INLINE inline void Eval(auto degree, double t, double rate, auto valueAt, HyxWeightedVector* jet) {
  if constexpr (order > 0) {
    if (degree < order) [[unlikely]] {
      jet[order] = {};
      return Eval<order - 1>(degree, t, rate, valueAt, jet);
    }
  }
  const int lower = degree - order;
  const auto& binomial = binomials[lower];
  HyxWeightedVector points[order + 1], sums[order + 1];
  for (int k = 0; k <= order; ++k) sums[k] = points[k] = valueAt(k);
  double power = 1;
  for (int i = 1; i <= lower; ++i) {
    power *= t;
    for (int k = 0; k < order; ++k) points[k] = points[k + 1];
    points[order] = valueAt(i + order);
    for (int k = 0; k <= order; ++k) sums[k] = (1 - t) * sums[k] + power * binomial[i] * points[k];
  }
  LastSteps<order>(degree, t, rate, sums, jet);
}

// Does the same for an arc that may share its ends, given the control points of the curve.
template <int order>
HYX_ALWAYS_INLINE inline void EvalArc(const HyxBezierArc& arc, double t, auto valueAt, HyxWeightedVector* jet) {
  const double rate = 1 / arc.length;
  if (arc.startShare + arc.endShare == 0)
    return HyxWithDegree(arc.degree, [&](auto degree) { Eval<order>(degree, t, rate, valueAt, jet); });
  const HyxWeightedVector start = valueAt(0) + arc.startShare * (valueAt(1) - valueAt(0));
  const HyxWeightedVector end = valueAt(arc.degree) + arc.endShare * (valueAt(arc.degree - 1) - valueAt(arc.degree));
  const auto pointAt = [&](int i) { return i == 0 ? start : i == arc.degree ? end : valueAt(i); };
  Eval<order>(arc.degree, t, rate, pointAt, jet);
}

}

// Writes the point at the local parameter to jet[0], and derivative k to jet[k]. The weights are null if the curve is
// not rational. The control points are taken relative to that at the nearer end, so that no digits are lost to their
// distance from the origin, and the end itself is exact. Points alone need that only where they are divided by a
// weight.
template <int order>
HYX_ALWAYS_INLINE inline void HyxEvalBezierArc(const HyxBezierArc& arc, const HyxMathPoint* points,
                                               const double* weights, double local, HyxMathVector* jet) {
  const double t = local / arc.length;
  points += arc.firstVertex;
  const int nearer = static_cast<int>(2 * local > arc.length) * arc.degree;   // random positions would mislead a branch
  HyxWeightedVector origin(points[nearer], 0);
  HyxWeightedVector sums[order + 1];
  if (!weights) {
    if (order == 0) origin = {};
    HyxBezier::EvalArc<order>(
        arc, t, [&](int i) { return HyxWeightedVector(points[i], 0) - origin; }, sums);
  } else {
    weights += arc.firstVertex;
    const auto valueAt = [&](int i) { return weights[i] * (HyxWeightedVector(points[i], 1) - origin); };
    HyxBezier::EvalArc<order>(arc, t, valueAt, sums);
    HyxDivideByWeight(sums);
  }
  sums[0] += origin;
  for (int k = 0; k <= order; ++k) jet[k] = sums[k].Vector();
}
