// What is special to the elementary, swept and ruled surfaces. SurfaceKindsTest.cpp has what they share with all
// others.
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Nurbs.h"

namespace {

class RoundSurfaces : public WithFactory {
protected:
  // Straight between its points, which lie 1 apart in the parameter.
  HyxNurbsCurve* Polygon(const std::vector<HyxMathPoint>& points, double start = 0) {
    return creator.CreateNurbsCurve(PolygonKnots(points.size(), start), 0,
                                    HyxMathSetOfPoints(points.size(), points.data()), nullptr, HyxParameterizationNew);
  }
  // Degree 1 needs one arc fewer than there are points: 4 points from the start 0.1 give the knots
  // 0.1, 1.1, 2.1 and 3.1.
  static HyxKnotVector PolygonKnots(int count, double start = 0) { return HyxKnotVector(1, 0, count - 1, start, 1.0); }

  // Makes a piece of the curve its whole definition, as thinning does. With null it is the whole curve.
  void DefineBy(HyxNurbsCurve* curve, const HyxCrvLimits* piece) {
    // The form is written back into the same curve object, so surfaces that already stand on the
    // curve get to see the change.
    HyxFrFNurbsMultiForm(nullptr, curve, piece, factory->GetToleranceObject())
        .SetGlobalNurbsCurve(curve, HyxParameterizationNew);
  }

  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
};

void ExpectValues(const std::vector<double>& found, const std::vector<double>& due, double tolerance = 1e-9) {
  // A failed ASSERT leaves this helper but not the test that called it. It must come before the
  // loop, which indexes both vectors by the size of due.
  ASSERT_EQ(found.size(), due.size());
  for (size_t i = 0; i < due.size(); ++i) EXPECT_NEAR(found[i], due[i], tolerance) << "value " << i;
}

template <class T> std::vector<double> Coordinates(const T& p) { return {p.x, p.y, p.z}; }
std::vector<double> At(const HyxSurface* surface, double u, double v) {
  return Coordinates(surface->EvalPoint(surface->CreateParam(u, v)));
}
std::vector<double> Bounds(const HyxMathBox& box) {
  return {box.Low.x, box.High.x, box.Low.y, box.High.y, box.Low.z, box.High.z};
}

std::vector<double> Bounds(const HyxSurLimits& limits) {   // u, then v
  std::vector<double> bounds(4);
  // GetExtremities gives both low values before both high ones, while the tests read low and high
  // of u, then of v. Hence the order 0, 2, 1, 3.
  limits.GetExtremities(bounds[0], bounds[2], bounds[1], bounds[3]);
  return bounds;
}

void Limit(HyxSurface* surface, double lowU, double highU, double lowV, double highV) {
  surface->SetLimits({surface->CreateParam(lowU, lowV), surface->CreateParam(highU, highV), HyxVerificationOn});
}

// Compares where two opposite corners lie in space and not their parameters, so the result doesn't
// depend on how the surfaces are scaled.
void ExpectSameCorners(const HyxSurface* a, const HyxSurface* b) {
  ExpectValues(Coordinates(a->EvalPoint(a->GetStartLimit())), Coordinates(b->EvalPoint(b->GetStartLimit())));
  ExpectValues(Coordinates(a->EvalPoint(a->GetEndLimit())), Coordinates(b->EvalPoint(b->GetEndLimit())));
}

}

TEST_F(RoundSurfaces, GiveBackWhatMakesThemAgainAfterAnyTrim) {
  HyxSphere* const sphere = creator.CreateSphere(HyxMathOIJK, 3, 5, 6, 0, 1);
  // u and v are angles times the radius 3. So 21 and 27 stand for the angles 7 and 9, which lie
  // past a full turn, and the getters answer them one turn lower, as about 0.717 and 2.717. The
  // ends in v are the poles.
  Limit(sphere, 21, 27, -3 * HyxPIBY2, 3 * HyxPIBY2);
  ExpectValues({sphere->GetParallelStartAngle(), sphere->GetParallelEndAngle(), sphere->GetMeridianEndAngle()},
               {7 - Hyx2PI, 9 - Hyx2PI, HyxPIBY2});
  ExpectSameCorners(sphere, creator.CreateSphere(sphere->GetAxis(), sphere->GetRadius(),
                                                 sphere->GetParallelStartAngle(), sphere->GetParallelEndAngle(),
                                                 sphere->GetMeridianStartAngle(), sphere->GetMeridianEndAngle()));

  HyxCone* const cone = creator.CreateCone(HyxMathOIJK, 0.3, 7, 0, 1, 0, 1);
  cone->SetLimits(cone->GetMaxLimits());
  ExpectSameCorners(cone, creator.CreateCone(cone->GetAxis(), cone->GetSemiAngle(), cone->GetStartRadius(),
                                             cone->GetStartAngle(), cone->GetEndAngle(), cone->GetStartRuleLength(),
                                             cone->GetEndRuleLength()));

  // With the radii 1 and 2 the tube crosses its axis where 1 + 2 cos(angle) = 0, at about 2.094
  // and 4.189. The last three cases lie on the outer part around 0, on the inner part, and on the
  // outer part again but across a full turn. The radius 5 has no crossing, and 6..12 is almost a
  // whole turn.
  for (const auto& [major, start, end] : {std::tuple(5.0, 6.0, 12.0), {1, -1, 1}, {1, 3, 4}, {1, 6, 7}}) {
    SCOPED_TRACE(start);
    HyxTorus* const torus = creator.CreateTorus(HyxMathOIJK, major, 0, 1, 2, start, end);
    // Reads the torus at the time of the call, so the three calls check three states: scaled,
    // opened to the maximum limits and trimmed.
    const auto copy = [&] {
      HyxTorus* const made = creator.CreateTorus(torus->GetAxis(), torus->GetMajorRadius(), torus->GetMajorStartAngle(),
                                                 torus->GetMajorEndAngle(), torus->GetMinorRadius(),
                                                 torus->GetMinorStartAngle(), torus->GetMinorEndAngle());
      made->SetUScale(torus->GetUScale());
      made->SetVScale(torus->GetVScale());
      // The maximum limits begin at shift times scale, here 0.25 * 4 = 1. Dividing by the scale
      // gives back the 0.25 that SetVShift takes.
      made->SetVShift(Bounds(torus->GetMaxLimits())[2] / torus->GetVScale());
      ExpectSameCorners(torus, made);
      return made;
    };
    torus->SetUScale(3);
    torus->SetVShift(0.25);
    torus->SetVScale(4);
    EXPECT_NEAR(Bounds(torus->GetMaxLimits())[2], 1, 1e-12);
    ExpectValues(Bounds(copy()->GetLimits()), Bounds(torus->GetLimits()));
    torus->SetLimits(torus->GetMaxLimits());
    copy();
    const double high = Bounds(torus->GetMaxLimits())[3];
    Limit(torus, 1, 2, high - 1, high);
    copy();
  }
}

TEST_F(RoundSurfaces, KeepTheirAnglesAndLengthsWhenAValueIsSet) {
  HyxSphere* const sphere = creator.CreateSphere(HyxMathOIJK, 1);
  sphere->Set({{0, 0, 1}, HyxMathJ, HyxMathK, HyxMathI}, 2, 0, 1, -1, 0.5);
  sphere->SetRadius(4);
  sphere->SetOrigin({1, 1, 1});
  // A new radius keeps the angles and stretches the limits: 0..1 and -1..0.5, times 4.
  ExpectValues(Bounds(sphere->GetLimits()), {0, 4, -4, 2});
  ExpectValues(At(sphere, 0, 0), {1, 5, 1});

  HyxCylinder* const cylinder = creator.CreateCylinder(HyxMathOIJK, 1, 0, 1, 0, 1);
  cylinder->SetCylinderParam(2, 1, 2, 3, 4);
  ExpectValues(Bounds(cylinder->GetLimits()), {2, 4, 3, 4});
  cylinder->SetAngle(0.5, 6);
  cylinder->SetLength(-2, 2);
  cylinder->SetRadius(3);
  std::vector<double> values(5);
  cylinder->GetCylinderParam(values[0], values[1], values[2], values[3], values[4]);
  ExpectValues(values, {3, 0.5, 6, -2, 2});

  HyxCone* const cone = creator.CreateCone(HyxMathOIJK, 1, 5, 0, 1, 0, 1);
  cone->Set(HyxMathOIJK, 0.1, 1, 1, 2, 0, 1);
  cone->SetVScale(2);
  cone->SetVShift(10);
  cone->SetDilation(3);
  cone->SetRadius(2);
  cone->SetSemiAngle(HyxPI / 6);
  cone->SetLength(-3, 6);
  // u stays 5 times the angle, as it was with the radius 5 at creation, although the radius has
  // since become 1 and then 2. v is twice the length plus 10, so -3..6 becomes 4..22.
  ExpectValues(Bounds(cone->GetLimits()), {5, 10, 4, 22});
  // v = 14 stands for the length (14 - 10) / 2 = 2, where the radius is 2 + 2 * sin(pi / 6) = 3.
  // The apex lies 2 / tan(pi / 6) below the origin.
  ExpectValues({cone->GetConeAngle(), cone->GetRadiusAtV(14), cone->GetDilation(), cone->GetApex().z},
               {HyxPI / 3, 3, 3, -2 * HyxSQRT3});
  HyxMathTransformation1D toAngle, toLength;
  cone->GetMappingU(toAngle);
  cone->GetMappingV(toLength);
  ExpectValues({toAngle.Apply(10), toLength.Apply(22)}, {2, 6});

  const HyxMathPoint outsideModel(1e9, 0, 0);
  const HyxMathAxis moved({1, 1, 1}, HyxMathI, HyxMathJ, HyxMathK);
  // The apex lies at the length -radius / sin(semi-angle), now -4, and must stay below the start
  // at -3. A semi-angle of 1.5 would bring it to about -2.005 and a radius of 1 to -2. The last
  // entry also passes a new axis, angle and radius, so the checks below show that Set takes over
  // nothing when it refuses the lengths.
  const std::pair<const char*, std::function<void()>> refused[] = {
      {"a semi-angle that puts the apex inside", [&] { cone->SetSemiAngle(1.5); }},
      {"a radius that puts the apex inside", [&] { cone->SetRadius(1); }},
      {"a scale of 0", [&] { cone->SetVScale(0); }},
      {"a shift that is no number", [&] { cone->SetVShift(NAN); }},
      {"an origin outside the model", [&] { cone->SetOrigin(outsideModel); }},
      {"equal lengths", [&] { cone->Set(moved, 0.2, 1, 0, 3, 2, 2); }},
  };
  for (const auto& [name, change] : refused) EXPECT_EQ(ErrorOf(change), "HyxTalvexInputError") << name;
  ExpectValues(Bounds(cone->GetLimits()), {5, 10, 4, 22});
  ExpectValues({cone->GetSemiAngle(), cone->GetApex().z}, {HyxPI / 6, -2 * HyxSQRT3});
}

TEST_F(RoundSurfaces, HaveTheLeastBoxes) {
  ExpectValues(Bounds(creator.CreateSphere({{1, 2, 3}, {1, 2, 2}, {2, 1, -2}, {2, -2, 1}}, 2)->GetBoundingBox()),
               {-1, 3, 0, 4, 1, 5});
  ExpectValues(Bounds(creator.CreateTorus(HyxMathOIJK, 4, 0, HyxPI, 1, -HyxPIBY2, HyxPI)->GetBoundingBox()),
               {-5, 5, 0, 5, -1, 1});
  // The flag picks the inner part of the tube, where 3 + 5 cos(angle) is negative. It goes down to
  // -2, so the quarter turn appears on the opposite side of the axis. The part ends at the height
  // 5 * 0.8 = 4.
  ExpectValues(Bounds(creator.CreateTorus(HyxMathOIJK, 3, 0, HyxPIBY2, 5, true)->GetBoundingBox()),
               {-2, 0, -2, 0, -4, 4});
  // The extrusion moves the circle by 5 * (0.6, 0, 0.8) = (3, 0, 4), so x ends at 2 + 3.
  ExpectValues(Bounds(creator.CreateTabulatedCylinder(creator.CreateCircle(2), {0.6, 0, 0.8}, 0, 5)->GetBoundingBox()),
               {-2, 5, -2, 2, 0, 4});
  HyxCurve* const slope = creator.CreateLineBasic({1, 0, 0}, HyxMathPoint(2, 0, 3));
  ExpectValues(Bounds(creator.CreateRevolutionSurface(slope, HyxMathOIJK, 0, HyxPI)->GetBoundingBox()),
               {-2, 2, 0, 2, 0, 3});
}

TEST_F(RoundSurfaces, AnswerThePositionWithinTheLimitsWhereTheyPassAPointTwice) {
  // Rulings in a plane, which go on through the centre and cover it again.
  const HyxSurface* const ring =
      creator.CreateRuledSurfaceBasic(creator.CreateCircle(1), 0, 0, creator.CreateCircle(2), 1, 1);
  HyxSurParam found;
  // The ruling at the point's own angle passes it at v = 0.5. The opposite ruling, gone on through
  // the centre, passes it at v = -2.5, outside the limits, and must not be the answer. The height
  // 1e-4 puts the point slightly off the surface.
  for (const double angle : {1.0, 1 + HyxPI}) {
    ASSERT_TRUE(ring->GetParam({1.5 * std::cos(angle), 1.5 * std::sin(angle), 1e-4}, found));
    ExpectValues({found.GetParamU(), found.GetParamV()}, {angle, 0.5});
  }
  // The radius 7 is reached at v = 6 and, from the opposite side, at v = -8. Both lie outside the
  // limits and either will do, so the point is compared and not the parameters.
  ASSERT_TRUE(ring->GetParam({0, 7, 0}, found));
  ExpectValues(Coordinates(ring->EvalPoint(found)), {0, 7, 0});
}

TEST_F(RoundSurfaces, OfRevolutionReachToWhereTheProfileFirstMeetsTheAxis) {
  HyxCurve* const zigzag = Polygon({{1, 0, 0}, {-1, 0, 1}, {1, 0, 2}, {3, 0, 3}, {-1, 0, 4}, {1, 0, 5}, {-1, 0, 6}});
  const HyxCrvLimits part(zigzag->CreateParam(2.0), zigzag->CreateParam(3.0), HyxVerificationOn);
  const HyxRevolutionSurface* const surface = creator.CreateRevolutionSurfaceBasic(zigzag, part, HyxMathOIJK, 0, 1);
  // x is 0 at the parameters 0.5, 1.5, 3.75, 4.5 and 5.5. The part 2..3 can grow to its nearest
  // neighbours among them, 1.5 and 3.75, and not past them.
  ExpectValues(Bounds(surface->GetMaxLimits()), {1.5, 3.75, 0, Hyx2PI});
  HyxCrvLimits limits;
  surface->GetProfileLimits(limits);
  ExpectValues({limits.GetLowParam(), limits.GetHighParam()}, {2, 3});
  EXPECT_EQ(limits.GetReference(), zigzag->GetParamReference());
}

// Rounding must not choose a place farther on, where the surface has no width.
TEST_F(RoundSurfaces, OfRevolutionEndWhereTheirProfileBeginsToRunAlongTheAxis) {
  const HyxMathAxis tilted({2, 0, 0}, {0.8, 0, -0.6}, HyxMathJ, {0.6, 0, 0.8});
  // The first point lies 2 from the tilted axis. The other three lie on the axis, so the width
  // falls to 0 at the parameter 1 and stays 0 up to 3.
  HyxCurve* const profile = Polygon({{3.6, 0, -1.2}, {3.2, 0, 1.6}, {4.4, 0, 3.2}, {8, 0, 8}});
  const HyxCrvLimits part(profile->CreateParam(0.0), profile->CreateParam(0.5), HyxVerificationOn);
  const HyxSurface* const surface = creator.CreateRevolutionSurfaceBasic(profile, part, tilted, 0, 1);
  ExpectValues(Bounds(surface->GetMaxLimits()), {0, 1, 0, Hyx2PI}, 2e-6);
}

TEST_F(RoundSurfaces, FollowTheirCurvesButNotTheirTrims) {
  HyxCircle* const circle = creator.CreateCircle(1, HyxMathOIJ, 0, HyxPI);
  HyxNurbsCurve* const polygon = Polygon({{1, 0, 2}, {0, 1, 2}, {-1, 0, 2}});
  const HyxSurface* const wall = creator.CreateTabulatedCylinder(circle, HyxMathK, 0, 1);
  const HyxSurface* const ruled = creator.CreateRuledSurfaceBasic(circle, 0, 0, polygon, 1, 1);

  // These trims must not reach the surfaces, but the new radius must: the half circle then spans
  // 0..3 pi in u instead of 0..pi.
  circle->SetLimits({circle->CreateParam(0.0), circle->CreateParam(1.0), HyxVerificationOn});
  polygon->SetLimits({polygon->CreateParam(0.0), polygon->CreateParam(0.5), HyxVerificationOn});
  circle->SetRadius(3);
  for (const HyxSurface* surface : {wall, ruled}) ExpectValues(Bounds(surface->GetLimits()), {0, 3 * HyxPI, 0, 1});
  // Halfway in u the circle is at (0, 3, 0) and the untrimmed polygon at its middle point (0, 1,
  // 2). v = 0.5 gives their mean.
  ExpectValues(At(ruled, 3 * HyxPIBY2, 0.5), {0, 2, 1});

  polygon->SetLimits(polygon->GetMaxLimits());
  const HyxMathPoint points[] = {{1, 0, 4}, {1, 1, 4}, {-1, 1, 4}, {-1, 0, 4}};
  polygon->SetDefinition(PolygonKnots(4), 0, HyxMathSetOfPoints(4, points), nullptr);
  // The polygon's new knots 0, 1, 2 and 3 are spread over the circle's range in u, so they appear
  // as multiples of pi. At 2 pi the ruling ends in the third point.
  const std::span<const double> knots = ruled->GetKnotVectorU()->Knots();
  ExpectValues({knots.begin(), knots.end()}, {0, HyxPI, Hyx2PI, 3 * HyxPI});
  ExpectValues(At(ruled, Hyx2PI, 1), {-1, 1, 4});
}

// They then lie where a new one would.
TEST_F(RoundSurfaces, RuledOnesFollowACircleThatIsOpened) {
  for (const auto& opened : std::vector<std::vector<int>>{{0}, {1}, {0, 1}}) {
    SCOPED_TRACE(testing::PrintToString(opened));
    HyxCircle* const circles[] = {creator.CreateCircle(2), creator.CreateCircle(3, {{0, 0, 4}, HyxMathI, HyxMathJ})};
    const auto makeRuled = [&] { return creator.CreateRuledSurfaceBasic(circles[0], 0, 0, circles[1], 1, 1); };
    const HyxSurface* const ruled = makeRuled();
    for (const int i : opened) {
      HyxMathPlane plane;
      circles[i]->GetSupport(plane);
      circles[i]->Set(circles[i]->GetRadius(), plane, 0, HyxPIBY2);
    }
    // The same curves, now opened, give the surface that the old one must have turned into.
    const HyxSurface* const due = makeRuled();
    ExpectValues(Bounds(ruled->GetLimits()), Bounds(due->GetLimits()));
    for (const double u : {0.0, 1.3, HyxPI}) ExpectValues(At(ruled, u, 0.7), At(due, u, 0.7));
  }
}

// What the thinned curve has lost, the surface loses too. Its rulings stay, although the limits of the second curve
// change in the last bit.
TEST_F(RoundSurfaces, RuledOnesBecomeShorterWhenATrimmedCurveIsThinned) {
  for (int thinned : {0, 1}) {
    SCOPED_TRACE(thinned);
    HyxNurbsCurve* const curves[] = {Polygon({{0, 0, 0}, {1, 2, 0}, {3, 0, 0}}, 0.1),
                                     Polygon({{0, 5, 5}, {9, 5, 5}}, 0.1)};
    const HyxSurface* const ruled = creator.CreateRuledSurfaceBasic(curves[0], 0, 0, curves[1], 1, 1);
    const std::vector<double> before = At(ruled, 0.9, 0.5);

    HyxNurbsCurve* const curve = curves[thinned];
    curve->SetLimits(
        {HyxCrvParam(0.1, curve->GetMaxLimits()), HyxCrvParam(0.7, curve->GetMaxLimits()), HyxVerificationOn});
    const HyxCrvLimits limits = curve->GetLimits();
    DefineBy(curve, &limits);
    // The trim keeps the ratios 0.1..0.7 of one curve. u starts at 0.1 and is 2 long, which makes
    // 0.3..1.5 whichever curve is cut, since a ruling joins equal ratios of both.
    ExpectValues(Bounds(ruled->GetLimits()), {0.3, 1.5, 0, 1});
    ExpectValues(At(ruled, 0.9, 0.5), before);
  }
}

// The limits of the trimmed curve stay, but its parameters may stand for other places.
TEST_F(RoundSurfaces, RuledOnesStayWholeWhenATrimmedCurveStandsOnOneThatBecomesShorter) {
  HyxNurbsCurve* const polygon = Polygon({{0, 0, 0}, {1, 2, 0}, {3, 0, 0}, {4, 0, 0}});
  HyxCurve* const edge = creator.CreateSimCurve(polygon);
  const HyxSurface* const ruled = creator.CreateRuledSurfaceBasic(edge, 0, 0, Polygon({{0, 5, 5}, {9, 5, 5}}), 1, 1);
  edge->SetLimits({edge->CreateParam(0.5), edge->CreateParam(1.5), HyxVerificationOn});

  const HyxMathPoint points[] = {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}};
  // The edge is trimmed to 0.5..1.5 but rests on the polygon, and the new definition changes which
  // places its parameters stand for. So the surface must take the new whole, 0..2, and not the
  // trim.
  polygon->SetDefinition(PolygonKnots(3), 0, HyxMathSetOfPoints(3, points), nullptr);
  ExpectValues(Bounds(ruled->GetLimits()), {0, 2, 0, 1});
  ExpectValues(At(ruled, 2, 1), {9, 5, 5});
}

// The limits of a trimmed curve grow with its definition. What grows with them beyond the ends must not come round the
// closed curve.
TEST_F(RoundSurfaces, DontTurnAlongATrimmedClosedCurveThatIsDefinedAnew) {
  HyxNurbsCurve* const curve = Loop.MakeCurve(creator);
  const HyxCrvLimits half(curve->CreateParam(1.0), curve->CreateParam(5.0), HyxVerificationOn);
  const struct {
    const char* name;
    const HyxSurface* surface;
    double end;   // in u
  } cases[] = {
      {"extrusion", creator.CreateTabulatedCylinder(curve, HyxMathK, 0, 1), 8},
      {"extrusion of a half", creator.CreateTabulatedCylinderBasic(curve, half, HyxMathK, 0, 1), 6.25},
      {"ruled surface",
       creator.CreateRuledSurfaceBasic(curve, 0, 0, creator.CreateCircle(9, {{0, 0, 9}, HyxMathI, HyxMathJ}), 1, 1), 8},
  };
  // These points must be read before the curve changes. u = 3 lies within the new limits of all
  // three cases, so a surface that slid round the closed curve would show there, even with the
  // right limits.
  std::vector<std::vector<double>> before;
  for (const auto& [name, surface, end] : cases) before.push_back(At(surface, 3, 0.5));

  curve->SetLimits({curve->CreateParam(2.0), curve->CreateParam(6.0), HyxVerificationOn});
  DefineBy(curve, nullptr);
  for (size_t i = 0; i < std::size(cases); ++i) {
    SCOPED_TRACE(cases[i].name);
    ExpectValues(Bounds(cases[i].surface->GetLimits()), {1, cases[i].end, 0, 1});
    ExpectValues(At(cases[i].surface, 3, 0.5), before[i]);
  }
}

TEST_F(RoundSurfaces, RuledOnesHoldBothCurvesAndNoneOfAnotherFactory) {
  const auto first = HyxKeep(creator.CreateCircle(1));
  const auto second = HyxKeep(creator.CreateCircle(2));
  HyxGeoFactory* const other = HyxCreateQelContainer();
  HyxCurve* const foreign = Creator::GetFactoryProtectedInterface(other)->CreateCircle(3);
  EXPECT_EQ(Refusal([&] { creator.CreateRuledSurfaceBasic(first.get(), 0, 0, foreign, 1, 1); }),
            InputError(HyxTalvexInputError::ObjectCannotBeReferredTo));
  HyxCloseQelContainer(other);

  HyxSurface* const ruled = creator.CreateRuledSurfaceBasic(first.get(), 0, 0, second.get(), 1, 1);
  // The surface still uses both curves, so their removal must not harm it: at u = 0 it lies midway
  // between the radii 1 and 2. The curves end with the surface, and the handles from HyxKeep let
  // the test ask them about it.
  factory->Remove(first.get());
  factory->Remove(second.get());
  ExpectValues(At(ruled, 0, 0.5), {1.5, 0, 0});
  factory->Remove(ruled);
  EXPECT_TRUE(first->IsNull() && second->IsNull());
}

TEST_F(RoundSurfaces, RuledOnesHandOutProfilesThatMakeThemAgain) {
  const std::vector<std::pair<HyxCurve*, unsigned>> curves = {
      {Polygon({{0, 0, 3}, {1, 2, 3}, {4, 2, 3}, {5, 0, 4}}), HyxNurbsCurveType},
      {creator.CreateLineBasic({0, 0, 3}, HyxMathPoint(4, 1, 3)), HyxLineType},
      {creator.CreateEllipse(5, 4, HyxMathOJK, 6, 9), HyxEllipseType},
      {creator.CreateHelixBasic({HyxMathO, HyxMathK}, {4, 0, 0}, 0, 3, 2, 1, 0), HyxNurbsCurveType},
  };
  for (const auto& [curve, type] : curves) {
    // For both curves the arguments give the v at which the curve lies, then a limit in v. The
    // profiles lie at 4 and 1, while the surface covers just 2..3. The circle's angles 1..3 make u
    // run over 2..6 before the trim.
    HyxRuledSurface* const ruled =
        creator.CreateRuledSurfaceBasic(creator.CreateCircle(2, HyxMathOIJ, 1, 3), 4, 2, curve, 1, 3);
    Limit(ruled, 3, 5, 2, 3);
    HyxCurve *first, *second;
    double firstV, secondV;
    ruled->ExtractProfiles(factory->GetImplicitGeoFactory(), first, firstV, second, secondV);
    EXPECT_TRUE(first->IsATypeOf(HyxCircleType) && second->IsATypeOf(type) && second != curve && !second->IsExplicit());
    const HyxSurface* const again = creator.CreateRuledSurfaceBasic(first, firstV, 2, second, secondV, 3);
    ExpectValues(Bounds(again->GetLimits()), {3, 5, 2, 3});
    // The helix comes back as a NURBS curve, which can't follow it exactly. Hence 1e-3 and not the
    // default 1e-9.
    for (const double u : {3.0, 3.7, 5.0}) ExpectValues(At(again, u, 2.5), At(ruled, u, 2.5), 1e-3);
  }
}

TEST_F(RoundSurfaces, HaveIsoParametricCurvesOfTheSimplestKind) {
  HyxCurve* const polygon = Polygon({{1, 0, 0}, {2, 1, 1}, {2, 0, 3}});
  struct Case {
    HyxSurface* surface;
    // inV is the kind of the curves along v, which HyxIsoU extracts by holding u, and inU the kind
    // along u. linear and circular name the held parameter as well: the lines of a cone have a
    // constant u.
    unsigned inV, inU;
    HyxIsoParameter linear, circular;
  };
  HyxCurve* const ellipse = creator.CreateEllipse(3, 2);
  const Case cases[] = {
      {creator.CreateSphere(HyxMathOIJK, 2), HyxCircleType, HyxCircleType, HyxIsoNone, HyxIsoV},
      {creator.CreateCone(HyxMathOIJK, 0.5, 2, 0, 3, 0, 4), HyxLineType, HyxCircleType, HyxIsoU, HyxIsoV},
      {creator.CreateTorus(HyxMathOIJK, 1, 0, 3, 2, true), HyxCircleType, HyxCircleType, HyxIsoNone, HyxIsoV},
      {creator.CreateTabulatedCylinder(ellipse, HyxMathK, 0, 2), HyxLineType, HyxEllipseType, HyxIsoU, HyxIsoNone},
      {creator.CreateRevolutionSurface(polygon, HyxMathOIJK, 1, 3), HyxCircleType, HyxNurbsCurveType, HyxIsoNone,
       HyxIsoU},
  };
  for (const auto& [surface, inV, inU, linear, circular] : cases) {
    SCOPED_TRACE(surface->GetPersistentTag());
    EXPECT_EQ(std::pair(surface->IsLinear(), surface->IsCircular()), std::pair(linear, circular));
    const std::vector<double> limits = Bounds(surface->GetLimits());
    // The two ratios differ, so a curve that runs backwards or along the other parameter misses
    // the point. The curve along v is asked at 0.6 below and the one along u at 0.3.
    const double u = std::lerp(limits[0], limits[1], 0.3);
    const double v = std::lerp(limits[2], limits[3], 0.6);
    const HyxCurve* const alongV = surface->ExtractIsoParametricCurve(HyxIsoU, surface->CreateParam(u, v), factory);
    const HyxCurve* const alongU = surface->ExtractIsoParametricCurve(HyxIsoV, surface->CreateParam(u, v), factory);
    EXPECT_TRUE(alongV->IsATypeOf(inV) && alongU->IsATypeOf(inU));
    const auto pointOf = [](const HyxCurve* curve, double ratio) {
      const double t = std::lerp(curve->GetLimits().GetLowParam(), curve->GetLimits().GetHighParam(), ratio);
      return Coordinates(curve->EvalPoint(curve->CreateParam(t)));
    };
    ExpectValues(pointOf(alongV, 0.6), At(surface, u, v));
    ExpectValues(pointOf(alongU, 0.3), At(surface, u, v));
  }
}
