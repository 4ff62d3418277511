// How far the curves that describe one edge lie apart.
#include "HyxEdgeCurveGapUtil.h"
#include "HyxLinearMapX.h"
#include "HyxProjectCrvSurMapX.h"
#include "HyxSetOfPointsMapX.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Nurbs.h"

namespace {

constexpr double gap = 0.01;

class EdgeCurveGap : public WithFactory {
protected:
  // A line of the length 10 along x.
  HyxLine* LineAt(double y) { return factory->CreateLine(HyxMathPoint(0, y, 0), HyxMathPoint(10, y, 0)); }

  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
};

TEST_F(EdgeCurveGap, OfEachKindOfMapping) {
  const HyxLine* const line = LineAt(0);
  const HyxLine* const beside = LineAt(gap);
  // As this line runs from x = 10 to x = 0, the linear mapping below has the factor -1 and the
  // shift 10: the parameter 3 on the first line meets 7 here, which is again x = 3.
  const HyxLine* const back = factory->CreateLine(HyxMathPoint(10, gap, 0), HyxMathPoint(0, gap, 0));
  // Touches the line at 0, 5 and 10, and runs beside it in between.
  constexpr double knots[] = {0, 0.1, 4.9, 5, 5.1, 9.9, 10};
  HyxMathSetOfPoints points(7);
  for (int i = 0; i < 7; ++i) points.SetPoint(i, {knots[i], i % 3 ? gap : 0, 0});
  const HyxCurve* const touching =
      creator.CreateNurbsCurve(HyxKnotVector(0, 7, knots, 0), 0, points, nullptr, HyxParameterizationKept);

  constexpr double steps[] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
  constexpr double halves[] = {0, 5, 10};
  constexpr double outer[] = {0, 10};
  const HyxTrivialMapX trivial(line, 0, 10, beside, 0);
  const HyxLinearMapX linear(line, 0, 10, back, 0, 10, 0, -1, 10);
  // The couples of this mapping and of the next lie at 0, 5 and 10, just where the two curves
  // touch. Measured at the couples alone the gap would be 0, so 0.01 is found only if the
  // stretches between them are examined too.
  const HyxSetOfPointsMapX ends(line, 0, 10, touching, 0, 10, 0, 2, outer, outer, 1);
  const HyxSetOfPointsMapX few(line, 0, 10, touching, 0, 10, 0, 3, halves, halves, 1);
  const HyxSetOfPointsMapX many(line, 0, 10, beside, 0, 10, 0, 11, steps, steps, 1);
  // The same curves and couples as in the mapping before, but for a projection the expected result
  // is 0, although the lines lie 0.01 apart.
  const HyxProjectCrvSurMapX projection(line, 0, 10, beside, 0, 10, 0, 11, steps, steps, 1, nullptr);
  const HyxMapX lineAlone(line);
  const struct {
    const char* name;
    const HyxMapX& mapping;
    double due;
  } cases[] = {{"equal parameters", trivial, gap}, {"linear", linear, gap},       {"two couples", ends, gap},
               {"three couples", few, gap},        {"eleven couples", many, gap}, {"a projection", projection, 0},
               {"one curve", lineAlone, 0}};
  for (const auto& c : cases)
    EXPECT_NEAR(HyxEdgeCurveGapUtil::ComputeMaxGap(&c.mapping, nullptr, false), c.due, 1e-12) << c.name;
}

TEST_F(EdgeCurveGap, IsFoundOnAShortArcOfEitherCurve) {
  const HyxLine* const line = LineAt(0);
  for (const double start : {0.01, 4.52, 9.93}) {
    // The second arc, a quartic, has a bump.
    const double knots[] = {0, start, start + 0.05, 10};
    constexpr int multiplicities[] = {5, 4, 4, 5};
    HyxMathSetOfPoints points(13);
    // The three arcs share their end poles, so 3 * 4 + 1 = 13 poles are enough, and a shared pole
    // is simply written twice with the same value. Evenly spaced x within an arc makes x equal to
    // the parameter, which is what the trivial mapping relies on.
    for (int arc = 0; arc < 3; ++arc) {
      for (int i = 0; i <= 4; ++i)
        points.SetPoint(4 * arc + i, {std::lerp(knots[arc], knots[arc + 1], i / 4.0), arc == 1 && i == 1 ? gap : 0, 0});
    }
    const HyxCurve* const bumpy = creator.CreateNurbsCurve(HyxKnotVector(4, false, 4, knots, multiplicities, 0), 0,
                                                           points, nullptr, HyxParameterizationKept);
    const double due = gap * 27 / 64;   // 4 t (1 - t)^3 at t = 1/4
    // The bump covers 0.05 of a length of 10, so a coarse, even sampling can step over it. Both
    // orders are tried because the short arc may belong to the reference curve or to the other
    // one.
    for (const auto& [first, second] : {std::pair<const HyxCurve*, const HyxCurve*>(line, bumpy), {bumpy, line}}) {
      const HyxTrivialMapX trivial(first, 0, 10, second, 0);
      EXPECT_NEAR(HyxEdgeCurveGapUtil::ComputeMaxGap(&trivial, nullptr, false), due, 0.1 * due) << start;
      HyxMergedCurve* const edge = creator.CreateMergedCurve(first, second);
      EXPECT_NEAR(edge->GetMaxGap(), due, 0.1 * due) << start;
    }
  }
}

// Between the corners of two polygons, points correspond that lie farther apart than the polygons do.
TEST_F(EdgeCurveGap, IsFoundBetweenCorners) {
  const struct {
    double knot;
    HyxMathPoint corner, end;
    HyxMathVector shift;   // of the corner
  } cases[] = {{1.39, {5, 4.85, 0}, {8.19, 1.18, 0}, {0, 0.02, 0}},
               {2.82, {5, 3.21, 0}, {7.49, -0.76, 0}, {-0.04, -0.09, 0}},
               {1.82, {5, -2.72, 0}, {7.71, 0.63, 0}, {-0.05, 0.07, 0}}};
  for (const auto& [knot, corner, end, shift] : cases) {
    // Both polygons have the degree 1 and the same ends and knots, and differ in the middle pole
    // alone. With a corner on either side, equal parameters need not be the fitting ones, so the
    // mapping is left to CreateMergedCurve.
    const Nurbs polygon{{1, {0, knot, 10}, {2, 1, 2}}, {}, {HyxMathO, corner, end}};
    const HyxCurve* const first = polygon.MakeCurve(creator);
    const HyxCurve* const second = polygon.With([&](Nurbs& n) { n.points[1] = corner + shift; }).MakeCurve(creator);
    const HyxMergedCurve* const edge = creator.CreateMergedCurve(first, second);
    double largest = 0;
    // About 800 samples around the corner give a lower bound for the true maximum. The recorded
    // gap may fall short of it by a tenth; nothing here limits it from above.
    for (double t = knot - 0.2; t < knot + 0.2; t += 0.0005) {
      HyxCrvParam onSecond;
      edge->GetEquivalentParam(first->CreateParam(t), first, second, onSecond);
      largest = std::max(largest, first->EvalPoint(first->CreateParam(t)).DistanceTo(second->EvalPoint(onSecond)));
    }
    EXPECT_GT(edge->GetMaxGap(), 0.9 * largest) << knot;
  }
}

TEST_F(EdgeCurveGap, LeavesOutWhatIsFarOutsideTheModel) {
  const HyxLine* const line = factory->CreateLine(HyxMathO, HyxMathI);
  // The lines drift apart quickly: at t = 1 the points are (1, 0, 0) and (0.8, 0.61, 0), already
  // about 0.64 apart. The expected result is the distance at the start, so the far parts of these
  // unbounded lines must not count.
  const HyxLine* const leaving = factory->CreateLine(HyxMathPoint(0, gap, 0), HyxMathDirection(0.8, 0.6, 0));
  const HyxTrivialMapX mapping(line, line->GetMaxLimits(), leaving, 0);
  EXPECT_NEAR(HyxEdgeCurveGapUtil::ComputeMaxGap(&mapping, nullptr, false), gap, 1e-9);
}

TEST_F(EdgeCurveGap, OfAnEdgeCurveInEveryMeasure) {
  // This value is handed over at creation and differs from what the lines really measure, so a
  // result that contains it shows that a nested edge curve was taken at its word.
  constexpr double recorded = 0.5;
  const auto edgeOf = [&](std::vector<HyxCurve*> curves) {
    HyxListPtrHyxCurve list(curves.data(), static_cast<int>(curves.size()));
    return creator.CreateSimCurve(list, recorded);
  };
  HyxEdgeCurve* const pair = edgeOf({LineAt(0), LineAt(gap)});
  const HyxEdgeCurve* const triple = edgeOf({LineAt(0), LineAt(gap), LineAt(-gap)});
  const HyxEdgeCurve* const nested = edgeOf({pair, LineAt(-gap)});
  const HyxEdgeCurve* const nestedBehind = edgeOf({LineAt(-gap), pair});
  // Measured along the mappings, a nested edge curve counts with its recorded gap, hence 0.01 +
  // 0.5. The recursive form measures the nested curves instead and gets 0.01 + 0.01. The last
  // measure compares the curves with one another, and the outermost ones, at y = -0.01 and y =
  // 0.01, are 0.02 apart.
  const struct {
    const char* name;
    const HyxEdgeCurve* edgeCurve;
    double alongMappings, recursive, betweenCurves;
    int curveCount;
  } cases[] = {{"two curves", pair, gap, gap, gap, 2},
               {"curves on both sides of the reference curve", triple, 2 * gap, 2 * gap, 2 * gap, 3},
               {"an edge curve as the reference curve", nested, gap + recorded, 2 * gap, 2 * gap, 3},
               {"an edge curve as the other curve", nestedBehind, gap + recorded, 2 * gap, 2 * gap, 3},
               {"nothing", nullptr, 0, 0, 0, 0}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    EXPECT_NEAR(HyxEdgeCurveGapUtil::ComputeMaxGap(c.edgeCurve, false), c.alongMappings, 1e-12);
    EXPECT_NEAR(HyxEdgeCurveGapUtil::ComputeMaxGap(c.edgeCurve, true), c.recursive, 1e-12);
    EXPECT_NEAR(HyxEdgeCurveGapUtil::ComputeMaxGap2(c.edgeCurve), c.betweenCurves, 1e-12);
    HyxListPtrHyxCurve curves;
    HyxEdgeCurveGapUtil::GetCompCurves(c.edgeCurve, curves);
    // Nested edge curves are replaced by their members: the pair and one more line count as 3
    // curves, not as 2.
    EXPECT_EQ(curves.Size(), c.curveCount);
  }
}

}
