// Curves on surfaces: the borders and seams of their supports, and what is special to each kind.
#include "HyxAdapter.h"
#include "HyxMathCombinationX.h"
#include "HyxMathPolynomX.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Nurbs.h"

namespace {

// Flat faces: the polygon has its corners at u = 0, 1, 2 ..., and is drawn along y by v from 0 to 4.
Nurbs Folded(const std::vector<HyxMathPoint2D>& polygon) {
  // Degree 1 in both directions. The knots 0 and 4 of v are the y of the two rows of points, so v
  // is y itself. The knots of u are filled in below, one for each corner.
  Nurbs sheet{{1}, {1, {0, 4}, {2, 2}}, {}, {}};
  for (const auto& [x, z] : polygon) {
    // The size is read before the knot is added, so corner number k gets the knot k.
    sheet.u.knots.push_back(double(sheet.u.knots.size()));
    // Both points of a corner go in together, so v runs fastest in the list of points. A corner
    // (2, 0) gives (2, 0, 0) and (2, 4, 0).
    sheet.points.insert(sheet.points.end(), {{x, 0, z}, {x, 4, z}});
  }
  // A single inner knot at degree 1 lets the slope jump there, which makes each corner a crease
  // and each side a patch of its own. Doubled end knots make the sheet start and end on its outer
  // corners. Four corners give 2 + 1 + 1 + 2 = 6, less degree + 1, so 4 rows of points. The
  // polygon needs at least two corners.
  sheet.u.multiplicities.assign(polygon.size(), 1);
  sheet.u.multiplicities.front() = 2;
  sheet.u.multiplicities.back() = 2;
  return sheet;
}

// Over u from 0 to 3 its z goes up, down and up again, with slopes 1, -1 and 1. The tests below
// count on the signs at u = 1 and u = 2.
const Nurbs roof = Folded({{0, 0}, {1, 1}, {2, 0}, {3, 1}});

// Its weight is 1 + u, on 0 to 2 in u and 0 to 4 in v. So it is infinite at u = -1.
const Nurbs fan{{1, {0, 2}, {2, 2}}, {1, {0, 4}, {2, 2}}, {{0, 0, 0}, {0, 4, 0}, {5, 0, 0}, {5, 4, 0}}, {1, 1, 3, 3}};
// The fan by its formula, which also holds outside its limits. The weighted x is 3 * 5 * u / 2 =
// 7.5 u, divided by the weight 1 + u. At u = 2 this is 15 / 3 = 5, the edge of the sheet. The
// weights don't change along v, so y stays v.
HyxMathPoint BeyondFan(double u, double v) { return {7.5 * u / (1 + u), v, 0}; }

void ExpectLimits(const HyxCrvLimits& limits, double low, double high) {
  EXPECT_NEAR(limits.GetLowParam(), low, 1e-9);
  EXPECT_NEAR(limits.GetHighParam(), high, 1e-9);
}

class PCurves : public WithFactory {
protected:
  // The parameter of such a line is the distance from a in (u, v), not in space. From (1, 2) to
  // (4, 6) it runs from 0 to 5, which the formulas in the tests rely on.
  HyxPLine* Line(HyxSurface* surface, const HyxMathPoint2D& a, const HyxMathPoint2D& b) {
    return creator.CreatePLine(surface->CreateParam(a.x, a.y), surface->CreateParam(b.x, b.y), surface);
  }
  // Limits carry the parameter reference of the curve they are for, so they are made from the
  // curve whose parameters low and high are.
  static HyxCrvLimits LimitsOf(const HyxCurve* curve, double low, double high) {
    return {low, high, curve->GetParamReference()};
  }

  // Its points are those of the formula, lie in its box and on its image in space, and are found again.
  void ExpectFollows(const HyxPCurve& curve, const std::function<HyxMathPoint(double)>& formula) {
    const HyxCurve* const image = curve.Create3DCurve(factory, nullptr, nullptr);
    // This leaves only the helper, not the test that called it, which goes on with its next check.
    ASSERT_TRUE(image);
    // The box is widened a little, since points that lie exactly on its sides may be rounded to
    // just outside.
    HyxMathBox box = curve.GetBoundingBox();
    box.Inflate(1e-9);
    for (int i = 0; i <= 40; ++i) {
      // The 41 samples include both limits, where borders and seams matter most.
      const double t = std::lerp(curve.GetLimits().GetLowParam(), curve.GetLimits().GetHighParam(), i / 40.0);
      SCOPED_TRACE(t);
      const HyxMathPoint point = formula(t);
      HyxSurParam position;
      // The point is reached in two ways: through the position in (u, v) put into the surface, and
      // directly from the curve. Both must agree with the formula.
      curve.Eval(curve.CreateParam(t), HyxCrvEvalCommand::EvalPoint, &position);
      EXPECT_LT(curve.GetSurface()->EvalPoint(position).DistanceTo(point), 1e-9);
      EXPECT_LT(curve.EvalPoint(curve.CreateParam(t)).DistanceTo(point), 1e-9);
      // The image is read at the same t, so it must keep the parameters of the curve and not only
      // its shape. It may be an approximation, hence the wider tolerance.
      EXPECT_LT(image->EvalPoint(image->CreateParam(t)).DistanceTo(point), 1e-3);
      EXPECT_TRUE(box.IsContaining({point.x, point.x, point.y, point.y, point.z, point.z}));
      HyxCrvParam found;
      // The search must return the same t, so a curve given to this helper must not pass through
      // one point twice within its limits. A full circle would not do, as its start is also its
      // end.
      ASSERT_TRUE(curve.GetParam(point, found, curve.GetLimits()));
      EXPECT_NEAR(found.GetParam(), t, 1e-7);
    }
  }

  // The plane is made with the creator, so this member has to stay in front of it. On the plane u
  // is y and v is z, so the position (1, 3) is the point (0, 1, 3).
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxPlane* const plane = creator.CreatePlane(HyxMathOJK);
};

TEST_F(PCurves, MeetEveryPatchThatTheyCross) {
  std::vector<HyxMathPoint2D> flat;
  // There are 101 corners and so 100 patches, all flat but the two beside u = 35, which rise to 50
  // and fall again. A search that takes too few samples would miss them.
  for (int i = 0; i <= 100; ++i) flat.emplace_back(i, i == 35 ? 50 : 0);
  const Nurbs spike = Folded(flat);
  HyxSurface* const surface = spike.MakeSurface(creator);
  const HyxPLine* const line = Line(surface, {0, 1}, {100, 1});
  ExpectFollows(*line, [&](double t) { return spike(t, 1); });
  // The line is at this height at one parameter only, t = 35, so the box must take in the borders
  // between patches.
  EXPECT_NEAR(line->GetBoundingBox().High.z, 50, 1e-9);
  // The image has a piece for each patch, since its direction may change at a border.
  EXPECT_EQ(line->Create3DCurve(factory, nullptr, nullptr)->GetNumberOfComponent(), 100);

  // Only its very tip reaches the slope, between two samples.
  const HyxPCircle* const circle = creator.CreatePCircle(1.5, surface->CreateParam(32.501, 2), 1.05, 7, surface);
  // The circle reaches furthest at the angle 2 pi, which lies between 1.05 and 7. There u = 32.501
  // + 1.5 = 34.001, so it is 0.001 past the foot of the slope. At 50 per unit of u that is a
  // height of 0.05.
  EXPECT_GE(circle->GetBoundingBox().High.z, 0.0499);
}

TEST_F(PCurves, HaveACloseBoxOverManyPatches) {
  constexpr int count = 40;
  HyxMathGridOfPoints hills(count, count), duct(count, count);
  for (int i = 0; i < count; ++i) {
    for (int j = 0; j < count; ++j) {
      // Dividing by count - 1 makes the last column of the duct fall on the first, which closes it
      // in v.
      const double angle = Hyx2PI * j / (count - 1);
      hills.SetPoint(i, j, HyxMathPoint(i, j, 3 * std::sin(0.4 * i) * std::cos(0.3 * j)));
      duct.SetPoint(i, j, HyxMathPoint(i, 9 * std::cos(angle), 5 * std::sin(angle)));   // closed, but not periodic
    }
  }
  std::vector<double> borders;
  // These are the 38 knots 0 to 37, so 37 spans. Cubics with single inner knots need 37 + 3 = 40
  // control points, just what the grids have each way.
  for (int i = 0; i <= count - 3; ++i) borders.push_back(i);
  const HyxKnotVector knots(false, count - 2, borders.data(), 2);
  const auto make = [&](const HyxMathGridOfPoints& points) {
    return creator.CreateNurbsSurface(knots, knots, 0, points, nullptr, HyxParameterizationNew);
  };
  HyxSurface* const surface = make(hills);
  // Pairs of u and v: six control points, for three cubic arcs.
  const double bends[] = {1, 1, 9, 30, 20, 2, 25, 36, 30, 5, 36, 30};
  HyxKnotVector threeArcs(false, 4, std::array{0.0, 1.0, 2.0, 3.0}.data(), 2);
  // The control points move outwards by 0.16 and turn by 0.3 at each step. The last of the 103,
  // with i = 102, is about 16.3 from the centre after almost five turns. Around (18, 18) it stays
  // within 0 to 37, but around v = 35 it crosses the end of the duct at v = 37.
  const auto spiralAround = [&](double u, double v, HyxSurface* on) {
    constexpr int arcCount = 100;
    HyxKnotVector knots(3, 0, arcCount, 0, 1);
    std::vector<double> uv;
    for (int i = 0; i < arcCount + 3; ++i) {
      uv.push_back(u + 0.16 * i * std::cos(0.3 * i));
      uv.push_back(v + 0.16 * i * std::sin(0.3 * i));
    }
    return creator.CreatePNurbs(knots, 0, uv.data(), nullptr, on, HyxParameterizationNew);
  };

  const struct {
    const char* name;
    const HyxPCurve* curve;
  } cases[] = {{"aslant", Line(surface, {1, 2}, {36, 30})},
               {"on a border between patches", Line(surface, {1, 7}, {36, 7})},
               {"a little outside the surface", Line(surface, {1, -1e-10}, {36, -1e-10})},
               {"of several arcs", creator.CreatePNurbs(threeArcs, 0, bends, nullptr, surface, HyxParameterizationNew)},
               {"on an offset", Line(creator.CreateOffsetSurface(0.3, surface), {1, 2}, {36, 30})},
               {"past a seam", Line(make(duct), {3, 20}, {30, 60})},
               {"of many arcs", spiralAround(18, 18, surface)},
               {"of many arcs, past a seam", spiralAround(18, 35, make(duct))},
               {"of many arcs, around a cylinder",
                spiralAround(18, 18, creator.CreateCylinder(HyxMathOIJK, 6, 0, Hyx2PI, 0, 40))}};
  // Each box is checked from both sides: it must hold the samples, and it must not be much larger
  // than they need.
  for (const auto& [name, curve] : cases) {
    SCOPED_TRACE(name);
    HyxMathBox ofPoints, box = curve->GetBoundingBox();
    HyxMathOBB oriented;
    ASSERT_EQ(curve->GetAdvancedBoundingBox(oriented), 0);
    for (int i = 0; i <= 5000; ++i) {
      // The samples are spread by their share of the limits, so that curves of different lengths
      // get the same number.
      const HyxMathPoint point = curve->EvalPoint(HyxCrvParam(i / 5000.0, curve->GetLimits()));
      ofPoints.AddInside(point);
      // A point is inside the oriented box if its distance from the centre, measured along each
      // axis, is at most half the extent of the box.
      for (int axis = 0; axis < 3; ++axis)
        EXPECT_LE(std::abs((point - oriented.Center) * oriented.Axes[axis]), oriented.HalfExtents[axis] + 1e-9);
    }
    box.Inflate(1e-9);
    EXPECT_TRUE(box.IsContaining(ofPoints));
    // The box may be 4 percent longer than the samples on each axis. The fixed 1e-3 is for an axis
    // on which the curve hardly extends, such as y for the line at v = 7, where a share of nothing
    // would allow nothing.
    for (int axis = 0; axis < 3; ++axis)
      EXPECT_LE(box.High[axis] - box.Low[axis], 1.04 * (ofPoints.High[axis] - ofPoints.Low[axis]) + 1e-3) << axis;
  }
}

TEST_F(PCurves, HaveOnABorderTheDerivativesOfThePatchWhereTheyRun) {
  HyxSurface* const surface = roof.MakeSurface(creator);
  const auto slopeAt = [](const HyxCurve* curve, double t) { return curve->EvalFirstDeriv(curve->CreateParam(t)).z; };
  // Both ends lie on borders where the neighbouring patch rises in u while this one falls. The
  // slope must be that of the patch between them: -1 forth and, as the direction is reversed, 1
  // back. Taking the same side of a border for both lines would fail at one of the ends.
  const HyxPLine* const forth = Line(surface, {1, 1}, {2, 1});
  const HyxPLine* const back = Line(surface, {2, 1}, {1, 1});
  for (const double t : {0, 1}) {
    EXPECT_DOUBLE_EQ(slopeAt(forth, t), -1);
    EXPECT_DOUBLE_EQ(slopeAt(back, t), 1);
  }

  // It touches u = 2 at t = 0 and u = 1 at t = pi / 2, and stays between them, where z = 2 - u.
  // With u = 1.5 + 0.5 cos(2t) the second derivative of z is 2 cos(2t), so 2 and then -2. The
  // patches beyond the borders would give the opposite signs.
  const HyxPCircle* const touching = creator.CreatePCircle(0.5, surface->CreateParam(1.5, 2), surface);
  EXPECT_NEAR(touching->EvalSecondDeriv(touching->CreateParam(0)).z, 2, 1e-9);
  EXPECT_NEAR(touching->EvalSecondDeriv(touching->CreateParam(HyxPI / 2)).z, -2, 1e-9);

  // These lines run along a border for their whole length: the outer ones at u = 0 and u = 3, and
  // a crease at u = 1.
  for (const double u : {0, 1, 3}) ExpectFollows(*Line(surface, {u, 0}, {u, 4}), [&](double t) { return roof(u, t); });
}

TEST_F(PCurves, GoRoundPastASeam) {
  const Nurbs duct = Folded({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}});   // closed, but not periodic
  const double length = std::hypot(10, 4);
  // The line goes round the four sides two and a half times. The formula starts at u = 1, which is
  // -3 plus one round of 4, because fmod keeps the sign of its argument and would give negative
  // values for a negative u.
  ExpectFollows(*Line(duct.MakeSurface(creator), {-3, 0}, {7, 4}),
                [&](double t) { return duct(std::fmod(1 + 10 * t / length, 4), 4 * t / length); });

  const double coil = std::hypot(4, 20);
  // Here v is the closed direction and goes backwards, from 12 to -8, on a range that starts at 1
  // and is 7 long. Two rounds are added, so that the argument of fmod falls from 25 to 5 and stays
  // positive. At the start v is 1 + 4 = 5, which is 12 less one round.
  ExpectFollows(*Line(Tube.MakeSurface(creator), {-1, 12}, {3, -8}),
                [&](double t) { return Tube(-1 + 4 * t / coil, 1 + std::fmod(25 - 20 * t / coil, 7)); });
}

// They are lines and circles in space, most of which are run through at another speed than in (u, v).
TEST_F(PCurves, KeepStepWithTheLinesOfARoundSurface) {
  const HyxMathAxis axis({1, 2, 3}, HyxMathJ, HyxMathK, HyxMathI);
  HyxCone* const cone = creator.CreateCone(axis, -0.5, 2, 0, 4, -1, 3);
  // With scales other than 1, u and v are no longer plain angles and lengths, and a curve that
  // left them out would run at the wrong speed.
  cone->SetUScale(3);
  cone->SetVScale(2);
  HyxTorus* const torus = creator.CreateTorus(axis, 5, 0, Hyx2PI, 2, -HyxPI, HyxPI);
  torus->SetUScale(3);
  torus->SetVScale(4);
  HyxSurface* const surfaces[] = {creator.CreateSphere(axis, 5), torus, cone,
                                  creator.CreateCone(axis, 0.5, 2, 0, Hyx2PI, -1, 5)};
  for (HyxSurface* surface : surfaces) {
    SCOPED_TRACE(surface->IsA());
    const HyxMathPoint2D from(4, 1);
    for (const HyxMathVector2D& step : {HyxMathVector2D(1, 0), {-1, 0}, {0, 1}, {0, -1}}) {
      HyxPLine* const line = Line(surface, from, from + 2.5 * step);
      // The limits go past the second point of the line, which is at t = 2.5.
      line->SetLimits(LimitsOf(line, 0, 3.5));
      // The expected points come from the surface itself, so what is tested is the way of the line
      // over it, not the shape of the surface.
      const auto formula = [&](double t) {
        return surface->EvalPoint(surface->CreateParam(from.x + t * step.x, from.y + t * step.y));
      };
      ExpectFollows(*line, formula);
      constexpr double h = 1e-3;
      // Central differences, whose error shrinks with h * h and so is about 1e-6 or less here. The
      // second one is put together from two differences, as points can be subtracted to give
      // vectors.
      const HyxMathVector slope = (formula(1 + h) - formula(1 - h)) / (2 * h);
      const HyxMathVector bend = ((formula(1 + h) - formula(1)) + (formula(1 - h) - formula(1))) / (h * h);
      EXPECT_LT((line->EvalFirstDeriv(line->CreateParam(1)) - slope).Norm(), 1e-6);
      EXPECT_LT((line->EvalSecondDeriv(line->CreateParam(1)) - bend).Norm(), 1e-6);
    }
  }
}

TEST_F(PCurves, FollowASurfaceThatGetsOtherPatches) {
  HyxNurbsSurface* const surface = roof.MakeSurface(creator);
  const HyxPLine* const line = Line(surface, {0.5, 1}, {2.5, 1});
  const HyxPCurve* const parabola = creator.CreatePParabola({{0, 2}}, 0.25, -1, 1, surface);
  // The roof ends at u = 0 and u = 3. The line has u = 0.5 + t, so it may run from -0.5 to 2.5.
  // The parabola is (t^2, 2 + t) and reaches u = 3 at the square root of 3, before it meets a
  // border in v.
  ExpectLimits(line->GetMaxLimits(), -0.5, 2.5);
  ExpectLimits(parabola->GetMaxLimits(), -std::sqrt(3), std::sqrt(3));

  // The surface stays the same object and is only given another definition, so the curves on it
  // have to notice this themselves.
  const auto redefine = [&](const Nurbs& sheet) {
    surface->SetDefinition(sheet.u.Knots(), sheet.v.Knots(), 0, sheet.Grid(), nullptr, HyxParameterizationKept);
  };
  const Nurbs longer = Folded({{0, 0}, {1, 2}, {2, 3}, {3, 0}, {4, 1}, {5, 0}});
  redefine(longer);
  ExpectFollows(*line, [&](double t) { return longer(0.5 + t, 1); });
  ExpectLimits(line->GetMaxLimits(), -0.5, 4.5);
  // The sheet now reaches to u = 5, which the parabola would meet at t = 2.24. The borders v = 0
  // and v = 4 come first, at -2 and 2.
  ExpectLimits(parabola->GetMaxLimits(), -2, 2);

  redefine(Folded({{0, 0}, {1, 2}}));
  // The sheet now ends at u = 1, but the line keeps its limits and runs on to u = 2.5 in the
  // continuation of the last patch, where z = 2u.
  ExpectFollows(*line, [](double t) { return HyxMathPoint(0.5 + t, 1, 1 + 2 * t); });
  // The upper end would be 0.5 by the surface alone. It stays at 2, since the greatest limits must
  // still include the present ones.
  ExpectLimits(line->GetMaxLimits(), -0.5, 2);
}

TEST_F(PCurves, GoRoundAsSoonAsTheirSurfaceIsClosed) {
  HyxNurbsSurface* const surface = Folded({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 2}}).MakeSurface(creator);
  const HyxPLine* const line = Line(surface, {3, 1}, {5, 1});
  // The sheet is open and ends at u = 4. At u = 3 + 1.5 = 4.5 its last side is continued straight,
  // from z = 2 to 2.5.
  EXPECT_LT(line->EvalPoint(line->CreateParam(1.5)).DistanceTo({0, 1, 2.5}), 1e-9);
  EXPECT_GT(HyxQelDebug::GetDynamicMemoryBytes(line), 0);   // what it has found out

  const Nurbs closed = Folded({{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}});
  surface->SetDefinition(closed.u.Knots(), closed.v.Knots(), 0, closed.Grid(), nullptr, HyxParameterizationKept);
  // The same u = 4.5 is now half a unit past the seam and so means u = 0.5, in the middle of the
  // first side.
  EXPECT_LT(line->EvalPoint(line->CreateParam(1.5)).DistanceTo({0.5, 1, 0}), 1e-9);
}

TEST_F(PCurves, AlongAndAroundACylinderFollowItsChanges) {
  const HyxMathAxis axis({1, 2, 3}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0});
  HyxCylinder* const pipe = creator.CreateCylinder(axis, 2, 0, Hyx2PI, 0, 5);
  const HyxPLine* const ruling = Line(pipe, {1, 5}, {1, 0});
  const HyxPLine* const ring = Line(pipe, {2, 1}, {-3, 1 + 1e-12});   // over the seam; its end is rounded
  const auto expectOnPipe = [&](const HyxMathPoint& origin, double radius) {
    // On a cylinder u is a length along the girth, so the angle is u / radius. The axis of this
    // one points along x.
    const auto pointAt = [&](double u, double v) {
      return origin + HyxMathVector(v, radius * std::cos(u / radius), radius * std::sin(u / radius));
    };
    ExpectFollows(*ruling, [&](double t) { return pointAt(1, 5 - t); });
    ExpectFollows(*ring, [&](double t) { return pointAt(2 - t, 1); });
    // At t = 2 the ring is just on the seam, u = 0. It runs against u, so the direction there is
    // -z, whatever the radius.
    EXPECT_LT((ring->EvalFirstDeriv(ring->CreateParam(2)) - HyxMathVector(0, 0, -1)).Norm(), 1e-12);
  };
  expectOnPipe(axis.Origin, 2);
  // The curves keep their u and v, so on the wider pipe the same u = 1 is a smaller angle: 1/3
  // instead of 1/2.
  pipe->SetRadius(3);
  expectOnPipe(axis.Origin, 3);
  pipe->SetOrigin(HyxMathO);
  expectOnPipe(HyxMathO, 3);
}

TEST_F(PCurves, AskSupportsOfOtherLibrariesThroughTheirInterfaces) {
  HyxSurfaceAdapter<HyxSurface, HyxSurface> surface(Hills.MakeSurface(creator), true);
  HyxPCurveAdapter<HyxPCurve, HyxPCurve> circle(creator.CreatePCircle(2, plane->CreateParam(5, 2.5), plane), true);
  // The circle was made on the plane, but the trimmed curve puts its u and v on the hills. The
  // parameter of a circle is the angle times the radius, hence t / 2 below.
  HyxPCurve* const trimmed = creator.CreateTrimmedPCurve(&surface, &circle, LimitsOf(&circle, 1, 9));
  ExpectFollows(*trimmed, [](double t) { return Hills(5 + 2 * std::cos(t / 2), 2.5 + 2 * std::sin(t / 2)); });
  // The adapters are local and end with the test, so the curve that refers to them has to go
  // first.
  factory->Remove(trimmed);
}

TEST_F(PCurves, FindTheirPointsOnSurfacesWithoutEndAndAcrossAPole) {
  HyxSurface* const pipe = creator.CreateCylinder(HyxMathOIJK, 2, 0, Hyx2PI, 0, 5);
  // The third line winds round the pipe almost 239 times, with turns only about 0.02 apart, so a
  // nearby turn is easily taken for the right one. The line on the sphere passes the pole at v =
  // pi / 2, between its ends at 1 and 2.
  const HyxCurve* const curves[] = {
      Line(pipe, {1, 0}, {1, 5}),
      Line(pipe, {1, 0}, {1.001, 5}),
      Line(pipe, {0, 0}, {3000, 5}),
      Line(creator.CreateSphere(HyxMathOIJK, 1), {1, 1}, {1, 2}),
      creator.CreatePHyperbola({}, 2, 1, plane),
      creator.CreatePParabola({{6, 1}, {0, 1}}, 0.01, pipe),
  };
  for (const HyxCurve* curve : curves) {
    // A place that is neither an end nor the middle, where a search might happen to start.
    const double t = std::lerp(curve->GetLimits().GetLowParam(), curve->GetLimits().GetHighParam(), 0.57);
    HyxCrvParam found;
    ASSERT_TRUE(curve->GetParam(curve->EvalPoint(curve->CreateParam(t)), found)) << t;
    EXPECT_NEAR(found.GetParam(), t, 1e-7);
  }
}

TEST_F(PCurves, RefuseASurfaceThatIsDefinedOnThemOrBelongsElsewhere) {
  HyxPLine* const line = Line(plane, {0, 0}, {1, 1});
  HyxCurve* const trimmed = creator.CreateTrimmedPCurve(plane, line, line->GetLimits());
  // The wall is swept from the trimmed curve, which is defined on the line. With the wall as its
  // surface, the line would depend on itself.
  HyxSurface* const wall = creator.CreateTabulatedCylinder(trimmed, HyxMathI, 0, 1);
  EXPECT_EQ(Refusal([&] { line->SetSurface(wall); }), InputError(HyxTalvexInputError::ObjectCannotBeReferredTo));

  HyxGeoFactory* const other = HyxCreateQelContainer();
  HyxSurface* const foreign = other->CreatePlane(HyxMathOIJ);
  EXPECT_EQ(Refusal([&] { line->SetSurface(foreign); }), InputError(HyxTalvexInputError::ObjectCannotBeReferredTo));
  const HyxSurParam start = foreign->CreateParam(0, 0), end = foreign->CreateParam(1, 1);
  EXPECT_EQ(Refusal([&] { creator.CreatePLine(start, end, foreign); }),
            InputError(HyxTalvexInputError::ObjectCannotBeReferredTo));
  HyxPLine* const foreignLine = other->CreatePLine(start, end, foreign);
  EXPECT_EQ(Refusal([&] { creator.CreateTrimmedPCurve(plane, foreignLine, {}); }),
            InputError(HyxTalvexInputError::ObjectCannotBeReferredTo));
  HyxCloseQelContainer(other);
  // The refused calls must have left the line as it was.
  EXPECT_EQ(line->GetSurface(), plane);
}

TEST_F(PCurves, MayLeaveTheLimitsOfTheirSurfaceButNotTheModel) {
  HyxSurface* const surface = fan.MakeSurface(creator);
  HyxSurface* const hills = Hills.MakeSurface(creator);
  // Harmless on the plane. On the fan u = t - 3 is -1 at t = 2, where the surface is infinite, so
  // only a part such as 2.5 to 4 can be put there.
  HyxPLine* const line = Line(plane, {-3, 1}, {1, 1});
  HyxPNurbs* const nurbs = Track.MakeOn(creator, surface);
  HyxPCircle* const arc = creator.CreatePCircle(3, surface->CreateParam(2, 2), 0, 1, surface);
  HyxTrimmedPCurve* const trimmed = creator.CreateTrimmedPCurve(surface, line, LimitsOf(line, 2.5, 4));
  // The first is u = -3 + 4t, which passes -1 at t = 0.5, and the second keeps v at 1.
  const HyxMathLinearX ramp(-3, 4), half(1, 0);
  const double pairs[] = {-1, 0, 1, 1};
  const struct {
    const char* name;
    std::function<void()> action;
  } cases[] = {
      {"a line that ends where the surface is infinite",
       [&] {
         Line(surface, {1, 1}, {-1, 1});
       }},
      {"a line through there",
       [&] {
         Line(surface, {1, 1}, {-2.5, 1});
       }},
      {"a line to where a polynomial has grown",
       [&] {
         Line(hills, {3, 1}, {1e5, 1});
       }},
      {"a circle", [&] { creator.CreatePCircle(3, surface->CreateParam(2, 2), surface); }},
      {"equations", [&] { creator.CreatePCurveEquation(&ramp, &half, 0, 1, 0, 1, surface); }},
      {"a trimmed one", [&] { creator.CreateTrimmedPCurve(surface, line, LimitsOf(line, 1, 4)); }},
      {"another surface", [&] { line->SetSurface(surface); }},
      {"longer limits", [&] { arc->SetLimits(arc->GetMaxLimits()); }},
      {"longer limits of a trimmed one", [&] { trimmed->SetLimits(LimitsOf(trimmed, 1, 4)); }},
      {"a control point", [&] { nurbs->SetOneControlPoint(1, surface->CreateParam(-9, 1)); }},
      {"another definition", [&] { nurbs->SetDefinition(HyxKnotVector(1), 0, pairs, nullptr, surface); }},
  };
  // The arc and the trimmed curve are valid with their present limits, and only the longer ones
  // would take in u = -1.
  for (const auto& [name, action] : cases)
    EXPECT_EQ(Refusal(action), InputError(HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox)) << name;

  // After the refusals each object must still have its old surface, control points and limits. The
  // arc starts at u = 5, well past the edge of the fan at u = 2, which is allowed as its points
  // are finite.
  EXPECT_EQ(line->GetSurface(), plane);
  EXPECT_LT(nurbs->EvalPoint(nurbs->CreateParam(1)).DistanceTo(BeyondFan(Track(1).x, Track(1).y)), 1e-12);
  ExpectFollows(*arc, [](double t) { return BeyondFan(2 + 3 * std::cos(t / 3), 2 + 3 * std::sin(t / 3)); });
  ExpectFollows(*trimmed, [](double t) { return BeyondFan(t - 3, 1); });
}

// The facade has a girth of almost 1.9 km, and so values of u that would be no coordinates in the model.
TEST_F(PCurves, LieAnywhereOnALargeSurfaceThatFitsIntoTheModel) {
  constexpr double radius = 3e5, u = 1.5e6, v = 2000, beyondTheModel = 1.2e6;
  HyxSurface* const facade = creator.CreateCylinder(HyxMathOIJK, radius, 0, Hyx2PI, 0, 5000);
  const HyxSurParam corner = facade->CreateParam(u, v);
  const double uvPairs[] = {u, v, u + 500, v, u + 900, v + 300};
  HyxKnotVector quadratic(2);
  HyxPNurbs* const nurbs = creator.CreatePNurbs(quadratic, 0, uvPairs, nullptr, facade, HyxParameterizationNew);
  HyxMathSetOfPointsND stations(2, 3);
  for (int i = 0; i < 3; ++i) stations.AddPoint(uvPairs + 2 * i);
  const HyxMathLinearX toTheRight(u, 1), upwards(v, 1);
  // The start is the position in (u, v) at the lower limit. It is the centre moved by the radius
  // for the circle, by the major radius for the ellipse, and by the distance to the apex for the
  // hyperbola.
  const struct {
    const char* name;
    HyxPCurve* curve;
    HyxMathPoint2D start;
  } cases[] = {
      {"line", Line(facade, {u, v}, {1e6, v}), {u, v}},
      {"circle", creator.CreatePCircle(10, corner, facade), {u + 10, v}},
      {"ellipse", creator.CreatePEllipse(20, 10, 0, corner, facade), {u + 20, v}},
      {"parabola", creator.CreatePParabola({{u, v}, {1, 0}}, 10, 0, 20, facade), {u, v}},
      {"hyperbola", creator.CreatePHyperbola({{u, v}, {1, 0}}, 10, 10, 0, 1, facade), {u + 10, v}},
      {"equation", creator.CreatePCurveEquation(&toTheRight, &upwards, 0, 9, 0, 9, facade), {u, v}},
      {"spline", creator.CreatePSpline(&stations, 0, 1, nullptr, facade), {u, v}},
      {"NURBS", nurbs, {u, v}},
  };
  const HyxMathTransformation half(HyxMathO, 0.5), twice(HyxMathO, 2), tenfold(HyxMathO, 10);
  for (const auto& [name, curve, start] : cases) {
    SCOPED_TRACE(name);
    // For u = 1.5e6 this is 5 radians, so the point is on the first turn and well inside the
    // model.
    const double angle = start.x / radius;
    const HyxMathPoint expected(radius * std::cos(angle), radius * std::sin(angle), start.y);
    EXPECT_LT(curve->EvalPoint(curve->GetStartLimit()).DistanceTo(expected), 1e-6);
    const auto imageBy = [&, curve = curve](const HyxMathTransformation& transformation) {
      HyxTransfoManager manager(transformation, factory, HyxTransfoManager::SingleDuplicate, nullptr);
      manager.Add(curve);
      manager.Run();
      return static_cast<HyxPCurve*>(manager.ReadImage(curve));
    };
    for (const HyxMathTransformation& transformation : {half, twice}) {
      const HyxPCurve* const image = imageBy(transformation);
      EXPECT_LT(image->EvalPoint(image->GetStartLimit()).DistanceTo(transformation * expected), 1e-6);
    }
    // Ten times the radius is 3e6, so the curve itself would leave the model.
    EXPECT_EQ(Refusal([&] { imageBy(tenfold); }), InputError(HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox));
  }

  // The first place is too high up the cylinder. The second has a usable v and would still be on
  // the cylinder, but some 530,000 turns away, so u has a bound of its own.
  for (const HyxMathPoint2D& place : {HyxMathPoint2D(u, beyondTheModel), {1e12, v}}) {
    const auto isRefused = InputError(HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox);
    EXPECT_EQ(Refusal([&] { Line(facade, {u, v}, place); }), isRefused);
    EXPECT_EQ(Refusal([&] { nurbs->SetOneControlPoint(2, facade->CreateParam(place.x, place.y)); }), isRefused);
  }
}

TEST_F(PCurves, ThatASurfaceHasLeftOutsideTheModelAreSavedAndLoaded) {
  HyxNurbsSurface* const surface = roof.MakeSurface(creator);
  const HyxPLine* const line = Line(surface, {1, 0}, {3, 4});
  const Nurbs turned = fan.With([](Nurbs& n) { n.weights = {1, 1, 0.2, 0.2}; });   // infinite at u = 2.5
  // The line runs from u = 1 to 3 and now crosses the infinite place. The surface accepts this, so
  // a container can hold such a curve and must be able to load it again.
  surface->SetDefinition(turned.u.Knots(), turned.v.Knots(), 1, turned.Grid(), turned.weights.data(),
                         HyxParameterizationKept);
  std::stringstream file;
  HyxSaveQelContainer(factory, file);
  HyxGeoFactory* const loaded = HyxLoadQelContainer(file);
  ASSERT_TRUE(loaded);
  const auto* const same = static_cast<HyxPLine*>(loaded->FindObjectFromTag(line->GetPersistentTag()));
  ASSERT_TRUE(same);
  // The start at u = 1 is still finite. The distance must be exactly 0, as saving may not round
  // the numbers.
  EXPECT_EQ(same->EvalPoint(same->GetStartLimit()).DistanceTo(turned(1, 0)), 0);
  HyxCloseQelContainer(loaded);
}

TEST_F(PCurves, HaveALineOrACircleAsTheirImageOnAPlaneAndNoneWhereNoCubicFits) {
  EXPECT_TRUE(Line(plane, {0, 0}, {1, 1})->Create3DCurve(factory, nullptr, nullptr)->IsATypeOf(HyxLineType));

  HyxPCircle* const circle = creator.CreatePCircle(2, plane->CreateParam(1, 3), 6, 10, plane);
  // With radius 2 these are the angles 7 to 9, both past 2 pi.
  circle->SetLimits(LimitsOf(circle, 14, 18));   // in the second turn
  HyxSetOfCrvParams positions(2, circle->GetLimits());
  // The same set is given for the positions to convert and for the results, so it is overwritten
  // in place. Afterwards its second point is the parameter of the end on the image.
  const HyxCurve* const image = circle->Create3DCurve(factory, &positions, &positions);
  EXPECT_TRUE(image->IsATypeOf(HyxCircleType));
  const HyxMathPoint end = image->EvalPoint(image->CreateParam(positions.GetPoint(1)));
  EXPECT_LT(end.DistanceTo({0, 1 + 2 * std::cos(9), 3 + 2 * std::sin(9)}), 1e-12);

  HyxSurface* const pipe = creator.CreateCylinder(HyxMathOIJK, 10, 0, Hyx2PI, 0, 1);
  const HyxPLine* const thread = Line(pipe, {0, 0}, {1e4, 1});   // 159 turns
  EXPECT_TRUE(thread->Create3DCurve(factory, nullptr, nullptr));
  // About 1,592 turns, for which no curve is made. The answer is a null pointer, not an error.
  EXPECT_EQ(Line(pipe, {0, 0}, {1e5, 1})->Create3DCurve(factory, nullptr, nullptr), nullptr);
}

TEST_F(PCurves, AreProjectedExactlyFromAPlaneAndWithTheirCornersFromElsewhere) {
  const HyxMathPlane frame({1, 2, 3}, HyxMathVector(1, 2, 2), HyxMathVector(0, 1, -1));
  HyxPlane* const onto = creator.CreatePlane(frame);
  for (const auto& [curve, type] : std::vector<std::pair<HyxCurve*, unsigned>>{
           {Line(plane, {1, 2}, {4, 6}), HyxPLineType},
           {creator.CreatePEllipse(2, 1, 4, plane->CreateParam(1, 3), 1, 5, plane), HyxPEllipseType},
           {Line(Folded({{0, 0}, {90, 90}, {180, 0}, {270, 90}}).MakeSurface(creator), {0, 0}, {3, 4}),
            HyxPNurbsType}}) {
    SCOPED_TRACE(type);
    // The eight positions on the curve go in, and out receives the matching parameters on the
    // projection, which may be run through differently.
    HyxSetOfCrvParams in(8, curve->GetLimits()), out;
    HyxPCurve* projection = nullptr;
    ASSERT_TRUE(curve->CreateProjection(onto, projection, &in, &out));
    EXPECT_TRUE(projection->IsATypeOf(type));
    for (int i = 0; i < 8; ++i) {
      // The foot of the perpendicular on the frame, calculated without the projected curve, is the
      // point to expect.
      const HyxMathPoint2D foot = frame.Projection(curve->EvalPoint(curve->CreateParam(in.GetPoint(i))));
      const HyxMathPoint projected = projection->EvalPoint(projection->CreateParam(out.GetPoint(i)));
      EXPECT_LT(projected.DistanceTo(frame.EvalPoint(foot.x, foot.y)), 1e-9);
    }
  }
}

TEST_F(PCurves, TheProjectionOfACircleThatStartsAt0ButForRoundingTakesLimitsFrom0) {
  // Seen from the target plane, this circle starts at the angle -1e-15. Brought into the range
  // from 0 to 2 pi, that would be almost a whole turn, and limits from 0 would no longer fit the
  // curve.
  const HyxMathPlane turned(HyxMathO, HyxMathVector(1, -1e-15, 0), HyxMathVector(1e-15, 1, 0));
  HyxPlane* const onto = creator.CreatePlane(HyxMathOIJ);
  for (const double sweep : {3.0, Hyx2PI}) {
    HyxPCurve* projection = nullptr;
    ASSERT_TRUE(creator.CreateCircle(2, turned, 0, sweep)->CreateProjection(onto, projection, nullptr, nullptr));
    projection->SetLimits(LimitsOf(projection, 0, 2));
    EXPECT_LT(projection->EvalPoint(projection->GetStartLimit()).DistanceTo({2, 0, 0}), 1e-12);
  }
}

TEST_F(PCurves, ACircleThatBecomesAnEllipseGetsTheSameEndOfItsMajorAxisWhateverIsRounded) {
  HyxPlane* const floor = creator.CreatePlane();
  for (const double rounding : {-1e-16, 0.0, 1e-16}) {
    SCOPED_TRACE(rounding);
    HyxPCurve* projection = nullptr;
    // Seen from above, the radius along x shrinks to 2 * 0.6 = 1.2 and the one along y stays 2, so
    // the major axis lies along v. It has two ends, at pi / 2 and -pi / 2, and the tiny slant must
    // not decide between them.
    const HyxMathPlane tilted({}, HyxMathVector(0.6, 0, 0.8), {rounding, 1, 0});
    creator.CreateCircle(2, tilted)->CreateProjection(floor, projection, nullptr, nullptr);
    EXPECT_NEAR(static_cast<HyxPEllipse*>(projection)->GetAxisAngle(), HyxPIBY2, 1e-12);

    HyxPCircle* const circle = creator.CreatePCircle(2, floor->CreateParam(1, 3), floor);
    // The stretch doubles y, so the circle becomes an ellipse with radii 2 and 4 and its major
    // axis along v again.
    const HyxMathTransformation stretch({{{1, 0, 0}, {rounding, 2, 0}, {0, 0, 1}}}, {});
    HyxTransfoManager manager(stretch, factory, HyxTransfoManager::SingleDuplicate, nullptr);
    manager.Add(circle);
    manager.Run();
    EXPECT_NEAR(static_cast<HyxPEllipse*>(manager.ReadImage(circle))->GetAxisAngle(), HyxPIBY2, 1e-12);
  }
}

TEST_F(PCurves, KeepTheDefinitionThatACopyIsMadeOf) {
  HyxPLine* const line = Line(plane, {1, 2}, {4, 6});
  line->SetLimits(LimitsOf(line, -1, 2));
  HyxSurParam start, end, centre;
  // The start and end are the two points the line was made from, not those at its limits, which
  // have just been moved to -1 and 2.
  line->GetStart(start);
  line->GetEnd(end);
  EXPECT_EQ(std::pair(start, end), std::pair(plane->CreateParam(1, 2), plane->CreateParam(4, 6)));
  EXPECT_EQ(creator.CreatePLine(start, end, plane)->GetMaxLimits(), line->GetMaxLimits());
  EXPECT_EQ(line->GetIsoParameter(), HyxIsoNone);
  EXPECT_EQ(Line(plane, {1, 2}, {1, -3})->GetIsoParameter(), HyxIsoU);
  EXPECT_EQ(Line(plane, {1, 2}, {5, 2})->GetIsoParameter(), HyxIsoV);

  HyxPEllipse* const ellipse = creator.CreatePEllipse(2, 1, 4, plane->CreateParam(1, 3), 6, 10, plane);
  ellipse->SetLimits(LimitsOf(ellipse, 14, 18));
  for (const bool isTurned : {false, true}) {   // in the plane, which stays
    // A turn about the x axis, to which the plane is perpendicular. It moves the centre and the
    // axis of the ellipse within the plane.
    if (isTurned) ellipse->ApplyTransformation({{{{1, 0, 0}, {0, 0.6, -0.8}, {0, 0.8, 0.6}}}, {}});
    ellipse->GetCenter(centre);
    // What the ellipse tells about itself must be enough to make it again with the same ends, also
    // after its limits have changed and it has been turned.
    const HyxPEllipse* const copy =
        creator.CreatePEllipse(ellipse->GetMajorRadius(), ellipse->GetMinorRadius(), ellipse->GetAxisAngle(), centre,
                               ellipse->GetStartAngle(), ellipse->GetEndAngle(), ellipse->GetSurface());
    EXPECT_LT(copy->EvalPoint(copy->GetStartLimit()).DistanceTo(ellipse->EvalPoint(ellipse->GetStartLimit())), 1e-12);
    EXPECT_LT(copy->EvalPoint(copy->GetEndLimit()).DistanceTo(ellipse->EvalPoint(ellipse->GetEndLimit())), 1e-12);
  }
}

TEST_F(PCurves, AreInvariantUnderTheirSymmetriesInUV) {
  HyxSurface* const surface = Dome.MakeSurface(creator);
  const HyxMathTransformation2D quarterTurn{{0, 1, -1, 0, 4, 0}};   // about (2, 2)
  HyxMathTransformation1D map;
  EXPECT_TRUE(creator.CreatePCircle(1, surface->CreateParam(2, 2), surface)->IsInvariant(quarterTurn, &map));
  // With radius 1 a quarter turn moves the parameter by pi / 2. The remainder ignores whole turns,
  // by which the map may differ.
  EXPECT_NEAR(std::remainder(map.Apply(1) - (1 + HyxPIBY2), Hyx2PI), 0, 1e-9);
  EXPECT_FALSE(creator.CreatePEllipse(1, 0.5, 0, surface->CreateParam(2, 2), surface)->IsInvariant(quarterTurn, &map));
}

TEST_F(PCurves, ALineOnceAroundACylinderIsInvariantUnderATurnAboutItsAxis) {
  HyxSurface* const cylinder = creator.CreateCylinderBasic({}, 2, 0, Hyx2PI, 0, 5);
  const HyxMathTransformation quarterTurn(HyxMath3x3Matrix::FromColumns(HyxMathJ, -HyxMathI, HyxMathK), {});
  const HyxCurve* const ring = Line(cylinder, {0, 1}, {2 * Hyx2PI, 1});
  const HyxCurve* const coil = Line(cylinder, {0, 1}, {2 * Hyx2PI, 2});
  HyxMathTransformation1D map;
  ASSERT_TRUE(ring->IsInvariant(quarterTurn, &map));
  // With radius 2 the girth is 4 pi, and a quarter of it is pi. The coil below climbs by 1 in its
  // round, so the turn alone does not bring it onto itself.
  EXPECT_NEAR(std::remainder(map.Apply(1) - (1 + HyxPI), 2 * Hyx2PI), 0, 1e-9);
  EXPECT_FALSE(coil->IsInvariant(quarterTurn, &map));
}

TEST_F(PCurves, OpenConicsWithoutLimitsTakeAStretchInsideThoseOfTheSurface) {
  struct Case {
    const char* name;
    HyxMathPoint2D lowCorner, highCorner;
    double low, high;
  };
  // In the first case u = t^2 <= 9 allows -3 to 3, and v = t >= -1 cuts this to -1 to 3. In the
  // last one u >= 1 leaves out the apex, so there are two stretches, -4 to -1 and 1 to 2, and the
  // longer one is taken.
  for (const auto& [name, lowCorner, highCorner, low, high] :
       std::vector<Case>{{"around the apex", {-1, -1}, {9, 5}, -1, 3},
                         {"with the apex on a side", {0, -2}, {9, 5}, -2, 3},
                         {"the longer of two", {1, -4}, {25, 2}, -4, -1}}) {
    SCOPED_TRACE(name);
    plane->SetLimits({lowCorner, highCorner, plane->GetParamReference(), HyxVerificationOn});
    ExpectLimits(creator.CreatePParabola({}, 0.25, plane)->GetLimits(), low, high);   // (t^2, t)
  }
  // The plane still has the limits of the last case. The hyperbola is (2 cosh(t/2), sinh(t/2)),
  // and it leaves them through v = -4 and v = 2.
  ExpectLimits(creator.CreatePHyperbola({}, 2, 1, plane)->GetLimits(), 2 * std::asinh(-4), 2 * std::asinh(2));
  // One that leans bulges out of the corner beside its apex, and comes back for longer.
  plane->SetLimits({{-0.25, -0.1}, {100, 15}, plane->GetParamReference(), HyxVerificationOn});
  // Here u = 0.6t^2 - 0.8t and v = 0.8t^2 + 0.6t. The curve leaves the corner at t = -0.25, where
  // v = -0.1, and at t = 0.5, where u = -0.25. It is inside again from t = 0.83 to almost 4, but
  // the stretch with the apex is preferred to a longer one.
  ExpectLimits(creator.CreatePParabola({{}, {0.6, 0.8}}, 0.25, plane)->GetLimits(), -0.25, 0.5);
}

TEST_F(PCurves, AnEquationOutlivesItsFunctionsAndHandsOutItsOwn) {
  HyxPCurve* curve;
  {
    const HyxMathLinearX inner(1, 2);
    const HyxMathFunctionX* const parts[] = {&inner};
    const double factor = 3;
    const HyxMathCombinationX outer(1, parts, &factor, 0);
    // The functions end with this block, so the curve needs copies, also of the inner function
    // that the outer one refers to.
    curve = creator.CreatePCurveEquation(&outer, &inner, 0, 1, 0, 1, plane);
  }
  const HyxMathFunctionX *u, *v;
  curve->GetGlobalEquation(u, v);
  EXPECT_STREQ(v->IsA(), "HyxMathLinearX");
  const HyxPCurve* const copy = creator.CreatePCurveEquation(u, v, curve->GetLimits(), curve->GetMaxLimits(), plane);
  // The copy was made with the functions of this curve, so it must not depend on them once the
  // curve is gone.
  factory->Remove(curve);
  // At t = 1 the inner function is 1 + 2 = 3 and the outer one is 3 * 3 = 9.
  EXPECT_EQ(copy->EvalPoint(copy->GetEndLimit()).DistanceTo({0, 9, 3}), 0);
}

TEST_F(PCurves, ATrimmedOneHasItsOwnLimitsAndSurfaceAndFollowsItsPCurve) {
  HyxPNurbs* const base = Track.MakeOn(creator, Dome.MakeSurface(creator));
  const HyxTrimmedPCurve* const trimmed = creator.CreateTrimmedPCurve(plane, base, LimitsOf(base, 1, 2.5));
  EXPECT_EQ(trimmed->GetPCurve(), base);
  ExpectLimits(base->GetLimits(), 0, 3);
  // The trimmed curve takes u and v from its base but lies on the plane, not on the dome, so its
  // points are (0, u, v).
  ExpectFollows(*trimmed, [](double t) { return HyxMathPoint(0, Track(t).x, Track(t).y); });

  const double pairs[] = {0, 0, 4, 2};
  base->SetDefinition(HyxKnotVector(1, 0, 1, 0.0, 2.0), 0, pairs, nullptr, plane);
  // The trimmed curve still needs its base, and must go on following the new definition after this
  // call.
  factory->Remove(base);
  // The base now ends at t = 2, so the upper limit of 2.5 is drawn back to it, while the lower one
  // stays.
  ExpectLimits(trimmed->GetLimits(), 1, 2);
  ExpectFollows(*trimmed, [](double t) { return HyxMathPoint(0, 2 * t, t); });
}

}
