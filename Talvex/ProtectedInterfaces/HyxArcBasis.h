#pragma once
#include "HyxBezierArc.h"
#include "HyxWeightedVector.h"
#include <algorithm>
#include <memory>
#include <type_traits>

// The recurrence of Cox and de Boor goes from the B-splines of degree level - 1 to those of degree level: B-spline i of
// the lower degree passes a share of its value on to the one behind it, and keeps the rest. The derivatives come from
// the rates at which these shares grow along the arc. HyxSharesAmong, HyxKeptShares and HyxBezierShares tell both.

// The shares among any repeated knots, seen from the start of the arc, which is start[0].
template <class Knots, class Real> struct HyxSharesAmong {
  HyxSharesAmong(Knots start, Real local) : start(start), local(local) {}

  // How far the B-spline reaches back from the arc's start, and its whole support.
  Real Before(int level, int i) const { return Real(start[0]) - start[i + 1 - level]; }
  Real Support(int level, int i) const { return Before(level, i) + (start[i + 1] - Real(start[0])); }

  Real ShareOf(int level, int i) const { return (Before(level, i) + local) / Support(level, i); }
  Real RateOf(int level, int i) const { return level / Support(level, i); }

  Knots start;
  Real local;
};

// The shares on a Bezier arc are all the same.
struct HyxBezierShares {
  HyxBezierShares(double local, double length) : ratio(local / length), inverseLength(1 / length) {}

  double ShareOf(int, int) const { return ratio; }
  double RateOf(int level, int) const { return level * inverseLength; }

  double ratio, inverseLength;
};

// The shares that a vector of the degree 2 or 3 keeps. They spare most divisions.
struct HyxKeptShares : HyxBezierShares {
  HyxKeptShares(const HyxKnotVector& knots, auto degree, int arc, double local, double length)
      : HyxBezierShares(local, length),
        ofArc(knots.HasBezierArcs() ? HyxFlatKnots::bezierShares
                                    : &knots.GetFlatKnots().shares[arc * HyxFlatKnots::ShareCount(degree)]) {}

  double ShareOf(int level, int i) const {
    return level == 1 ? ratio : At(level, i).atStart + ratio * At(level, i).growth;
  }
  double RateOf(int level, int i) const {
    return level == 1 ? inverseLength : level * inverseLength * At(level, i).growth;
  }
  const HyxFlatKnots::Share& At(int level, int i) const { return ofArc[HyxFlatKnots::ShareCount(level - 1) + i]; }

  const HyxFlatKnots::Share* ofArc;
};

// Room for the numbers of a basis, which needs no heap when there are few of them, or when the compiler knows how many.
template <class Degree, class Order, class Real> class HyxRoomForBasis {
public:
  explicit HyxRoomForBasis(size_t size) {
    if (size > std::size(_few)) _many = std::make_unique_for_overwrite<Real[]>(size);
  }
  Real* Get() { return _many ? _many.get() : _few; }
  const Real* Get() const { return _many ? _many.get() : _few; }

private:
  Real _few[128];
  std::unique_ptr<Real[]> _many;
};
template <int degree, int order, class Real> class HyxRoomForBasis<HyxFixed<degree>, HyxFixed<order>, Real> {
public:
  explicit HyxRoomForBasis(size_t) {}
  Real* Get() { return _all; }
  const Real* Get() const { return _all; }

private:
  Real _all[(degree + 1) * (order + 1)];
};

// The degree + 1 B-splines that act on an arc, and their derivatives up to an order, at a local parameter:
//
//   HyxWithDegree(knots.GetDegree(), [&](auto degree) {
//     const HyxArcBasis basis(knots, degree, arc, local, HyxFixed<2>());
//     ... basis[2][i] is the second derivative of the B-spline of control point basis.GetFirstVertex() + i
//   });
//
// Only distances from the arc's start enter, so large knots cost no accuracy. At an end of multiplicity degree or more
// the values are exactly 0 and 1. Beyond its ends the arc's polynomials go on. Nothing is allocated up to degree 31
// with three derivatives.
template <class Degree, class Order, class Real = double> class HyxArcBasis {
public:
  // Takes the fastest way. The arc counts from 0, without index offset, in the first period; it is not checked.
  HYX_ALWAYS_INLINE HyxArcBasis(const HyxKnotVector& knots, Degree degree, int arc, double local, Order order)
      : HyxArcBasis(degree, order, knots.GetFirstVertexOfArc(arc)) {
    const double length = knots.Knots()[arc + 1] - knots.Knots()[arc];
    _isBehindMiddle = 2 * local > length;
    if constexpr (!std::is_integral_v<Degree>) RaiseFrom(0, HyxKeptShares(knots, degree, arc, local, length));
    else if (knots.HasBezierArcs()) FillBezier(HyxBezierArc(knots, arc), local);
    else RaiseFrom(0, HyxSharesAmong{&knots.GetFlatKnots().values[_firstVertex + degree], local});
  }

  // The arc counts from 0, without index offset, in the first period; it is not checked.
  HyxArcBasis(const HyxFlatKnots& knots, Degree degree, int arc, std::type_identity_t<Real> local, Order order)
      : HyxArcBasis(degree, order, knots.firstVertex[arc]) {
    RaiseFrom(0, HyxSharesAmong{&knots.values[_firstVertex + degree], local});
  }

  // The basis of the arc from start[0] to start[1], among the repeated knots start[1 - degree] to start[degree].
  HyxArcBasis(auto start, Degree degree, Real local, Order order) : HyxArcBasis(degree, order, 0) {
    RaiseFrom(0, HyxSharesAmong{start, local});
  }

  HyxArcBasis(const HyxBezierArc& arc, Degree degree, double local, Order order)
      : HyxArcBasis(degree, order, arc.firstVertex) {
    _isBehindMiddle = 2 * local > arc.length;
    FillBezier(arc, local);
  }

  Degree GetDegree() const { return _degree; }
  // The first control point that acts on the arc, from 0. In a periodic vector those after it may pass the last control
  // point, and then are the first ones again.
  int GetFirstVertex() const { return _firstVertex; }
  // The index of the B-spline whose control point lies at that end of the arc which is nearer. Random positions would
  // mislead a branch.
  int GetNearerSpline() const { return static_cast<int>(_isBehindMiddle) * _degree; }
  const Real* operator[](int order) const { return _values.Get() + Offset(order); }

private:
  HYX_ALWAYS_INLINE HyxArcBasis(Degree degree, Order order, int firstVertex)
      : _degree(degree), _order(order), _firstVertex(firstVertex), _values(Offset(order + 1)) {
    std::fill(Row(Highest() + 1), Row(order + 1), 0.0);
    Row(0)[0] = 1;
  }

  // Takes steps that grow with the degree, where the others take its square. Above HyxBezier::highestDegree it doesn't.
  void FillBezier(const HyxBezierArc& arc, double local) {
    const HyxBezierShares shares(local, arc.length);
    const int known = _degree <= HyxBezier::highestDegree ? _degree - Highest() : 0;
    HyxBezier::Basis(known, shares.ratio, Row(0));
    RaiseFrom(known, shares);
    for (int k = 0; k <= Highest(); ++k) arc.ShareEnds(Row(k));
  }

  int Highest() const { return std::min<int>(_order, _degree); }   // derivative that isn't 0

  // From the values of degree `known` to those of the whole degree, and their derivatives.
  HYX_ALWAYS_INLINE void RaiseFrom(int known, const auto& shares) {
    for (int level = known + 1; level <= _degree; ++level) {
      for (int k = Highest() - (_degree - level); k > 0; --k) Differentiate(shares, level, Row(k - 1), Row(k));
      Raise(shares, level, Row(0));
    }
  }

  HYX_ALWAYS_INLINE static void Raise(const auto& shares, int level, Real* values) {
    Real carried = 0;
    for (int i = 0; i < level; ++i) {
      const Real share = values[i] * shares.ShareOf(level, i);
      values[i] = carried + (values[i] - share);
      carried = share;
    }
    values[level] = carried;
  }

  // Derivative k of degree level, from derivative k - 1 of degree level - 1.
  HYX_ALWAYS_INLINE static void Differentiate(const auto& shares, int level, const Real* lower, Real* derivatives) {
    Real carried = 0;
    for (int i = 0; i < level; ++i) {
      const Real slope = lower[i] * shares.RateOf(level, i);
      derivatives[i] = carried - slope;
      carried = slope;
    }
    derivatives[level] = carried;
  }

  size_t Offset(int order) const { return static_cast<size_t>(order) * (_degree + 1); }
  Real* Row(int order) { return _values.Get() + Offset(order); }

  Degree _degree;
  Order _order;
  int _firstVertex;
  bool _isBehindMiddle = false;   // of the arc
  HyxRoomForBasis<Degree, Order, Real> _values;
};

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

// Makes of a rational curve, which is given as a polynomial, its point and derivatives. This is Leibniz' rule on w C,
// solved for the derivatives of C.
template <int Order> HYX_ALWAYS_INLINE inline void HyxDivideByWeight(HyxWeightedVector (&jet)[Order]) {
  const double inverse = 1 / jet[0].Weight();
  double weights[Order];
  for (int k = 0; k < Order; ++k) {
    weights[k] = jet[k].Weight();
    for (int j = 1; j <= k; ++j) jet[k] -= HyxBezier::binomials[k][j] * weights[j] * jet[k - j];
    jet[k] = inverse * jet[k];
  }
}

// Writes the point of a curve to jet[0], and derivative k to jet[k], up to the order of the basis. Derivatives come
// from differences of points, so a curve far from the origin has tangents as good as one near it.
template <class Degree, int Order>
HYX_ALWAYS_INLINE inline void HyxEvalArc(const HyxArcBasis<Degree, HyxFixed<Order>>& basis,
                                         const HyxControlPolygon& polygon, HyxMathVector* jet) {
  const size_t stride = polygon.stride, end = polygon.count * stride;
  const size_t first = basis.GetFirstVertex() * stride;
  const auto following = [&](size_t at) { return at + stride < end ? at + stride : 0; };
  HyxWeightedVector sums[Order + 1] = {};

  if (!polygon.weights) {
    const HyxWeightedVector start(polygon.points[first], 0);
    size_t at = first;
    for (int i = 0; i <= basis.GetDegree(); ++i) {
      const HyxWeightedVector point(polygon.points[at], 0);
      sums[0] += basis[0][i] * point;
      for (int k = 1; k <= Order; ++k) sums[k] += basis[k][i] * (point - start);
      at = following(at);
    }
    for (int k = 0; k <= Order; ++k) jet[k] = sums[k].Vector();
  } else {
    // The points are taken relative to the one at the nearer end of the arc, which then is exact. In a periodic curve
    // that one may lie past the last point, where the first ones follow again. Up to there, the difference falls below
    // 0 and wraps round to a huge number, so no branch is needed. Where an arc goes round more than once, as with very
    // few points, its first point serves as well.
    const size_t nearer = first + basis.GetNearerSpline() * stride;
    const size_t inPeriod = std::min(nearer, nearer - end);
    const HyxWeightedVector origin(polygon.points[inPeriod < end ? inPeriod : first], 0);
    size_t at = first;
    for (int i = 0; i <= basis.GetDegree(); ++i) {
      const HyxWeightedVector value = polygon.weights[at] * (HyxWeightedVector(polygon.points[at], 1) - origin);
      for (int k = 0; k <= Order; ++k) sums[k] += basis[k][i] * value;
      at = following(at);
    }
    HyxDivideByWeight(sums);
    sums[0] += origin;
    for (int k = 0; k <= Order; ++k) jet[k] = sums[k].Vector();
  }
}
