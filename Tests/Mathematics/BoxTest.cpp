#include "HyxMathBox.h"
#include <gtest/gtest.h>

namespace {

const HyxMathBox unit(0, 1, 0, 1, 0, 1), empty;

HyxMathOBB TurnedCube(const HyxMathPoint& center) {
  const HyxMathVector axes[] = {HyxMathDirection(1, 1, 0), HyxMathDirection(-1, 1, 0), HyxMathK};
  return HyxMathOBBBase(axes, {0.5, 0.5, 0.5}, center);
}

}

TEST(Box, ComparesWithOthers) {
  struct Case {
    const char* name;
    HyxMathBox box;
    int isInside, isIntersecting, isNear;   // near: within 0.5
    double squareDistance;
  };
  const Case cases[] = {
      {"itself", unit, 1, 1, 1, 0},
      {"at a corner", {1, 2, 1, 2, 1, 2}, 0, 1, 1, 0},
      {"across an edge", {1.3, 2, -2, -0.4, 0, 1}, 0, 0, 1, 0.25},
      {"far on one side", {0, 1, 3, 4, 0, 1}, 0, 0, 0, 4},
      {"empty", empty, 1, 0, 0, 0},
      {"empty by hand", {0, 1, 0.6, 0.4, 0, 1}, 1, 0, 0, 0},
      {"origin", {0, 0, 0, 0, 0, 0}, 1, 1, 1, 0},
      {"NaN", {0, std::nan(""), 0, 1, 0, 1}, 1, 0, 0, 0},
  };
  for (const auto& [name, box, isInside, isIntersecting, isNear, squareDistance] : cases) {
    SCOPED_TRACE(name);
    EXPECT_EQ(unit.IsContaining(box), isInside);
    EXPECT_EQ(unit.IsIntersecting(box), isIntersecting);
    EXPECT_EQ(box.IsIntersecting(unit, 0.5), isNear);
    EXPECT_NEAR(unit.SquareDistanceTo(box), squareDistance, 1e-15);
    EXPECT_NEAR(box.SquareDistanceTo(unit), squareDistance, 1e-15);
  }
}

TEST(Box, GrowsAndShrinks) {
  HyxMathBox box;
  box.Inflate(1e20);
  EXPECT_TRUE(box.IsEmpty());
  box.AddInside(HyxMathPoint(2, 2, 2));
  box.AddInside(empty);
  box.AddInside(HyxMathPoint(0, 3, 2));
  EXPECT_TRUE(box.IsContaining({0, 2, 2, 3, 2, 2}));
  EXPECT_EQ(box.SquareDistanceTo({3, 3, 2, 2, 2, 2}), 1);
  box.Inflate(0.5);
  box.SetToIntersection(box, unit);
  EXPECT_TRUE(box.IsEmpty());

  box.SetToIntersection({-1, 0.5, 0, 2, 0.2, 0.3}, unit);
  double x0, x1, y0, y1, z0, z1;
  box.GetExtremities(x0, x1, y0, y1, z0, z1);
  EXPECT_EQ(std::vector({x0, x1, y0, y1, z0, z1}), std::vector<double>({0, 0.5, 0, 1, 0.2, 0.3}));
}

TEST(OrientedBox, IsProvedApartByTheGapBetween) {
  const HyxMathOBB cube(unit);
  const HyxMathOBB turned = TurnedCube({1.1 + std::sqrt(0.5), 0.5, 0.5});   // its edge is 0.1 away
  EXPECT_EQ(cube.IsIntersecting(turned, 0.05), 0);
  EXPECT_EQ(cube.IsIntersecting(turned, 0.2), 1);
  EXPECT_NEAR(cube.SquareDistanceTo(turned), 0.01, 1e-15);
  HyxMathOBB larger = turned;
  larger.Inflate(0.1);
  EXPECT_EQ(cube.IsIntersecting(larger, 0), 1);
  EXPECT_EQ(cube.SquareDistanceTo(larger), 0);
  EXPECT_EQ(cube.IsIntersecting(HyxMathOBB(empty), 1), 0);
  EXPECT_EQ(cube.SquareDistanceTo(HyxMathOBB(empty)), 0);
  HyxMathOBB nothing(HyxMathBox(0, 1, 0.6, 0.4, 0, 1));
  nothing.Inflate(0.5);
  EXPECT_TRUE(nothing.IsEmpty());

  // Two bars that cross above each other's edge: only a cross product of their axes tells them apart.
  const HyxMathVector low[] = {HyxMathDirection(1, 0, 0), HyxMathDirection(0, 1, 1), HyxMathDirection(0, -1, 1)};
  const HyxMathVector high[] = {HyxMathDirection(0, 1, 0), HyxMathDirection(1, 0, 1), HyxMathDirection(-1, 0, 1)};
  const HyxMathOBBBase bar(low, {9, 1, 1}, {0, 0, 0});
  const HyxMathOBBBase crossing(high, {9, 1, 1}, {0, 0, 2.9});
  EXPECT_NEAR(std::sqrt(bar.SquareDistanceTo(crossing)), 2.9 - 2 * std::sqrt(2.0), 1e-14);
}

TEST(OrientedBoxCloud, AnswersForAllPairs) {
  HyxMathOBBCloud cloud, other;
  EXPECT_EQ(cloud.IsIntersecting(other, 1), 0);
  EXPECT_EQ(cloud.SquareDistanceTo(other), 0);
  const HyxMathOBB near[] = {HyxMathBox(5, 6, 0, 1, 0, 1), HyxMathBox(3, 4, 0, 1, 0, 1)};
  const HyxMathOBB here[] = {unit};
  cloud.SetChildren(near, 2);
  other.SetChildren(here, 1);
  EXPECT_DOUBLE_EQ(cloud.SquareDistanceTo(other), 4);
  EXPECT_EQ(cloud.IsIntersecting(other, 1.9), 0);
  cloud.Inflate(0.2);
  EXPECT_EQ(cloud.IsIntersecting(other, 1.9), 1);
}
