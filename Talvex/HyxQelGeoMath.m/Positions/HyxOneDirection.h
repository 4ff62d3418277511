#pragma once
#include "HyxQelComputeAngle.h"
#include "HyxSurLimits.h"
#include <ostream>

// What positions and limits do alike along a curve, and along each direction of a surface.

inline std::ostream& operator<<(std::ostream& stream, const HyxParamData& position) {
  return stream << '(' << position.index << ',' << position.local << ')';
}

// Answers the position at a ratio of the way from a to b. Between two positions of one arc, their local parameters are
// enough. Any other position is left to the function `throughReference`.
HyxParamData HyxPositionAtRatio(double ratio, const HyxParamData& a, const HyxParamData& b, auto throughReference) {
  if (ratio == 0) return a;
  if (ratio == 1) return b;
  if (a.index == b.index && ratio > 0 && ratio < 1) return {(1 - ratio) * a.local + ratio * b.local, a.index};
  return throughReference();
}

// Answers the shift by whole periods that takes the end of the range which stands out of the target into the period
// that begins at the target's low end. If both ends stand out, the high one counts. If neither does, the shift is 0.
inline double HyxShiftByPeriods(const HyxParamRange<double>& range, const HyxParamRange<double>& target,
                                double period) {
  if (target.Contains(range)) return 0;
  const double end = range.high > target.high ? range.high : range.low;
  double shifted;
  HyxQelComputeAngleDeprecated(end, target.low, period, shifted);
  return shifted - end;
}

// The bounds of a box in u and in v, as its GetExtremities gives them.
struct HyxBoxBounds {
  explicit HyxBoxBounds(const HyxSurLimits& box) { box.GetExtremities(u.low, v.low, u.high, v.high); }
  const HyxParamRange<double>& Along(HyxIsoParameter curve) const { return curve == HyxIsoU ? v : u; }

  HyxParamRange<double> u, v;
};
