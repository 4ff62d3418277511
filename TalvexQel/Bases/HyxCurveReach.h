#pragma once
#include "HyxArcs.h"
#include "HyxCrvLimits.h"
#include "HyxCurve.h"

// Whether a position on a curve lies within the range, or leads to a point that is no farther than the tolerance from
// where the range ends. NaN never does.
inline bool HyxReaches(const HyxRange& range, const HyxCurve& curve, double parameter, double tolerance) {
  if (range.Contains(parameter)) return true;
  const auto pointAt = [&](double t) { return curve.EvalPoint(curve.CreateParam(t)); };
  return pointAt(parameter).DistanceTo(pointAt(std::clamp(parameter, range.low, range.high))) <= tolerance;
}

inline HyxRange HyxRangeOf(const HyxCrvLimits& limits) { return {limits.GetLowParam(), limits.GetHighParam()}; }
