/*
 * Compares the two-double number type with long double, on B-spline basis functions and their
 * first two derivatives and on vector lengths, and allows errors far below the precision of a
 * double.
 */
#include "../../../Talvex/GeometricImpl.m/SplineMethods/HyxWideReal.h"
#include "HyxArcBasis.h"
#include "TalvexMath/Forms.h"
#include <gtest/gtest.h>

// Where the library computes with long doubles, it has no use for two doubles. They are tested everywhere.

namespace {

constexpr long double digits = 1e-18L;   // a double has 1e-16

// A cast to double keeps only the leading part, so this subtracts that part while still in
// two-double arithmetic and adds the small rest as a long double.
long double ValueOf(HyxTwoDoubles number) {
  const double high = static_cast<double>(number);
  return static_cast<long double>(high) + static_cast<double>(number - high);
}

}

TEST(TwoDoubles, GiveTheBSplinesThatLongDoublesGive) {
  std::mt19937 random(1);
  constexpr int order = 2;
  for (const int degree : {1, 3, 9, 25}) {
    SCOPED_TRACE(degree);
    const HyxKnotVector knots = RandomKnots(random, degree, false);
    for (int arc = 0; arc < knots.GetNumberOfArcs(); ++arc) {
      constexpr double third = 1.0 / 3;
      const HyxArcBasis<int, int, HyxTwoDoubles> basis(knots.GetFlatKnots(), degree, arc, third, order);
      const HyxArcBasis<int, int, long double> expected(knots.GetFlatKnots(), degree, arc, third, order);
      for (int k = 0; k <= order; ++k) {
        const long double largest = std::ranges::max(std::span(expected[k], degree + 1));
        for (int i = 0; i <= degree; ++i)
          EXPECT_LE(std::abs(ValueOf(basis[k][i]) - expected[k][i]), 10 * digits * largest) << k << ", " << i;
      }
    }
  }
}

TEST(TwoDoubles, HaveTheLengthsThatLongDoublesHave) {
  // The last pair defeats a length that squares its input in plain doubles, since the square of
  // 2e-200 is 4e-400 and underflows to 0.
  const std::pair<double, double> vectors[] = {{3, -4}, {0, -1}, {1, 0}, {1, 1e-12}, {-0.1, 0.7}, {2e-200, 1e-200}};
  for (const auto& [a, b] : vectors) {
    const long double expected = HyxLengthOf(static_cast<long double>(a), static_cast<long double>(b));
    EXPECT_LE(std::abs(ValueOf(HyxLengthOf(HyxTwoDoubles(a), HyxTwoDoubles(b))) - expected), digits * expected) << a;
  }
}
