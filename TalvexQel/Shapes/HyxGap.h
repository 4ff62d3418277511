#pragma once
#include "HyxArcs.h"
#include "HyxMathBox.h"
#include "HyxMathTransformation.h"
#include "HyxTolerance.h"
#include <algorithm>
#include <cmath>

// How far apart two points may lie that count as one.
struct HyxGap {
  double distance;
  double rounding = 0;   // adds so much for each millimetre from the origin

  // Lets nothing pass but rounding. What is moved again and again would otherwise stay behind a little each time.
  static HyxGap OfRounding(const HyxTolerance& tolerance) {
    constexpr double partOfResolution = 1e-6;
    return {partOfResolution * tolerance.Resolution(), HyxTolerance::RelativeEpsilon()};
  }

  double Around(const HyxMathPoint& point) const { return distance + rounding * point.DistanceTo(HyxMathO); }
  // A point that is infinitely far out joins none, although rounding would allow any gap there.
  bool Joins(const HyxMathPoint& a, const HyxMathPoint& b) const {
    const double gap = a.DistanceTo(b);
    return std::isfinite(gap) && gap <= Around(a);
  }

  // Whether a move is known to leave a shape in place, at little cost. `point` lies on the shape, and `all` are its
  // arcs or patches. The shift is greatest at a corner of the hull.
  template <class Shape, class Arcs>
  bool HoldsMoved(const Shape& shape, const HyxMathPoint& point, const Arcs& all,
                  const HyxMathTransformation& move) const {
    if (IsIdentity(move)) return true;
    if (!Joins(point, move * point)) return false;
    const HyxMathBox hull = shape.HullOf(all);
    if (hull.IsEmpty()) return false;
    for (const double x : {hull.Low.x, hull.High.x})
      for (const double y : {hull.Low.y, hull.High.y})
        for (const double z : {hull.Low.z, hull.High.z})
          if (const HyxMathPoint corner(x, y, z); !Joins(corner, move * corner)) return false;
    return true;
  }

private:
  static bool IsIdentity(const HyxMathTransformation& move) {
    double given[12], identity[12];
    move.GetCoef(given);
    HyxMathTransformation().GetCoef(identity);
    return std::ranges::equal(given, identity);
  }
};

// Whether a shape has no point at this parameter only because the model ends before. The end of the shape, at
// pointAt(end), then lies outside the model; along short rulings it may be the parameter alone that is as large.
// Between knots a shape ends by itself.
template <class PointAt>
bool HyxIsBeyondModel(double parameter, const HyxArcs& arcs, const HyxTolerance& tolerance, PointAt pointAt) {
  const double end = std::clamp(parameter, arcs.range.low, arcs.range.high);
  if (end == parameter || arcs.knots) return false;
  const double room = HyxSQRT3 * tolerance.ModelSize();
  return std::abs(end) > room || pointAt(end).DistanceTo(HyxMathO) > room;
}
