/*
 * Checks the first two derivatives of v / |v| against central differences along a curve and
 * against exact values, in the vector form and the array form.
 */
#include "HyxDerivNormedVector.h"
#include <gtest/gtest.h>

TEST(NormedVector, DerivativesAgreeWithDifferences) {
  const HyxMathVector v(1, 2, -2), first(0.5, -1, 3), second(2, 0.3, 1);
  // A curve whose first and second derivatives at t = 0 are first and second.
  const auto unitAt = [&](double t) { return HyxMathDirection(v + t * first + t * t / 2 * second); };
  const double h = 1e-4;
  HyxMathVector result;
  // The return value is 1 / |v|, with |v| = 3.
  EXPECT_DOUBLE_EQ(HyxDerivNormedVector(v, first, result), 1.0 / 3);
  EXPECT_LT((result - (unitAt(h) - unitAt(-h)) / (2 * h)).Norm(), 1e-7);
  EXPECT_DOUBLE_EQ(HyxSecondDerivNormedVector(v, first, second, result), 1.0 / 3);
  EXPECT_LT((result - (unitAt(h) - 2 * unitAt(0) + unitAt(-h)) / (h * h)).Norm(), 1e-6);
}

TEST(NormedVector, OfArraysAndOfANullVector) {
  using Array = std::array<double, 3>;
  const Array null = {}, x = {2, 0, 0}, y = {0, 4, 0};
  Array result;
  HyxDerivNormedVector(x.data(), y.data(), result.data());
  EXPECT_EQ(result, (Array{0, 2, 0}));
  // A null vector has no direction; its derivatives come out as zero instead of NaN.
  HyxSecondDerivNormedVector(null.data(), y.data(), x.data(), result.data());
  EXPECT_EQ(result, null);
  HyxSecondDerivNormedVector(x.data(), y.data(), null.data(), result.data());
  // The direction turns at the rate 4 / 2 = 2, so it is pulled back by 2 squared.
  EXPECT_EQ(result, (Array{-4, 0, 0}));
  HyxDerivNormedVector(null.data(), y.data(), result.data());
  EXPECT_EQ(result, null);
}
