/*
 * Checks the flat list of knots and the first vertex of each arc on a clamped and a periodic
 * vector.
 */
#include "TalvexMath/Forms.h"
#include <gtest/gtest.h>

TEST(FlatKnots, RepeatTheKnotsAndUnrollAPeriod) {
  const HyxKnotVector clamped = KnotsOf(2, {0, 1, 3}, {3, 2, 3}), periodic = KnotsOf(3, {0, 1, 3}, {2, 1, 2}, true);
  EXPECT_EQ(clamped.GetFlatKnots().values, (std::vector<double>{0, 0, 0, 1, 1, 3, 3, 3}));
  EXPECT_EQ(clamped.GetFlatKnots().firstVertex, (std::vector{0, 2}));
  // With a period of 3, the knot 1 comes back as -2 and 4.
  EXPECT_EQ(periodic.GetFlatKnots().values, (std::vector<double>{-3, -2, 0, 0, 1, 3, 3, 4, 6}));
  EXPECT_EQ(periodic.GetFlatKnots().firstVertex, (std::vector{0, 1}));
}
