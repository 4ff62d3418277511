/*
 * Extends a cubic Bézier curve over a joint with C2 continuity, and derives a tangent length from
 * a chord and the angles at its ends.
 */
#include "HyxBezierJoins.h"
#include "HyxTolerance.h"
#include <algorithm>

void C2BezPt(const HyxMathPoint& p0, const HyxMathPoint& p1, const HyxMathPoint& p2, const HyxMathPoint& p3,
             HyxMathPoint& next, const HyxTolerance& tolerance) {
  const double leg = p1.DistanceTo(p2);
  if (leg < tolerance.AbsoluteEpsilon()) {
    next = p2 + (p2 - p0);
    return;
  }
  // Equal legs on a line give the ratio 2, so next = p0 - 2 p1 + 2 p3.
  const double ratio = p1.DistanceTo(p3) / leg;
  next = (1 - ratio) * ((1 - ratio) * p0 + ratio * p1) + ratio * p3;
}

double CalculNormTg(const HyxMathPoint* first, const HyxMathPoint* second) {
  const HyxMathVector chord = second[0] - first[0];
  const auto angleAt = [&](const HyxMathPoint* end) {
    return std::acos(std::clamp(HyxMathDirection(chord) * HyxMathDirection(end[1] - end[0]), 0.0, 1.0));
  };
  return 2 * chord.Norm() / (std::cos((angleAt(first) + angleAt(second)) / 2) + 1);
}
