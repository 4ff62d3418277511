/*
 * Checks the removal of knots from multi-forms, mostly by inserting knots first and taking them
 * out again, which must give back the same curves. When a knot is really needed the curve has to
 * change, and the two levels do this differently: the old one keeps the part before the knot, the
 * new one fits all control points. The last test lists the requests that are refused with an error
 * or silently ignored, and demands an identical form after both.
 */
#include "ErrorOf.h"
#include "HyxQelVersionLevel.h"
#include "TalvexMath/Forms.h"
#include <gtest/gtest.h>

namespace {

constexpr int oldLevel = HyxQelVersionLevel_NurbsMultiForm_RemovalViaMatrix - 1, newLevel = oldLevel + 1;

TEST(KnotRemoval, UndoesAnInsertion) {
  ForEachRandomForm([](HyxMathNurbsMultiForm& before, std::mt19937& random) {
    const HyxKnotVector& vector = *before.GetKnotVector();
    for (const double ratio : {0.0, 0.01, 0.9}) {
      // Picks an inner knot, so the form needs at least two arcs, or the modulus would be 0. Ratio
      // 0 then adds copies to that knot, and the others make a new one.
      const size_t arc = 1 + random() % (vector.GetNumberOfArcs() - 1);
      const double knot = std::lerp(vector.Knots()[arc], vector.Knots()[arc + 1], ratio);
      const int copies = MultiplicityAt(before, knot);
      // The total stays within degree + 1: a cubic with 2 copies gets 1 or 2 more.
      const int added = 1 + static_cast<int>(random() % (vector.GetDegree() + 1 - copies));
      HyxMathNurbsMultiForm form = before;
      form.KnotInsertion(knot, copies + added, 0);
      form.NaturalKnotRemoval(knot, added);
      EXPECT_EQ(MultiplicityAt(form, knot), copies);
      // Without a software configuration, a periodic form comes back from the removal as an open
      // one.
      EXPECT_EQ(form.GetKnotVector()->IsPeriodic(), vector.IsPeriodic() && before.GetSoftwareConfiguration());
      EXPECT_LT(DistanceBetween(form, before), 1e-12) << ratio;
    }
  });
}

TEST(KnotRemoval, UndoesAnIncreaseOfAllMultiplicities) {
  ForEachRandomForm([](HyxMathNurbsMultiForm& form, std::mt19937& random) {
    const HyxMathNurbsMultiForm before = form;
    std::vector<unsigned> changes;
    for (const int copies : form.GetKnotVector()->Multiplicities())
      changes.push_back(random() % (form.GetKnotVector()->GetDegree() + 2 - copies));
    // The ends of a periodic form are one knot and must change by the same number.
    changes.back() = changes.front();
    form.IncreaseMultiplicities(changes.data());
    EXPECT_LT(DistanceBetween(form, before), 1e-12);
    form.ReduceMultiplicities(changes.data());
    // The loop reads both arrays with one index, so differing sizes have to stop the test here.
    ASSERT_EQ(form.GetNumberOfCPs(), before.GetNumberOfCPs());
    for (int i = 0; i < form.GetNumberOfCPs(); ++i)
      EXPECT_LT(form.GetControlPoints()[i].DistanceTo(before.GetControlPoints()[i]), 1e-12);
  });
}

TEST(KnotRemoval, TakesCopiesFromBothEndsOfAPeriod) {
  std::mt19937 random(4);
  const HyxMathNurbsMultiForm before =
      RandomForm(random, KnotsOf(5, {0.1, 0.4, 1.3}, {1, 1, 1}, true), true, 1, newLevel);
  HyxMathNurbsMultiForm form = before;
  form.KnotInsertion(0.1, 4, 0);
  // The knots 0.1 and 1.3 are the same seam, named from either end. Its 4 copies go down to 1, and
  // with the single inner knot that leaves 2 control points.
  form.NaturalKnotRemoval(1.3, 3);
  EXPECT_EQ(form.GetNumberOfCPs(), 2);
  EXPECT_LT(DistanceBetween(form, before), 1e-12);
}

TEST(KnotRemoval, OfANeededKnotFitsOrKeepsTheLeftSide) {
  const HyxKnotVector halves = KnotsOf(2, {0, 0.5, 1}, {3, 1, 3});
  const std::vector<HyxMathPoint> points = {{-2, 0, 0}, {-1, 1, 0}, {1, 3, 0}, {2, 0, 0}};
  // The old level extends the arc before the knot, doubling its first leg from (-2, 0) to (0, 2),
  // and the end moves from (2, 0) to (2, 4). The new level takes the least squares fit: putting
  // the knot back into its result gives the heights -0.4, 1.8, 2.2, 0.4 for the former 0, 1, 3, 0.
  // Even the end points move.
  for (const auto& [level, expected, offset] : std::vector<std::tuple<int, std::vector<HyxMathPoint>, int>>{
           {oldLevel, {{-2, 0, 0}, {0, 2, 0}, {2, 4, 0}}, 0}, {newLevel, {{-2, -0.4, 0}, {0, 4, 0}, {2, 0.4, 0}}, 7}}) {
    SCOPED_TRACE(level);
    HyxMathNurbsMultiForm form = FormOf(halves, points, {}, level);
    form.SetIndexOffset(7);
    // A value this close to 0.5 still means that knot.
    form.NaturalKnotRemoval(0.5 + 1e-12, 1);
    EXPECT_LT(DistanceBetween(form, FormOf(KnotsOf(2, {0, 1}, {3, 3}), expected)), 1e-14);
    EXPECT_EQ(form.GetIndexOffset(), offset);
  }
}

TEST(KnotRemoval, AtTheOldLevelKeepsRationalCurvesUpToTheKnot) {
  std::mt19937 random(5);
  const HyxMathNurbsMultiForm before =
      RandomForm(random, KnotsOf(4, {0, 1, 2, 3, 4}, {5, 1, 3, 1, 5}), true, 2, oldLevel);
  HyxMathNurbsMultiForm form = before;
  form.NaturalKnotRemoval(2, 2);
  // All three parameters lie before the knot 2, the part that the old level promises to keep.
  for (const double t : {0.5, 1.5, 1.9}) EXPECT_LT(PointAt(form, t, 2).DistanceTo(PointAt(before, t, 2)), 1e-12);
}

TEST(KnotRemoval, RefusesOrIgnoresBadRequestsWithoutAChange) {
  const std::string none = "none", internal = "HyxTalvexInternalError", input = "HyxTalvexInputError";
  std::mt19937 random(6);
  const auto cubic = [&](int atEnds, int level) {
    // Fewer than 4 copies at the ends make the cubic periodic. The first arc is only 2e-10 long,
    // which the case without a share relies on.
    return RandomForm(random, KnotsOf(3, {0, 2e-10, 9, 10}, {atEnds, 1, 2, atEnds}, atEnds < 4), true, 1, level);
  };
  const auto expectUnchanged = [](const char* name, const HyxMathNurbsMultiForm& before, const std::string& error,
                                  const auto& action) {
    HyxMathNurbsMultiForm form = before;
    EXPECT_EQ(ErrorOf([&] { action(form); }), error) << name;
    EXPECT_TRUE(IsIdentical(form, before)) << name;
  };

  // Asking for 3 of 2 copies is ignored at both levels. A value that is no knot raises an error at
  // the old level and is ignored at the new one, while an end knot is refused by both with
  // different errors.
  const std::vector<std::tuple<const char*, double, int, int, std::string>> cases = {
      {"old: too many", 9, 3, oldLevel, none},
      {"old: no knot", 5, 1, oldLevel, internal},
      {"old: NaN", NAN, 1, oldLevel, internal},
      {"old: end", 10, 1, oldLevel, internal},
      {"old: no share", 2e-10, 1, oldLevel, internal},
      {"new: too many", 9, 3, newLevel, none},
      {"new: no knot", 5, 1, newLevel, none},
      {"new: NaN", NAN, 1, newLevel, none},
      {"new: infinite", HUGE_VAL, 1, newLevel, none},
      {"new: negative", 9, -1, newLevel, none},
      {"new: end", 10, 1, newLevel, input},
  };
  for (const auto& [name, knot, removals, level, error] : cases) {
    expectUnchanged(name, cubic(4, level), error,
                    [&](HyxMathNurbsMultiForm& form) { form.NaturalKnotRemoval(knot, removals); });
  }

  // The knots have atEnds, 1, 2 and atEnds copies, and each entry says how many to take. The last
  // two cases are periodic: their ends must lose equally many copies and keep at least one.
  const std::vector<std::tuple<const char*, int, std::vector<unsigned>>> badReductions = {
      {"too many", 4, {0, 1, 3, 0}},
      {"wrapping", 4, {0, 1, ~0u, 0}},
      {"unequal ends", 2, {1, 0, 0, 0}},
      {"no ends left", 2, {2, 0, 1, 2}},
  };
  for (const auto& [name, atEnds, reductions] : badReductions) {
    expectUnchanged(name, cubic(atEnds, newLevel), input,
                    [&](HyxMathNurbsMultiForm& form) { form.ReduceMultiplicities(reductions.data()); });
  }
}

}
