#pragma once
#include "HyxBezierArc.h"
#include "HyxMathPoint.h"
#include <algorithm>
#include <memory>
#include <type_traits>

// The repeated knots of a Bezier arc from 0 to 1, seen from its start: 0 up to there, and 1 behind it.
struct HyxUnitKnots {
  constexpr double operator[](int i) const { return i > 0 ? 1 : 0; }
};

// The degree + 1 B-splines that act on an arc, and their derivatives up to an order, at a local parameter:
//
//   HyxWithDegree(knots.GetDegree(), [&](auto degree) {
//     const HyxArcBasis basis(knots.GetFlatKnots(), degree, arc, local, HyxFixed<2>());
//     ... basis[2][i] is the second derivative of the B-spline of control point basis.GetFirstVertex() + i
//   });
//
// Only distances from the arc's start enter, so large knots cost no accuracy. At an end of multiplicity degree or more
// the values are exactly 0 and 1. Beyond its ends the arc's polynomials go on. Nothing is allocated up to degree 31
// with three derivatives.
template <class Degree, class Order, class Real = double> class HyxArcBasis {
public:
  // The arc counts from 0, without index offset, in the first period; it is not checked.
  HyxArcBasis(const HyxFlatKnots& knots, Degree degree, int arc, std::type_identity_t<Real> local, Order order)
      : HyxArcBasis(knots.values.data() + knots.firstVertex[arc] + degree, degree, local, order,
                    knots.firstVertex[arc]) {}

  // The basis of the arc from start[0] to start[1], among the repeated knots start[1 - degree] to start[degree].
  template <class Knots>
  requires(!std::is_same_v<Knots, HyxFlatKnots>)
      HyxArcBasis(Knots start, Degree degree, Real local, Order order, int firstVertex = 0)
      : _degree(degree), _order(order), _firstVertex(firstVertex) {
    if (IsLarge()) _large = std::make_unique_for_overwrite<Real[]>(Size());
    const int highest = std::min<int>(order, degree);
    std::fill(Row(highest + 1), Row(order + 1), 0.0);
    Row(0)[0] = 1;
    for (int level = 1; level <= degree; ++level) {
      for (int k = highest - (degree - level); k > 0; --k) Differentiate(start, level, Row(k - 1), Row(k));
      Raise(start, level, local, Row(0));
    }
  }

  // Takes steps that grow with the degree, where the others take its square.
  HyxArcBasis(const HyxBezierArc& arc, Degree degree, Real local, Order order)
      : _degree(degree), _order(order), _firstVertex(arc.firstVertex) {
    const Real ratio = local / arc.length;
    const int highest = std::min<int>(order, degree);
    std::fill(Row(highest + 1), Row(order + 1), 0.0);
    HyxBezier::Basis(degree - highest, ratio, Row(0));
    for (int level = degree - highest + 1; level <= degree; ++level) {
      for (int k = highest - (degree - level); k > 0; --k) Differentiate(HyxUnitKnots(), level, Row(k - 1), Row(k));
      Raise(HyxUnitKnots(), level, ratio, Row(0));
    }
    arc.ShareEnds(Row(0));
    Real factor = 1;
    for (int k = 1; k <= highest; ++k) {
      factor /= arc.length;
      for (int i = 0; i <= degree; ++i) Row(k)[i] *= factor;
      arc.ShareEnds(Row(k));
    }
  }

  Degree GetDegree() const { return _degree; }
  Order GetOrder() const { return _order; }
  // The first control point that acts on the arc, from 0. In a periodic vector those after it may pass the last control
  // point, and then are the first ones again.
  int GetFirstVertex() const { return _firstVertex; }
  const Real* operator[](int order) const { return (IsLarge() ? _large.get() : _small) + Offset(order); }

private:
  // How far B-spline i of degree level - 1 reaches back from the arc's start, and its whole support.
  static Real Before(auto start, int level, int i) { return Real(start[0]) - start[i + 1 - level]; }
  static Real Support(auto start, int level, int i) {
    return Before(start, level, i) + (start[i + 1] - Real(start[0]));
  }

  // The recurrence of Cox and de Boor, from degree level - 1 to level: each value is shared between two.
  static void Raise(auto start, int level, Real local, Real* values) {
    Real carried = 0;
    for (int i = 0; i < level; ++i) {
      const Real share = values[i] * ((Before(start, level, i) + local) / Support(start, level, i));
      values[i] = carried + (values[i] - share);
      carried = share;
    }
    values[level] = carried;
  }

  // Derivative k of degree level, from derivative k - 1 of degree level - 1.
  static void Differentiate(auto start, int level, const Real* lower, Real* derivatives) {
    Real carried = 0;
    for (int i = 0; i < level; ++i) {
      const Real slope = lower[i] * (level / Support(start, level, i));
      derivatives[i] = carried - slope;
      carried = slope;
    }
    derivatives[level] = carried;
  }

  size_t Offset(int order) const { return static_cast<size_t>(order) * (_degree + 1); }
  size_t Size() const { return Offset(_order + 1); }
  bool IsLarge() const { return Size() > std::size(_small); }
  Real* Row(int order) { return (IsLarge() ? _large.get() : _small) + Offset(order); }

  Degree _degree;
  Order _order;
  int _firstVertex;
  Real _small[128];
  std::unique_ptr<Real[]> _large;
};

// The basis of an arc, made in the faster way. The arc counts from 0, without index offset, and is not checked.
template <class Degree, class Order>
[[gnu::always_inline]] inline HyxArcBasis<Degree, Order> HyxBasisOfArc(const HyxKnotVector& knots, Degree degree,
                                                                       int arc, double local, Order order) {
  return knots.HasBezierArcs() ? HyxArcBasis<Degree, Order>(HyxBezierArc(knots, arc), degree, local, order)
                               : HyxArcBasis<Degree, Order>(knots.GetFlatKnots(), degree, arc, local, order);
}

// The control points of one curve. Point i, from 0, and its weight stand at i * stride. The weights are null if the
// curve is not rational.
struct HyxControlPolygon {
  const HyxMathPoint* points;
  const double* weights;
  int count;
  int stride = 1;

  // The polygon of another curve, whose points stand `by` places further on in the same arrays.
  HyxControlPolygon Shifted(int by) const { return {points + by, weights ? weights + by : nullptr, count, stride}; }
};

// Writes the point of a curve to jet[0], and derivative k to jet[k], up to the order of the basis. Derivatives come
// from differences of points, so a curve far from the origin has tangents as good as one near it.
template <class Degree, int Order>
[[gnu::always_inline]] inline void HyxEvalArc(const HyxArcBasis<Degree, HyxFixed<Order>>& basis,
                                              const HyxControlPolygon& polygon, HyxMathVector* jet) {
  const size_t first = static_cast<size_t>(basis.GetFirstVertex()) * polygon.stride;
  const size_t end = static_cast<size_t>(polygon.count) * polygon.stride;
  const auto forEachVertex = [&](auto action) {
    size_t at = first;
    for (int i = 0; i <= basis.GetDegree(); ++i) {
      action(i, at);
      at = at + polygon.stride < end ? at + polygon.stride : 0;
    }
  };
  const auto pointAt = [&](size_t at) { return polygon.points[at] - HyxMathO; };
  HyxMathVector sums[Order + 1];

  if (!polygon.weights) {
    forEachVertex([&](int i, size_t at) {
      sums[0] += basis[0][i] * pointAt(at);
      for (int k = 1; i > 0 && k <= Order; ++k) sums[k] += basis[k][i] * (pointAt(at) - pointAt(first));
    });
  } else {
    // The sum of N_i w_i (P_i - C) is 0 all along the curve C. Its derivatives give those of C, by Leibniz' rule.
    double weight[Order + 1] = {};
    forEachVertex([&](int i, size_t at) {
      for (int k = 0; k <= Order; ++k) weight[k] += basis[k][i] * polygon.weights[at];
    });
    forEachVertex([&](int i, size_t at) { sums[0] += basis[0][i] * polygon.weights[at] / weight[0] * pointAt(at); });
    forEachVertex([&](int i, size_t at) {
      for (int k = 1; k <= Order; ++k) sums[k] += basis[k][i] * polygon.weights[at] * (pointAt(at) - sums[0]);
    });
    for (int k = 1; k <= Order; ++k) {
      int binomial = k;
      for (int j = 1; j < k; ++j) {
        sums[k] -= binomial * weight[j] * sums[k - j];
        binomial = binomial * (k - j) / (j + 1);
      }
      sums[k] = sums[k] / weight[0];
    }
  }
  for (int k = 0; k <= Order; ++k) jet[k] = sums[k];
}
