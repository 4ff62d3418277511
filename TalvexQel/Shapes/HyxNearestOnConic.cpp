// A conic mirrors itself, so the nearest of all its points lies on the side of its axes where the sought point lies.
// There the distance falls up to one angle, and then rises: a search needs no more than the sign of its slope.
//
// Where limits leave that angle out, another point may be nearer than the ends: on the side across the main axis, the
// distance may have one minimum more.
#include "HyxNearestOnConic.h"
#include "HyxSinCos.h"
#include <algorithm>

namespace {

// The quarter of an ellipse, or half the branch of a hyperbola, that starts on the main axis: (a cos t, b sin t) with a
// >= b, or (a cosh t, b sinh t).
template <bool isClosed> class Arch {
public:
  Arch(double a, double b) : _a(a), _b(b) {}

  HyxMathVector2D PointAt(double t) const {
    const auto [sin, cos] = std::conditional_t<isClosed, HyxSinCos, HyxSinhCosh>(t);
    return {_a * cos, _b * sin};
  }

  // Where the arch is nearest to a point beside it, whose y isn't negative.
  double FindFoot(const HyxMathVector2D& point) const {
    if constexpr (isClosed) return Descend(point, {0, HyxPIBY2}, std::atan2(_a * point.y, _b * point.x));
    else return Descend(point, {0, LastFootOf(point)}, std::asinh(point.y / _b));
  }

  // The minimum of the distance from the mirror image of such a point. Where there is none, any angle.
  double FindFootOfImage(const HyxMathVector2D& point) const {
    // Here the slope is least, in proportion to the sine times the cosine. Behind, it rises.
    const double y = std::cbrt(_b * point.y);
    const double x = std::cbrt(_a * point.x);
    const double start = isClosed ? std::atan2(y, x) : (y < x ? std::atanh(y / x) : 0);
    const double end = isClosed ? HyxPIBY2 : LastFootOf(point);
    return Descend({point.x, -point.y}, {start, std::max(start, end)}, start);
  }

private:
  static constexpr double leastStep = 1e-13;   // a shorter one is the last

  // A foot on a hyperbola lies at a smaller angle, or at this one.
  double LastFootOf(const HyxMathVector2D& point) const {
    return std::asinh((_a * std::max(point.x, 0.0) + _b * point.y) / (_a * _a + _b * _b));
  }

  // Finds where the distance from the point stops to fall, by Newton's steps, which are kept inside the bracket.
  double Descend(const HyxMathVector2D& point, HyxRange bracket, double start) const {
    constexpr double sign = isClosed ? -1 : 1;
    double t = std::clamp(start, bracket.low, bracket.high);
    while (bracket.high - bracket.low > leastStep) {
      const HyxMathVector2D at = PointAt(t);
      const HyxMathVector2D first(sign * _a / _b * at.y, _b / _a * at.x);
      const HyxMathVector2D gap = at - point;
      const double slope = gap * first;   // of half the squared distance
      const double bend = first * first + sign * (gap * at);
      const double next = t - slope / bend;
      if (bend > 0 && std::abs(next - t) <= leastStep) return next;
      (slope > 0 ? bracket.high : bracket.low) = t;
      t = bend > 0 && bracket.low < next && next < bracket.high ? next : bracket.At(0.5);
    }
    return t;
  }

  double _a, _b;
};

// The nearest of the ends and of the angle, if that lies between them.
double NearestAmong(const HyxRange& angles, double between, auto distanceAt) {
  double nearest = angles.low;
  for (const double angle : {between, angles.high})
    if (angles.Contains(angle) && distanceAt(angle) < distanceAt(nearest)) nearest = angle;
  return nearest;
}

}

double HyxNearestOnEllipse(const HyxMathPoint2D& point, double major, double minor, const HyxRange& angles) {
  // Seen from the longer half axis, which may be a quarter of a turn on.
  const bool isTurned = minor > major;
  const Arch<true> arch(std::max(major, minor), std::min(major, minor));
  const HyxMathVector2D seen = isTurned ? HyxMathVector2D(point.y, -point.x) : HyxMathVector2D(point.x, point.y);
  const HyxMathVector2D inFirstQuarter(std::abs(seen.x), std::abs(seen.y));
  const auto toAngle = [&](double onArch) {
    const double angle = (seen.x < 0 ? HyxPI - onArch : onArch) + (isTurned ? HyxPIBY2 : 0);
    return angle + Hyx2PI * std::ceil((angles.low - angle) / Hyx2PI);
  };
  const double side = std::copysign(1, seen.y);
  const double nearest = toAngle(side * arch.FindFoot(inFirstQuarter));
  if (nearest <= angles.high) return nearest;
  const auto distanceAt = [&](double angle) {
    const auto [sin, cos] = HyxSinCos(angle);
    return std::hypot(major * cos - point.x, minor * sin - point.y);
  };
  return NearestAmong(angles, toAngle(-side * arch.FindFootOfImage(inFirstQuarter)), distanceAt);
}

double HyxNearestOnHyperbola(const HyxMathPoint2D& point, double major, double minor, const HyxRange& angles) {
  const Arch<false> arch(major, minor);
  const HyxMathVector2D above(point.x, std::abs(point.y));
  const double side = std::copysign(1, point.y);
  const double nearest = side * arch.FindFoot(above);
  if (angles.Contains(nearest)) return nearest;
  const auto distanceAt = [&](double angle) {
    return (arch.PointAt(angle) - HyxMathVector2D(point.x, point.y)).Norm();
  };
  return NearestAmong(angles, -side * arch.FindFootOfImage(above), distanceAt);
}
