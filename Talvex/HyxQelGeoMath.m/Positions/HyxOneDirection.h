#pragma once
#include "HyxQelComputeAngle.h"
#include "HyxSurLimits.h"
#include <ostream>

// What positions and limits do alike along a curve, and along each direction of a surface.

inline std::ostream& operator<<(std::ostream& stream, const HyxParamData& position) {
  return stream << '(' << position.index << ',' << position.local << ')';
}

// At a ratio from a to b. Between two positions of one arc the local parameters tell; elsewhere the function does,
// which asks the reference.
HyxParamData HyxPositionAtRatio(double ratio, const HyxParamData& a, const HyxParamData& b, auto throughReference) {
  if (ratio == 0) return a;
  if (ratio == 1) return b;
  if (a.index == b.index && ratio > 0 && ratio < 1) return {(1 - ratio) * a.local + ratio * b.local, a.index};
  return throughReference();
}

// The whole periods to add to a range so that its end which stands out of the target, the high one if both do, lies in
// the period that begins with the target. 0 when none stands out.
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
