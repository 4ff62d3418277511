/*
 * Checks HyxMultiFormAnalysis and the speed function of a curve against values that can be worked
 * out by hand. An analysis is told by its setters what to measure, Run measures the one form with
 * the given index, and the getters read the results afterwards. Run returns 0 when it succeeds and
 * 1 when it refuses the form or the index. KnotsOf takes distinct knots with their multiplicities,
 * and their sum must equal the number of control points plus the degree plus 1.
 */
#include "HyxMultiFormAnalysis.h"
#include "TalvexMath/Forms.h"
#include <gtest/gtest.h>

namespace {

using Range = std::pair<double, double>;

// A circle of four quarters, which are quadratic.
HyxMathNurbsMultiForm Circle(double radius) {
  // The corner points need the weight cos 45° to make each rational quadratic arc an exact quarter
  // of a circle. The double inner knots put every second control point on the circle itself.
  const double w = std::sqrt(0.5), r = radius;
  return FormOf(
      KnotsOf(2, {0, 1, 2, 3, 4}, {3, 2, 2, 2, 3}),
      {{r, 0, 5}, {r, r, 5}, {0, r, 5}, {-r, r, 5}, {-r, 0, 5}, {-r, -r, 5}, {0, -r, 5}, {r, -r, 5}, {r, 0, 5}},
      {1, w, 1, w, 1, w, 1, w, 1});
}

// A wrong result of Run is recorded but does not stop the test, so callers that expect a refusal
// can ignore the returned analysis.
HyxMultiFormAnalysis LengthOf(const HyxMathNurbsMultiForm& forms, int expected = 0) {
  HyxMultiFormAnalysis analysis(&forms);
  analysis.SetLengthComputationMode(1);
  EXPECT_EQ(analysis.Run(0), expected);
  return analysis;
}

template <class Get> Range RangeOf(Get get) {
  Range range;
  get(range.first, range.second);
  return range;
}

}

TEST(MultiFormAnalysis, MeasuresTheLengthOfACircle) {
  for (const double radius : {0.01, 3.7, 1e4}) {
    const HyxMathNurbsMultiForm circle = Circle(radius);
    // The allowed error grows with the radius: 1e-8 for the smallest circle, 0.01 for the largest.
    EXPECT_NEAR(LengthOf(circle).GetLength(), Hyx2PI * radius, 1e-6 * radius);
  }
}

TEST(MultiFormAnalysis, TellsHowEvenlyTheLengthIsSpread) {
  // The legs are 2, 1 and 4 long and take 1, 2 and 1 units of the parameter, so the speeds are 2,
  // 0.5 and 4. The smallest and the largest of them are the ratios expected below.
  const HyxMathNurbsMultiForm line =
      FormOf(KnotsOf(1, {0, 1, 3, 4}, {2, 1, 1, 2}), {{0, 0, 0}, {2, 0, 0}, {3, 0, 0}, {3, 4, 0}});
  const HyxMultiFormAnalysis analysis = LengthOf(line);
  EXPECT_NEAR(analysis.GetLength(), 7, 1e-12);
  const Range ratios = RangeOf([&](double& min, double& max) { analysis.GetLengthParamRatios(min, max); });
  EXPECT_NEAR(ratios.first, 0.5, 1e-12);
  EXPECT_NEAR(ratios.second, 4, 1e-12);
  const Range comparisons = RangeOf([&](double& min, double& max) { analysis.GetArcLengthComparisons(min, max); });
  EXPECT_NEAR(comparisons.first, 0.5, 1e-12);
  EXPECT_NEAR(comparisons.second, 4, 1e-12);
}

// The second form is a Z whose last leg turns back.
TEST(MultiFormAnalysis, MeasuresTheControlPolygonOfOneForm) {
  // The points of both forms alternate, so the second form owns every other point from the second
  // on: (0,0), (3,0), (3,4), (5,4) and (5,0), with legs of 3, 4, 2 and 4.
  const HyxMathNurbsMultiForm forms = FormOf(
      KnotsOf(2, {0, 1, 2}, {3, 2, 3}),
      {{9, 9, 9}, {0, 0, 0}, {0, 0, 0}, {3, 0, 0}, {1, 2, 3}, {3, 4, 0}, {4, 5, 6}, {5, 4, 0}, {7, 8, 9}, {5, 0, 0}});
  HyxMultiFormAnalysis analysis(&forms);
  analysis.SetPolygoneLengthComputationMode(1);
  analysis.SetPolygoneLevelOneEnergyComputationMode(1);
  analysis.SetPolygoneLevelTwoEnergyComputationMode(1);
  analysis.SetAngleSumMode(1);
  analysis.SetC0PolygoneArcLengths(1);
  ASSERT_EQ(analysis.Run(1), 0);
  EXPECT_EQ(analysis.GetPolygoneLength(), 3 + 4 + 2 + 4);
  EXPECT_EQ(analysis.GetPolygoneLevelOneEnergy(), 9 + 16 + 4 + 16);
  // This energy sums the squared differences between successive legs: from (3,0) to (0,4) it is 9
  // + 16, from (0,4) to (2,0) it is 4 + 16, and from (2,0) to (0,-4) again 4 + 16.
  EXPECT_EQ(analysis.GetPolygoneLevelTwoEnergy(), (9 + 16) + (4 + 16) + (4 + 16));
  // The sum takes a turn as negative when it bends to the other side than the turn before it. The
  // polygon goes left, right, right, so only the middle turn is subtracted.
  EXPECT_DOUBLE_EQ(analysis.GetAngleSum(), HyxPIBY2 - HyxPIBY2 + HyxPIBY2);
  double lengths[2], total;
  // The caller provides room for one length per arc. The double knot at 1 puts the curve on the
  // third control point, which divides the legs into 3 + 4 and 2 + 4.
  analysis.GetC0PolygoneArcLengths(lengths, total);
  EXPECT_EQ(lengths[0], 7);
  EXPECT_EQ(lengths[1], 6);
  EXPECT_EQ(total, 13);
  EXPECT_EQ(analysis.GetLength(), 0);   // was not asked for
}

TEST(MultiFormAnalysis, SumsUpTurnsToBothSides) {
  const struct {
    const char* name;
    std::vector<HyxMathPoint> polygon;
    double quarterTurns;
  } cases[] = {
      {"straight on", {{0.1, 0.3, 0}, {0.4, 1.2, 0}, {0.7, 2.1, 0}, {1, 3, 0}}, 0},
      {"left, left, right, right", {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 2, 0}, {1, 2, 0}}, 1 + 1 - 1 + 1},
      {"left, on, left", {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {1, 2, 0}, {0, 2, 0}}, 1 + 1},
      {"on, left, on, right", {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {2, 1, 0}, {2, 2, 0}, {3, 2, 0}}, 1 - 1},
      {"left, back, left", {{0, 0, 0}, {1, 0, 0}, {1, 3, 0}, {1, 1, 0}, {2, 1, 0}}, 1 + 2 + 1},
      {"left at a double point, left", {{0, 0, 0}, {1, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, 1 + 1},
      {"tiny legs to the left", {{0, 0, 0}, {1e-6, 0, 0}, {1e-6, 1e-6, 0}, {0, 1e-6, 0}}, 1 + 1},
  };
  for (const auto& [name, polygon, quarterTurns] : cases) {
    const int count = static_cast<int>(polygon.size());
    // A single arc whose degree is one less than the number of points accepts a polygon of any
    // size here.
    const HyxMathNurbsMultiForm form = FormOf(KnotsOf(count - 1, {0, 1}, {count, count}), polygon);
    HyxMultiFormAnalysis analysis(&form);
    analysis.SetAngleSumMode(1);
    ASSERT_EQ(analysis.Run(0), 0);
    EXPECT_NEAR(analysis.GetAngleSum(), quarterTurns * HyxPIBY2, 1e-9) << name;
  }
}

TEST(MultiFormAnalysis, FindsTheDistanceFromAnotherForm) {
  // The ranges differ in start and length, so points are compared at the same fraction of each
  // range: 1 on the first form belongs to 7 on the second. There the bent form is 2 * 0.25 * 4 = 2
  // high.
  const HyxKnotVector knots = KnotsOf(2, {0, 2}, {3, 3}), longer = KnotsOf(2, {5, 9}, {3, 3});
  const HyxMathNurbsMultiForm straight = FormOf(knots, {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}});
  HyxMultiFormAnalysis analysis(&straight);
  // 3 control points give an odd number of samples, one of which is the middle.
  for (const int samples : {1, 101}) {
    const HyxMathNurbsMultiForm bent = FormOf(longer, {{0, 0, 0}, {1, 0, 4}, {2, 0, 0}});
    analysis.SetIsoparametricalMaxDistanceComputation(&bent, samples);
    ASSERT_EQ(analysis.Run(0), 0);
    EXPECT_DOUBLE_EQ(analysis.GetIsoparametricalMaxDistanceComputation(), 2);
  }
  const HyxMathNurbsMultiForm broken = FormOf(longer, {{0, 0, 0}, {1, 0, NAN}, {2, 0, 0}});
  analysis.SetIsoparametricalMaxDistanceComputation(&broken, 1);
  ASSERT_EQ(analysis.Run(0), 0);
  // A distance that is not a number must come out as the largest one, since ordinary comparisons
  // with it are false and would drop it unnoticed.
  EXPECT_EQ(analysis.GetIsoparametricalMaxDistanceComputation(), HUGE_VAL);
}

TEST(MultiFormAnalysis, RefusesWhatItCannotMeasure) {
  std::mt19937 random(1);
  // In degree 3 a knot of multiplicity 3 guarantees no more than that the curve is connected. Here
  // this is the last inner knot alone, while the next form has such a knot before its last inner
  // one as well.
  const HyxMathNurbsMultiForm smooth = RandomForm(random, KnotsOf(3, {0, 1, 2, 3, 4}, {4, 1, 1, 3, 4}), false);
  const HyxMathNurbsMultiForm corners = RandomForm(random, KnotsOf(3, {0, 1, 2, 3}, {4, 3, 3, 4}), false);
  EXPECT_GT(LengthOf(smooth).GetLength(), 0);   // the last inner knot may be a corner
  LengthOf(corners, 1);
  // The last leg has no length, so the curve stands still between 1 and 2 and its speed there is
  // 0.
  LengthOf(FormOf(KnotsOf(1, {0, 1, 2}, {2, 1, 2}), {{0, 0, 0}, {1, 0, 0}, {1, 0, 0}}), 1);

  HyxMultiFormAnalysis analysis(&smooth);
  for (const int form : {-1, 1}) EXPECT_EQ(analysis.Run(form), 1);
  EXPECT_EQ(analysis.Run(0), 0);
  // The knots 1 and 2 are simple, so no control point has to lie on the curve there, unlike at the
  // double knot in the polygon test. The same analysis succeeded just before, so it is this mode
  // that makes Run refuse.
  analysis.SetC0PolygoneArcLengths(1);
  EXPECT_EQ(analysis.Run(0), 1);
}

TEST(NormDerivativeFunction, IsTheSpeedOfACurve) {
  const HyxMathNurbsMultiForm curve = FormOf(KnotsOf(2, {0, 1}, {3, 3}), {{0, 0, 0}, {1.5, 0, 0}, {3, 4, 0}});
  HyxMathFunctionX* equations[3];
  curve.GetGlobalEquation(0, equations[0], equations[1], equations[2]);
  // The equations belong to the caller. Their owners are declared before the speed function and so
  // outlive it.
  const std::unique_ptr<HyxMathFunctionX> owned[] = {std::unique_ptr<HyxMathFunctionX>(equations[0]),
                                                     std::unique_ptr<HyxMathFunctionX>(equations[1]),
                                                     std::unique_ptr<HyxMathFunctionX>(equations[2])};
  const HyxNormDerivativeFunction speed(equations[0], equations[1], equations[2], HyxGetDefaultTolerance());
  // The curve is (3 t, 4 t^2, 0).
  double f, df, d2f;
  speed.Eval(0.5, 0, &f, &df, &d2f);
  EXPECT_DOUBLE_EQ(f, 5);
  // With the derivatives 3 and 8 t, the speed at 0.5 is the root of 9 + 16. Its derivative is y'
  // y'' / speed = 4 * 8 / 5, and the second one is y''^2 / speed - (y' y'')^2 / speed^3 = 12.8 -
  // 8.192.
  EXPECT_DOUBLE_EQ(df, 4 * 8 / 5.);
  EXPECT_NEAR(d2f, 64 / 5. - 32 * 32 / 125., 1e-6);
  EXPECT_EQ(speed.Eval(0.5), f);
}
