/*
 * Checks how an angle is moved by whole periods into the one that starts at a reference, and how
 * an interval of angles is widened to a period. Both leave a small margin, and the variants differ
 * in whether it follows the scale of the tolerance.
 */
#include "ErrorOf.h"
#include "HyxQelComputeAngle.h"
#include "HyxTolerance.h"
#include "Talvex/Capture.h"
#include <gtest/gtest.h>

namespace {

// This lies within the margin of the default scale, while the 1e-11 used below lies beyond it.
constexpr double turn = 2 * HyxPI, slightly = 3e-12;

}

TEST(Angle, MovesByWholePeriodsButNoFurtherThanIntoTheMargin) {
  // The reference is the lower end of the period: 0.5 with the reference 20 becomes about 25.63,
  // between 20 and 26.28. Within the margin a value stops early, so two periods and a bit become
  // one period and a bit, not just the bit.
  for (const auto& [name, value, ref, expected] : std::vector<std::tuple<const char*, double, double, double>>{
           {"inside", 3, 0, 3},
           {"above", 7, 0, 7 - turn},
           {"below", -1, 0, turn - 1},
           {"far from another reference", 0.5, 20, 0.5 + 4 * turn},
           {"just above", turn + slightly, 0, turn + slightly},
           {"just below", -slightly, 0, -slightly},
           {"just above two periods", 2 * turn + slightly, 0, turn + slightly},
           {"just below minus one period", -turn - slightly, 0, -slightly},
           {"beyond the margin", -1e-11, 0, turn - 1e-11}}) {
    SCOPED_TRACE(name);
    double result;
    HyxQelComputeAngleDeprecated(value, ref, turn, result);
    EXPECT_NEAR(result, expected, 1e-14);
  }
}

TEST(Angle, WithAPeriodOfZeroIsReported) {
  Capture trace(HyxQelOutput::GetOut());
  double result;
  HyxQelComputeAngleDeprecated(1, 0, 0, result);
  EXPECT_EQ(trace.Take(), "Error in Safe Division called by HyxQelComputeAngle: diagnostic is 1\n");
  // Here the value equals the reference, and this case has a diagnostic of its own.
  HyxQelComputeAngleDeprecated(1, 1, 0, result);
  EXPECT_EQ(trace.Take(), "Error in Safe Division called by HyxQelComputeAngle: diagnostic is 2\n");
  EXPECT_EQ(result, 1);
}

TEST(Angle, IntervalWidensToOnePeriodAroundItsMiddle) {
  double low, high;
  HyxQelComputeMaxAnglesDeprecated(HyxGetDefaultTolerance(), 0.1, 3, turn, low, high);
  // The middle of 0.1 and 3 is 1.55, and half a period goes to each side.
  EXPECT_DOUBLE_EQ(low, 1.55 - HyxPI);
  EXPECT_DOUBLE_EQ(high, 1.55 + HyxPI);
  // This interval is short of a period by less than the margin, so it must come back unchanged.
  low = 0.1;
  high = 0.1 + turn - slightly;
  HyxQelComputeMaxAnglesDeprecated(HyxGetDefaultTolerance(), low, high, turn, low, high);
  EXPECT_EQ(std::pair(low, high), std::pair(0.1, 0.1 + turn - slightly));
}

TEST(Angle, MarginGrowsWithTheScaleOnlyInTheSafeVariants) {
  HyxTolerance large = *GetIsolatedScaledHyxTolerance(HyxQelScaleLarge);
  double off, safe, high;
  HyxQelComputeAngleScaleOff(large, -5e-11, 0, turn, off);
  HyxQelComputeAngleScaleSafe(large, -5e-11, 0, turn, safe);
  // At the large scale 5e-11 below the reference is still within the safe margin, but the other
  // variant moves it up by a period.
  EXPECT_EQ(std::pair(off, safe), std::pair(turn - 5e-11, -5e-11));
  HyxQelComputeMaxAnglesScaleOff(large, 0, turn - 5e-11, turn, off, high);
  HyxQelComputeMaxAnglesScaleSafe(large, 0, turn - 5e-11, turn, safe, high);
  // Widening around the middle would put the lower end at about -2.5e-11.
  EXPECT_LT(off, 0);
  EXPECT_EQ(safe, 0);

  // A model size of -1 is refused where the scale is used, which shows that the first variant
  // doesn't look at it.
  large.SetModelSize(-1);
  EXPECT_EQ(ErrorOf([&] { HyxQelComputeAngleScaleOff(large, 1, 0, turn, off); }), "none");
  EXPECT_EQ(ErrorOf([&] { HyxQelComputeAngleScaleSafe(large, 1, 0, turn, safe); }), "HyxQelInternalError");
}
