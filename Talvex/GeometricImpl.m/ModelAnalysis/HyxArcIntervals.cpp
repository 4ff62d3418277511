/*
 * Splits a parameter range into one interval per arc, each starting exactly where the previous one
 * ended.
 */
#include "HyxArcIntervals.h"
#include "HyxCrvLimits.h"
#include "HyxCurve.h"

std::vector<HyxMathInterval> HyxArcIntervals(const HyxCurve& curve, const HyxCrvLimits& limits) {
  std::vector<HyxMathInterval> intervals;
  double start = limits.GetLowParam();
  // Limits from arc 2 to arc 4 are cut at the starts of arcs 3 and 4, giving three intervals.
  // Within one arc the loop does not run.
  for (int arc = limits.GetLowArcNumber(); arc < limits.GetHighArcNumber(); ++arc) {
    const double end = curve.CreateParam(0, arc + 1).GetParam();
    intervals.emplace_back(start, end);
    start = end;
  }
  intervals.emplace_back(start, limits.GetHighParam());
  return intervals;
}
