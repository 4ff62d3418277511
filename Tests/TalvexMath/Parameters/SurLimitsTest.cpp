/*
 * Exercises HyxSurLimits, a box of bounds in u and v, by filling, reading, comparing, combining
 * and mapping it. Bounds are mostly given as global values, which a reference splits into patch
 * numbers and local values; the expected texts show patches 10 long in u and 100 long in v. Empty
 * limits are a state of their own: reading a bound raises an error, while comparisons and Get2DBox
 * still answer.
 */
#include "HyxMathBox.h"
#include "Positions.h"
#include "Talvex/Capture.h"
#include <functional>

TEST(SurLimits, EmptyOnesHaveNoBoundsAndContainNothing) {
  const HyxSurLimits full = Box(0, 4, 0, 4);
  HyxSurLimits empty = full, limits;
  empty.SetToEmpty();
  HyxSurParam p;
  double x;
  int patch;
  for (const auto& [operation, action] : std::vector<std::pair<const char*, std::function<void()>>>{
           {"GetLow", [&] { empty.GetLow(p); }},
           {"GetHigh", [&] { empty.GetHigh(p); }},
           {"GetStartParam", [&] { empty.GetStartParam(); }},
           {"GetEndParam", [&] { empty.GetEndParam(); }},
           {"GetMiddle", [&] { empty.GetMiddle(x, x); }},
           {"GetExtremities", [&] { empty.GetExtremities(p, p); }},
           {"GetExtremities", [&] { empty.GetExtremities(x, x, x, x); }},
           {"GetLocalExtremities", [&] { empty.GetLocalExtremities(x, x, x, x, patch, patch, patch, patch); }},
           {"ApplyTransformation2D", [&] { empty.ApplyTransformation2D({}, limits); }}})
    EXPECT_TRUE(RaisesEmpty(operation, "HyxSurLimits", action));

  EXPECT_FALSE(empty.IsContaining(At(1, 1)) || empty.IsContaining(At(1, 1), 1) || empty.IsContaining(full, 1) ||
               empty.IsIntersecting(full, 1));
  EXPECT_FALSE(full.IsContaining(empty) || full.IsIntersecting(empty) || full.IsEqualU(empty));
  EXPECT_TRUE(empty == HyxSurLimits() && empty.IsEqualV(HyxSurLimits()) && empty != full);
  // The box starts out valid, so the check below fails if Get2DBox leaves it as it was.
  HyxMathBox2D box{0, 1, 0, 1};
  empty.Get2DBox(box);
  EXPECT_GT(box.LowU, box.HighU);
  EXPECT_EQ(Printed(empty), "empty HyxSurLimits\n");
}

TEST(SurLimits, HoldGlobalBoundsAndGiveLocalCorners) {
  const HyxSurLimits limits(At(25, 40), At(3, 360), HyxVerificationOn);
  EXPECT_EQ(limits, Box(3, 25, 40, 360));
  // Each pair is a local value, then its patch number, in the order low u, low v, high u, high v:
  // {5, 3} is 2 * 10 + 5 = 25, and {60, 4} is 3 * 100 + 60 = 360.
  EXPECT_EQ(limits, HyxSurLimits({3, 1}, {40, 1}, {5, 3}, {60, 4}, &patches, HyxVerificationOff));
  EXPECT_EQ(Printed(limits), "HyxSurLimits:{(1,3)<u<(3,5) & (1,40)<v<(4,60)}");

  std::array<double, 4> x;
  std::array<int, 4> patch;
  limits.GetLocalExtremities(x[0], x[1], x[2], x[3], patch[0], patch[1], patch[2], patch[3]);
  EXPECT_EQ(x, (std::array<double, 4>{3, 40, 5, 60}));
  EXPECT_EQ(patch, (std::array{1, 1, 3, 4}));
  limits.GetMiddle(x[0], x[1]);
  EXPECT_EQ(At(x[0], x[1]), At(14, 200));
  HyxMathBox2D box;
  limits.Get2DBox(box);
  EXPECT_EQ(Box(box.LowU, box.HighU, box.LowV, box.HighV), limits);
}

TEST(SurLimits, TraceReversedBoundsAndKeepThem) {
  Capture errors(HyxQelOutput::GetErr());
  HyxSurLimits limits;
  // On empty limits, setting one corner sets both, which gives the point (1, 2). The low u of 15
  // set next then exceeds the high u of 1: GetExtremities reports it on the error output, but
  // returns the bounds unswapped.
  limits.SetHigh(At(1, 2));
  EXPECT_EQ(limits, Box(1, 1, 2, 2));
  limits.SetLow(At(15, 0));
  std::array<double, 4> x;
  limits.GetExtremities(x[0], x[1], x[2], x[3]);
  EXPECT_EQ(x, (std::array<double, 4>{15, 0, 1, 2}));
  EXPECT_EQ(errors.Take(), "erreur dans HyxSurLimits::GetExtremities(double ..,,,) \n");
}

TEST(SurLimits, CompareWithAndWithoutTolerance) {
  const HyxSurLimits limits = Box(5, 15, 50, 150);
  for (const auto& [u, v, gap] :
       {std::tuple{5.0, 150.0, 0.0}, {4.5, 100, 0.5}, {16, 100, 1}, {10, 48, 2}, {10, 150.5, 0.5}}) {
    SCOPED_TRACE(Printed(At(u, v)));
    const HyxSurLimits reaching(At(10, 100), At(u, v), HyxVerificationOn);
    const HyxSurLimits point = Box(u, u, v, v);
    EXPECT_EQ(limits.Contains(At(u, v)), gap == 0);
    EXPECT_EQ(limits.IsContaining(reaching), gap == 0);
    EXPECT_EQ(limits.IsIntersecting(point), gap == 0);
    EXPECT_EQ(limits.IsContaining(At(u, v), 0.5), gap <= 0.5);
    EXPECT_EQ(limits.IsContaining(reaching, 0.5), gap <= 0.5);
    // The tolerance counts for both boxes here, so 0.5 bridges a gap of 1 but not one of 2.
    EXPECT_EQ(limits.IsIntersecting(point, 0.5), gap <= 1);
  }
  const HyxSurLimits near = Box(5, 15 + HyxFunctionEpsg() / 2, 50 + HyxFunctionEpsg() * 2, 150);
  EXPECT_TRUE(limits.IsEqualU(near));
  EXPECT_FALSE(limits.IsEqualV(near));
}

TEST(SurLimits, GrowUniteAndIntersect) {
  HyxSurLimits limits;
  limits.AddInside(At(12, 5));
  limits.AddInside(HyxMathPoint2D(3, 105));
  limits.AddInside(HyxSurParam(20, 1, &onePatch));
  limits.AddInside(HyxSurLimits({0, 2}, {4, 3}, &onePatch, HyxVerificationOff));
  EXPECT_EQ(limits, Box(0, 20, 1, 105));
  EXPECT_EQ(limits.GetReference(), &patches);
  // Empty limits add no bounds, yet their default reference replaces the one held so far.
  limits.AddInside(HyxSurLimits());
  EXPECT_EQ(limits, Box(0, 20, 1, 105));
  EXPECT_EQ(limits.GetReference(), &HyxGetDefaultSurParamReference());

  limits.SetToUnion(Box(0, 1, 2, 3), Box(4, 5, 0, 1));
  EXPECT_EQ(limits, Box(0, 5, 0, 3));
  EXPECT_EQ(limits.GetReference(), &HyxGetDefaultSurParamReference());
  // The result is also an operand. Boxes that share just the edge u = 5 meet in a box without
  // width, which does not count as empty.
  limits.SetToIntersection(Box(5, 6, 1, 9), limits);
  EXPECT_EQ(limits, Box(5, 5, 1, 3));
  EXPECT_EQ(limits.GetReference(), &patches);
  limits.SetToIntersection(limits, Box(0, 9, 4, 5));
  EXPECT_TRUE(limits.IsEmpty());
}

TEST(SurLimits, EncloseAllFourCornersOfTheirImage) {
  HyxSurLimits limits = Box(0, 2, 0, 1);
  // The map takes (u, v) to (u - v + 10, u + v). The low and high corners alone would give u from
  // 10 to 11; the other two, (0, 1) and (2, 0), map to u = 9 and u = 12.
  limits.ApplyTransformation2D({{1, 1, -1, 1, 10, 0}}, limits);
  EXPECT_EQ(limits, Box(9, 12, 0, 3));
  EXPECT_EQ(limits.GetReference(), &patches);
}

TEST(SurLimits, MapABoxOrAnIntervalInProportion) {
  const HyxSurLimits target = Box(8, 24, 0, 400);
  HyxSurParam result;
  target.GetEquivalentParam(Box(0, 4, 0, 4), At(1, 3), result);
  EXPECT_EQ(result, At(12, 300));
  target.GetEquivalentParam(HyxSurLimits(), At(1, 1), result);
  EXPECT_EQ(result, At(12, 300));
  target.GetEquivalentParam(Box(1, 1, 0, 4), At(1, 2), result);   // no length in u
  EXPECT_EQ(result, At(8, 200));

  // The iso direction names the parameter that keeps its value from the position passed in, here
  // (9, 7). The other is scaled: 3 of 0 to 4 gives v = 300 or u = 20. A source without length
  // gives the low bound.
  for (const auto& [source, iso, expected] : {std::tuple{Interval(0, 4), HyxIsoU, At(9, 300)},
                                              {Interval(0, 4), HyxIsoV, At(20, 7)},
                                              {Interval(0, 4), HyxIsoNone, At(9, 7)},
                                              {Interval(3, 3), HyxIsoV, At(8, 7)}}) {
    target.GetEquivalentParam(source, At(3), iso, At(9, 7), result);
    EXPECT_EQ(result, expected);
  }
  Box(0, 49, 0, 1).GetEquivalentParam(Interval(0, 49), At(1), HyxIsoV, At(0, 0), result);   // 49 * (1 / 49) is not 1
  EXPECT_EQ(result.GetParamU(), 1);
}

TEST(SurLimits, ContainAnImageUpToWholePeriods) {
  using Move = std::array<double, 2>;
  // The map is also an output: on success it holds the move less the whole periods, so 85 becomes
  // 85 - 2 * 40 = 5. On failure it stays unchanged. With a move of 73 the image spans 74 to 75,
  // then 34 to 35, then -6 to -5, and none of these fits into 0 to 30.
  for (const auto& [name, move, periods, contained, moveAfter] :
       std::vector<std::tuple<const char*, Move, Move, int, Move>>{
           {"as it is", {5, 5}, {40, 400}, 1, {5, 5}},
           {"in u", {85, 5}, {40, 0}, 1, {5, 5}},
           {"in v", {5, -395}, {40, 400}, 1, {5, 5}},
           {"in both", {-35, 405}, {40, 400}, 1, {5, 5}},
           {"v is not periodic", {45, 405}, {40, 0}, 0, {45, 405}},
           {"in the gap of every period in u", {73, 405}, {40, 400}, 0, {73, 405}}}) {
    SCOPED_TRACE(name);
    HyxMathTransformation2D map{{1, 0, 0, 1, move[0], move[1]}};
    EXPECT_EQ(Box(0, 30, 0, 300).IsContaining(Box(1, 2, 1, 2), map, periods[0], periods[1], 0.5), contained);
    EXPECT_EQ((Move{map.c[4], map.c[5]}), moveAfter);
  }
}
