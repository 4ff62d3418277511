#pragma once
#include "HyxKnotVector.h"
#include "HyxWideReal.h"
#include <functional>
#include <span>
#include <vector>

// Integrals of products of B-splines. Between two knots such a product is a polynomial, which Gauss's rule with enough
// points integrates exactly. The values come from the recurrence and never from coefficients of powers, so nothing
// cancels at a high degree. Arcs count from 0.

// The B-splines of a knot vector, arc by arc, in wide numbers: control points are up to 2^degree times less well
// determined than their curve. The vector must outlive this object.
class HyxWideBasis {
public:
  explicit HyxWideBasis(const HyxKnotVector& knots)
      : _flat(knots.GetFlatKnots()), _count(knots.GetNumberOfControlPoints()), _values(knots.GetDegree() + 1) {}

  // The control point that belongs to B-spline i of the arc. Both count from 0.
  int GetVertex(int arc, int i) const { return (_flat.firstVertex[arc] + i) % _count; }

  // The derivatives of this order of the arc's B-splines at origin + offset, which may lie beyond the arc. Valid until
  // the next call.
  std::span<const HyxWideReal> Eval(int arc, int order, double origin, HyxWideReal offset = 0);

private:
  const HyxFlatKnots& _flat;
  int _count;
  std::vector<HyxWideReal> _values;
};

// An interval on which the B-splines of two knot vectors are all polynomials.
struct HyxCommonArc {
  double low, high;
  int arc, otherArc;
};

// The arcs of a knot vector, cut at the knots of another. The other's first and last arcs go on without end.
std::vector<HyxCommonArc> HyxCommonArcs(const HyxKnotVector&, const HyxKnotVector& other);

// Gauss-Legendre rule that is exact for the product of two polynomials up to a degree.
class HyxProductRule {
public:
  explicit HyxProductRule(int degree);

  // Calls action(offset, weight) for each point of the rule. The offset is its distance from the low end of the arc.
  template <class Do> void ForEachPoint(const HyxCommonArc& arc, Do action) const {
    const HyxWideReal length = static_cast<HyxWideReal>(arc.high) - arc.low;
    for (const Point& point : _points) action(point.position * length, point.weight * length);
  }

private:
  struct Point {
    HyxWideReal position, weight;   // on [0, 1]
  };
  std::vector<Point> _points;
};

// The integrals of N_i M_j over the range of the first knot vector, with the derivatives of this order of its B-splines
// N and the other's M. Each comes in several shares, which add(i, j, share) sums.
void HyxIntegrateBasisProducts(const HyxKnotVector&, const HyxKnotVector& other, int order,
                               const std::function<void(int, int, double)>& add);
