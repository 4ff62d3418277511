/*
 * Checks the B-splines of an arc and their derivatives with central differences: the derivative of
 * order k at a local parameter against the change of order k - 1 over a step to either side. The
 * first test takes the basis itself, the second the curves built on it.
 */
#include "HyxArcBasis.h"
#include "TalvexMath/Forms.h"
#include <gtest/gtest.h>

// Each derivative is held against the differences of the one before it. Degree 40 needs the heap.
TEST(ArcBasis, GivesTheBSplinesAndDerivativesOfAnyOrder) {
  std::mt19937 random(1);
  for (const int degree : {1, 2, 3, 7, 40}) {
    SCOPED_TRACE(degree);
    const HyxKnotVector knots = RandomKnots(random, degree, false);
    constexpr int order = 5;
    constexpr double local = 0.25, step = 1e-6;
    for (int arc = 0; arc < knots.GetNumberOfArcs(); ++arc) {
      HyxWithDegree(degree, [&](auto fixed) {
        const auto at = [&](double t) { return HyxArcBasis(knots, fixed, arc, t, order); };
        const auto basis = at(local), before = at(local - step), after = at(local + step);
        const std::vector<long double> expected = BasisAt(knots, knots.Knots()[arc] + local);
        for (int i = 0; i <= degree; ++i) EXPECT_NEAR(basis[0][i], expected[basis.GetFirstVertex() + i], 1e-13);
        for (int k = 1; k <= order; ++k) {
          // The derivatives of the B-splines sum to 0, so the largest is 0 only when all vanish.
          // At degree 1 and order 2 the tolerance is then 0, and the equal first derivatives on
          // both sides must cancel exactly.
          const double largest = std::ranges::max(std::span(basis[k], degree + 1));
          for (int i = 0; i <= degree; ++i)
            EXPECT_NEAR(basis[k][i], (after[k - 1][i] - before[k - 1][i]) / (2 * step), 1e-6 * largest);
        }
      });
    }
  }
}

TEST(ArcBasis, GivesTheThirdDerivativeOfCurves) {
  ForEachRandomForm([](HyxMathNurbsMultiForm& form, std::mt19937&) {
    const HyxKnotVector& knots = *form.GetKnotVector();
    const HyxControlPolygon polygon{form.GetControlPoints(), form.GetWeights(), form.GetNumberOfCPsByForm(), 2};
    constexpr double step = 1e-6;
    HyxMathVector jets[3][4];
    // Jets 0, 1 and 2 are taken at 0.25 - step, 0.25 and 0.25 + step in the last arc.
    for (int i = 0; i < 3; ++i) {
      HyxEvalArc(
          HyxArcBasis(knots, knots.GetDegree(), knots.GetNumberOfArcs() - 1, 0.25 + (i - 1) * step, HyxFixed<3>()),
          polygon, jets[i]);
    }
    EXPECT_LT((jets[1][3] - (jets[2][2] - jets[0][2]) / (2 * step)).Norm(), 1e-6 * (1 + jets[1][3].Norm()));
  });
}
