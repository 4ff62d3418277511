#pragma once
#include "HyxArcs.h"
#include "HyxCrvLimits.h"
#include "HyxCurve.h"

// Whether a parameter lies within the range, or leads to a point that is no farther than the tolerance from where the
// range ends. NaN never does.
template <class PointAt> bool HyxReaches(const HyxRange& range, double parameter, double tolerance, PointAt pointAt) {
  if (range.Contains(parameter)) return true;
  return pointAt(parameter).DistanceTo(pointAt(std::clamp(parameter, range.low, range.high))) <= tolerance;
}
inline bool HyxReaches(const HyxRange& range, const HyxCurve& curve, double parameter, double tolerance) {
  return HyxReaches(range, parameter, tolerance, [&](double t) { return curve.EvalPoint(curve.CreateParam(t)); });
}

inline HyxRange HyxRangeOf(const HyxCrvLimits& limits) { return {limits.GetLowParam(), limits.GetHighParam()}; }
