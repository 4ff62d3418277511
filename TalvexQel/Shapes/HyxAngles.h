// Ranges of angles, of one turn at most.
#pragma once
#include "HyxArcs.h"
#include "HyxMathAxis.h"
#include <cmath>

// The same angles, a turn earlier when they start beyond 2 pi: as a creation takes them.
inline HyxRange HyxInFirstTurn(const HyxRange& angles) {
  const bool startsBeyond = angles.low > Hyx2PI + HyxTolerance::RelativeEpsilon();
  return startsBeyond ? HyxRange{angles.low - Hyx2PI, angles.high - Hyx2PI} : angles;
}

// The angle of the direction (x, y). Half a turn is always pi and never -pi, between which rounding would choose.
inline double HyxAngleOf(double x, double y) {
  const double angle = std::atan2(y, x);
  return angle > HyxTolerance::DimensionlessEpsilon() - HyxPI ? angle : angle + Hyx2PI;
}

// The angle t at which cos t a + sin t b is longest. Of the two it is the one up to pi / 2, and never -pi / 2. It is 0
// where all are equally long.
template <class Vector> double HyxAngleOfLongest(const Vector& a, const Vector& b) {
  const double x = a * a - b * b, y = 2 * (a * b);
  const bool isRound = std::hypot(x, y) <= HyxTolerance::UnitEpsilon() * (a * a + b * b);
  return isRound ? 0 : HyxAngleOf(x, y) / 2;
}

// The angle within the range that is nearest to the direction (x, y).
inline double HyxNearestAngle(double x, double y, const HyxRange& angles) {
  const double direction = std::atan2(y, x);
  const double angle = direction + Hyx2PI * std::ceil((angles.low - direction) / Hyx2PI);
  if (angle <= angles.high) return std::max(angle, angles.low);
  return angle - angles.high < angles.low + Hyx2PI - angle ? angles.high : angles.low;
}

// The values that x cos a + y sin a takes over the angles.
inline HyxRange HyxRangeOfWave(double x, double y, const HyxRange& angles) {
  const auto at = [&](double angle) { return x * std::cos(angle) + y * std::sin(angle); };
  return {at(HyxNearestAngle(-x, -y, angles)), at(HyxNearestAngle(x, y, angles))};
}
