/*
 * Moves a value by whole periods next to a reference, and stretches a range to a full period
 * around its middle. The public functions differ only in the scale they pass to the two shared
 * helpers: 1, or the scale of the tolerance. That scale widens the margin within which a value
 * counts as lying on a period boundary.
 */
#include "HyxQelComputeAngle.h"
#include "HyxQelOutput.h"
#include "HyxTolerance.h"
#include <algorithm>
#include <cfloat>

namespace {

enum class Division { Overflows = 1, IsUndefined = 2 };

void Report(Division diagnostic) {
  HyxQelOutput::GetOut() << "Error in Safe Division called by HyxQelComputeAngle: diagnostic is "
                         << static_cast<int>(diagnostic) << std::endl;
}

// A quotient that would overflow is reported and becomes the largest number; one that would underflow becomes 0.
double DivideSafely(double difference, double period) {
  // The product cannot overflow, as the period is below 1 here. A zero period with a nonzero
  // difference also ends up in this branch.
  if (std::abs(period) < 1 && std::abs(difference) > std::abs(period) * HyxdoubleMax) {
    Report(Division::Overflows);
    return (difference < 0) != (period < 0) ? -HyxdoubleMax : HyxdoubleMax;
  }
  // Below the smallest normal number the quotient counts as 0.
  if (std::abs(period) > 1 && std::abs(period) * DBL_MIN > std::abs(difference)) return 0;
  if (difference != 0) return difference / period;
  if (period == 0) Report(Division::IsUndefined);
  return 0;
}

// The result lies from ref to ref + period, and may miss either end by less than the margin.
double BringNextTo(double value, double ref, double period, double scale) {
  const double margin = (std::max(period, std::abs(ref)) + scale) * HyxTolerance::RelativeEpsilon();
  const double periods = DivideSafely(value - ref, period);
  double whole = std::floor(periods);
  // A value just below ref stays there instead of jumping to the far end. On the other side, a
  // multiple of the period above ref lands on the high end: with ref 0 and period 360, 720 gives 2
  // periods, lowered to 1, and so 360. The value 0 stays 0.
  if (periods < 0 && (periods - whole - 1) * period > -margin) ++whole;
  else if (periods >= 1 && (periods - whole) * period < margin) --whole;
  return value - whole * period;
}

void WidenToPeriod(double low, double high, double period, double scale, double& maxLow, double& maxHigh) {
  // A range that already spans a period keeps its exact ends, free of rounding. Otherwise the
  // middle is kept: 10 to 50 with period 360 becomes -150 to 210.
  const bool isWhole = std::abs(high - low - period) <= (period + scale) * HyxTolerance::RelativeEpsilon();
  maxLow = isWhole ? low : (low + high - period) * 0.5;
  maxHigh = isWhole ? high : maxLow + period;
}

}

// HyxShiftByPeriods relies on this form, so its margin also decides how ranges are shifted.
void HyxQelComputeAngleDeprecated(double value, double ref, double period, double& result) {
  result = BringNextTo(value, ref, period, 1);
}

void HyxQelComputeAngleScaleOff(const HyxTolerance&, double value, double ref, double period, double& result) {
  result = BringNextTo(value, ref, period, 1);
}

void HyxQelComputeAngleScaleSafe(const HyxTolerance& tolerance, double value, double ref, double period,
                                 double& result) {
  result = BringNextTo(value, ref, period, tolerance.Scale());
}

void HyxQelComputeMaxAnglesDeprecated(const HyxTolerance&, double low, double high, double period, double& maxLow,
                                      double& maxHigh) {
  WidenToPeriod(low, high, period, 1, maxLow, maxHigh);
}

void HyxQelComputeMaxAnglesScaleOff(const HyxTolerance&, double low, double high, double period, double& maxLow,
                                    double& maxHigh) {
  WidenToPeriod(low, high, period, 1, maxLow, maxHigh);
}

void HyxQelComputeMaxAnglesScaleSafe(const HyxTolerance& tolerance, double low, double high, double period,
                                     double& maxLow, double& maxHigh) {
  WidenToPeriod(low, high, period, tolerance.Scale(), maxLow, maxHigh);
}
