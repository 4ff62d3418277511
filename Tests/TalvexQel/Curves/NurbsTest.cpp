// What is special to NURBS geometry. The checks of all kinds are in CurveKindsTest.cpp and SurfaceKindsTest.cpp.
#include "TalvexQel/Nurbs.h"
#include "HyxCrvEvalResult.h"
#include "HyxKnotVectorInternal.h"
#include "HyxQelDebug.h"
#include "TalvexQel/Client.h"
#include <climits>

namespace {

using Input = HyxTalvexInputError;
using Range = std::pair<double, double>;

Range LimitsOf(const HyxCurve* curve) { return {curve->GetLimits().GetLowParam(), curve->GetLimits().GetHighParam()}; }

std::array<double, 4> LimitsOf(const HyxSurface* surface) {   // low and high in u, then in v
  std::array<double, 4> ends;
  // The call takes both low ends first and then both high ones, hence the order 0, 2, 1, 3 for an
  // array that is sorted by direction.
  surface->GetLimits().GetExtremities(ends[0], ends[2], ends[1], ends[3]);
  return ends;
}

HyxCrvLimits Between(const HyxCurve* curve, double low, double high) { return {low, high, curve->GetParamReference()}; }

HyxSurLimits Between(const HyxSurface* surface, double lowU, double highU, double lowV, double highV) {
  HyxSurLimits limits;
  limits.SetExtremities(lowU, lowV, highU, highV, surface->GetParamReference());
  return limits;
}

// The largest distance from the formula, within the limits.
double Gap(const HyxCurve* curve, const std::function<HyxMathPoint(double)>& formula) {
  double gap = 0;
  // 17 samples include both ends, where std::lerp gives the limits exactly. The formula gets the
  // same parameter as the curve, so a curve of the right shape with another parameterization fails
  // too.
  for (int i = 0; i <= 16; ++i) {
    const double t = std::lerp(LimitsOf(curve).first, LimitsOf(curve).second, i / 16.0);
    gap = std::max(gap, curve->EvalPoint(curve->CreateParam(t)).DistanceTo(formula(t)));
  }
  return gap;
}

// Expects the box to hold the samples, and to exceed them by the slack at most.
void ExpectBounds(HyxMathBox box, HyxMathBox samples, double slack) {
  // Takes up rounding at the faces. The box stays inflated for the second check, so the slack has
  // to be larger than 1e-12.
  box.Inflate(1e-12);
  EXPECT_TRUE(box.IsContaining(samples));
  samples.Inflate(slack);
  EXPECT_TRUE(samples.IsContaining(box));
}

struct NurbsGeometry : WithFactory {
  // The base class is initialized first, so the factory is there when this reference is taken from
  // it.
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
};

TEST_F(NurbsGeometry, ACurveAnswersItsDefinitionByRanksFromOne) {
  const HyxNurbsCurve* const plain = Wave.MakeCurve(creator);
  const HyxNurbsCurve* const rational = Loop.MakeCurve(creator);
  HyxMathPoint last;
  // Ranks count from 1, so 8 is the last of the eight points, and rank 3 below belongs to index 2.
  // A curve that isn't rational answers 1 for its weights.
  plain->GetOneControlPoint(8, last);
  EXPECT_EQ(last.DistanceTo(Wave.points.back()), 0);
  EXPECT_EQ(std::tuple(plain->IsRational(), plain->GetNumberOfControlPoints(), plain->GetOneWeight(3)),
            std::tuple(0, 8, 1.0));
  EXPECT_EQ(std::tuple(rational->IsRational(), rational->GetNumberOfControlPoints(), rational->GetOneWeight(3)),
            std::tuple(1, 5, Loop.weights[2]));
  // The first ranks outside 1 to 8 on either side.
  for (const int rank : {0, 9}) {
    EXPECT_EQ(Refusal([&] { plain->GetOneControlPoint(rank, last); }), InputError(Input::InvalidInputValueBeetweenI));
    EXPECT_EQ(Refusal([&] { plain->GetOneWeight(rank); }), InputError(Input::InvalidInputValueBeetweenI));
  }

  const HyxNurbsSurface* const surface = Dome.MakeSurface(creator);
  // The second rank runs fastest, in rows of five: (2, 5) is index 1 * 5 + 4 = 9, and (3, 1) is 2
  // * 5 + 0 = 10.
  surface->GetOneControlPoint(2, 5, last);
  EXPECT_EQ(last.DistanceTo(Dome.points[9]), 0);
  EXPECT_EQ(surface->GetOneWeight(3, 1), Dome.weights[10]);
  // Rank 6 exceeds the row of five. It must be refused and not run on into the next row, where a
  // weight does exist.
  EXPECT_EQ(Refusal([&] { surface->GetOneWeight(1, 6); }), InputError(Input::InvalidInputValueBeetweenI));
}

TEST_F(NurbsGeometry, ArcsAreNumberedByTheIndexOffsetAndGoOnThroughThePeriods) {
  const HyxCurve* const wave = Wave.MakeCurve(creator);
  const HyxCurve* const loop = Loop.MakeCurve(creator);
  const HyxCrvParam start = wave->GetStartLimit();
  EXPECT_EQ(std::pair(start.GetArcNumber(), wave->GetEndLimit().GetArcNumber()), std::pair(-1, 2));
  // The numbers next to -1 and 2 are refused, and so are the extremes of int, where taking off a
  // negative offset such as -1 from INT_MAX would overflow.
  for (const int arc : {-2, 3, INT_MAX, INT_MIN})
    EXPECT_EQ(Refusal([&] { wave->EvalPoint(HyxCrvParam(arc, 0, start)); }),
              InputError(Input::InvalidInputValueBeetweenI));

  const HyxSurface* const tube = Tube.MakeSurface(creator);
  // The period is 7, from 1 to 8, and these parameters lie outside it: -20.5 and 0.5 fall on 7.5,
  // 8.5 on 1.5, and 700 on 7 after 99 periods.
  for (const double t : {-20.5, 0.5, 8.5, 700.0}) {
    EXPECT_LT(loop->EvalPoint(loop->CreateParam(t)).DistanceTo(Loop(t)), 1e-11);
    EXPECT_LT(tube->EvalPoint(tube->CreateParam(2, t)).DistanceTo(Tube(2, t)), 1e-11);
  }
}

TEST_F(NurbsGeometry, ACurveMayJumpAtAKnotAndEachArcKeepsItsOwnEnd) {
  // The inner knot has multiplicity 2, one more than the degree, so the two arcs share no control
  // point. The first ends at (1, 0, 0) and the second begins at (1, 5, 0), both at parameter 1.
  const Nurbs jump{{1, {0, 1, 2}, {2, 2, 2}}, {}, {{0, 0, 0}, {1, 0, 0}, {1, 5, 0}, {2, 5, 0}}, {}};
  const HyxCurve* const curve = jump.MakeCurve(creator);
  // The arguments are the local parameter and the arc: the end of arc 1, then the start of arc 2.
  // The parameter value is the same, so the arc number alone decides between y = 0 and y = 5.
  EXPECT_EQ(curve->EvalPoint(curve->CreateParam(1, 1)).y, 0);
  EXPECT_EQ(curve->EvalPoint(curve->CreateParam(0, 2)).y, 5);
  EXPECT_EQ(curve->GetInternalMaxBoundingBox(1).High.y, 0);
  for (const HyxCrvParam& end : {curve->CreateParam(1, 1), curve->CreateParam(0, 2)}) {
    HyxCrvParam found;
    EXPECT_TRUE(curve->GetParam(curve->EvalPoint(end), found));
    // Equality includes the arc, so an answer on the wrong side of the jump would fail.
    EXPECT_EQ(found, end);
  }
}

// With so many, several lie on each arc and share what is found out about it.
TEST_F(NurbsGeometry, ManyPositionsInARowGiveTheValuesOfEachOne) {
  constexpr int count = 100;
  for (const Nurbs* nurbs : {&Wave, &RationalWave, &Loop}) {
    const HyxCurve* const curve = nurbs->MakeCurve(creator);
    HyxCrvEvalResult row;
    curve->Eval(curve->GetLimits(), count, HyxCrvEvalCommand::EvalUpToSecondDerivative, row);
    for (int i = 0; i < count; ++i) {
      // Dividing by count - 1 puts the first and last positions on the limits, as Eval spaces its
      // row.
      const double t = std::lerp(LimitsOf(curve).first, LimitsOf(curve).second, i / (count - 1.0));
      const HyxCrvParam at = curve->CreateParam(t);
      EXPECT_LT(row.GetPoints().GetPoint(i).DistanceTo((*nurbs)(t)), 1e-12) << t;
      EXPECT_LT((row.GetFirstDeriv().GetPoint(i) - curve->EvalFirstDeriv(at)).Norm(), 1e-11) << t;
      EXPECT_LT((row.GetSecondDeriv().GetPoint(i) - curve->EvalSecondDeriv(at)).Norm(), 1e-10) << t;
    }
    // A periodic curve need not pass through its first and last control points. The others are
    // clamped and must meet them without any rounding.
    if (nurbs->u.isPeriodic) continue;
    EXPECT_EQ(row.GetPoints().GetPoint(0).DistanceTo(nurbs->points.front()), 0);
    EXPECT_EQ(row.GetPoints().GetPoint(count - 1).DistanceTo(nurbs->points.back()), 0);
  }
}

TEST_F(NurbsGeometry, ARowOfDerivativesOnAVeryShortArcIsAsExactAsOneOfThem) {
  Nurbs wave{{5, {0, 10, 10.001, 20}, {6, 1, 1, 6}}};
  // Multiplicities of 6, 1, 1 and 6 make 14 knots, which for degree 5 need 14 - 6 = 8 control
  // points.
  for (int i = 0; i < 8; ++i) wave.points.emplace_back(3 * i, 5 * std::sin(i), 0);
  const HyxCurve* const curve = wave.MakeCurve(creator);
  const HyxCurve* const onPlane = wave.MakeOn(creator, creator.CreatePlane());
  for (const HyxCurve* each : {curve, onPlane}) {
    // Arcs count from 1 here, so this is the arc from 10 to 10.001. Against a local parameter from
    // 0 to 1, a third derivative there is scaled by 1000 cubed, which also magnifies rounding.
    const HyxCrvLimits arc = each->GetInternalLimits(2);
    HyxCrvEvalResult row;
    each->Eval(arc, 21, HyxCrvEvalCommand::EvalUpToThirdDerivative, row);
    for (int i = 0; i <= 20; ++i) {
      const HyxMathVector single = each->EvalThirdDeriv(HyxCrvParam(i / 20.0, arc));
      // The tolerance is relative, because the size of the derivative depends on the arc.
      EXPECT_LT((row.GetThirdDeriv().GetPoint(i) - single).Norm(), 1e-9 * single.Norm()) << i;
    }
  }
}

TEST_F(NurbsGeometry, ACurveKeepsLimitsToTheLastBitAndFindsPositionsWithinThem) {
  HyxCurve* const curve = Wave.MakeCurve(creator);
  const auto at = [&](double local, int arc) { return curve->CreateParam(local, arc); };
  // The last pair starts at the end of arc 0 and not at the start of arc 1. Both name the same
  // knot, but the limits must come back with the arc they were given.
  for (const auto& [low, high] : {std::pair(at(0.1, 0), at(0.3, 2)),
                                  {at(0.3, -1), at(0.1, 1)},
                                  {curve->GetInternalMaxLimits(0).GetEndParam(), at(0, 2)}}) {
    const HyxCrvLimits limits(low, high, HyxVerificationOff);
    SCOPED_TRACE(limits);
    curve->SetLimits(limits);
    EXPECT_EQ(curve->GetLimits(), limits);
    EXPECT_EQ(curve->GetInternalLimits(high.GetArcNumber()).GetHighLocalParam(), high.GetLocalParam());
    for (const HyxCrvParam& end : {low, high}) {
      HyxCrvParam found;
      // A solution that rounding carries past an end would be outside the limits, so being found
      // isn't enough.
      EXPECT_TRUE(curve->GetParam(curve->EvalPoint(end), found, limits) && limits.IsContaining(found));
    }
  }
}

TEST_F(NurbsGeometry, TakesKnotsAsCloseAsAStreamAllowsAndNotTheirTolerance) {
  // Held by pointer so that it can be destroyed before the curve is used. The limits are read
  // after the reset, which works only if the curve doesn't depend on this object any more.
  auto tolerance = std::make_unique<HyxTolerance>();
  HyxKnotVector knots(*tolerance, 1);
  HyxKnotVectorInternal lenient;
  // Without this, the check of knot gaps would apply to the 1e-13 between the first two knots.
  lenient.SetInactiveCheck(HyxKnotVectorInternal::KnotGapCheck);
  lenient.SetNonUniformKnotVector(knots, 1, false, 3, std::array{0.0, 1e-13, 1.0}.data(), std::array{2, 1, 2}.data());
  const HyxCurve* const curve = creator.CreateNurbsCurve(knots, false, HyxMathSetOfPoints(3, Wave.points.data()),
                                                         nullptr, HyxParameterizationNew);
  tolerance.reset();
  EXPECT_EQ(LimitsOf(curve).second, 1);
}

// The only place at which a curve meets a plane through a point.
double MeetingPlace(const HyxCurve* curve, const HyxMathPoint& onPlane, const HyxMathVector& normal) {
  const HyxMathFunctionX* coordinates[3];
  // The equations are borrowed from the curve, so solving takes place between Lock and Unlock.
  curve->Lock();
  curve->GetGlobalEquation(coordinates[0], coordinates[1], coordinates[2]);
  // Combines x, y and z with the normal as coefficients and takes off the value at the given
  // point. The result is 0 in the plane and has opposite signs on its two sides.
  const HyxMathCombinationX distance(3, coordinates, std::data({normal.x, normal.y, normal.z}),
                                     -(normal * (onPlane - HyxMathO)));
  const auto [low, high] = LimitsOf(curve);
  HyxMathSetOfPointsND roots(1, 0);
  EXPECT_EQ(SolveFunctionX(&distance, HyxMathInterval(low, high), HyxMathAttrList(), nullptr, roots), HyxMathSuccess);
  curve->Unlock();
  EXPECT_EQ(roots.GetNumberOfPoints(), 1);
  // If no root was found, the result stays NaN, which fails any EXPECT_NEAR of the caller instead
  // of passing for a place.
  double place = std::nan("");
  if (roots.GetNumberOfPoints() > 0) roots.GetPoint(0, &place);
  return place;
}

// The crossing lies where a search halves the curve, and rounding may take the ranges of both halves off 0.
TEST_F(NurbsGeometry, ASymmetricCurveCrossesItsPlaneOfSymmetry) {
  for (int step = 1; step <= 7; ++step) {
    Nurbs border{{3, {0, 1, 2, 3, 4, 5}, {4, 1, 1, 1, 1, 4}}};
    // x is odd about the middle of the eight points and y is even: for step 1, x runs from -3.5 to
    // 3.5. With knots that are symmetric about 2.5, the curve must cross x = 0 there.
    for (int i = 0; i < 8; ++i) border.points.emplace_back(step * (i - 3.5), 5 * i * (7 - i), 0);
    EXPECT_NEAR(MeetingPlace(border.MakeCurve(creator), HyxMathO, HyxMathI), 2.5, 1e-11) << step;
  }
}

// Three control points lie in the plane, so the distance from it grows with the cube of the parameter. For a long way
// it is nothing but rounding.
TEST_F(NurbsGeometry, ACurveThatBeginsFlushInAPlaneMeetsItThere) {
  const struct {
    HyxMathPoint start;
    double length, rise;
  } ramps[] = {{{700, 200, 0}, 3000, 1000}, {{999911, 999911, 0}, 210, 3}};
  for (const auto& [start, length, rise] : ramps) {
    for (int degrees = 1; degrees <= 20; ++degrees) {
      const double angle = degrees * HyxPI / 180;
      const HyxMathVector along(std::cos(angle), std::sin(angle), 0), normal(-std::sin(angle), std::cos(angle), 0);
      Nurbs ramp{{3, {0, length}, {4, 4}}};
      // The first three points lie in the plane, so the distance from it is rise * (t / length)^3.
      // On the first ramp that is 1e-3 at t = 30, but only about 4e-8 at t = 1, which is why the
      // caller accepts a place within 1 of the start.
      ramp.points = {start, start + length / 3 * along, start + length / 1.5 * along,
                     start + length * along + rise * normal};
      EXPECT_NEAR(MeetingPlace(ramp.MakeCurve(creator), start, normal), 0, 1) << length << ", " << degrees;
    }
  }
}

TEST_F(NurbsGeometry, TheSteepestPlaceOfARoadLiesOnItsRamp) {
  const auto expectRamp = [this](const Nurbs& road, double from, double to) {
    HyxCurve* const curve = road.MakeCurve(creator);
    curve->Lock();
    const HyxMathFunctionX *x, *y, *z;
    curve->GetGlobalEquation(x, y, z);
    // The derivative is a new function that the caller owns, unlike x, y and z, which belong to
    // the curve.
    const std::unique_ptr<HyxMathFunctionX> slope(z->CreateDeriv());
    HyxMathSetOfPointsND steepest(1, 0);
    MaximizeFunctionX(slope.get(), {0, road.u.knots.back()}, HyxMathAttrList(), nullptr, steepest);
    double place;
    steepest.GetPoint(0, &place);
    // Middle and half width together accept any place on the ramp: for 500 to 500.5 that is 500.25
    // with a tolerance of 0.25.
    EXPECT_NEAR(place, (from + to) / 2, (to - from) / 2);
    EXPECT_EQ(slope->Eval(place), 1);   // it may be a corner, where the slope is that of either side
    curve->Unlock();
  };
  // The ramp takes up 0.5 of a length of 1000, and the slope is 0 elsewhere. A search that samples
  // coarsely sees nothing that leads to it.
  Nurbs longRoad{{1, {0, 500, 500.5, 1000}, {2, 1, 1, 2}}};
  longRoad.points = {{0, 0, 0}, {500, 0, 0}, {500.5, 0, 0.5}, {1000, 0, 0.5}};
  expectRamp(longRoad, 500, 500.5);

  constexpr int arcs = 23;
  Nurbs evenRoad{{1, {}, std::vector<int>(arcs + 1, 1)}};
  evenRoad.u.multiplicities.front() = evenRoad.u.multiplicities.back() = 2;
  // The height steps from 0 to 1 between the knots 1 and 2, so one arc of 23 has slope 1 and the
  // others are flat.
  for (int i = 0; i <= arcs; ++i) {
    evenRoad.u.knots.push_back(i);
    evenRoad.points.emplace_back(i, 0, i < 2 ? 0 : 1);
  }
  expectRamp(evenRoad, 1, 2);
}

TEST_F(NurbsGeometry, AChangedCurveEvaluatesAnewAndARefusedChangeLeavesItAsItWas) {
  HyxNurbsCurve* const curve = Wave.MakeCurve(creator);
  // Limits narrower than the whole curve show whether a change or a refusal resets them.
  curve->SetLimits(Between(curve, 3, 6));
  const Nurbs moved = Wave.With([](Nurbs& n) { n.points[3].z = 7; });
  curve->SetOneControlPoint(4, moved.points[3]);
  // Three refusals follow: a point much too far away, a rank beyond the eight points, and a
  // rational definition without weights. Afterwards the limits and the earlier move of point 4
  // must still hold.
  EXPECT_NE(ErrorOf([&] { curve->SetOneControlPoint(4, {0, 1e9, 0}); }), "none");
  EXPECT_NE(ErrorOf([&] { curve->SetOneControlPoint(9, HyxMathO); }), "none");
  EXPECT_NE(ErrorOf([&] { curve->SetDefinition(Loop.u.Knots(), true, Loop.Set(), nullptr); }), "none");
  EXPECT_EQ(LimitsOf(curve), Range(3, 6));
  EXPECT_LT(Gap(curve, moved), 1e-13);

  // The argument belongs to the curve that is being redefined, so it must not be destroyed before
  // it has been read.
  curve->SetDefinition(*curve->GetKnotVector(), false, Wave.Set(), nullptr);   // on its own knots
  EXPECT_LT(Gap(curve, Wave), 1e-13);
  curve->SetDefinition(Loop.u.Knots(), true, Loop.Set(), Loop.weights.data());
  // A new definition brings its whole range as limits, in place of the former 3 to 6.
  EXPECT_EQ(LimitsOf(curve), Range(1, 8));
  EXPECT_EQ(curve->GetKnotVector()->GetIndexOffset(), -3);
  EXPECT_LT(Gap(curve, Loop), 1e-13);
}

TEST_F(NurbsGeometry, ACurveOnASurfaceChangesItsPointsAndItsSurface) {
  HyxSurface* const dome = Dome.MakeSurface(creator);
  HyxSurface* const hills = Hills.MakeSurface(creator);
  HyxPNurbs* const curve = Track.MakeOn(creator, dome);
  const Nurbs moved = Track.With([](Nurbs& n) { n.points[1] = {3, 4, 0}; });
  // Control points of this curve are parameters on its surface. Rank 2 is index 1 of the formula,
  // and the expected position is the dome at the pair that the formula gives.
  curve->SetOneControlPoint(2, dome->CreateParam(3, 4));
  HyxSurParam point;
  curve->GetOneControlPoint(2, point);
  EXPECT_EQ(point, dome->CreateParam(3, 4));

  const Nurbs segment{{1, {5, 6}, {2, 2}}, {}, {{2.5, 1, 0}, {8, 4, 0}}, {}};
  // The missing points must be noticed before the curve takes hold of the new surface: hills gains
  // no reference, and the curve still follows the dome.
  EXPECT_EQ(Refusal([&] { curve->SetDefinition(segment.u.Knots(), false, nullptr, nullptr, hills); }),
            InputError(Input::InvalidPointer));
  EXPECT_EQ(hills->GetUseCount(HyxQelInternalReferences), 0u);
  EXPECT_LT(Gap(curve, [&](double t) { return Dome(moved(t).x, moved(t).y); }), 1e-13);

  curve->SetDefinition(segment.u.Knots(), false, segment.Pairs().data(), nullptr, hills);
  // The change hands the reference over, so that the dome is released and hills is held once.
  EXPECT_EQ(std::pair(dome->GetUseCount(HyxQelInternalReferences), hills->GetUseCount(HyxQelInternalReferences)),
            std::pair(0u, 1u));
  EXPECT_EQ(LimitsOf(curve), Range(5, 6));
  EXPECT_LT(Gap(curve, [&](double t) { return Hills(segment(t).x, segment(t).y); }), 1e-13);
}

TEST_F(NurbsGeometry, ALongerSurfaceKeepsItsLimitsAndANewOneDoesNot) {
  HyxNurbsSurface* const surface = Dome.MakeSurface(creator);
  surface->SetLimits(Between(surface, 2.5, 4, 1, 3));
  surface->Extrapol(Hills.u.Knots(), Hills.v.Knots(), false, Hills.Grid(), nullptr);
  EXPECT_EQ(LimitsOf(surface), (std::array{2.5, 4.0, 1.0, 3.0}));
  // Limits up to 8 in u are possible now that the surface has the longer knots.
  surface->SetLimits(Between(surface, 2.5, 8, 1, 3));

  // Returning to the definition of Dome is refused while the limits reach 8, and the surface must
  // go on as Hills.
  EXPECT_EQ(Refusal([&] { surface->Extrapol(Dome.u.Knots(), Dome.v.Knots(), false, Dome.Grid(), nullptr); }),
            InputError(Input::InvalidInputValueBeetweenR));
  EXPECT_LT(surface->EvalPoint(surface->CreateParam(3, 2)).DistanceTo(Hills(3, 2)), 1e-13);

  surface->SetDefinition(Tube.u.Knots(), Tube.v.Knots(), true, Tube.Grid(), Tube.weights.data(),
                         HyxParameterizationKept);
  EXPECT_EQ(LimitsOf(surface), (std::array{-1.0, 4.0, 1.0, 8.0}));
  EXPECT_LT(surface->EvalPoint(surface->CreateParam(3, 2)).DistanceTo(Tube(3, 2)), 1e-13);
}

TEST_F(NurbsGeometry, TheBoxOfASurfaceFollowsEachChange) {
  HyxNurbsSurface* const surface = Dome.MakeSurface(creator);
  // The changes run in this order on one surface, so each starts from the state that the one
  // before has left.
  const std::pair<const char*, std::function<void()>> changes[] = {
      {"limits", [&] { surface->SetLimits(Between(surface, 2.5, 4, 1, 3)); }},
      {"longer", [&] { surface->Extrapol(Hills.u.Knots(), Hills.v.Knots(), false, Hills.Grid(), nullptr); }},
      {"definition",
       [&] {
         surface->SetDefinition(Tube.u.Knots(), Tube.v.Knots(), true, Tube.Grid(), Tube.weights.data(),
                                HyxParameterizationKept);
       }},
  };
  for (const auto& [name, change] : changes) {
    // Asking for the box before the change gives the surface a chance to remember it, and so to
    // return a stale one afterwards.
    const HyxMathBox former = surface->GetBoundingBox();
    change();
    const HyxMathBox box = surface->GetBoundingBox();
    HyxMathBox due;
    surface->GetBox(surface->GetLimits(), due);
    // Boxes that contain each other are equal. The second check makes sure that the change did
    // alter the box, since otherwise a stale one would pass unnoticed.
    EXPECT_TRUE(box.IsContaining(due) && due.IsContaining(box)) << name;
    EXPECT_FALSE(former.IsContaining(due) && due.IsContaining(former)) << name;
  }
}

TEST_F(NurbsGeometry, TheBoxOfAPieceHoldsItAndShrinksWithIt) {
  // The last number is how far the box may exceed the samples. A piece across knots may be bounded
  // loosely, while a single point must have a box of practically no size.
  const std::vector<std::tuple<const char*, double, double, double>> pieces = {
      {"inside an arc", 2.4, 2.5, 0.01},
      {"across knots", 2.05, 3.2, 1},
      {"one point", 3, 3, 1e-11},
      {"the end of an arc", 3.9 - 1e-9, 3.9, 1e-11},
  };
  for (const auto& [name, low, high, slack] : pieces) {
    SCOPED_TRACE(name);
    for (const Nurbs* nurbs : {&Wave, &RationalWave, &Loop, &Hills, &Tube}) {
      HyxMathBox box, samples;
      for (int i = 0; i <= 4; ++i)
        for (int j = 0; j <= 4; ++j)
          samples.AddInside((*nurbs)(std::lerp(low, high, i / 4.0), std::lerp(low, high, j / 4.0)));
      // A definition without knots in v is a curve. For a surface, the same low and high serve in
      // both directions.
      if (nurbs->v.knots.empty()) {
        const HyxCurve* const curve = nurbs->MakeCurve(creator);
        curve->GetBox(Between(curve, low, high), box);
      } else {
        const HyxSurface* const surface = nurbs->MakeSurface(creator);
        surface->GetBox(Between(surface, low, high, low, high), box);
      }
      ExpectBounds(box, samples, slack);
    }
  }
}

TEST_F(NurbsGeometry, AnIsoParametricCurveIsExactAndHasTheLimitsOfTheSurface) {
  for (const Nurbs* nurbs : {&Hills, &Tube}) {
    HyxSurface* const surface = nurbs->MakeSurface(creator);
    surface->SetLimits(Between(surface, 2.5, 4, 1, 4.5));
    // HyxIsoU holds u at 3.5, so the curve runs along v and takes the limits 1 to 4.5. HyxIsoV
    // does the reverse and gets 2.5 to 4.
    const HyxCurve* const alongV = surface->ExtractIsoParametricCurve(HyxIsoU, surface->CreateParam(3.5, 2), factory);
    const HyxCurve* const alongU = surface->ExtractIsoParametricCurve(HyxIsoV, surface->CreateParam(3.5, 4.4), factory);
    EXPECT_EQ(std::pair(LimitsOf(alongU), LimitsOf(alongV)), std::pair(Range(2.5, 4), Range(1, 4.5)));
    EXPECT_LT(Gap(alongV, [&](double v) { return (*nurbs)(3.5, v); }), 1e-13);
    EXPECT_LT(Gap(alongU, [&](double u) { return (*nurbs)(u, 4.4); }), 1e-13);
  }
  // Moves the first row of five control points to one place, which shrinks the edge at the start
  // of u to a point. No curve can be extracted there, and the answer is null.
  const HyxSurface* const pointed =
      Dome.With([](Nurbs& n) { std::fill_n(n.points.begin(), 5, HyxMathPoint(1, 2, 3)); }).MakeSurface(creator);
  EXPECT_EQ(pointed->ExtractIsoParametricCurve(HyxIsoU, pointed->CreateParam(0, 0), factory), nullptr);
}

TEST_F(NurbsGeometry, AProjectionOnAPlaneIsExact) {
  const HyxMathPlane onto({1, 2, 3}, {1, 0, 1}, HyxMathVector(0, 1, 0));
  const HyxMathPlane support({0, 0, 5}, {1, 1, 0}, HyxMathVector(0, 1, 1));
  for (HyxCurve* curve :
       std::vector<HyxCurve*>{Loop.MakeCurve(creator), Track.MakeOn(creator, factory->CreatePlane(support))}) {
    curve->SetLimits(Between(curve, 1.25, 2.75));
    HyxPCurve* projection = nullptr;
    ASSERT_EQ(curve->CreateProjection(factory->CreatePlane(onto), projection, nullptr, nullptr),
              HyxCurve::HyxProjectionDone);
    EXPECT_EQ(LimitsOf(projection), Range(1.25, 2.75));
    // The expected point is worked out separately, by projecting the evaluated point of the curve.
    // Comparing at equal t also demands that the projection keeps the parameterization.
    const auto foot = [&](double t) {
      const HyxMathPoint2D uv = onto.Projection(curve->EvalPoint(curve->CreateParam(t)));
      return onto.EvalPoint(uv.x, uv.y);
    };
    EXPECT_LT(Gap(projection, foot), 1e-13);
  }
}

TEST_F(NurbsGeometry, KeepsNoMoreOfItsKnotsWhenACurveOfOneArcIsUsed) {
  const HyxMathPoint points[] = {{0, 0, 0}, {1, 2, 1}, {3, 2, 1}, {4, 0, 0}};
  const HyxCurve* const oneArc =
      creator.CreateNurbsCurve(HyxKnotVector(3), 0, {4, points}, nullptr, HyxParameterizationNew);
  // Evaluates a point, searches for it and asks for the box, then returns by how much the memory
  // of the knot vector has grown.
  const auto bytesAfterUse = [](const HyxCurve& curve) {
    const size_t before = curve.GetKnotVector()->GetDynamicMemoryBytes();
    HyxCrvParam position;
    EXPECT_EQ(curve.GetParam(curve.EvalPoint(curve.GetLimits().GetStartParam()), position), HyxCurve::HyxOneSolution);
    HyxMathBox box;
    curve.GetBoundingBox(box);
    return curve.GetKnotVector()->GetDynamicMemoryBytes() - before;
  };
  EXPECT_EQ(bytesAfterUse(*oneArc), 0u);
  // The curve of several arcs does keep something, which shows that the measurement would have
  // noticed it above.
  EXPECT_GT(bytesAfterUse(*Wave.MakeCurve(creator)), 0u);
}

TEST_F(NurbsGeometry, GivesBackThePolynomialsOfItsKnotVectors) {
  HyxSurface* const surface = Hills.MakeSurface(creator);
  // Measured before the polynomials are asked for, so that the release below can be checked to the
  // byte.
  const size_t bare = HyxQelDebug::GetDynamicMemoryBytes(surface);
  surface->GetKnotVectorU()->GetPolynomialBasisForAllArcs();
  surface->GetKnotVectorV()->GetPolynomialBasisForAllArcs();
  EXPECT_GT(HyxQelDebug::GetDynamicMemoryBytes(surface), bare);
  EXPECT_TRUE(HyxQelDebug::DelKnotVectorOptData(surface));
  EXPECT_EQ(HyxQelDebug::GetDynamicMemoryBytes(surface), bare);
  // A point has no knot vectors, so there is nothing to release and the answer is false.
  EXPECT_FALSE(HyxQelDebug::DelKnotVectorOptData(factory->CreateCartesianPoint(0, 0, 0)));
}

}
