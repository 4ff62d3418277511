/*
 * Integrates the products of the basis functions of two knot vectors, or of their derivatives of
 * one order. The range is cut at the knots of both, so that on each piece both factors are
 * polynomials, which a Gauss-Legendre rule integrates from a few points. Sums stay in the wide
 * type until a piece is finished.
 */
#include "HyxBasisIntegrals.h"
#include "HyxArcBasis.h"
#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

struct ValueAndSlope {
  HyxWideReal value, slope;
};

ValueAndSlope Legendre(int degree, HyxWideReal x) {
  HyxWideReal value = 1, lower = 0;
  for (int n = 1; n <= degree; ++n) {
    const HyxWideReal next = ((2 * n - 1) * x * value - (n - 1) * lower) / n;
    lower = value;
    value = next;
  }
  // The division needs an x other than 1 and -1; the roots sought here lie strictly between them.
  return {value, degree * (lower - x * value) / (1 - x * x)};
}

}

std::span<const HyxWideReal> HyxWideBasis::Eval(int arc, int order, double origin, HyxWideReal offset) {
  const int degree = static_cast<int>(_values.size()) - 1;
  const HyxWideReal start = _flat.values[_flat.firstVertex[arc] + degree];
  // Taking origin - start first keeps the digits of a small offset, even when the knots are large.
  const HyxArcBasis<int, int, HyxWideReal> basis(_flat, degree, arc, origin - start + offset, order);
  std::copy_n(basis[order], _values.size(), _values.begin());
  // The next call overwrites these values, so two bases evaluated side by side need an object
  // each.
  return _values;
}

std::vector<HyxCommonArc> HyxCommonArcs(const HyxKnotVector& vector, const HyxKnotVector& other) {
  const auto knots = vector.Knots(), cuts = other.Knots();
  std::vector<HyxCommonArc> common;
  int otherArc = 0;
  for (int arc = 0; arc < vector.GetNumberOfArcs(); ++arc) {
    double low = knots[arc];
    for (; otherArc + 1 < other.GetNumberOfArcs() && cuts[otherArc + 1] < knots[arc + 1]; ++otherArc) {
      const double cut = cuts[otherArc + 1];
      // Knots 0, 2, 4 and 0, 1, 2, 4 give the pieces 0 to 1, 1 to 2 and 2 to 4. The shared knot 2
      // moves otherArc on without an empty piece.
      if (cut > low) {
        common.push_back({low, cut, arc, otherArc});
        low = cut;
      }
    }
    common.push_back({low, knots[arc + 1], arc, otherArc});
  }
  return common;
}

// The points are the roots of a Legendre polynomial. Their estimates have two digits or more, which each of Newton's
// steps doubles.
HyxProductRule::HyxProductRule(int degree) : _points(degree + 1) {
  constexpr int newtonSteps = 5;
  const int count = degree + 1;
  for (int i = 0; 2 * i < count; ++i) {
    HyxWideReal x = std::cos(std::numbers::pi * (i + 0.75) / (count + 0.5));
    for (int step = 0; step < newtonSteps; ++step) {
      const auto [value, slope] = Legendre(count, x);
      x -= value / slope;
    }
    const HyxWideReal slope = Legendre(count, x).slope;
    // The usual weight has a 2 on top; it is halved because the points move from [-1, 1] to [0,
    // 1]. A single point gets 0.5 and the weight 1.
    const HyxWideReal weight = 1 / ((1 - x * x) * slope * slope);
    _points[i] = {(1 - x) / 2, weight};
    _points[count - 1 - i] = {(1 + x) / 2, weight};
  }
}

void HyxIntegrateBasisProducts(const HyxKnotVector& knots, const HyxKnotVector& other, int order,
                               const std::function<void(int, int, double)>& add) {
  const int rows = knots.GetDegree() + 1, columns = other.GetDegree() + 1;
  // A derivative of an order above the lower degree is null, so nothing is added.
  if (order >= std::min(rows, columns)) return;
  // Degrees 3 and 2 with order 1 give three points, exact up to degree 5, while the product has
  // degree 3.
  const HyxProductRule rule(std::max(rows, columns) - 1 - order);
  HyxWideBasis basis(knots), otherBasis(other);
  std::vector<HyxWideReal> block(static_cast<size_t>(rows) * columns);
  for (const HyxCommonArc& common : HyxCommonArcs(knots, other)) {
    std::ranges::fill(block, 0);
    rule.ForEachPoint(common, [&](HyxWideReal offset, HyxWideReal weight) {
      const auto values = basis.Eval(common.arc, order, common.low, offset);
      const auto otherValues = otherBasis.Eval(common.otherArc, order, common.low, offset);
      for (int i = 0; i < rows; ++i)
        for (int j = 0; j < columns; ++j) block[i * columns + j] += weight * values[i] * otherValues[j];
    });
    for (int i = 0; i < rows; ++i) {
      for (int j = 0; j < columns; ++j) {
        const double share = static_cast<double>(block[i * columns + j]);
        // A pair of vertices can come up once for each piece, so the receiver has to sum the
        // shares.
        add(basis.GetVertex(common.arc, i), otherBasis.GetVertex(common.otherArc, j), share);
      }
    }
  }
}
