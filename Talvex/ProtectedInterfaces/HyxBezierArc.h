#pragma once
#include "HyxFixed.h"
#include "HyxInlining.h"
#include "HyxKnotVector.h"
#include <array>

namespace HyxBezier {

constexpr int highestDegree = 31;

// binomials[n][i] is the number of ways to choose i out of n.
inline constexpr auto binomials = [] {
  std::array<std::array<double, highestDegree + 1>, highestDegree + 1> rows{};
  for (int n = 0; n <= highestDegree; ++n) {
    rows[n][0] = 1;
    for (int i = 1; i <= n; ++i) rows[n][i] = rows[n - 1][i - 1] + rows[n - 1][i];
  }
  return rows;
}();

// Writes the degree + 1 values of the Bezier basis at a ratio of the arc. At 0 and 1 they are exactly 0 and 1.
template <class Real> HYX_ALWAYS_INLINE inline void Basis(auto degree, Real ratio, Real* values) {
  const auto& binomial = binomials[degree];
  Real power = 1;
  for (int i = 0; i <= degree; ++i) {
    values[i] = binomial[i] * power;
    power *= ratio;
  }
  power = 1;
  for (int i = degree; i >= 0; --i) {
    values[i] *= power;
    power *= 1 - ratio;
  }
}

}

// One arc of a knot vector that HasBezierArcs. Its control points are those of a Bezier arc, but for the ends that it
// shares with a neighbour: such an end is that share of the way from the first control point to the second, or from the
// last to the one before.
struct HyxBezierArc {
  HyxBezierArc(int vertex, int degreeOfArc, double lengthOfArc)
      : firstVertex(vertex), degree(degreeOfArc), length(lengthOfArc) {}
  // The arc counts from 0, without index offset, and is not checked.
  HyxBezierArc(const HyxKnotVector& vector, int arc)
      : HyxBezierArc(vector.GetFirstVertexOfArc(arc), vector.GetDegree(),
                     vector.Knots()[arc + 1] - vector.Knots()[arc]) {
    const auto isShared = [&](int knot) { return vector.Multiplicities()[knot] < degree; };
    const auto shareWith = [&](int neighbour) {
      const double itsLength = vector.Knots()[neighbour + 1] - vector.Knots()[neighbour];
      return itsLength / (itsLength + length);
    };
    // Only a periodic vector shares its ends: there the last arc stands before the first one.
    if (isShared(arc)) startShare = shareWith(arc > 0 ? arc - 1 : vector.GetNumberOfArcs() - 1);
    if (isShared(arc + 1)) endShare = shareWith(arc + 1 < vector.GetNumberOfArcs() ? arc + 1 : 0);
  }

  // Takes the values of the Bezier basis, and makes them those of the control points of the curve.
  void ShareEnds(auto* values) const {
    const auto moveTo = [&](int to, int from, double share) {
      values[to] += share * values[from];
      values[from] -= share * values[from];
    };
    if (startShare > 0) moveTo(1, 0, startShare);
    if (endShare > 0) moveTo(degree - 1, degree, endShare);
  }

  int firstVertex;
  int degree;   // up to HyxBezier::highestDegree
  double length;
  double startShare = 0, endShare = 0;   // 0 up to the degree 3
};
