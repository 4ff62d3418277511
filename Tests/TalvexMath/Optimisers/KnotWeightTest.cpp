/*
 * Checks the weight that AssignKnotWeight gives a knot, a measure of what it costs to take one
 * copy away. The WeightOf helpers supply the workspace and turn the output argument into a return
 * value. The tests begin with the insertion ratios, go on to weights that can be worked out by
 * hand, and end with the knots that are refused. Random forms join in through a copy that is
 * inserted first and must then weigh nothing.
 */
#include "../Forms.h"
#include "ErrorOf.h"
#include "FrFLycheWeights.h"
#include "Talvex/Capture.h"
#include "Talvex/WithSetting.h"
#include <gtest/gtest.h>

namespace {

double WeightOf(const HyxKnotVector& knots, int knot, const HyxMathPoint* points, const double* weights = nullptr,
                int formCount = 1, int layout = 0, int dimension = 3) {
  std::vector<double> work(5 * knots.GetDegree() + 2);
  double weight;
  AssignKnotWeight(&knots, points, formCount, dimension, knot, layout, weights, work.data(), weight);
  return weight;
}

double WeightOf(const HyxMathNurbsMultiForm& form, int knot) {
  return WeightOf(*form.GetKnotVector(), knot, form.GetControlPoints(), form.IsRational() ? form.GetWeights() : nullptr,
                  form.GetNumberOfForms());
}

HyxKnotVector Cubic() { return KnotsOf(3, {0, 1, 2, 3}, {4, 1, 1, 4}); }

}

TEST(KnotWeight, StandsOnTheRatiosOfAnInsertion) {
  const HyxKnotVector knots = Cubic();
  std::vector<double> alphas(3), complements(3), window(6);
  double product;
  KnotInsertionAlphas(&knots, 3, 1, 1, 1, alphas.data(), complements.data(), window.data(), product);
  // The window has three knots on either side of the inserted value, without the knot 1 that is
  // already there. The ratios are therefore 1/2, 1/3 and 1/3, and the product is that of their
  // complements: 1/2 * 2/3 * 2/3 = 2/9.
  EXPECT_EQ(window, (std::vector<double>{0, 0, 0, 2, 3, 3}));
  EXPECT_EQ(alphas, (std::vector{0.5, 1.0 / 3, 1.0 / 3}));
  EXPECT_DOUBLE_EQ(product, 2.0 / 9);
  KnotInsertionAlphas(&knots, 3, 0.5, 1, 1, alphas.data(), complements.data(), window.data(), product);
  EXPECT_EQ(window, (std::vector<double>{0, 0, 0, 1, 2, 3}));
}

TEST(KnotWeight, IsZeroForACopyThatWasInsertedAndOnlyThen) {
  ForEachRandomForm([](const HyxMathNurbsMultiForm& form, std::mt19937&) {
    const Capture quiet(HyxQelOutput::GetOut());
    const HyxKnotVector& knots = *form.GetKnotVector();
    for (int knot = knots.IsPeriodic() ? 0 : 1; knot < knots.GetNumberOfArcs(); ++knot) {
      SCOPED_TRACE(knot);
      EXPECT_GT(WeightOf(form, knot), 1e-4);
      HyxMathNurbsMultiForm refined = form;
      // One more copy leaves the shape as it is, so taking it away again may cost no more than
      // rounding.
      refined.KnotInsertion(knots.Knots()[knot], knots.Multiplicities()[knot] + 1, 1e-9);
      if (refined.GetKnotVector()->IsPeriodic() != knots.IsPeriodic()) continue;   // that opened it
      EXPECT_LT(WeightOf(refined, knot), 1e-12);
    }
  });
}

TEST(KnotWeight, IsTheLargestDefectOfAllFormsInEitherLayout) {
  // Six points for each of two forms. Layout 0 puts point i of form f at 2 * i + f, layout 1 at 6
  // * f + i.
  std::vector<HyxMathPoint> inTurns(12), together(12);
  // Point 1 of the second form has the factor 4/9, and point 2 of the first 1/3. All five factors add up to 11/9.
  inTurns[2 * 1 + 1] = {11, 0, 0};
  together[6 + 1] = {11, 0, 0};
  inTurns[2 * 2] = {0, 0, 55};
  together[2] = {0, 0, 55};
  EXPECT_NEAR(WeightOf(Cubic(), 1, inTurns.data(), nullptr, 2, 0), 15, 1e-13);
  EXPECT_NEAR(WeightOf(Cubic(), 1, together.data(), nullptr, 2, 1), 15, 1e-13);
  // Two dimensions leave out the z of 55, which gave 55 * 1/3 / (11/9) = 15. What remains is 11 *
  // 4/9 / (11/9) = 4.
  EXPECT_NEAR(WeightOf(Cubic(), 1, together.data(), nullptr, 2, 1, 2), 4, 1e-13);
}

TEST(KnotWeight, OfARationalCurveIsMeasuredFromAPointNearby) {
  const HyxKnotVector knots = KnotsOf(1, {0, 1, 2}, {2, 1, 2});   // the factors are 1/2, 1, 1/2
  const HyxMathPoint points[] = {{0, 0, 0}, {0, 0, 0}, {7, 0, 0}};
  const double mild[] = {2, 3, 2}, wild[] = {2, 5, 2};
  Capture trace(HyxQelOutput::GetOut());
  EXPECT_DOUBLE_EQ(WeightOf(knots, 1, points, mild), 14.0 / (2 - 1) / 2);
  EXPECT_EQ(trace.Take(), "");
  // The middle weight is now 3 above its neighbours instead of 1, and only this call may write the
  // message.
  EXPECT_DOUBLE_EQ(WeightOf(knots, 1, points, wild), 28.0 / 2 / 2);
  EXPECT_EQ(trace.Take(), " wmin negatif in KnotWeight evaluation !!\n");
  const WithSetting fromTheCentroid(&HyxSettings::HyxOptimise_NewCP0, 1);
  EXPECT_DOUBLE_EQ(WeightOf(knots, 1, points, mild), 9.0 / (2 - 1) / 2);
}

TEST(KnotWeight, RefusesTheEndsOfAClampedVector) {
  const HyxMathPoint points[6];
  // The ranks -1 and 4 lie outside the vector, while 0 and 3 are its clamped ends. The text shows
  // which check refused each.
  for (const auto& [knot, text] :
       {std::pair{-1, "KnotIndex"}, {0, "iMove"}, {3, "LocIndex in AssignKnotWeight"}, {4, "KnotIndex"}})
    EXPECT_NE(MessageOf([&] { WeightOf(Cubic(), knot, points); }).find(text), std::string::npos) << knot;
}
