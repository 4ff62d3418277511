/*
 * Tests raising and lowering the degree of multi-forms, which must leave the curves in place. The
 * operations work on the form itself, so a test copies it first and then compares both with
 * DistanceBetween. Random forms give the breadth, and tables of knot vectors give the special
 * cases, where periodic knots and the number of arcs decide which degree can be reached.
 */
#include "ErrorOf.h"
#include "HyxQelVersionLevel.h"
#include "TalvexMath/Forms.h"
#include <climits>
#include <gtest/gtest.h>

namespace {

TEST(FormDegree, RaisingItLeavesTheCurvesWhereTheyWere) {
  ForEachRandomForm([](HyxMathNurbsMultiForm& form, std::mt19937& random) {
    const HyxMathNurbsMultiForm before = form;
    const HyxKnotVector& vector = *before.GetKnotVector();
    const int increase = 1 + static_cast<int>(random() % 4);
    form.IncreaseDegree(increase);
    EXPECT_EQ(form.GetKnotVector()->GetDegree(), vector.GetDegree() + increase);
    // Every arc gains as many control points as the degree rises, in both forms: three arcs raised
    // by 2 add 2 * 3 * 2 = 12.
    EXPECT_EQ(form.GetNumberOfCPs(), before.GetNumberOfCPs() + 2 * vector.GetNumberOfArcs() * increase);
    EXPECT_LT(DistanceBetween(form, before), 1e-12);
  });
}

TEST(FormDegree, RaisingItIsExactOnAwkwardKnots) {
  std::mt19937 random(7);
  // In the first case the inner multiplicity 4 is the degree plus one, so the curve may jump at
  // knot 1. The periodic vector of degree 7 has only two control points.
  const std::vector<std::tuple<const char*, HyxKnotVector, int>> cases = {
      {"a gap in the curve", KnotsOf(3, {0, 1, 2, 3}, {4, 4, 1, 4}), 2},
      {"arcs of very different lengths", KnotsOf(9, {0, 1e-8, 2e-8, 1, 1 + 1e-7, 1000}, {10, 1, 1, 1, 1, 10}), 3},
      {"periodic, fewer points than the degree", KnotsOf(7, {0.1, 0.3, 1.1}, {1, 1, 1}, true), 2},
      {"periodic with full ends", KnotsOf(2, {0, 1, 2}, {3, 1, 3}, true), 1},
      {"to a high degree", KnotsOf(20, {0, 1, 2}, {21, 1, 21}), 40},
  };
  for (const auto& [name, vector, increase] : cases) {
    const HyxMathNurbsMultiForm before = RandomForm(random, vector, true);
    HyxMathNurbsMultiForm form = before;
    form.SetDegree(vector.GetDegree() + increase, 0, 0);
    EXPECT_EQ(form.GetKnotVector()->GetDegree(), vector.GetDegree() + increase) << name;
    EXPECT_EQ(form.GetKnotVector()->IsPeriodic(), vector.IsPeriodic()) << name;
    EXPECT_LT(DistanceBetween(form, before), 1e-12) << name;
  }
}

TEST(FormDegree, OfASegmentRisesWithEvenlySpacedPoints) {
  const HyxKnotVector line = KnotsOf(1, {0, 2}, {2, 2});
  const std::vector<HyxMathPoint> ends = {{0.1, 0, 0}, {0.1, 3, 6}};
  HyxMathNurbsMultiForm form = FormOf(line, ends), rational = FormOf(line, ends, {1, 2});
  form.IncreaseDegreeFromOne(2);
  form.IncreaseDegreeFromOne(2);   // no longer of degree 1
  ASSERT_EQ(form.GetNumberOfCPs(), 4);
  // Degree 3 puts the points at thirds of the segment. The ends, where i % 3 is 0, have to stay
  // exact, while the inner ones may differ by rounding.
  for (int i = 0; i < 4; ++i)
    EXPECT_LE(form.GetControlPoints()[i].DistanceTo({0.1, 1.0 * i, 2.0 * i}), i % 3 ? 1e-15 : 0);
  rational.IncreaseDegreeFromOne(2);
  EXPECT_EQ(rational.GetNumberOfCPs(), 2);
}

TEST(FormDegree, KeepsTheMarkOfUniformKnotsOnlyAtOldLevels) {
  constexpr int newLevel = HyxQelVersionLevel_NurbsMultiForm_IncreaseDegreeViaBezierPatches;
  std::mt19937 random(8);
  for (const int level : {newLevel - 1, newLevel}) {
    HyxMathNurbsMultiForm form = RandomForm(random, HyxKnotVector(3), false, 1, level);
    form.IncreaseDegree(1);
    EXPECT_EQ(form.GetKnotVector()->IsUniform(), level < newLevel);
  }
}

TEST(FormDegree, LoweringItStopsAtThreeWithSeveralArcsAndUndoesARaise) {
  std::mt19937 random(9);
  // After the vector come the raise, the degree then asked for and the one reached. Degree 3
  // raised by 2 and asked for 1 stops at 3, and degree 2 asked for 1 even rises to 3. Asking for
  // the present degree 2 changes nothing on clamped knots, but periodic ones still go to 3.
  const std::vector<std::tuple<const char*, HyxKnotVector, int, int, int>> cases = {
      {"one arc", KnotsOf(2, {0, 1}, {3, 3}), 1, 2, 2},
      {"one arc, below 1", KnotsOf(1, {0, 1}, {2, 2}), 2, INT_MIN, 1},
      {"several arcs", KnotsOf(3, {0, 1, 3}, {4, 2, 4}), 2, 1, 3},
      {"several arcs, from below 3", KnotsOf(2, {0, 1, 3}, {3, 1, 3}), 0, 1, 3},
      {"several arcs, as it is", KnotsOf(2, {0, 1, 3}, {3, 1, 3}), 0, 2, 2},
      {"periodic", KnotsOf(4, {0, 1, 3, 4}, {2, 1, 2, 2}, true), 1, 4, 4},
      {"periodic, as it is", KnotsOf(2, {0, 1, 3, 4}, {1, 1, 1, 1}, true), 0, 2, 3},
  };
  for (const auto& [name, vector, raise, wanted, reached] : cases) {
    const HyxMathNurbsMultiForm before = RandomForm(random, vector, false);
    HyxMathNurbsMultiForm form = before;
    form.IncreaseDegree(raise);
    form.SetDegree(wanted, 0, 0);
    EXPECT_EQ(form.GetKnotVector()->GetDegree(), reached) << name;
    EXPECT_LT(DistanceBetween(form, before), 1e-12) << name;
  }
}

TEST(FormDegree, StaysWhenTheIncreaseIsNoneOrTooLarge) {
  std::mt19937 random(10);
  const HyxMathNurbsMultiForm before = RandomForm(random, KnotsOf(3, {0, 1, 2}, {4, 1, 4}), true);
  // 0 and -1 do nothing and raise no error. Of the others, 65536 would be 0 if cut to 16 bits, and
  // INT_MAX plus the degree of 3 overflows an int.
  for (const int increase : {0, -1, 20000, 65536, INT_MAX}) {
    HyxMathNurbsMultiForm form = before;
    EXPECT_EQ(ErrorOf([&] { form.IncreaseDegree(increase); }), increase > 0 ? "HyxTalvexInputError" : "none")
        << increase;
    EXPECT_TRUE(IsIdentical(form, before)) << increase;
  }
}

}
