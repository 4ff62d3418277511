// Edge curves, and the points on them.
#include "HyxEdgeCurveGapUtil.h"
#include "HyxLinearMapX.h"
#include "HyxProjectInDirectionCrvSurMapX.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Nurbs.h"
#include "TalvexQel/Splines.h"

namespace {

using Input = HyxTalvexInputError;

// An arc around a pipe from t = 1 to t = 7. An inner edge curve consists of two lines on the pipe, of which the second
// runs against the first; an outer one consists of the arc and the inner one.
class EdgeCurves : public WithFactory {
protected:
  HyxPCurve* LineOnPipe(double from, double to) {
    return creator.CreatePLine(pipe->CreateParam(from, 0), pipe->CreateParam(to, 0), pipe);
  }
  // The orientations belong to the curves in the list, and the first curve is the reference, so
  // its own entry is 1. The new edge curve takes over the parameter of that first curve.
  HyxSimCurve* Join(HyxCurve* first, HyxCurve* second, int orientation) {
    HyxListPtrHyxCurve curves;
    curves.Append(first);
    curves.Append(second);
    HyxRawCollint orientations;
    orientations.Append(1);
    orientations.Append(orientation);
    return creator.CreateSimCurve(curves, orientations, 0);
  }

  static void ExpectLimits(const HyxCrvLimits& limits, double low, double high) {
    EXPECT_NEAR(limits.GetLowParam(), low, 1e-12);
    EXPECT_NEAR(limits.GetHighParam(), high, 1e-12);
  }
  // Carries the position t of the edge curve over to one of its curves and evaluates it there. Two
  // such points therefore compare the correspondence and the shapes together.
  static HyxMathPoint PointOf(const HyxEdgeCurve& edge, const HyxCurve& curve, double t) {
    HyxCrvParam position;
    edge.GetEquivalentParam(edge.CreateParam(t), &edge, &curve, position);
    return curve.EvalPoint(position);
  }

  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxSurface* const pipe = creator.CreateCylinder(HyxMathOIJK, 2, 0, Hyx2PI, 0, 5);
  HyxCircle* const arc = creator.CreateCircle(2, {}, 0.5, 3.5);
  HyxPCurve* const forth = LineOnPipe(1, 7);
  HyxPCurve* const back = LineOnPipe(7, 1);
  // With the radius 2, the angles 0.5 to 3.5 make the arc run from 1 to 7, and the parameter of
  // the pipe is a length as well. A place t on the outer edge curve is thus t - 1 on the inner one
  // and on the forward line, and 7 - t on the backward line. For t = 3 this gives 2, 2 and 4,
  // numbers that return in the tests below. The order of these members matters, as each join uses
  // the curves above it.
  HyxSimCurve* const inner = Join(forth, back, -1);
  HyxSimCurve* const outer = Join(arc, inner, 1);
};

TEST_F(EdgeCurves, AnswerTheirCurvesAndHowTheyRun) {
  EXPECT_EQ(inner->Next(nullptr), forth);
  EXPECT_EQ(inner->Next(forth), back);
  EXPECT_EQ(inner->Next(back), nullptr);
  EXPECT_EQ(inner->Next(arc), nullptr);
  EXPECT_EQ(inner->GetRelativeOrientation(forth), 1);
  EXPECT_EQ(inner->GetRelativeOrientation(back), -1);
  EXPECT_EQ(inner->GetRelativeOrientation(arc), 0);
  EXPECT_EQ(inner->GetMapping(back)->GetCurve(), back);
  // The reference curve has a mapping too, but one without a second curve, whereas a curve that
  // does not belong to the edge curve has no mapping at all.
  EXPECT_EQ(inner->GetMapping(forth)->GetCurve(), nullptr);
  EXPECT_EQ(inner->GetMapping(arc), nullptr);
  EXPECT_TRUE(outer->IsContaining(inner) && outer->IsContaining(back));
  EXPECT_FALSE(inner->IsContaining(arc));

  HyxCrvLimits limits;
  short orientation = 0;
  // The reference curve is itself an edge curve here, so the search goes on down to the first real
  // curve, and the limits are in the parameter of that one.
  EXPECT_EQ(Join(inner, arc, 1)->GetGeometricRep(limits, orientation), forth);
  ExpectLimits(limits, 0, 6);
  EXPECT_EQ(limits.GetReference(), forth->GetParamReference());
}

TEST_F(EdgeCurves, CarryAPositionFromAnyCurveToAnyOtherThroughNestedOnes) {
  const HyxCurve* const curves[] = {outer, arc, inner, forth, back};
  for (const HyxCurve* source : curves) {
    for (const HyxCurve* target : curves) {
      for (const double t : {1.0, 2.5, 7.0}) {
        HyxCrvParam onSource, onTarget;
        outer->GetEquivalentParam(outer->CreateParam(t), outer, source, onSource);
        // The second step starts from the position on the source and not from t, so the mappings
        // are also used backwards and across two levels of nesting. The curves coincide on the
        // pipe, which lets the arc serve as the measure for every pair.
        outer->GetEquivalentParam(onSource, source, target, onTarget);
        EXPECT_LT(target->EvalPoint(onTarget).DistanceTo(arc->EvalPoint(arc->CreateParam(t))), 1e-12) << t;
        EXPECT_EQ(onTarget.GetReference(), target->GetParamReference());
      }
    }
  }
  HyxCrvParam position;
  EXPECT_EQ(Refusal([&] { inner->GetEquivalentParam(arc->CreateParam(2), arc, forth, position); }),
            InputError(Input::InvalidInputCurveDoesNotBelongToEdgeCurve));
}

TEST_F(EdgeCurves, CoverTheStretchThatAllTheirMappingsCover) {
  // The last two numbers of a linear mapping lead from the second curve back to the first: t = 1 *
  // s + 1 here and t = -1 * s + 7 below. The stretches 1 to 6 and 2 to 7 of the arc have 2 to 6 in
  // common.
  const HyxLinearMapX toForth(arc, 1, 6, forth, 0, 5, 0, 1, 1);
  const HyxLinearMapX toBack(arc, 2, 7, back, 0, 5, 0, -1, 7);
  const HyxMapX* mappings[] = {&toForth, &toBack};
  HyxIntCurve* const edge = creator.CreateIntCurve(2, mappings, 0.25);
  ExpectLimits(edge->GetMaxLimits(), 2, 6);
  ExpectLimits(edge->GetLimits(), 2, 6);
  EXPECT_EQ(edge->GetMaxGap(), 0.25);
  EXPECT_EQ(edge->GetMapping(back)->GetEdgeCurve(), edge);

  const HyxLinearMapX beyondItsEnd(arc, 1, 7, Stations.MakeCubic(creator), 2, 8, 0, 1, -1);   // which is at t = 6
  const HyxMapX* mapping = &beyondItsEnd;
  // The mapping claims 2 to 8 on the second curve with t = s - 1. That curve stops at s = 6, so
  // the edge curve stops at t = 5.
  ExpectLimits(creator.CreateIntCurve(1, &mapping, 0)->GetMaxLimits(), 1, 5);

  const double turn = 2 * Hyx2PI;
  HyxCurve *const circle = creator.CreateCircle(2), *const ring = Ring.MakeCurve(creator);
  // The ends miss the natural limits of the circle by rounding errors. The exact comparisons below
  // require that they are pulled onto 0 and the full length.
  const HyxLinearMapX rounded(circle, 1e-13, turn - 1e-12, ring, 0, turn, 0, 1, 0);
  mapping = &rounded;
  const HyxCrvLimits limits = creator.CreateIntCurve(1, &mapping, 0)->GetMaxLimits();
  EXPECT_EQ(limits.GetLowParam(), 0);
  EXPECT_EQ(limits.GetHighParam(), turn);
}

TEST_F(EdgeCurves, MakeTheFunctionThatLeadsFromOneOfTheirPCurvesToAnother) {
  HyxPCurve* const shifted = LineOnPipe(0, 7);
  const HyxLinearMapX toShifted(forth, 0, 6, shifted, 1, 7, 0, 1, -1);
  const HyxLinearMapX toBack(forth, 0, 6, back, 0, 6, 0, -1, 6);
  const HyxMapX* mappings[] = {&toShifted, &toBack};
  const HyxIntCurve* const edge = creator.CreateIntCurve(2, mappings, 0);
  // In terms of the reference line f, the shifted line has f + 1 and the backward one 6 - f. From
  // shifted to back, 2 and 3 first become 1 and 2 on the reference line, and then 5 and 4.
  const struct {
    const HyxPCurve *from, *to;
    double start, end;   // what the parameters 2 and 3 become
  } cases[] = {
      {forth, shifted, 3, 4}, {back, forth, 4, 3}, {shifted, back, 5, 4}, {shifted, forth, 1, 2}, {back, back, 2, 3}};
  for (const int flag : {1, 0}) {
    for (const auto& [from, to, start, end] : cases) {
      // The caller owns the function that is returned, hence the unique_ptr.
      const std::unique_ptr<HyxMathFunctionX> map(edge->CreateParamMap(from, to, 2, 3, start, end, flag));
      EXPECT_NEAR(map->Eval(2.0), start, 1e-12);
      EXPECT_NEAR(map->Eval(3.0), end, 1e-12);
    }
  }
  // The new line has the same shape as the reference line but is another object. Belonging goes by
  // identity, and the answer is null rather than an error.
  EXPECT_EQ(edge->CreateParamMap(forth, LineOnPipe(1, 7), 0, 1, 0, 1, 1), nullptr);
}

TEST_F(EdgeCurves, AreTrimmedByThemselves) {
  // Limits work in neither direction: trimming the edge curve leaves its curves alone, and
  // trimming the arc afterwards leaves the edge curve at 2 to 3. The greatest possible limits stay
  // 1 to 7 throughout.
  outer->SetLimits({2, 3, outer->GetParamReference()});
  ExpectLimits(arc->GetLimits(), 1, 7);
  ExpectLimits(inner->GetLimits(), 0, 6);
  arc->SetLimits({4, 5, arc->GetParamReference()});
  ExpectLimits(outer->GetLimits(), 2, 3);
  ExpectLimits(outer->GetMaxLimits(), 1, 7);
}

TEST_F(EdgeCurves, KeepWhatIsLeftOfACurveThatIsRedefined) {
  arc->Set(2, {}, 1.5, 3.5);   // from t = 3 on
  ExpectLimits(outer->GetMaxLimits(), 3, 7);
  HyxCrvLimits onInner;
  outer->GetMapping(inner)->GetLimits(inner, onInner);
  // With t from 3 to 7, the inner edge curve keeps t - 1, that is 2 to 6. The mapping has to
  // shrink together with the curve, or it would lead to places that the arc no longer has.
  ExpectLimits(onInner, 2, 6);
  EXPECT_NEAR(HyxEdgeCurveGapUtil::ComputeMaxGap(outer, true), 0, 1e-12);

  arc->SetRadius(3);
  EXPECT_NEAR(PointOf(*outer, *outer, 6).DistanceTo(HyxMathO), 3, 1e-12);
  EXPECT_NEAR(PointOf(*outer, *back, 6).DistanceTo(HyxMathO), 2, 1e-12);
  // Points on circles with the radii 3 and 2 are at least 1 apart, and the gap must be measured on
  // the arc as it is now.
  EXPECT_GT(HyxEdgeCurveGapUtil::ComputeMaxGap(outer, true), 1);

  HyxCircle* const second = creator.CreateCircle(2, {}, 0.5, 3.5);
  const HyxEdgeCurve* const onSecond = Join(forth, second, 1);
  second->Set(2, {}, 1.5, 3.5);
  // This time the redefined curve is the second one. Its new start t = 3 is carried back through
  // the mapping to 2 on the reference line.
  ExpectLimits(onSecond->GetMaxLimits(), 2, 6);

  HyxCircle* const circle = creator.CreateCircle(2);
  HyxCurve* const ring = Ring.MakeCurve(creator);
  const HyxMergedCurve* const merged = creator.CreateMergedCurve(circle, ring);
  circle->Set(2, {}, 4.1, 5);   // its new start lies between two couples
  // The angle 4.1 on the radius 2 is the parameter 8.2. Interpolating between the neighbouring
  // couples would be too coarse for 1e-7, so the new end has to be worked out on the curves.
  EXPECT_LT(PointOf(*merged, *ring, 8.2).DistanceTo(PointOf(*merged, *circle, 8.2)), 1e-7);
}

TEST_F(EdgeCurves, FindOutHowTwoCurvesCorrespond) {
  const auto reversedRing = Ring.With([](Nurbs& ring) { std::ranges::reverse(ring.points); });
  HyxCurve* const helix = creator.CreateHelix({HyxMathO, HyxMathK}, {2, 0, 0}, 0, 20, 0.1, 1, 0.1);
  HyxPCurve* shadow = nullptr;
  helix->CreateProjection(creator.CreatePlane(), shadow, nullptr, nullptr);
  // It passes its start again in the middle. The weights change its parameter and not its points.
  const Nurbs eight{{4, {0, 40}, {5, 5}}, {}, {{0, 0, 0}, {10, 10, 0}, {0, -40 / 3.0, 0}, {-10, 10, 0}, {0, 0, 0}}, {}};
  // Weights that grow by a constant factor, here 1.5, only change the speed. Halfway, at 20 of 40,
  // the ratio 1 : 1 becomes 1.5 : 1, so this curve is where the plain one is at 0.6 * 40 = 24. As
  // the start is passed again in the middle, looking for the nearest point alone could land on the
  // wrong pass.
  const Nurbs weightedEight = eight.With([](Nurbs& nurbs) { nurbs.weights = {1, 1.5, 2.25, 3.375, 5.0625}; });
  // Straight, but it runs twice as fast on a short arc near its end.
  const Nurbs hurrying{{1, {0, 95, 97, 100}, {2, 1, 1, 2}}, {}, {{0, 0, 0}, {95, 0, 0}, {99, 0, 0}, {100, 0, 0}}, {}};
  // Equal parameters fit the hurrying curve up to 95, but at 97 that curve has already reached x =
  // 99. A linear mapping would therefore be off by 2 there, although it is right over most of the
  // length.
  HyxCurve* const line = creator.CreateLineBasic(HyxMathO, HyxMathPoint(100, 0, 0));
  const struct {
    const char* name;
    HyxCurve *first, *second;
    HyxMapX::Type type;
    short orientation;
    double gap;
  } cases[] = {
      {"p-curves on a plane and a cylinder", creator.CreatePCircle(2, {0, 0}, 0, Hyx2PI), LineOnPipe(0, 2 * Hyx2PI),
       HyxMapX::Linear, 1, 0},
      {"circles that run against each other", creator.CreateCircle(2),
       creator.CreateCircle(2, {{}, HyxMathI, -HyxMathJ}), HyxMapX::Linear, -1, 0},
      {"circle and its NURBS form", creator.CreateCircle(2), Ring.MakeCurve(creator), HyxMapX::SetOfPoints, 1, 0},
      {"reversed NURBS form and circle", reversedRing.MakeCurve(creator), creator.CreateCircle(2), HyxMapX::SetOfPoints,
       -1, 0},
      {"concentric circles", creator.CreateCircle(2), creator.CreateCircle(3), HyxMapX::Linear, 1, 1},
      {"line and its reversed parallel", creator.CreateLineBasic(HyxMathO, HyxMathPoint(8, 0, 0)),
       creator.CreateLineBasic(HyxMathPoint(8, 0.01, 0), HyxMathPoint(0, 0.01, 0)), HyxMapX::Linear, -1, 0.01},
      {"figures of eight", eight.MakeCurve(creator), weightedEight.MakeCurve(creator), HyxMapX::SetOfPoints, 1, 0},
      {"helix and its projection", helix, shadow, HyxMapX::Linear, 1, 2 / Hyx2PI},
      {"line and hurrying curve", line, hurrying.MakeCurve(creator), HyxMapX::SetOfPoints, 1, 0},
      {"hurrying curve and line", hurrying.MakeCurve(creator), line, HyxMapX::SetOfPoints, 1, 0},
  };
  for (const auto& [name, first, second, type, orientation, gap] : cases) {
    SCOPED_TRACE(name);
    const HyxMergedCurve* const edge = creator.CreateMergedCurve(first, second);
    const HyxMapX& mapping = *edge->GetMapping(second);
    EXPECT_EQ(mapping.GetType(), type);
    EXPECT_EQ(edge->GetRelativeOrientation(second), orientation);
    EXPECT_NEAR(edge->GetMaxGap(), gap, 1e-7);
    // The mapping does not record less than 1e-3, even where the curves coincide.
    EXPECT_EQ(mapping.GetMaxGap(), std::max(edge->GetMaxGap(), 1e-3));
    // Both ends are included, and 0.97 falls on the knot where the hurrying curve is farthest
    // ahead of the line.
    for (const double ratio : {0.0, 0.13, 0.5, 0.77, 0.97, 1.0}) {
      const double t = std::lerp(edge->GetMaxLimits().GetLowParam(), edge->GetMaxLimits().GetHighParam(), ratio);
      const HyxMathPoint point = PointOf(*edge, *first, t);
      EXPECT_LT(PointOf(*edge, *second, t).DistanceTo(point), gap + 1e-7) << t;
      HyxCrvParam interpolated;
      // Without refinement the position is interpolated between the couples, so it may be less
      // exact, here by up to 1e-3 instead of 1e-7.
      mapping.GetEquivalentParam(first, first->CreateParam(t), interpolated, /*refine=*/0);
      EXPECT_LT(second->EvalPoint(interpolated).DistanceTo(point), gap + 1e-3) << t;
    }
  }
}

// On a side that runs against them, both curves are as fast, and the search comes upon a residual of exactly 0.
TEST_F(EdgeCurves, AreMergedFromAnOutlineWithoutSeamAndACurveRoundItsWall) {
  const HyxMathPoint corners[] = {{22, 0, 0}, {0, 22, 0}, {-22, 0, 0}, {0, -22, 0}};
  const HyxKnotVector sides(/*degree*/ 1, /*isPeriodic*/ 1, /*arcCount*/ 4, /*start*/ 0, /*step*/ 1);
  HyxCurve* const outline = creator.CreateNurbsCurve(sides, 0, {4, corners}, nullptr, HyxParameterizationKept);
  HyxSurface* const wall = creator.CreateTabulatedCylinder(outline, HyxMathK, -5, 5);
  // Pairs of surface parameters, four poles of one cubic arc that goes once round the wall at the
  // height 0. The poles are spaced unevenly: the speed is 3 * 1.6 = 4.8 at the start and 3 * 0.1 =
  // 0.3 at the end, so the correspondence with the outline is far from linear.
  const double around[] = {0, 0, 1.6, 0, 3.9, 0, 4, 0};
  HyxKnotVector cubic(3);
  const HyxCurve* const onWall = creator.CreatePNurbs(cubic, 0, around, nullptr, wall, HyxParameterizationKept);
  EXPECT_LT(creator.CreateMergedCurve(outline, onWall)->GetMaxGap(), 1e-3);
}

TEST_F(EdgeCurves, HavePointsThatCarryTheirPositionOnSomeOfTheCurves) {
  const HyxMathPoint place = PointOf(*outer, *outer, 3);
  HyxPointOnEdgeCurve* const point = factory->CreatePointOnEdgeCurve(back, back->CreateParam(4), outer);
  EXPECT_LT(point->GetMathPoint().DistanceTo(place), 1e-12);
  EXPECT_EQ(point->GetCurve(), outer);
  HyxCrvParam position;
  point->GetParam(position);
  EXPECT_NEAR(position.GetParam(), 3, 1e-12);

  point->Add(inner, inner->CreateParam(2));
  point->Add(outer, outer->CreateParam(3));
  HyxCurve* curve = nullptr;
  // The position on the outer edge curve itself is not counted, which leaves the backward line and
  // the inner edge curve, numbered from 0. Index 2 is therefore the first that is refused below.
  ASSERT_EQ(point->GetNumberOfCurves(), 2);
  point->GetCurveAndParam(1, curve, position);
  EXPECT_EQ(curve, inner);
  EXPECT_EQ(position.GetParam(), 2);
  // No position is stored for this line, so it is derived through the mappings from the ones that
  // are.
  point->GetParam(forth, position);
  EXPECT_NEAR(position.GetParam(), 2, 1e-12);
  EXPECT_EQ(Refusal([&] { point->Add(back, position); }), InputError(Input::InvalidInputCurveSeveralTimesInEdgeCurve));
  EXPECT_EQ(Refusal([&] { point->GetCurveAndParam(2, curve, position); }),
            InputError(Input::InvalidInputValueBeetweenI));

  // Copying onto the inner edge curve leaves one position: the one on the inner curve now lies on
  // the carrier itself and no longer counts. The last case takes the ratio 0, which is the start
  // at t = 1.
  const struct {
    const char* name;
    HyxPointOnEdgeCurve* copy;
    HyxMathPoint place;
    int curveCount;
  } cases[] = {
      {"copy", creator.CreatePointOnEdgeCurve(point), place, 2},
      {"on the inner curve", creator.CreatePointOnEdgeCurve(point, inner), place, 1},
      {"from a plain curve",
       creator.CreatePointOnEdgeCurve(creator.CreatePointOnCurve(back->CreateParam(4), back), outer), place, 0},
      {"parameter alone", creator.CreatePointOnEdgeCurve(outer, outer->CreateParam(3), outer), place, 0},
      {"start", creator.CreatePointOnEdgeCurve(0, nullptr, nullptr, outer), PointOf(*outer, *outer, 1), 0},
  };
  for (const auto& [name, copy, expected, curveCount] : cases) {
    SCOPED_TRACE(name);
    EXPECT_LT(copy->GetMathPoint().DistanceTo(expected), 1e-12);
    EXPECT_EQ(copy->GetNumberOfCurves(), curveCount);
  }
  arc->SetRadius(3);
  // The stored positions lie on the pipe with the radius 2, yet the point follows the reference
  // curve, the arc, to the radius 3.
  EXPECT_NEAR(point->GetMathPoint().DistanceTo(HyxMathO), 3, 1e-12);
}

TEST_F(EdgeCurves, AreMergedBetweenPoints) {
  HyxPointOnEdgeCurve* const start = creator.CreatePointOnEdgeCurve(back, back->CreateParam(4), outer);   // at t = 3
  // The two positions contradict each other, and the expected limits begin at 2, so the one on the
  // inner edge curve decides.
  start->Add(inner, inner->CreateParam(1));                                                               // and t = 2
  HyxPointOnEdgeCurve* const end = creator.CreatePointOnEdgeCurve(outer, outer->CreateParam(6), outer);
  HyxSimCurve* const other = creator.CreateSimCurve(LineOnPipe(0, 9));
  HyxPointOnEdgeCurve* const otherStart = creator.CreatePointOnEdgeCurve(other, other->CreateParam(2), other);
  HyxPointOnEdgeCurve* const otherEnd = creator.CreatePointOnEdgeCurve(other, other->CreateParam(6), other);
  HyxMathSetOfPointsND couples(2, 0);
  // Pairs of equal parameters, as the other line starts at 0 on the pipe and so has the same
  // parameter as the arc. Couples that are handed over stay a set of points, and the gap given
  // with them is recorded without being measured.
  for (const double t : {2.0, 3.0, 6.0}) couples.AddPoint(std::array{t, t}.data());

  const struct {
    const char* name;
    HyxMergedCurve* edge;
    HyxMapX::Type type;
    double gap;
  } cases[] = {
      {"points", creator.CreateMergedCurve(start, end, otherStart, otherEnd), HyxMapX::Linear, 0},
      {"points and a curve", creator.CreateMergedCurve(start, end, other, {2, 6, other->GetParamReference()}),
       HyxMapX::Linear, 0},
      {"points and couples", creator.CreateMergedCurve(start, end, otherStart, otherEnd, couples, 0.25),
       HyxMapX::SetOfPoints, 0.25},
  };
  for (const auto& [name, edge, type, gap] : cases) {
    SCOPED_TRACE(name);
    ExpectLimits(edge->GetMaxLimits(), 2, 6);
    EXPECT_EQ(edge->GetMapping(other)->GetType(), type);
    EXPECT_NEAR(edge->GetMaxGap(), gap, 1e-12);
    EXPECT_LT(PointOf(*edge, *other, 4.5).DistanceTo(PointOf(*edge, *edge, 4.5)), 1e-7);
  }

  // Without a second curve the result is an edge curve with the arc alone, over the full length of
  // the arc.
  const HyxMergedCurve* const single = creator.CreateMergedCurve(arc, nullptr);
  EXPECT_EQ(single->Next(arc), nullptr);
  ExpectLimits(single->GetLimits(), 1, 7);
}

// A circle that is turned about its axis can stay, and only its parameters change.
TEST_F(EdgeCurves, KeepTheirCorrespondenceWhenTheyMoveAndOneCurveStays) {
  HyxCurve* const circle = creator.CreateCircle(2);
  const HyxCurve* const line = factory->CreateLine(HyxMathPoint(0, 0, 0), HyxMathPoint(12, 0, 0));
  const HyxTrivialMapX equal(circle, 1, 9, line, 0);
  const HyxMapX* mappings[] = {&equal};
  HyxSimCurve* const edge = creator.CreateSimCurve(1, mappings, 0);
  const HyxMathPoint before = circle->EvalPoint(circle->CreateParam(5));
  const HyxMathTransformation quarter{{{{0, -1, 0}, {1, 0, 0}, {0, 0, 1}}}, {}};
  HyxTransfoManager manager(quarter, factory, HyxTransfoManager::Replace, nullptr);
  manager.Add(circle, circle);
  manager.Add(edge);
  manager.Run();
  EXPECT_EQ(edge->GetRefCurve(), circle);
  const HyxCurve* const moved = edge->Next(edge->GetRefCurve());
  // A quarter turn moves places on the circle by 2 * pi/2 = pi along its length, while the circle
  // stays as it is. The place with the parameter 5 is then found at 5 + pi, so equal parameters no
  // longer describe the correspondence and a linear mapping with a shift takes over.
  EXPECT_EQ(edge->GetMapping(moved)->GetType(), HyxMapX::Linear);
  HyxCrvParam onCircle;
  edge->GetMapping(moved)->GetEquivalentParam(moved, moved->CreateParam(5), onCircle);
  EXPECT_LT(circle->EvalPoint(onCircle).DistanceTo(quarter * before), 1e-12);
}

TEST_F(EdgeCurves, TurnTheDirectionOfAProjection) {
  HyxCurve* const line = creator.CreateLine(HyxMathO, HyxMathI);
  HyxCurve* const above = creator.CreateLine(HyxMathPoint(0, 0, 1), HyxMathI);
  // Going from (t, 0, 0) along the oblique vector leads to (t + 1, 0, 1), so 0 to 10 on the line
  // belongs to 1 to 11 above it.
  const double onLine[] = {0, 10}, onAbove[] = {1, 11};
  const HyxMathVector oblique(1, 0, 1);
  const HyxProjectInDirectionCrvSurMapX projection(line, 0, 10, above, 1, 11, &oblique, /*maxGap*/ 2, 2, onLine,
                                                   onAbove, /*copy*/ 1, nullptr);
  const HyxMapX* mappings[] = {&projection};
  HyxSimCurve* const edge = creator.CreateSimCurve(1, mappings, 2);
  const HyxMathTransformation quarter{{{{0, -1, 0}, {1, 0, 0}, {0, 0, 1}}}, {}};
  for (const double ratio : {1e-3, 1.0, 10.0}) {
    const HyxMathTransformation move = HyxMathTransformation(HyxMathO, ratio) * quarter;
    HyxTransfoManager manager(move, factory, HyxTransfoManager::SingleDuplicate, nullptr);
    manager.Add(edge);
    manager.Run();
    const auto& image = *static_cast<HyxSimCurve*>(manager.ReadImage(edge));
    const HyxCurve* const imageOfAbove = image.Next(image.GetRefCurve());
    // The place 3 belongs to 4 on the upper line, the point (4, 0, 1). The parameters of the
    // images are lengths and scale with the ratio. If the projection kept its old direction, it
    // would miss this point, because the lines themselves have turned.
    EXPECT_LT(PointOf(image, *imageOfAbove, 3 * ratio).DistanceTo(move * HyxMathPoint(4, 0, 1)), 1e-9) << ratio;
  }
}

TEST_F(EdgeCurves, ServeAsTheProfileOfASurfaceLikeTheirReferenceCurve) {
  HyxSurface* const wall = creator.CreateTabulatedCylinder(outer, HyxMathK, 0, 5);
  EXPECT_LT(wall->EvalPoint(wall->CreateParam(3, 4)).DistanceTo(pipe->EvalPoint(pipe->CreateParam(3, 4))), 1e-12);
  // The wall refers to the edge curve and takes no copy of its shape, so it follows when the arc
  // changes.
  arc->SetRadius(3);
  EXPECT_NEAR(wall->EvalPoint(wall->CreateParam(3, 0)).DistanceTo(HyxMathO), 3, 1e-12);

  HyxCurve* const spline = Stations.MakeCubic(creator);
  const auto knotsOver = [&](HyxCurve* profile) {
    return creator.CreateRuledSurfaceBasic(profile, 0, 0, arc, 1, 1)->GetKnotVectorU()->Multiplicities();
  };
  // Wrapping the spline in an edge curve must not add or lose knots in a surface built over it.
  EXPECT_TRUE(std::ranges::equal(knotsOver(creator.CreateSimCurve(spline)), knotsOver(spline)));
}

TEST_F(EdgeCurves, KeepTheirCurvesAndLetThemGo) {
  // The outer edge curve still uses these curves, so removing them must not destroy them, and its
  // mappings go on working.
  for (HyxGeometry* curve : {(HyxGeometry*)arc, (HyxGeometry*)inner, (HyxGeometry*)back}) factory->Remove(curve);
  EXPECT_LT(PointOf(*outer, *back, 3).DistanceTo(PointOf(*outer, *outer, 3)), 1e-12);

  // The tag has to be read first, as the arc disappears together with its last user.
  const unsigned tag = arc->GetPersistentTag();
  // The handle keeps the edge curve object alive beyond its removal, so it can still be asked. It
  // has let go of its curves by then and answers null.
  const HyxKept<HyxSimCurve> kept = HyxKeep(outer);
  factory->Remove(outer);
  EXPECT_EQ(kept->GetRefCurve(), nullptr);
  EXPECT_EQ(kept->Next(nullptr), nullptr);
  EXPECT_EQ(factory->FindObjectFromTag(tag), nullptr);
}

}
