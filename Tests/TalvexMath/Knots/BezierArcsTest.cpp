// The quick way for Bezier arcs, alone or sharing tangents, against the B-splines that serve all arcs.
#include "HyxBezierEval.h"
#include <gtest/gtest.h>

namespace {

// Three arcs of unlike lengths, or the first one alone.
HyxKnotVector ArcsOf(int degree, bool isPeriodic, int count, int multiplicity) {
  const double knots[] = {1, 3, 3.5, 5};
  std::vector<int> multiplicities(count + 1, multiplicity);
  // The ends of a clamped vector have degree + 1 copies, so the given multiplicity shows only at
  // inner knots or in a periodic vector.
  if (!isPeriodic) multiplicities.front() = multiplicities.back() = degree + 1;
  return HyxKnotVector(degree, isPeriodic, count + 1, knots, multiplicities.data());
}

template <class Check> void ForEachVector(bool isPeriodic, Check check) {
  for (int degree = 1; degree <= 25; ++degree) {
    for (const int count : {1, 3}) {
      check(ArcsOf(degree, isPeriodic, count, degree));
      if (degree > 3) check(ArcsOf(degree, isPeriodic, count, degree - 1));
    }
  }
}

}

TEST(BezierArcs, GiveTheJetsOfTheirBSplines) {
  ForEachVector(/*isPeriodic=*/false, [](const HyxKnotVector& knots) {
    // The quick way is for Bezier arcs, so a vector without them ends the check here.
    ASSERT_TRUE(knots.HasBezierArcs());
    const int degree = knots.GetDegree(), count = knots.GetNumberOfControlPoints();
    std::vector<HyxMathPoint> points;
    std::vector<double> weights;
    for (int i = 0; i < count; ++i) {
      points.emplace_back(100 + std::sin(3 * i), std::cos(2 * i), std::sin(i * i));
      // The weights lie between 0.5 and 1.5, so the denominator of the rational form can't vanish.
      weights.push_back(1 + 0.5 * std::sin(5 * i));
    }
    for (int arc = 0; arc < knots.GetNumberOfArcs(); ++arc) {
      const double length = knots.Knots()[arc + 1] - knots.Knots()[arc];
      // Ratios 0 and 1 reach the knots themselves, where the arc given still decides which
      // polynomials are evaluated.
      for (const double ratio : {0.0, 0.3, 0.5, 0.8, 1.0}) {
        for (const double* itsWeights : {static_cast<const double*>(nullptr), std::as_const(weights).data()}) {
          HyxMathVector jet[4], expected[4];
          const double local = ratio * length;
          HyxEvalBezierArc<3>({knots, arc}, points.data(), itsWeights, local, jet);
          // Flat knots lead to the general B-splines, taken at the same arc and local parameter.
          HyxEvalArc(HyxArcBasis(knots.GetFlatKnots(), degree, arc, local, HyxFixed<3>()),
                     {points.data(), itsWeights, count}, expected);
          for (int k = 0; k <= 3; ++k) {
            // Each derivative brings a factor in degree / length, so the tolerance grows along: at
            // degree 3, length 2 and k = 2 it is 9e-12.
            const double largest = std::pow(2 * degree / length, k);   // of a derivative of the order k
            EXPECT_LT((jet[k] - expected[k]).Norm(), 1e-12 * largest)
                << "degree " << degree << ", arc " << arc << ", order " << k << " at " << ratio;
          }
        }
      }
    }
  });
}

TEST(BezierArcs, GiveTheirBSplinesToo) {
  const auto check = [](const HyxKnotVector& knots) {
    ASSERT_TRUE(knots.HasBezierArcs());
    const int degree = knots.GetDegree();
    for (int arc = 0; arc < knots.GetNumberOfArcs(); ++arc) {
      const double length = knots.Knots()[arc + 1] - knots.Knots()[arc];
      const HyxArcBasis quick(knots, degree, arc, 0.3 * length, 3);
      const HyxArcBasis expected(knots.GetFlatKnots(), degree, arc, 0.3 * length, 3);
      // Entry i of either basis belongs to vertex GetFirstVertex() + i, so the values below
      // compare the same B-splines only if this agrees.
      EXPECT_EQ(quick.GetFirstVertex(), expected.GetFirstVertex());
      for (int k = 0; k <= 3; ++k) {
        for (int i = 0; i <= degree; ++i)
          EXPECT_NEAR(quick[k][i], expected[k][i], 1e-14 * std::pow(2 * degree / length, k)) << degree << ' ' << k;
      }
    }
  };
  ForEachVector(/*isPeriodic=*/false, check);
  ForEachVector(/*isPeriodic=*/true, check);
}
