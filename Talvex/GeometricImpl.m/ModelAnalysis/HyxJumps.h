// How the analyses of curves and surfaces measure by how much a derivative jumps.
#pragma once
#include "HyxDiscontinuities.h"
#include "HyxParamData.h"
#include "HyxTolerance.h"
#include <cmath>

constexpr double HyxJumpNotMeasured = -1;

// How far beside a place, counted from 1, its two sides are evaluated: twice that distance stays clear of the
// neighbouring places and of the ends of the range. It is at least so large that rounding can't bring a side back. A
// larger step may be wanted, and is taken as far as it stays small between those neighbours.
inline double HyxStepBeside(int position, const HyxRawColldouble& places, const HyxParamRange<double>& range,
                            const HyxTolerance& tolerance, double wantedStep = 0) {
  constexpr double usualStep = 1e-6;
  const double t = places[position];
  const double previous = position > 1 ? places[position - 1] : range.low;
  const double next = position < places.Size() ? places[position + 1] : range.high;
  const double room = std::min(t - previous, next - t);
  const double leastStep = 8 * (std::nextafter(std::abs(t), HUGE_VAL) - std::abs(t));
  return std::max({std::min(usualStep * tolerance.Scale(), room / 4), std::min(wantedStep, room / 1000), leastStep});
}

// The length of the difference between the values on both sides of t. What the values change within the step itself is
// taken off by a second measure at twice the distance. Where there are no numbers the jump is infinite.
template <class ValueAt> double HyxJumpAt(double t, double step, ValueAt valueAt) {
  const auto difference = [&](double distance) { return valueAt(t + distance) - valueAt(t - distance); };
  const double jump = (2 * difference(step) - difference(2 * step)).Norm();
  return std::isnan(jump) ? HUGE_VAL : jump;
}
