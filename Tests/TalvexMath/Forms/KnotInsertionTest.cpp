/*
 * Checks that inserting knots leaves the curves of a multi-form in place, and pins down how a
 * requested knot merges with one nearby. That rule depends on the level of the form and on whether
 * it is periodic, so OldCubic, NewCubic and PeriodicCubic each stand for one variant. Random forms
 * cover the geometry, while tables of small cases fix the resulting knots, the errors and the
 * promise that a refused request changes nothing. The last tests cover the grid of control points
 * that takes knots on its own, and two helpers for joining Bezier arcs.
 */
#include "ErrorOf.h"
#include "HyxBezierJoins.h"
#include "HyxMathTabOfForm.h"
#include "HyxQelVersionLevel.h"
#include "TalvexMath/Forms.h"
#include <gtest/gtest.h>

namespace {

using Multiplicities = std::vector<int>;

// The new level is the first at which insertion goes by matrix, and the old one is just below it.
constexpr int oldLevel = HyxQelVersionLevel_NurbsMultiForm_InsertionViaMatrix - 1, newLevel = oldLevel + 1;

// The seed is fixed, so two calls with the same arguments give the same form. Tests use this to
// compare a form with a fresh one.
HyxMathNurbsMultiForm Cubic(const Multiplicities& multiplicities, bool isPeriodic, int level) {
  std::mt19937 random(2);
  return RandomForm(random, KnotsOf(3, {0, 1, 2, 3}, multiplicities, isPeriodic), true, 2, level);
}

// One form for each way of merging knots.
HyxMathNurbsMultiForm OldCubic() { return Cubic({4, 1, 2, 4}, false, oldLevel); }
HyxMathNurbsMultiForm NewCubic() { return Cubic({4, 1, 2, 4}, false, newLevel); }
HyxMathNurbsMultiForm PeriodicCubic() { return Cubic({1, 1, 2, 1}, true, newLevel); }

TEST(KnotInsertion, LeavesTheCurvesWhereTheyWere) {
  ForEachRandomForm([](HyxMathNurbsMultiForm& form, std::mt19937& random) {
    const HyxMathNurbsMultiForm before = form;
    const HyxKnotVector& vector = *before.GetKnotVector();
    std::vector<double> knots;
    // Ratio 0 asks for a knot that exists, 1e-6 for one close behind it and 0.6 for one well
    // inside the arc. Going through arcs and ratios upwards keeps the request in order, as
    // insertion demands.
    for (int arc = 0; arc < vector.GetNumberOfArcs(); ++arc) {
      for (const double ratio : {0.0, 1e-6, 0.6})
        if (random() % 2) knots.push_back(std::lerp(vector.Knots()[arc], vector.Knots()[arc + 1], ratio));
    }
    Multiplicities multiplicities(knots.size());
    for (int& multiplicity : multiplicities) multiplicity = 1 + static_cast<int>(random() % (vector.GetDegree() + 1));

    form.MultipleKnotInsertion(knots.data(), multiplicities.data(), static_cast<int>(knots.size()), 0);
    EXPECT_LT(DistanceBetween(form, before), 1e-12);
    // A request names the copies wanted in total, not those to add: asking for 1 where there are 2
    // leaves 2.
    for (size_t i = 0; i < knots.size(); ++i)
      EXPECT_EQ(MultiplicityAt(form, knots[i]), std::max(multiplicities[i], MultiplicityAt(before, knots[i])));
  });
}

TEST(KnotInsertion, OpensPeriodicFormsOfEveryEndMultiplicityHoweverFewPointsTheyHave) {
  std::mt19937 random(3);
  for (int degree = 1; degree <= 9; ++degree) {
    for (int atEnds = 1; atEnds <= degree + 1; ++atEnds) {
      // With single ends the first vector has just one control point, which an arc of degree 9
      // uses ten times over.
      for (const HyxKnotVector& vector : {KnotsOf(degree, {0.1, 0.7}, {atEnds, atEnds}, true),
                                          KnotsOf(degree, {-0.3, 0.1, 1.9}, {atEnds, 1, atEnds}, true)}) {
        SCOPED_TRACE(testing::Message() << "degree " << degree << ", ends " << atEnds << ", arcs "
                                        << vector.GetNumberOfArcs());
        const HyxMathNurbsMultiForm before = RandomForm(random, vector, true);
        HyxMathNurbsMultiForm form = before;
        // Raising the seam to degree + 1 copies opens the form. Odd and even multiplicities take
        // turns in naming the seam by its first and its last knot.
        form.KnotInsertion(atEnds % 2 ? vector.Knots().front() : vector.Knots().back(), degree + 1, 0);
        EXPECT_FALSE(form.GetKnotVector()->IsPeriodic());
        EXPECT_LT(DistanceBetween(form, before), 1e-12);
      }
    }
  }
}

TEST(KnotInsertion, HalvesTheLegsOfABezierArc) {
  // The new inner points are the middles of the legs, such as (1, 2) between (0, 0) and (2, 4).
  // The equal z must survive the averaging unchanged.
  HyxMathNurbsMultiForm form = FormOf(KnotsOf(3, {0, 1}, {4, 4}), {{0, 0, 0.1}, {2, 4, 0.1}, {6, 4, 0.1}, {8, 0, 0.1}});
  form.KnotInsertion(0.5, 1, 0);
  EXPECT_TRUE(IsIdentical(form, FormOf(KnotsOf(3, {0, 0.5, 1}, {4, 1, 4}),
                                       {{0, 0, 0.1}, {1, 2, 0.1}, {4, 4, 0.1}, {7, 2, 0.1}, {8, 0, 0.1}})));
}

TEST(KnotInsertion, KeepsEveryBitOfThePointsThatItDoesNotChange) {
  const HyxMathNurbsMultiForm before = NewCubic();
  HyxMathNurbsMultiForm form = before;
  // The knot 2 goes from two copies to three. The first four points stay in place and the old
  // fifth becomes the sixth, hence the shift by i > 4 below.
  form.KnotInsertion(2, 3, 0);   // only the fifth point is new
  for (int i = 1; i <= before.GetNumberOfCPsByForm(); ++i) {
    EXPECT_EQ(form.GetOneControlPoint(i + (i > 4), 2).DistanceTo(before.GetOneControlPoint(i, 2)), 0) << i;
    EXPECT_EQ(form.GetOneWeight(i + (i > 4), 2), before.GetOneWeight(i, 2)) << i;
  }
}

TEST(KnotInsertion, MergesNearKnotsByTheRuleOfTheForm) {
  struct Case {
    const char* name;
    HyxMathNurbsMultiForm form;
    std::vector<double> request;
    // Applies to every knot of the request.
    int multiplicity;
    double tolerance;
    std::vector<double> knots;
    Multiplicities multiplicities;
  };
  // Close enough to the knot 1 to count as that knot even at tolerance 0.
  const double near = 1 + 5e-11;
  // At the old level a request within the tolerance but not practically equal to a knot, like 1.95
  // beside 2, silently drops the whole request. At the new level the knot moves to the request,
  // once at most: 1 goes to 0.95, and 1.02 then becomes a knot of its own. If both ends of the arc
  // are in reach, nothing moves, and 1.6 raises the knot 1 although 2 is nearer; a second request
  // goes to 2. A periodic form raises both ends together, and moves the knot 1 only when the
  // request also brings new knots.
  std::vector<Case> cases = {
      {"old: a knot keeps its value", OldCubic(), {near}, 3, 0.1, {0, 1, 2, 3}, {4, 3, 2, 4}},
      {"old: too near refuses all", OldCubic(), {0.5, 1.95}, 1, 0.1, {0, 1, 2, 3}, {4, 1, 2, 4}},
      {"old: too near to a requested one", OldCubic(), {0.5, 0.55}, 1, 0.1, {0, 1, 2, 3}, {4, 1, 2, 4}},
      {"old: asked twice", OldCubic(), {0.5, 0.5}, 2, 0, {0, 0.5, 1, 2, 3}, {4, 2, 1, 2, 4}},
      {"old: no copies", OldCubic(), {0.5}, 0, 0, {0, 1, 2, 3}, {4, 1, 2, 4}},
      {"old: just outside", OldCubic(), {-5e-11, 3 + 5e-11}, 3, 0, {0, 1, 2, 3}, {4, 1, 2, 4}},
      {"new: knots move", NewCubic(), {0.95, 2.05}, 2, 0.1, {0, 0.95, 2.05, 3}, {4, 2, 2, 4}},
      {"new: a knot moves once", NewCubic(), {0.95, 1.02}, 1, 0.1, {0, 0.95, 1.02, 2, 3}, {4, 1, 1, 2, 4}},
      {"new: near both ends of the arc", NewCubic(), {1.6}, 3, 0.7, {0, 1, 2, 3}, {4, 3, 2, 4}},
      {"new: a knot serves one request", NewCubic(), {1.4, 1.6}, 3, 0.7, {0, 1, 2, 3}, {4, 3, 3, 4}},
      {"periodic: never fewer copies", PeriodicCubic(), {2}, 1, 0, {0, 1, 2, 3}, {1, 1, 2, 1}},
      {"periodic: a knot keeps its value", PeriodicCubic(), {near}, 2, 0, {0, 1, 2, 3}, {1, 2, 2, 1}},
      {"periodic: but not beside new ones",
       PeriodicCubic(),
       {near, 2.5, 2.55},
       2,
       0.1,
       {0, near, 2, 2.5, 2.55, 3},
       {1, 2, 2, 2, 2, 1}},
      {"periodic: the ends are one knot", PeriodicCubic(), {0.5, 3 - 5e-11}, 2, 0, {0, 0.5, 1, 2, 3}, {2, 2, 1, 2, 2}},
  };
  for (Case& c : cases) {
    SCOPED_TRACE(c.name);
    const Multiplicities wanted(c.request.size(), c.multiplicity);
    c.form.MultipleKnotInsertion(c.request.data(), wanted.data(), static_cast<int>(wanted.size()), c.tolerance);
    const HyxKnotVector& vector = *c.form.GetKnotVector();
    EXPECT_EQ(std::vector(vector.Knots().begin(), vector.Knots().end()), c.knots);
    EXPECT_EQ(Multiplicities(vector.Multiplicities().begin(), vector.Multiplicities().end()), c.multiplicities);
  }
}

TEST(KnotInsertion, AllowsTheGapsOfASmallModel) {
  // A gap of 1e-11 is too small for the default tolerance, so the knot vector and the form both
  // need the one of the small scale.
  const HyxTolerance& small = *GetIsolatedScaledHyxTolerance(HyxQelScaleSmall);
  HyxMathNurbsMultiForm form = FormOf(HyxKnotVector(small, 1), {{0, 0, 0}, {1, 0, 0}});
  form.SetTolerance(small);
  form.KnotInsertion(1e-11, 1, 0);
  // Raising the degree adds a copy of each knot, so the inner knot goes from 1 to 2 copies and the
  // removal brings it back to 1.
  form.IncreaseDegree(1);
  form.NaturalKnotRemoval(1e-11, 1);
  EXPECT_EQ(MultiplicityAt(form, 1e-11), 1);
}

TEST(KnotInsertion, RefusesBadRequestsWithoutAChange) {
  const std::string internal = "HyxTalvexInternalError", input = "HyxTalvexInputError";
  // clang-format off
  const std::vector<std::tuple<const char*, double, int, std::string>> cases = {
      {"NaN", NAN, 1, internal},
      {"infinite", HUGE_VAL, 1, internal},
      {"unordered", 0.25, 1, internal},
      {"beyond", 3.001, 1, internal},
      {"too high", 1.5, 5, input},
  };
  // clang-format on
  for (const HyxMathNurbsMultiForm& before : {OldCubic(), NewCubic(), PeriodicCubic()}) {
    for (const auto& [name, second, multiplicity, error] : cases) {
      SCOPED_TRACE(name);
      HyxMathNurbsMultiForm form = before;
      // The first knot is valid on its own, so a form that inserted it before it met the bad
      // second one would no longer be identical. The 0.25 is refused because it comes after 0.5.
      const double knots[] = {0.5, second};
      const int multiplicities[] = {1, multiplicity};
      EXPECT_EQ(ErrorOf([&] { form.MultipleKnotInsertion(knots, multiplicities, 2, 0); }), error);
      EXPECT_TRUE(IsIdentical(form, before));
    }
  }

  HyxMathNurbsMultiForm periodic = PeriodicCubic(), clamped = NewCubic();
  // In a periodic form, a knot within the tolerance of another, but not practically equal to it,
  // raises an error instead of being merged.
  EXPECT_EQ(ErrorOf([&] { periodic.KnotInsertion(1.05, 1, 0.1); }), internal);
  EXPECT_EQ(ErrorOf([&] { clamped.KnotInsertion(-0.001, 1, 0); }), internal);
  // This value is neither the knot 1 nor far enough from it.
  EXPECT_EQ(ErrorOf([&] { clamped.KnotInsertion(1 + 5e-11, 1, 0); }), input);
  // One increase is given for each knot. Added to the 2 copies of the third knot, ~0u would wrap
  // round to 1 and look harmless.
  EXPECT_EQ(ErrorOf([&] { clamped.IncreaseMultiplicities(std::vector{0u, 1u, ~0u, 0u}.data()); }), input);
  EXPECT_TRUE(IsIdentical(periodic, PeriodicCubic()));
  EXPECT_TRUE(IsIdentical(clamped, NewCubic()));
  EXPECT_EQ(ErrorOf([] { HyxMathNurbsMultiForm().KnotInsertion(0, 1, 0); }), "HyxFatalError");
}

TEST(TabOfForm, TakesRowsOrColumnsAndGrowsToItsCapacity) {
  const HyxMathPoint columns[] = {{1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {4, 0, 0}};
  const double weights[] = {10, 20, 30, 40};
  constexpr int rowAfterRow = 1, formAfterForm = 2;   // as clients may pass them
  // There is room for 3 rows of 2 forms, and the data below fill 2 of them.
  HyxMathTabOfForm grid(3, 2, true);
  grid.SetControlPointsAndWeights(formAfterForm, columns, weights, 2);
  grid.InsertRows(1, 1);
  HyxMathPoint rows[6];
  double rowWeights[6];
  grid.GetControlPoints(rowAfterRow, rows);
  grid.GetWeights(rowAfterRow, rowWeights);
  // Read form after form, the grid has the rows (1, 3) and (2, 4). The new row goes between them
  // into the positions 2 and 3, which are not checked, so the second row is found at 4 and 5.
  for (const auto& [position, x] : {std::pair{0, 1}, {1, 3}, {4, 2}, {5, 4}}) {
    EXPECT_EQ(rows[position].x, x);
    EXPECT_EQ(rowWeights[position], 10 * x);
  }
  // A fourth row would exceed the capacity of 3.
  EXPECT_EQ(ErrorOf([&] { grid.InsertRows(0, 1); }), "HyxFatalError");
}

TEST(TabOfForm, TakesKnotsLikeAFormOrAnswersAFailure) {
  HyxMathNurbsMultiForm form = OldCubic();
  // Each form has 7 points, and 2 + 3 new copies bring it to exactly 12 rows.
  HyxMathTabOfForm grid(12, 2, true);
  grid.SetControlPointsAndWeights(HyxMathTabOfForm::RowAfterRow, form.GetControlPoints(), form.GetWeights(),
                                  form.GetNumberOfCPsByForm());
  const double knots[] = {0.5, 1.9};
  const int multiplicities[] = {2, 3};
  const int failure = static_cast<int>(0x80004005);   // E_FAIL
  std::vector<double> newKnots(6);
  Multiplicities newMultiplicities(6);
  int count = 0;
  const auto insert = [&](double leastGap, HyxMathTabOfForm* into) {
    return MultipleKnotInsertion_MathLoop_ForBipar(&HyxGetDefaultTolerance(), leastGap, form.GetKnotVector(), 2, knots,
                                                   multiplicities, count, newKnots.data(), newMultiplicities.data(),
                                                   into);
  };
  EXPECT_EQ(insert(0, nullptr), failure);
  // The knot 1.9 is only 0.1 from the knot 2. This function answers with a code where the form
  // would throw, and the grid must still be usable for the next call.
  EXPECT_EQ(insert(0.2, &grid), failure);
  ASSERT_EQ(insert(0, &grid), 0);
  EXPECT_EQ(count, 6);

  std::vector<HyxMathPoint> points(24);
  std::vector<double> weights(24);
  grid.GetControlPoints(HyxMathTabOfForm::RowAfterRow, points.data());
  grid.GetWeights(HyxMathTabOfForm::RowAfterRow, weights.data());
  form.MultipleKnotInsertion(knots, multiplicities, 2, 0);
  EXPECT_TRUE(IsIdentical(FormOf(KnotsOf(3, newKnots, newMultiplicities), points, weights), form));
}

TEST(BezierJoins, ContinueAPolygonWithTheSameSecondDerivative) {
  const HyxMathPoint p0(0, 0, 1), p1(1, 2, 0), p2(2, 2, 0), p3(4, 2, 0);   // the second arc is twice as long
  HyxMathPoint next;
  C2BezPt(p0, p1, p2, p3, next, HyxGetDefaultTolerance());
  // The second derivative is the second difference of the polygon over the squared length, hence
  // the 4 for an arc of twice the length. Here next comes out as (6, -6, 4).
  EXPECT_LT((((next - p3) - (p3 - p2)) / 4 - ((p2 - p1) - (p1 - p0))).Norm(), 1e-14);
  // The leg before the joint has no length here, so it gives no ratio of lengths. The expected
  // point is p0 mirrored in the joint: 2 * (2, 2, 0) - (0, 0, 1) = (4, 4, -1).
  C2BezPt(p0, p2, p2, p3, next, HyxGetDefaultTolerance());
  EXPECT_EQ(next.DistanceTo({4, 4, -1}), 0);
}

TEST(BezierJoins, GiveTheTangentsOfACircularArc) {
  // Each pair is a point of the arc and a second point that gives the direction of its tangent.
  // Their distances, 5 and 2, must not matter.
  const HyxMathPoint start[] = {{1, 0, 0}, {1, 5, 0}};
  const HyxMathPoint quarter[] = {{0, 1, 0}, {-2, 1, 0}};
  const HyxMathPoint half[] = {{-1, 0, 0}, {0, -1, 0}};
  // A cubic Bezier arc of radius 1 through an angle a has end derivatives of length 4 * tan(a /
  // 4), and here a is a quarter turn.
  EXPECT_NEAR(CalculNormTg(start, quarter), 4 * std::tan(HyxPI / 8), 1e-14);
  EXPECT_NEAR(CalculNormTg(start, half), 4, 1e-14);   // its tangent leans back, and counts as square
}

}
