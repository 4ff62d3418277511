#pragma once
#include "HyxDerivNormedVector.h"
#include "HyxMathConstants.h"
#include "HyxTolerance.h"
#include <algorithm>
#include <optional>

// How the offset of a profile follows from the profile: c + offset * n / |n|, with n = c' x w.
//
// Below, c[0] is a point of the profile, seen from the origin of space, and c[k] its k-th derivative; so are w[k] and
// n[k]. A Vector is a HyxMathVector, or one of intervals.
struct HyxSidewaysShift {
  double offset;
  HyxMathVector direction;              // w, or the direction of the axis that it runs around
  std::optional<HyxMathPoint> centre;   // a point of that axis; without it, w is the same everywhere
  bool hasTwoSides;                     // see HyxProcOffsetTabProfileDef; else the profile stays where n is null
  double nullLength, onAxis;            // lengths that count as null: of a tangent, and of the way to the axis

  HyxSidewaysShift(double offset, const HyxMathVector& direction, const HyxTolerance& tolerance)
      : offset(offset), direction(direction), hasTwoSides(false), nullLength(tolerance.NullVectorLength()),
        onAxis(tolerance.AbsoluteEpsilon()) {}

  template <class Vector> void GetDirections(const Vector* c, int order, Vector* w) const {
    const Vector constant(direction);
    w[0] = centre ? constant ^ (c[0] - Vector(*centre - HyxMathO)) : constant;
    for (int k = 1; k <= order; ++k) w[k] = centre ? constant ^ c[k] : Vector();
  }
  template <class Vector> static void GetNormals(const Vector* c, const Vector* w, int order, Vector* n) {
    n[0] = c[1] ^ w[0];
    if (order > 0) n[1] = (c[2] ^ w[0]) + (c[1] ^ w[1]);
    if (order > 1) n[2] = (c[3] ^ w[0]) + 2 * (c[2] ^ w[1]) + (c[1] ^ w[2]);
  }

  // Evaluates the curve and its derivatives, up to an order of 2 at most. evalProfile(k, c) gives c[0] to c[k]. If
  // the shift has two sides, getWayToTurn() answers how far the parameter lies before the place where they change.
  template <class EvalProfile, class GetWayToTurn>
  void EvalJet(int order, EvalProfile evalProfile, GetWayToTurn getWayToTurn, HyxMathVector* jet) const {
    HyxMathVector c[4], w[3], n[3];
    evalProfile(order + 1, c);
    std::copy_n(c, order + 1, jet);
    GetDirections(c, order, w);
    // On the axis, w keeps the direction in which the profile leaves it: that of w / t, for a small step t.
    if (centre && w[0].SquareNorm() <= onAxis * onAxis)
      for (int k = 0; k <= order; ++k) w[k] = (direction ^ c[k + 1]) / (k + 1);
    GetNormals(c, w, order, n);
    if (n[0].SquareNorm() > nullLength * nullLength * w[0].SquareNorm()) return Add(n, 1, order, jet);
    if (!hasTwoSides) return;

    // The second derivative takes the place of the tangent. That of the curve is then left as it is.
    const int known = std::min(order, 1);
    if (order < known + 1) evalProfile(known + 2, c);
    GetNormals(c + 1, w, known, n);
    if (n[0].Norm() <= HyxFunctionEpsg()) return;
    const double before = getWayToTurn();
    Add(n, (before > 0) - (before < 0), known, jet);
  }

private:
  // The side counts for the point alone.
  void Add(const HyxMathVector* n, double side, int order, HyxMathVector* jet) const {
    HyxMathVector derivative;
    jet[0] += side * offset / n[0].Norm() * n[0];
    if (order < 1) return;
    HyxDerivNormedVector(n[0], n[1], derivative);
    jet[1] += offset * derivative;
    if (order < 2) return;
    HyxSecondDerivNormedVector(n[0], n[1], n[2], derivative);
    jet[2] += offset * derivative;
  }
};
