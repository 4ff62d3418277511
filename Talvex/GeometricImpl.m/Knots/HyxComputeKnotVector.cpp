/*
 * Builds a knot vector for a curve or surface given as polynomial arcs, from the arcs'
 * coefficients. Each coordinate of a curve, and each coefficient across a surface's chosen
 * direction, becomes one piecewise polynomial. KnotVectorFor then gives each inner knot the lowest
 * multiplicity that the least continuous of them allows, counting two continuous derivatives at
 * most. The caller owns the result.
 */
#include "HyxComputeKnotVector.h"
#include "HyxKnotVector.h"
#include "HyxPieces.h"
#include <algorithm>

namespace {

// How many derivatives are continuous where an arc of this length meets the next one: 0, 1 or 2.
int ContinuityBehind(const HyxPieces& pieces, int degree, int arc, double length, double epsilon) {
  // Horner's scheme gives both derivatives at the end of the arc. For 1 + 2t + 3t² and length 2,
  // first goes 6, then 6 * 2 + 2 = 14, and second is 6; the next arc must then start with the
  // coefficients 14 and 3.
  double first = 0, second = 0;
  for (int k = degree; k >= 1; --k) first = first * length + k * pieces(arc, k);
  for (int k = degree; k >= 2; --k) second = second * length + k * (k - 1) * pieces(arc, k);
  // Written as a negation so that a NaN counts as a break.
  if (!(std::abs(first - pieces(arc + 1, 1)) <= epsilon)) return 0;
  return std::abs(second - 2 * pieces(arc + 1, 2)) <= epsilon ? 2 : 1;
}

// The vector that suits all of these polynomials.
HyxKnotVector* KnotVectorFor(const std::vector<HyxPieces>& all, int degree, int arcCount, const double* knots,
                             double epsilon) {
  // The two end knots keep degree + 1. The maximum stops a negative count from becoming a huge
  // vector size.
  std::vector<int> multiplicities(std::max(arcCount + 1, 0), degree + 1);
  for (int knot = 1; knot < arcCount; ++knot) {
    // Degree 1 gives 0, so the loop below never asks for a second power that such arcs lack.
    int continuity = std::clamp(degree - 1, 0, 2);
    const double length = knots[knot] - knots[knot - 1];
    for (auto pieces = all.begin(); continuity > 0 && pieces != all.end(); ++pieces)
      continuity = std::min(continuity, ContinuityBehind(*pieces, degree, knot - 1, length, epsilon));
    // Degree 5 with two continuous derivatives gives 3; with none, it gives 5.
    multiplicities[knot] = degree - continuity;
  }
  return new HyxKnotVector(degree, false, arcCount + 1, knots, multiplicities.data(), 0);
}

// One direction of the patches of a surface, and how far apart its arcs and powers stand in the coefficients.
struct Direction {
  int degree, arcCount;
  size_t arcStride, powerStride;
};

std::pair<Direction, Direction> DirectionsOf(int degreeU, int degreeV, int arcCountU, int arcCountV) {
  const size_t orderU = degreeU + 1;
  const size_t patch = 3 * orderU * (degreeV + 1);
  // The arcs in v follow each other directly, those in u stand a whole row apart. Degrees 3 and 2
  // with 4 arcs in v give patches of 3 * 4 * 3 = 36 numbers, arc strides of 144 and 36, and power
  // strides of 1 and 4.
  return {{degreeU, arcCountU, patch * arcCountV, 1}, {degreeV, arcCountV, patch, orderU}};
}

// Along one direction, each coefficient of the other one is a piecewise polynomial.
HyxKnotVector* KnotVectorAlong(const Direction& along, const Direction& across, const double* knots,
                               const double* coefficients, const HyxTolerance& tolerance) {
  if (!knots || !coefficients) HyxQelnull();
  const int order = across.degree + 1;
  std::vector<HyxPieces> all;
  for (int arc = 0; arc < across.arcCount; ++arc) {
    for (int c = 0; c < 3; ++c) {
      const double* const coordinate = coefficients + arc * across.arcStride + c * order * (along.degree + 1);
      for (int power = 0; power < order; ++power)
        all.push_back({coordinate + power * across.powerStride, along.arcStride, along.powerStride});
    }
  }
  return KnotVectorFor(all, along.degree, along.arcCount, knots, order * order * tolerance.AbsoluteEpsilon());
}

}

HyxKnotVector* ComputeKnotVector(int degree, int arcCount, const double* knots, const double* coefficients,
                                 const HyxTolerance& tolerance) {
  if (!knots || !coefficients) HyxQelnull();
  // Limited to 0 before it becomes unsigned, since a negative order would turn into a huge stride.
  const size_t order = std::max(degree + 1, 0);
  std::vector<HyxPieces> all;
  for (int c = 0; c < 3; ++c) all.push_back({coefficients + c * order, 3 * order, 1});
  return KnotVectorFor(all, degree, arcCount, knots, (degree + 1) * tolerance.AbsoluteEpsilon());
}

HyxKnotVector* ComputeKnotVectorU(int degreeU, int degreeV, int arcCountU, int arcCountV, const double* knotsU,
                                  const double* coefficients, const HyxTolerance& tolerance) {
  const auto [u, v] = DirectionsOf(degreeU, degreeV, arcCountU, arcCountV);
  return KnotVectorAlong(u, v, knotsU, coefficients, tolerance);
}

HyxKnotVector* ComputeKnotVectorV(int degreeU, int degreeV, int arcCountU, int arcCountV, const double* knotsV,
                                  const double* coefficients, const HyxTolerance& tolerance) {
  const auto [u, v] = DirectionsOf(degreeU, degreeV, arcCountU, arcCountV);
  return KnotVectorAlong(v, u, knotsV, coefficients, tolerance);
}
