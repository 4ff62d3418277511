// What is special to lines, conics and helices.
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"
#include <optional>
#include <random>

namespace {

class LinesAndConics : public WithFactory {
protected:
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
};

HyxMathPoint PointAt(const HyxCurve* curve, double t) { return curve->EvalPoint(curve->CreateParam(t)); }
// Limits carry the parameter reference of the curve they are meant for, so they are built from the
// curve itself.
void Limit(HyxCurve* curve, double low, double high) { curve->SetLimits({low, high, curve->GetParamReference()}); }

// Rotates by the angle, then lifts by the rise: the columns are the images of the three axes.
HyxMathTransformation Screw(double angle, double rise) {   // about z
  const double c = std::cos(angle), s = std::sin(angle);
  return {HyxMath3x3Matrix::FromColumns({c, s, 0}, {-s, c, 0}, HyxMathK), {0, 0, rise}};
}

TEST_F(LinesAndConics, ALineKeepsItsLimitsAndItsEquationsThroughAChange) {
  HyxLine* const line = factory->CreateLine(HyxMathPoint(1, 0, 0), HyxMathPoint(1, 4, 0));
  const HyxMathFunctionX *x, *y, *z;
  // The functions are fetched before the line changes and must follow it: afterwards z at 1 is 2 +
  // 1 = 3.
  line->GetGlobalEquation(x, y, z);
  line->SetOrigin({0, 0, 2});
  line->SetDirection(HyxMathK);
  // The limits still run from 0 to 4, the length of the first line, so the end is now at 2 + 4 = 6
  // on the z axis.
  EXPECT_EQ(line->EvalPoint(line->GetEndLimit()).DistanceTo({0, 0, 6}), 0);
  EXPECT_EQ(z->Eval(1.0), 3);

  EXPECT_TRUE(Caught([&] { line->Set({2e6, 0, 0}, HyxMathI); }));
  EXPECT_TRUE(Caught([&] { line->Set(HyxMathO, {std::nan(""), 0, 0}); }));
  // A refused Set must leave the line as it was. Had either call stored its input, the origin
  // would be at height 0 or the direction would have lost its z.
  EXPECT_EQ(line->GetOrigin().z, 2);
  EXPECT_EQ(line->GetDirection().z, 1);
}

// Round curves and surfaces have a sine and a cosine of their own.
TEST_F(LinesAndConics, PointsOfACircleAreExactAtAnyAngle) {
  const HyxCircle* const circle = creator.CreateCircle(1);
  const auto expectExact = [&](double angle) {
    const HyxMathPoint point = PointAt(circle, angle);
    // The error allowed is relative to the coordinate, not to the radius. Near a quarter turn,
    // where a cosine is about 6e-17, it shrinks to some 2e-32.
    const auto allowed = [](double due) { return 4e-16 * std::abs(due); };
    EXPECT_NEAR(point.x, std::cos(angle), allowed(std::cos(angle))) << angle;
    EXPECT_NEAR(point.y, std::sin(angle), allowed(std::sin(angle))) << angle;
  };
  for (const double farthest : {1.0, 10.0, 1e6, 1e9})
    for (int i = -500; i <= 500; ++i) expectExact(farthest * i / 500);
  // One coordinate all but vanishes near each quarter turn, so any error in taking whole turns off
  // the angle would show most here.
  for (int quarters = -9; quarters <= 9; ++quarters)
    for (const double beside : {-1e-9, 0.0, 1e-9}) expectExact(quarters * HyxPIBY2 + beside);
  EXPECT_TRUE(std::isnan(PointAt(circle, std::numeric_limits<double>::infinity()).x));
}

TEST_F(LinesAndConics, ALineIsAsShortOrAsLongAsTheModelAllows) {
  // The second line joins opposite corners of the cube with this half side, and the first is only
  // 1e-150 long. The error allowed grows with the length, so both are held to the same standard.
  const double corner = factory->GetModelSize() + factory->GetInfinite();
  for (const auto& [start, end] : {std::pair<HyxMathPoint, HyxMathPoint>{{}, {0, 1e-150, 0}},
                                   {{-corner, -corner, -corner}, {corner, corner, corner}}}) {
    const HyxLine* const line = factory->CreateLine(start, end);
    EXPECT_LE(line->EvalPoint(line->GetEndLimit()).DistanceTo(end), 1e-14 * start.DistanceTo(end));
  }
  // This is the distance from the origin to a corner of the cube whose half side is GetInfinite,
  // laid out along x.
  const HyxMathPoint farthest(HyxSQRT3 * factory->GetInfinite(), 0, 0);
  EXPECT_EQ(factory->CreateLine(farthest, HyxMathI)->GetOrigin().x, farthest.x);
}

TEST_F(LinesAndConics, ACircleKeepsItsAnglesWhenItsRadiusChanges) {
  HyxCircle* const circle = creator.CreateCircle(2, {}, 1, 4);
  // The parameter of a circle is the angle times the radius, so these are the angles 2 and 5.
  // After the radius becomes 3 the end limit must be 15 for the angle to stay 5.
  Limit(circle, 2 * 2, 2 * 5);
  circle->SetRadius(3);
  circle->SetOrigin({0, 0, 7});
  EXPECT_DOUBLE_EQ(circle->GetStartAngle(), 2);
  EXPECT_DOUBLE_EQ(circle->GetEndAngle(), 5);
  // The largest limits still start at the angle 1 given on creation, now at 1 * 3.
  EXPECT_DOUBLE_EQ(circle->GetMaxLimits().GetLowParam(), 3);
  EXPECT_DOUBLE_EQ(circle->GetNaturalParamFromParam(circle->GetEndLimit()), 5);
  EXPECT_LT(circle->EvalPoint(circle->GetEndLimit()).DistanceTo({3 * std::cos(5), 3 * std::sin(5), 7}), 1e-12);

  // Equal angles and a zero radius are refused, and the radius of 3 must survive both.
  EXPECT_TRUE(Caught([&] { circle->Set(9, HyxMathOJK, 3, 3); }));
  EXPECT_TRUE(Caught([&] { circle->SetRadius(0); }));
  EXPECT_EQ(circle->GetRadius(), 3);
  circle->Set(9, HyxMathOJK, 0, HyxPIBY2);
  EXPECT_LT(circle->EvalPoint(circle->GetEndLimit()).DistanceTo({0, 0, 9}), 1e-12);
}

TEST_F(LinesAndConics, AnArcIsMadeAgainFromItsAnglesWhereverItsLimitsLie) {
  HyxEllipse* const arc = creator.CreateEllipse(5, 3, HyxMathOKI, 6, 7);
  // The parameter is the angle times the major radius, so the arc now goes from angle 9 to 12,
  // outside the 6 to 7 it was made with. Points are compared below, so angles that differ by whole
  // turns would pass.
  Limit(arc, 5 * 9, 5 * 12);
  const HyxEllipse* const copy = creator.CreateEllipse(arc->GetMajorRadius(), arc->GetMinorRadius(), arc->GetAxis(),
                                                       arc->GetStartAngle(), arc->GetEndAngle());
  EXPECT_LT(copy->EvalPoint(copy->GetStartLimit()).DistanceTo(PointAt(arc, 5 * 9)), 1e-12);
  EXPECT_LT(copy->EvalPoint(copy->GetEndLimit()).DistanceTo(PointAt(arc, 5 * 12)), 1e-12);
}

TEST_F(LinesAndConics, KnowTheirEccentricity) {
  EXPECT_EQ(creator.CreateCircle(2)->GetEccentricity(), 0);
  // The root of 25 - 9 over 5 is 0.8; for the hyperbola below, the root of 16 + 9 over 4 is 1.25.
  EXPECT_DOUBLE_EQ(creator.CreateEllipse(5, 3)->GetEccentricity(), 0.8);
  EXPECT_EQ(creator.CreateParabola(2, {})->GetEccentricity(), 1);
  EXPECT_DOUBLE_EQ(creator.CreateHyperbola(4, 3, {})->GetEccentricity(), 1.25);
}

TEST_F(LinesAndConics, AnEllipseMayBeRoundButForRounding) {
  // The next double after 5 makes the minor radius larger than the major one by a single step. The
  // usual formula would then take the root of a negative number, but the answer must be 0.
  const double larger = std::nextafter(5, 6);
  EXPECT_EQ(creator.CreateEllipse(5, larger)->GetEccentricity(), 0);
  HyxPlane* const plane = creator.CreatePlane();
  EXPECT_EQ(creator.CreatePEllipse(5, larger, 0, plane->CreateParam(0, 0), plane)->GetMinorRadius(), 5);
}

TEST_F(LinesAndConics, TheStartOfAnArcIsNeverTakenForTheEndOfItsTurn) {
  HyxCrvParam found;
  // Rounding may put the start point a hair before the start, which is almost a whole turn further
  // on. Sixty radii and start angles make that likely to happen somewhere.
  for (int i = 0; i < 60; ++i) {
    const HyxCircle* const arc =
        creator.CreateCircle(1 + i, {{7, -3, 2}, HyxMathVector(1, 2, 3), {0, 1, -1}}, 0.1 * i, 0.1 * i + 1);
    ASSERT_TRUE(arc->GetParam(arc->EvalPoint(arc->GetStartLimit()), found));
    EXPECT_NEAR(found.GetParam(), arc->GetStartLimit().GetParam(), 1e-10);
  }
  const HyxCircle* const circle = creator.CreateCircle(1);
  // The point lies at angle 0 and at a full turn, and only the second is within these limits.
  ASSERT_TRUE(circle->GetParam({1, 0, 0}, found, {HyxPI, Hyx2PI, circle->GetParamReference()}));
  EXPECT_DOUBLE_EQ(found.GetParam(), Hyx2PI);
}

// Each point lies within the resolution of several branches.
TEST_F(LinesAndConics, APointGetsTheNearestOfBranchesThatLieCloseTogether) {
  const HyxMathLine axis{HyxMathO, HyxMathK};
  const struct {
    const char* name;
    const HyxCurve* curve;
    double low, high;
    // The shift is small enough to leave the starting branch the nearest: turns of the helix are
    // 1.2e-3 apart, and 5e-4 is less than half of that.
    HyxMathVector aside;
  } cases[] = {
      {"thin ellipse", creator.CreateEllipse(100, 1e-3), 0.5, 50, {0, 0, 3e-4}},
      {"its other side", creator.CreateEllipse(100, 1e-3), -50 + 100 * Hyx2PI, -0.5 + 100 * Hyx2PI, {0, 0, 3e-4}},
      {"narrow parabola", creator.CreateParabola(1e-3, {}), -60, 60, {0, 0, 9e-4}},
      {"narrow hyperbola", creator.CreateHyperbola(1000, 1e-3, {}), -700, 900, {0, 0, 3e-4}},
      {"tight helix", creator.CreateHelix(axis, {10, 0, 0}, 0, 1e5, 1.2e-3, 1, 0), 0, 1e6, {0, 0, 5e-4}},
      {"tight spiral", creator.CreateHelix(axis, {10, 0, 0}, 0, 1e5, 0, -1, 1e-3), 0, 1e6, {0, 0, 1e-4}},
  };
  for (const auto& [name, curve, low, high, aside] : cases) {
    for (int i = 0; i <= 40; ++i) {
      const double t = std::lerp(low, high, i / 40.0);
      HyxCrvParam found;
      ASSERT_TRUE(curve->GetParam(PointAt(curve, t) + aside, found)) << name << " at " << t;
      EXPECT_NEAR(found.GetParam(), t, 1e-4) << name;
    }
  }
}

// These conics are as small as the resolution, so points far inside them have a position too.
TEST_F(LinesAndConics, NoPointOfAConicIsNearerThanTheOneFoundWhateverItsLimits) {
  const HyxCurve* const ellipse = creator.CreateEllipse(3e-3, 1.2e-3);
  const HyxCurve* const hyperbola = creator.CreateHyperbola(1e-3, 2e-3, {});
  // A fixed seed gives the same sequence of random numbers on every run.
  std::mt19937 random(1);
  const auto between = [&](double low, double high) {
    return std::uniform_real_distribution<double>(low, high)(random);
  };
  int found = 0;
  for (int i = 0; i < 4000; ++i) {
    const bool isEllipse = i % 2;
    const HyxCurve* const curve = isEllipse ? ellipse : hyperbola;
    // The ellipse starts at an angle from 0 to 3, scaled by its major radius; the hyperbola starts
    // on either side of its vertex.
    const double start = isEllipse ? 3e-3 * between(0, 3) : 1e-3 * between(-3, 3);
    const double end = start + 3e-3 * between(0.1, 3);
    const HyxCrvLimits limits(start, end, curve->GetParamReference());
    // Every tenth point is on the x axis, about which the curve is symmetric, so two mirrored
    // points may be equally near. These have an even i and so belong to the hyperbola.
    const HyxMathPoint point(between(-4e-3, 4e-3), i % 10 ? between(-2e-3, 2e-3) : 0, 0);
    double least = 1;
    for (int k = 0; k <= 200; ++k)
      least = std::min(least, PointAt(curve, std::lerp(start, end, k / 200.0)).DistanceTo(point));
    HyxCrvParam position;
    if (!curve->GetParam(point, position, limits)) {
      // No position may be reported only when all the samples are farther than 1e-3.
      EXPECT_GT(least, 1e-3) << i;
      continue;
    }
    ++found;
    // Samples can only overestimate the true distance, so the position found must be at least as
    // near as the best of them, but for rounding.
    EXPECT_LE(curve->EvalPoint(position).DistanceTo(point), least + 1e-15) << i;
    EXPECT_TRUE(limits.IsContaining(position, 1e-15)) << i;
  }
  // Without this the test would pass even if nearly every point were refused.
  EXPECT_GT(found, 500);
}

TEST_F(LinesAndConics, TheBoxOfAHelixHoldsAllItsTurns) {
  const HyxMathBox box =
      creator.CreateHelix({HyxMathO, HyxMathK}, {10, 0, 0}, 0, 4096 * Hyx2PI, 1, 1, 0)->GetBoundingBox();
  // There are 4096 turns that rise by 1 each at radius 10. The box must hold them all, yet be at
  // most 1 too large on any side.
  EXPECT_TRUE(box.IsContaining({-10, 10, -10, 10, 0, 4096}));
  EXPECT_TRUE(HyxMathBox(-11, 11, -11, 11, -1, 4097).IsContaining(box));
}

TEST_F(LinesAndConics, AreConfusedWithTheirImagesByAMapOfParameters) {
  const HyxCurve* const line = factory->CreateLine(HyxMathO, HyxMathPoint(0, 0, 1));
  const HyxCurve* const arc = creator.CreateCircle(2, {}, 1, 2);
  const HyxCurve* const ellipse = creator.CreateEllipse(2, 1);
  const HyxCurve* const parabola = creator.CreateParabola(1, {});
  const HyxCurve* const helix = creator.CreateHelix({HyxMathO, HyxMathK}, {2, 0, 0}, 0, 20, Hyx2PI, 1, 0);
  // A pitch of 0.1001 instead of 0.1 adds 1e-4 a turn. Over the 95 or so turns in 600 radians that
  // grows to almost 0.01, though the first turns all but coincide.
  const auto taperAt = [&](double x, double pitch) {
    return creator.CreateHelix({{x, 0, 0}, HyxMathK}, {x + 2.1, 0, 0}, 0, 600, pitch, 1, 0.01);
  };
  const HyxMathTransformation aside({}, {1e4, 0, 0});
  // A quarter turn maps these points onto each other, so the loop falls on itself with its
  // parameter shifted; a turn by 0.5 does not do that.
  const HyxMathPoint square[] = {{1, 0, 0}, {0, 1, 0}, {-1, 0, 0}, {0, -1, 0}};
  const HyxCurve* const loop =
      factory->CreateNurbsCurve(HyxKnotVector(3, 1, 4, 0.0, 1.0), 0, {4, square}, nullptr, HyxParameterizationNew);
  const HyxMathTransformation mirror(HyxMath3x3Matrix::FromColumns(HyxMathI, -HyxMathJ, HyxMathK), {});
  const HyxMathTransformation doubling(HyxMathO, 2);
  const struct {
    const char* name;
    const HyxCurve* curve;
    HyxMathTransformation move;
    const HyxCurve* other;
    // The slope of the map from parameters of the curve to those of the other, empty when they
    // must not be confused. Doubling the line onto one that runs down from height 9 sends t to 9 -
    // 2 * t, hence -2.
    std::optional<double> factor;
  } cases[] = {
      {"line along itself", line, Screw(1, 5), line, 1},
      {"line the other way", line, doubling, factory->CreateLine({0, 0, 9}, HyxMathDirection(0, 0, -1)), -2},
      {"line at a slight angle", line, {}, factory->CreateLine(HyxMathO, HyxMathDirection(1e-6, 0, 1)), {}},
      {"circle turned", arc, Screw(4, 0), arc, 1},
      {"circle mirrored", arc, mirror, arc, -1},
      {"circle doubled", arc, doubling, creator.CreateCircle(4), 2},
      {"circle and a round ellipse", arc, {}, creator.CreateEllipse(2, 2, {}, 1, 2), {}},
      {"ellipse by a half turn", ellipse, Screw(HyxPI, 0), ellipse, 1},
      {"ellipse by a quarter turn", ellipse, Screw(HyxPIBY2, 0), ellipse, {}},
      {"periodic arcs by a quarter turn", loop, Screw(HyxPIBY2, 0), loop, 1},
      {"periodic arcs mirrored", loop, mirror, loop, -1},
      {"periodic arcs by less", loop, Screw(0.5, 0), loop, {}},
      {"parabola mirrored", parabola, mirror, parabola, -1},
      {"parabola doubled", parabola, doubling, creator.CreateParabola(2, {}), 2},
      {"helix screwed", helix, Screw(3, 3), helix, 1},
      {"conical helix far away", taperAt(0, 0.1), aside, taperAt(1e4, 0.1), 1},
      {"helix that drifts away within its limits", taperAt(0, 0.1), {}, taperAt(0, 0.1001), {}},
      {"helix only turned", helix, Screw(3, 0), helix, {}},
      {"helix mirrored", helix, mirror, helix, {}},
  };
  for (const auto& [name, curve, move, other, factor] : cases) {
    SCOPED_TRACE(name);
    HyxMathTransformation1D map;
    EXPECT_EQ(curve->IsConfused(move, other, &map), factor.has_value());
    if (!factor) continue;
    EXPECT_NEAR(map.a, *factor, 1e-9);
    // The map must take a parameter to the same place on the other curve. The value 2.5 is beyond
    // the limits of some curves, which does not matter for evaluation.
    EXPECT_LT((move * PointAt(curve, 2.5)).DistanceTo(PointAt(other, map.Apply(2.5))), 1e-9);
  }
}

TEST_F(LinesAndConics, AreProjectedAsTheSimplestCurveThatFits) {
  // The axes of this plane are turned within the xy plane, so projecting onto it just drops z,
  // whatever its own coordinates.
  HyxPlane* const plane = factory->CreatePlane({{1, 2, 0}, HyxMathVector(0.6, 0.8, 0), {-0.8, 0.6, 0}});
  const HyxMathPlane facingAway({0, 0, 5}, HyxMathJ, HyxMathI);
  // Seen along z, the first axis shrinks to 0.6 of its length. The circle of radius 2 becomes 2 by
  // 1.2, while the 5 by 3 ellipse becomes 3 by 3, a circle.
  const HyxMathPlane tilted({0, 0, 5}, HyxMathVector(0.6, 0, 0.8), HyxMathJ);
  const struct {
    const char* name;
    const HyxCurve* curve;
    // Empty means that no projection is made, as for a line that shrinks to a point.
    std::optional<unsigned> type;
  } cases[] = {
      {"line across the model", factory->CreateLine({9e5, 0, 0}, HyxMathDirection(6, 8, 1)), HyxPLineType},
      {"line seen end-on", factory->CreateLine(HyxMathO, HyxMathK), {}},
      {"whole circle", creator.CreateCircle(2), HyxPCircleType},
      {"arc that faces away", creator.CreateCircle(2, facingAway, 5, 9), HyxPCircleType},
      {"tilted circle", creator.CreateCircle(2, tilted), HyxPEllipseType},
      {"ellipse that faces away", creator.CreateEllipse(5, 3, facingAway, 1, 3), HyxPEllipseType},
      {"ellipse that looks round", creator.CreateEllipse(5, 3, tilted, 1, 3), HyxPCircleType},
      {"circle seen edge-on", creator.CreateCircle(2, HyxMathOJK), HyxPNurbsType},
      {"whole parabola", creator.CreateParabola(2, tilted), HyxPNurbsType},
      {"helix of too many turns", creator.CreateHelix({HyxMathO, HyxMathK}, {10, 0, 0}, 0, 1e4, 1, 1, 0), {}},
  };
  for (const auto& [name, curve, type] : cases) {
    SCOPED_TRACE(name);
    const HyxCrvParam low(0.43, curve->GetLimits()), high(0.7, curve->GetLimits());
    HyxSetOfCrvParams positions(3, {low, high, HyxVerificationOn});
    // The same set is handed over below as input and output, and afterwards holds parameters of
    // the projection. The point on the curve has to be taken first.
    const HyxMathPoint first = PointAt(curve, positions.GetPoint(0));
    HyxPCurve* projection = nullptr;
    ASSERT_EQ(curve->CreateProjection(plane, projection, &positions, &positions),
              type ? HyxCurve::HyxProjectionDone : HyxCurve::HyxNoProjection);
    if (!type) continue;
    EXPECT_TRUE(projection->IsATypeOf(*type));
    EXPECT_LT(PointAt(projection, positions.GetPoint(0)).DistanceTo({first.x, first.y, 0}), 1e-3);
    EXPECT_TRUE(projection->GetLimits().GetLowParam() < positions.GetPoint(0) &&
                positions.GetPoint(0) < projection->GetLimits().GetHighParam());
  }
}

}
