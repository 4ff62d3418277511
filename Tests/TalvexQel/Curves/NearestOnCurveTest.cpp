// The position of a point is the nearest of all, on curves that are made to mislead a search.
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Nurbs.h"
#include <random>

namespace {

// One difficult curve, given by its degree, control points and weights. It holds no knots, because
// the test derives them from the degree and the number of points.
struct Hard {
  const char* name;
  int degree;
  std::vector<HyxMathPoint> points;
  // Empty for a curve that isn't rational. Otherwise there must be one weight for each control
  // point.
  std::vector<double> weights = {};
};

std::vector<HyxMathPoint> Polygon(int count, auto pointAt) {
  std::vector<HyxMathPoint> points;
  for (int i = 0; i < count; ++i) points.push_back(pointAt(i));
  return points;
}

std::vector<Hard> HardCurves() {
  // Half a radian per point makes about 12.6 points a turn, and the radius grows by 1e-4 per
  // point, so neighbouring turns lie only about 1.26e-3 apart. 1000 points go round some 79 times.
  const auto onSpiral = [](int i) { return (5 + 1e-4 * i) * HyxMathPoint(std::cos(i / 2.0), std::sin(i / 2.0), 0); };
  return {
      {"hairpin", 3, {{0, 0, 0}, {100, 0, 0}, {90, 1.5e-3, 0}, {0, 1.5e-3, 0}}},
      {"cusp", 3, {{0, 0, 0}, {1, 1, 0}, {0, 1, 0}, {1, 0, 0}}},
      {"standstill", 3, {{0, 0, 0}, {1, 1, 0}, {1, 1, 0}, {1, 1, 0}, {1, 1, 0}, {0, 0.002, 0}}},
      {"corners", 1, Polygon(40, [](int i) { return HyxMathPoint(i % 2, 4e-4 * i, 0); })},
      {"heavy weights", 3, {{0, 0, 0}, {5, 0, 0}, {-3, 1e-3, 0}, {9, 2e-3, 0}}, {1, 1e4, 1e4, 1e-2}},
      {"one arc that winds", 15, Polygon(16, [](int i) { return HyxMathPoint(i % 2 ? 500 : -500, 1e-3 * i, 0); })},
      {"spiral", 3, Polygon(1000, onSpiral)},
  };
}

using NearestOnCurve = WithFactory;

// The true nearest place isn't known here, so the test uses a bound: a point that was moved off
// the curve by some distance has a nearest place no farther away than that. A search that settles
// on a merely local minimum can exceed it.
TEST_F(NearestOnCurve, IsNoFartherThanWhereThePointWasTakenFrom) {
  // The fixed seed repeats the same draws in each run, so that a failure can be reproduced.
  std::mt19937 random(1);
  std::uniform_real_distribution<double> unit;
  for (const auto& [name, degree, points, weights] : HardCurves()) {
    SCOPED_TRACE(name);
    const int count = int(points.size());
    // With single inner knots, a curve has as many arcs as control points less its degree: 997 for
    // the spiral, but 1 for the curve of degree 15 with its 16 points.
    const HyxCurve* const curve = Creator::GetFactoryProtectedInterface(factory)->CreateNurbsCurveBasic(
        HyxKnotVector(degree, 0, count - degree, 0.0, 1.0), !weights.empty(), {count, points.data()}, weights.data(),
        HyxParameterizationNew, 1);
    HyxMathBox box = curve->GetBoundingBox();
    box.Inflate(1e-9);

    for (int i = 0; i < 40; ++i) {
      // Each fourth ratio is raised to the power 8, which presses it against an end: 0.5 becomes
      // about 0.004. Of these, the rounds 0, 8, 16 are then mirrored to the end of the curve, and
      // 4, 12, 20 stay near its start.
      const double ratio = std::pow(unit(random), i % 4 ? 1 : 8);
      // Odd rounds take a point of the curve itself, the others one up to 9e-4 beside it, which
      // GetParam must still accept.
      const double aside = i % 2 ? 0 : 9e-4 * unit(random);
      const HyxMathPoint source = curve->EvalPoint(HyxCrvParam(i % 8 ? ratio : 1 - ratio, curve->GetLimits()));
      const HyxMathPoint point = source + aside * HyxMathDirection(unit(random) - 0.5, unit(random) - 0.5, 0);
      HyxCrvParam found;
      ASSERT_TRUE(curve->GetParam(point, found)) << ratio;
      EXPECT_LE(curve->EvalPoint(found).DistanceTo(point), aside + 1e-8) << ratio;
      // The source is checked and not the moved point, which may rightly lie outside. A box
      // without extent stands for it.
      EXPECT_TRUE(box.IsContaining({source.x, source.x, source.y, source.y, source.z, source.z}));
    }
  }
}

// Searches half a turn that begins at -0.2, 0.9 or 3.1 turns. The answer must be the parameter
// within these limits, not that of the same place in the curve's own turn.
TEST_F(NearestOnCurve, IsFoundInLimitsThatLieAcrossTheSeamOrInAnotherTurn) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  const HyxCurve* const curves[] = {creator.CreateCircle(2), creator.CreateEllipse(5, 3, HyxMathOJK),
                                    Loop.MakeCurve(creator)};
  for (const HyxCurve* curve : curves) {
    for (const double turns : {-0.2, 0.9, 3.1}) {
      SCOPED_TRACE(turns);
      const auto at = [&](double ratio) { return HyxCrvParam(turns + ratio, curve->GetMaxLimits()); };
      const HyxCrvLimits limits(at(0), at(0.5), HyxVerificationOn);
      HyxCrvParam found;
      for (const double ratio : {0.0, 0.05, 0.45}) {
        ASSERT_TRUE(curve->GetParam(curve->EvalPoint(at(ratio)), found, limits));
        EXPECT_NEAR(found.GetParam(), at(ratio).GetParam(), 1e-9);
      }
      // 0.6 lies 0.1 turns past the end of the limits, and one turn earlier, at -0.4, it lies
      // before their start. So no turn offers a solution.
      EXPECT_FALSE(curve->GetParam(curve->EvalPoint(at(0.6)), found, limits));
    }
  }
}

// Limits longer than a turn may hold a place more than once: from -0.1 to 1.2, the place 0.95 also
// appears as -0.05. The search must then prefer the turn of the curve's maximal limits.
TEST_F(NearestOnCurve, LiesInTheOwnTurnWhereTheSearchedLimitsHoldIt) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxCurve* const curves[] = {creator.CreateCircle(2, HyxMathOIJ, 1, 1 + Hyx2PI), creator.CreateEllipse(5, 3),
                              Loop.MakeCurve(creator)};
  const struct {
    const char* name;
    double from, to, at, due;   // in turns
  } cases[] = {
      {"a little more than a turn", -0.1, 1.2, 0.95, 0.95},
      {"many turns", -3, 4.5, 0.7, 0.7},
      {"up to the end, but for rounding", -0.1, 1 - 1e-12, 0.95, 0.95},
      {"two turns, typed with a few decimals", -1, 1 - 1e-4, 0.95, 0.95},
      {"at the seam, whose end the own limits hold", -0.1, 1.2, 0, 1},
      {"more than a turn, but not the whole own one", 0.3, 1.6, 0.2, 1.2},
  };
  for (HyxCurve* const curve : curves) {
    const HyxCrvLimits whole = curve->GetMaxLimits();
    const auto at = [&](double turns) { return HyxCrvParam(turns, whole); };
    // Narrows the curve's own limits to the last 0.4 turns, which makes 1 and not 0 the due answer
    // at the seam. The place 0.2 lies outside them and must be found all the same, because the
    // search is given limits of its own.
    curve->SetLimits({at(0.6), at(1), HyxVerificationOn});
    for (const auto& [name, from, to, place, due] : cases) {
      HyxCrvParam found;
      ASSERT_TRUE(curve->GetParam(curve->EvalPoint(at(place)), found, {at(from), at(to), HyxVerificationOn})) << name;
      EXPECT_NEAR(found.GetParam(), at(due).GetParam(), 1e-9) << curve->IsQelKb()->IsA() << ", " << name;
    }
  }
}

// A point that rounding puts just before the seam must give the start, although the searched
// limits would also allow the parameter slightly below it. Farther away from the seam, the exact
// parameter is due.
TEST_F(NearestOnCurve, IsTheStartForARoundedPointIfTheSearchedLimitsBeginBeforeIt) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  for (const HyxCurve* curve : {static_cast<HyxCurve*>(creator.CreateCircle(2, HyxMathOIJ, 1, 1 + Hyx2PI)),
                                static_cast<HyxCurve*>(Loop.MakeCurve(creator))}) {
    const HyxCrvLimits whole = curve->GetLimits();
    const double start = whole.GetLowParam(), end = whole.GetHighParam();
    // The parameter step that moves a point by 1e-6 along the curve. On the circle of radius 2 the
    // speed is 2, so the step is 5e-7.
    const double unit = 1e-6 / curve->EvalFirstDeriv(whole.GetStartParam()).Norm();
    const struct {
      double at, from, to, due;
    } cases[] = {
        {start - unit, start - 1e-3, end + 1e-3, start},
        {start - unit, start - 1, start + 1, start},
        {start - 50 * unit, start - 1, start + 1, start - 50 * unit},
        {start + unit, start - 1, start + 1, start + unit},
    };
    for (const auto& [at, from, to, due] : cases) {
      HyxCrvParam found;
      ASSERT_TRUE(curve->GetParam(curve->EvalPoint(curve->CreateParam(at)), found,
                                  {curve->CreateParam(from), curve->CreateParam(to), HyxVerificationOn}));
      // The tolerance is a hundredth of the step, so that the start can't pass for the place one
      // unit beside it.
      EXPECT_NEAR(found.GetParam(), due, unit / 100) << curve->IsQelKb()->IsA() << ", searched from " << from;
    }
  }
  const HyxCurve* const closed = Ring.MakeCurve(creator);   // it isn't periodic
  HyxCrvParam found;
  // The limits reach 1e-3 beyond 0 and 4 pi, the two ends at which the closed curve meets itself.
  // The answer must be exactly 0, not just close to it.
  ASSERT_TRUE(closed->GetParam({2, -5e-7, 0}, found,
                               {closed->CreateParam(-1e-3), closed->CreateParam(4 * HyxPI + 1e-3), HyxVerificationOn}));
  EXPECT_EQ(found.GetParam(), 0);
}

// Start and end of a closed curve are the same point, so a rule has to choose. The start is due
// even if the limits hold neither, and the end if they hold only that.
TEST_F(NearestOnCurve, IsTheStartOfAClosedCurveUnlessItsLimitsHoldOnlyTheEnd) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  // Lengths round the pipe serve as its first parameter: 6 pi is the circumference at radius 3, so
  // the line from 7 to 7 + 6 pi closes after one turn.
  HyxSurface* const pipe = creator.CreateCylinder(HyxMathOIJK, 3, 0, Hyx2PI, 0, 5);
  HyxCurve* const curves[] = {creator.CreateCircle(10), creator.CreateEllipse(5, 3, HyxMathOJK, 1, 1 + Hyx2PI),
                              Loop.MakeCurve(creator), creator.CreateSimCurve(creator.CreateCircle(2)),
                              creator.CreatePLine(pipe->CreateParam(7, 1), pipe->CreateParam(7 + 6 * HyxPI, 1), pipe)};
  for (HyxCurve* const curve : curves) {
    SCOPED_TRACE(curve->IsQelKb()->IsA());
    const HyxCrvLimits whole = curve->GetMaxLimits();
    const double start = whole.GetLowParam(), end = whole.GetHighParam();
    const double besideSeam = 5e-4 / curve->EvalFirstDeriv(whole.GetStartParam()).Norm();
    const double rounded = besideSeam / (end - start);   // an end of limits that were rounded
    // Here from and to are fractions of the whole turn, while at and due are parameters. If the
    // limits begin slightly after the start, their low end is due, even where they hold the end of
    // the curve as well.
    const struct {
      double from, to, at, due;
    } cases[] = {
        {0, 1, end, start},
        {0, 0.25, end, start},
        {0, 0.25, end - besideSeam, start},
        {0.75, 1, start, end},
        {0.75, 1, start + besideSeam, end},
        {rounded, 1, start, start + besideSeam},
        {rounded, 1 - rounded / 2, end, start + besideSeam},
        {0.2, 0.4, end, start},
    };
    for (const auto& [from, to, at, due] : cases) {
      curve->SetLimits({HyxCrvParam(from, whole), HyxCrvParam(to, whole), HyxVerificationOn});
      HyxCrvParam found;
      ASSERT_TRUE(curve->GetParam(curve->EvalPoint(curve->CreateParam(at)), found));
      EXPECT_NEAR(found.GetParam(), due, 1e-9) << "with limits from " << from << " to " << to;
      // A search within explicit limits can only give a place that they hold, and the start isn't
      // held by those from 0.2 to 0.4. The comparison is exact because from is a copy of rounded.
      if (from != rounded) continue;
      ASSERT_TRUE(curve->GetParam(curve->EvalPoint(curve->CreateParam(at)), found, curve->GetLimits()));
      EXPECT_NEAR(found.GetParam(), due, 1e-9) << "within the limits from " << from << " to " << to;
    }
  }
}

TEST_F(NearestOnCurve, IsFoundWithinTheLimitsOfACurveThatGoesRoundBeyondThem) {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  const HyxMathLine axis(HyxMathO, HyxMathK);
  // Pitch 0 keeps the helix flat, and 9 radians are more than one turn.
  HyxCurve* const spiral = creator.CreateHelix(axis, {10, 0, 0}, /*start=*/0, /*end=*/9, /*pitch=*/0, 1, /*growth=*/2);
  HyxSurface* const pipe = creator.CreateCylinder(HyxMathOIJK, 3, 0, Hyx2PI, 0, 5);
  HyxCurve* const ring = creator.CreatePLine(pipe->CreateParam(0, 1), pipe->CreateParam(40, 1), pipe);
  // One turn is 6 pi, about 18.85, so 20 is the same place as 1.15. The search must not return the
  // latter, which lies outside the limits.
  ring->SetLimits({20, 30, ring->GetParamReference()});   // in the second turn
  for (const HyxCurve* curve :
       {static_cast<HyxCurve*>(creator.CreateProcCurve(new HyxProcOffsetTabProfileDef(spiral, HyxMathK, 0.3, 1, -1))),
        ring}) {
    for (const double ratio : {0.0, 0.4, 1.0}) {
      for (const double aside : {0.0, 5e-4}) {
        const HyxCrvParam due(ratio, curve->GetLimits());
        HyxCrvParam found;
        // K is at right angles to both curves, so the shift doesn't move the nearest place along
        // them.
        ASSERT_TRUE(curve->GetParam(curve->EvalPoint(due) + aside * HyxMathK, found));
        EXPECT_NEAR(found.GetParam(), due.GetParam(), 1e-7);
      }
    }
  }
}

}
