/*
 * Checks the tolerances of the three scale categories, the choice of a category and the scale of a
 * session. The first tests compare values with each other, since other code depends on their order
 * and not only on their size. A tolerance given a wrong scale or size is in error and throws until
 * it gets a valid scale. The session's scale comes from the environment, so its cases run in
 * processes of their own.
 */
#include "HyxQelError.h"
#include "HyxTolerance.h"
#include <cstdlib>
#include <gtest/gtest.h>
#include <limits>

namespace {

const double notANumber = std::numeric_limits<double>::quiet_NaN();

// Expects that the call throws. If it returns instead, FAIL records that and leaves the function,
// so a tolerance that answers in error can't pass unseen.
template <class F> void ExpectInError(F read) {
  try {
    read();
    FAIL() << "a tolerance in error answered";
  } catch (HyxError* error) {
    EXPECT_TRUE(error->IsAKindOf("HyxQelInternalError"));
    EXPECT_STREQ(error->GetMsgId(), "HyxToleranceError");
    HyxError::Flush(error);
  }
}

}

// Evaluations near the end of an arc, cuts near knots and tests of degenerate samples rely on these.
TEST(Tolerance, KeepsItsValuesInOrderAtEveryScale) {
  for (const HyxQelScaleCategory category : {HyxQelScaleSmall, HyxQelScaleStandard, HyxQelScaleLarge}) {
    const HyxTolerance& tolerance = *GetIsolatedScaledHyxTolerance(category);
    SCOPED_TRACE(tolerance.Scale());
    EXPECT_EQ(tolerance.GetScaleCategory(), category);
    // A cut away from an arc's end must make a valid knot.
    EXPECT_LE(tolerance.AbsoluteEpsilon(), tolerance.ParametricEpsilon());
    EXPECT_LE(100 * tolerance.ParametricEpsilon(), tolerance.NullVectorLength());
    EXPECT_LT(tolerance.NullVectorLength(), tolerance.Resolution());
    EXPECT_LT(tolerance.Resolution(), tolerance.ModelSize());
    EXPECT_LT(tolerance.ModelSize(), tolerance.ModelInfinite());

    const double square = tolerance.CoincidenceSquare();
    // For the large scale the square is 1e-6, so a coincidence is 1e-3 long. Ten times that is
    // 0.01, still below half the resolution of 0.1.
    EXPECT_DOUBLE_EQ(square, tolerance.RelativeEpsilon() * tolerance.LargeReferenceValue());
    EXPECT_GE(tolerance.LargeReferenceValue(), 100 * tolerance.Resolution() * tolerance.Resolution());
    EXPECT_GT(tolerance.Resolution() / 2, 10 * std::sqrt(square));

    EXPECT_EQ(tolerance.KnotEpsilon(0), tolerance.AbsoluteEpsilon());
    // A knot's tolerance grows with its magnitude, whatever its sign: 1e4 times the relative 1e-12
    // gives 1e-8. At knot 0 that product would vanish, so the absolute epsilon takes its place.
    EXPECT_DOUBLE_EQ(tolerance.KnotEpsilon(-1e4 * tolerance.Scale()), 1e-8 * tolerance.Scale());
  }
  EXPECT_DOUBLE_EQ(GetIsolatedScaledHyxTolerance(HyxQelScaleLarge)->Resolution(), 0.1);
  EXPECT_DOUBLE_EQ(GetIsolatedScaledHyxTolerance(HyxQelScaleLarge)->CoincidenceSquare(), 1e-6);
  // Without a category the default object itself is answered, while the standard category has an
  // object of its own.
  EXPECT_EQ(GetIsolatedScaledHyxTolerance(HyxQelScaleNone), &HyxGetDefaultTolerance());
  EXPECT_NE(GetIsolatedScaledHyxTolerance(HyxQelScaleStandard), &HyxGetDefaultTolerance());
}

TEST(Tolerance, InErrorRefusesToAnswerUntilItGetsAValidScale) {
  const std::pair<const char*, void (*)(HyxTolerance&)> mistakes[] = {
      {"scale NaN", [](HyxTolerance& t) { t.SetScaleInternal(HyxQelScaleStandard, notANumber); }},
      {"scale without category",
       [](HyxTolerance& t) { t.SetScaleInternal(HyxTolerance::ConvertScaleToScaleCategory(1e7), 1e7); }},
      {"size 0", [](HyxTolerance& t) { t.SetModelSize(0); }},
      {"size infinite", [](HyxTolerance& t) { t.SetModelInfinite(std::numeric_limits<double>::infinity()); }},
  };
  for (const auto& [name, mistake] : mistakes) {
    SCOPED_TRACE(name);
    HyxTolerance tolerance;
    mistake(tolerance);
    ExpectInError([&] { return tolerance.Resolution(); });
    ExpectInError([&] { return tolerance.ModelSize(); });
    // The relative epsilon doesn't depend on the scale, so it still answers in error.
    EXPECT_EQ(tolerance.RelativeEpsilon(), 1e-12);
    // A valid scale also ends an error that came from a wrong size, and sets the model size anew:
    // 0.02 * 1e5 is 2000.
    tolerance.SetScaleInternal(HyxQelScaleSmall, 0.02);
    EXPECT_DOUBLE_EQ(tolerance.ModelSize(), 2000);
  }
}

TEST(Tolerance, FindsTheCategoryOfAScale) {
  // Lower bounds belong to their category: 0.1 is standard and 10 is large. The ends 1e-6 and 1e6
  // are still valid, and NaN has no category.
  const std::pair<HyxQelScaleCategory, std::vector<double>> scales[] = {
      {HyxQelScaleNone, {notANumber, -1, 1e-7, 1.1e6}},
      {HyxQelScaleSmall, {1e-6, 0.01, 0.099}},
      {HyxQelScaleStandard, {0.1, 2, 9.9}},
      {HyxQelScaleLarge, {10, 1e6}},
  };
  for (const auto& [category, values] : scales)
    for (const double scale : values) EXPECT_EQ(HyxTolerance::ConvertScaleToScaleCategory(scale), category) << scale;

  // Only the resolutions of the scales 0.01, 1 and 100 have a category, a thousandth of each.
  // 0.002 lies between two of them and gets none.
  const std::pair<HyxQelScaleCategory, double> resolutions[] = {
      {HyxQelScaleSmall, 1e-5},      {HyxQelScaleStandard, 1e-3 * (1 + 1e-10)},   // within rounding
      {HyxQelScaleLarge, 0.1},       {HyxQelScaleNone, 0.002},
      {HyxQelScaleNone, notANumber},
  };
  for (const auto& [category, resolution] : resolutions)
    EXPECT_EQ(HyxTolerance::GetScaleCategoryFromResolution(resolution), category) << resolution;
}

// The environment is read once, so each case asks in a process of its own.
TEST(SessionScaleDeathTest, FollowsTheEnvironment) {
  // In this style the child starts the test program afresh instead of continuing a copy of the
  // parent, so nothing read earlier from the environment is kept.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  struct Case {
    const char *scaleValue, *bigScaleOn;
    double scale;
    HyxQelScalePermission small, standard, large;
  };
  constexpr HyxQelScalePermission yes = HyxQelScaleAllowed, no = HyxQelScaleNotInThisSession;
  // 1e9 is beyond the largest scale, so the session falls back to scale 1.
  const Case cases[] = {
      {"", "", 1, no, yes, no},
      {"0.02", "0", 0.02, yes, no, no},
      {"1e9", "", 1, no, yes, no},
      {"100", "1", 100, yes, yes, yes},
  };
  for (const Case& expected : cases) {
    SCOPED_TRACE(expected.scaleValue);
    // Runs only in the child, so the parent's environment stays as it was.
    const auto answersAsExpected = [&] {
      setenv("HyxQelScaleValue", expected.scaleValue, 1);
      setenv("HyxQelBigScaleOn", expected.bigScaleOn, 1);
      return HyxQelSessionScale::GetInternalSessionScale() == expected.scale &&
             IsHyxQelScaleCategoryAllowed(HyxQelScaleNone) == HyxQelScaleNoCategory &&
             IsHyxQelScaleCategoryAllowed(HyxQelScaleSmall) == expected.small &&
             IsHyxQelScaleCategoryAllowed(HyxQelScaleStandard) == expected.standard &&
             IsHyxQelScaleCategoryAllowed(HyxQelScaleLarge) == expected.large;
    };
    // The exit code carries the answer to the parent. _Exit ends the child at once, without
    // destructors or exit handlers.
    EXPECT_EXIT(std::_Exit(answersAsExpected() ? 0 : 1), testing::ExitedWithCode(0), "");
  }
}
