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
        onAxis(tolerance.Resolution()) {}

  template <class Vector> void GetDirections(const Vector* c, int order, Vector* w) const {
    const Vector constant(direction);
    w[0] = centre ? constant ^ (c[0] - Vector(*centre - HyxMathO)) : constant;
    for (int k = 1; k <= order; ++k) w[k] = centre ? constant ^ c[k] : Vector();
  }
  bool IsOnAxis(double squareOfDistance) const { return centre && squareOfDistance <= onAxis * onAxis; }

  // The directions at a place on the axis, where c is known to one order more. Rounding would choose the side there, so
  // it is that of the profile farther towards its middle. The functions are those of EvalJet.
  template <class EvalProfile, class GetWayToMiddle>
  void GetDirectionsOnAxis(const HyxMathVector* c, int order, EvalProfile evalProfile, GetWayToMiddle getWayToMiddle,
                           HyxMathVector* w) const {
    const double speed = c[1].Norm();
    const HyxMathVector inside = FindDirectionInside(speed, evalProfile, getWayToMiddle() < 0 ? -1 : 1);
    // Where the profile crosses the axis, w has the direction of w / t, for a small step t. That would be null where
    // the profile only touches the axis.
    for (int k = 0; k <= order; ++k) w[k] = (direction ^ c[k + 1]) / (k + 1);
    const bool isTouching = w[0].Norm() <= HyxTolerance::ResolutionC1() * speed;
    const double side = w[0] * inside < 0 ? -1 : 1;
    for (int k = 0; k <= order; ++k) w[k] = isTouching ? HyxMathVector() : side * w[k];
    if (isTouching) w[0] = inside;
  }
  template <class Vector> static void GetNormals(const Vector* c, const Vector* w, int order, Vector* n) {
    n[0] = c[1] ^ w[0];
    if (order > 0) n[1] = (c[2] ^ w[0]) + (c[1] ^ w[1]);
    if (order > 1) n[2] = (c[3] ^ w[0]) + 2 * (c[2] ^ w[1]) + (c[1] ^ w[2]);
  }

  // Evaluates the curve and its derivatives, up to an order of 2 at most. evalProfile(k, c, step) gives c[0] to c[k] at
  // the parameter plus a step, and c has room for four. getWayToMiddle() answers how far the parameter lies before the
  // middle of the profile.
  template <class EvalProfile, class GetWayToMiddle>
  void EvalJet(int order, EvalProfile evalProfile, GetWayToMiddle getWayToMiddle, HyxMathVector* jet) const {
    HyxMathVector c[4], w[3], n[3];
    evalProfile(order + 1, c, 0);
    std::copy_n(c, order + 1, jet);
    GetDirections(c, order, w);
    if (IsOnAxis(w[0].SquareNorm())) GetDirectionsOnAxis(c, order, evalProfile, getWayToMiddle, w);
    GetNormals(c, w, order, n);
    if (n[0].SquareNorm() > nullLength * nullLength * w[0].SquareNorm()) return Add(n, 1, order, jet);
    if (!hasTwoSides) return;

    // The second derivative takes the place of the tangent. That of the curve is then left as it is.
    const int known = std::min(order, 1);
    if (order < known + 1) evalProfile(known + 2, c, 0);
    GetNormals(c + 1, w, known, n);
    if (n[0].Norm() <= HyxFunctionEpsg()) return;
    const double before = getWayToMiddle();
    Add(n, (before > 0) - (before < 0), known, jet);
  }

private:
  // The direction at the next place beside the axis, or null if the profile runs along it. `sense` leads to the middle.
  template <class EvalProfile>
  HyxMathVector FindDirectionInside(double speed, EvalProfile evalProfile, double sense) const {
    constexpr int doublings = 20;   // from the resolution to a kilometre
    double step = sense * onAxis / std::max(speed, 1.0);
    for (int i = 0; i <= doublings; ++i) {
      HyxMathVector c[4], w;
      evalProfile(0, c, step);
      GetDirections(c, 0, &w);
      if (!IsOnAxis(w.SquareNorm())) return w;
      step *= 2;
    }
    return {};
  }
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
