// How the creators complete a definition, seen in the geometry that they make.
#include "HyxListOfHyxPoints.h"
#include "Talvex/Capture.h"
#include "Talvex/WithSetting.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"

namespace {

class Creators : public WithFactory {
protected:
  // GetDatum hands out a const geometry while creators take a changeable surface, hence the
  // const_cast. The static_cast is unchecked and relies on OIJ being a plane.
  HyxSurface* Datum() {
    return static_cast<HyxSurface*>(const_cast<HyxGeometry*>(creator.GetDatum(HyxGeoFactory::OIJ)));
  }

  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
};

// Whether a point or a vector has the expected coordinates.
template <class T> testing::AssertionResult IsAt(const T& actual, const HyxMathPoint& expected) {
  // Only x, y and z are read, so points, vectors and directions all fit. The tolerance is far
  // below the factory's resolution of 1e-3, so a result that is merely equal within the resolution
  // still fails.
  if (HyxMathPoint(actual.x, actual.y, actual.z).DistanceTo(expected) < 1e-8) return testing::AssertionSuccess();
  return testing::AssertionFailure() << "it is " << actual.x << ", " << actual.y << ", " << actual.z;
}

// The ends are those of the current limits, so they move when a test or a creator limits the
// geometry.
HyxMathPoint StartOf(const HyxCurve* curve) { return curve->EvalPoint(curve->GetStartLimit()); }
HyxMathPoint EndOf(const HyxCurve* curve) { return curve->EvalPoint(curve->GetEndLimit()); }
HyxMathPoint StartOf(const HyxSurface* surface) { return surface->EvalPoint(surface->GetStartLimit()); }
HyxMathPoint EndOf(const HyxSurface* surface) { return surface->EvalPoint(surface->GetEndLimit()); }
// This is the middle in parameter, not in length. On lines and circles the two agree: a circle of
// radius 2 round (1, 2) from 0 to pi gives pi / 2, hence (1, 4).
template <class Curve> HyxMathPoint MiddleOf(const Curve* curve) {
  const HyxCrvLimits limits = curve->GetLimits();
  return curve->EvalPoint(curve->CreateParam((limits.GetLowParam() + limits.GetHighParam()) / 2));
}

TEST_F(Creators, DatumsAreTheImplicitPointLinesAndPlanesAtTheOrigin) {
  const auto datum = [&](int id) { return creator.GetDatum(HyxGeoFactory::HyxDatumId(id)); };
  // The casts to references throw if a datum is of another kind, so they check the kind as well.
  EXPECT_TRUE(IsAt(dynamic_cast<const HyxPoint&>(*datum(HyxGeoFactory::O)).GetMathPoint(), HyxMathO));
  const HyxMathPoint axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  for (int i = 0; i < 3; ++i) {
    // Adding i relies on the three lines, and likewise the three planes, having consecutive ids.
    const auto& line = dynamic_cast<const HyxLine&>(*datum(HyxGeoFactory::OI + i));
    const auto& plane = dynamic_cast<const HyxPlane&>(*datum(HyxGeoFactory::OIJ + i));
    EXPECT_TRUE(IsAt(line.EvalPoint(line.CreateParam(2.0)), 2 * axes[i]));
    // The planes go round the axes in a cycle: for i = 2 the first direction is K and the second
    // is I, so the point at (2, 3) is (3, 0, 2).
    EXPECT_TRUE(IsAt(plane.EvalPoint(plane.CreateParam(2.0, 3.0)), 2 * axes[i] + 3 * axes[(i + 1) % 3]));
  }
  // The datums exist by now, but they are implicit, and the explicit interface does not list them.
  EXPECT_EQ(factory->Next(nullptr), nullptr);

  const HyxGeometry* const plane = datum(HyxGeoFactory::OIJ);
  // The p-line lies on the datum plane, so a removal with dependancies reaches that plane. It must
  // survive: its tag still finds the same object that GetDatum returns.
  factory->Remove(creator.CreatePLine(HyxMathLine2D()), HyxGeoFactory::HyxRemoveDependancies);
  EXPECT_EQ(factory->FindObjectFromTag(plane->GetPersistentTag()), datum(HyxGeoFactory::OIJ));
}

TEST_F(Creators, InputIn2DLiesOnTheDatumPlane) {
  const HyxPointOnSurface* const point = creator.CreatePointOnSurface(HyxMathPoint2D(3, -4));
  EXPECT_EQ(point->GetSurface(), Datum());
  EXPECT_TRUE(IsAt(point->GetMathPoint(), {3, -4, 0}));

  using P = HyxMathPoint2D;
  // The first two rows give the same segment. The second pair of the 2D line is a vector, not an
  // end: (1, 2) + (4, 2) = (5, 4). The circles all have centre (1, 2) and radius 2. They run
  // counterclockwise, so three points given clockwise come out with start and end exchanged, while
  // the middle one stays on the arc.
  const struct {
    const char* name;
    HyxPCurve* curve;
    P start, middle, end;
  } rows[] = {
      {"two points", creator.CreatePLine(P(1, 2), P(5, 4)), {1, 2}, {3, 3}, {5, 4}},
      {"line", creator.CreatePLine(HyxMathLine2D{{1, 2}, {4, 2}}), {1, 2}, {3, 3}, {5, 4}},
      {"centre", creator.CreatePCircle(2, P(1, 2), 0, HyxPI), {3, 2}, {1, 4}, {-1, 2}},
      {"three points", creator.CreatePCircle(P(1, 4), P(-1, 2), P(1, 0)), {1, 4}, {-1, 2}, {1, 0}},
      {"three points, clockwise", creator.CreatePCircle(P(1, 4), P(3, 2), P(1, 0)), {1, 0}, {3, 2}, {1, 4}},
  };
  for (const auto& [name, curve, start, middle, end] : rows) {
    SCOPED_TRACE(name);
    // None of these creators was given a surface, so the curve has to lie on the datum plane.
    EXPECT_EQ(curve->GetSurface(), Datum());
    EXPECT_TRUE(IsAt(StartOf(curve), {start.x, start.y, 0}));
    EXPECT_TRUE(IsAt(MiddleOf(curve), {middle.x, middle.y, 0}));
    EXPECT_TRUE(IsAt(EndOf(curve), {end.x, end.y, 0}));
  }
}

TEST_F(Creators, CopiesOfPointsStandOnTheSameObjects) {
  HyxLine* const line = factory->CreateLine(HyxMathO, HyxMathJ);
  // The inner call makes the original, the outer one its copy. The copy takes over the curve and
  // the parameter, so it stands on the line itself and not on the first point.
  HyxPointOnCurve* const onCurve = creator.CreatePointOnCurve(creator.CreatePointOnCurve(line->CreateParam(2.0), line));
  EXPECT_EQ(onCurve->GetCurve(), line);
  EXPECT_TRUE(IsAt(onCurve->GetMathPoint(), {0, 2, 0}));
  HyxPointOnSurface* const onSurface = creator.CreatePointOnSurface(creator.CreatePointOnSurface(HyxMathPoint2D(1, 2)));
  EXPECT_EQ(onSurface->GetSurface(), Datum());
  EXPECT_TRUE(IsAt(onSurface->GetMathPoint(), {1, 2, 0}));

  HyxListPtrHyxPoint points;
  // An empty list is valid input and gives a macro point without points, not null.
  EXPECT_EQ(creator.CreateMacroPoint(points)->GetNumberOfPoints(), 0);
  points.Append(onSurface);
  points.Append(onCurve);
  const HyxMacroPoint* const macro = creator.CreateMacroPoint(creator.CreateMacroPoint(points));
  ASSERT_EQ(macro->GetNumberOfPoints(), 2);
  // Both the list and the macro point count from 1. The copy refers to the very same points, so
  // they are compared by address.
  for (int i : {1, 2}) EXPECT_EQ(macro->GetPoint(i), points[i]);
}

TEST_F(Creators, ALineThroughTwoPointsIsLimitedToThemOrTellsWhereTheyLie) {
  const HyxPoint* const start = factory->CreateCartesianPoint(1, 1, 1);
  // The difference is (0, 3, 4), so the points are 5 apart and the direction is (0, 0.6, 0.8).
  const HyxPoint* const end = factory->CreateCartesianPoint(1, 4, 5);
  const HyxLine* const limited = creator.CreateLine(start, end);
  EXPECT_TRUE(IsAt(StartOf(limited), {1, 1, 1}));
  EXPECT_TRUE(IsAt(EndOf(limited), {1, 4, 5}));

  HyxCrvLimits limits;
  // With limits as an argument the line keeps its full extent, and the parameters of the two
  // points come back in limits. A caller who wants the segment has to apply them.
  const HyxLine* const unlimited = creator.CreateLine(start, end, limits);
  EXPECT_TRUE(unlimited->GetLimits() == unlimited->GetMaxLimits());
  EXPECT_TRUE(IsAt(unlimited->EvalPoint(limits.GetStartParam()), {1, 1, 1}));
  EXPECT_TRUE(IsAt(unlimited->EvalPoint(limits.GetEndParam()), {1, 4, 5}));
}

TEST_F(Creators, TwoPointsGiveALineUnlessTheirSquaredDistanceIsZero) {
  HyxCrvLimits limits;
  // The first two rows return a line that is already limited, so its limits are copied here. In
  // the other two the creator fills the same variable. The loop can then check all four alike,
  // provided that it reads limits right after row.create.
  const auto limited = [&](HyxLine* line) {
    limits = line->GetLimits();
    return line;
  };
  const auto point = [&](const HyxMathPoint& at) { return factory->CreateCartesianPoint(at); };
  using End = const HyxMathPoint&;
  const struct {
    const char* name;
    std::function<HyxLine*(End)> create;
  } rows[] = {
      {"limited to coordinates", [&](End end) { return limited(factory->CreateLine(HyxMathO, end)); }},
      {"limited to points", [&](End end) { return limited(creator.CreateLine(point(HyxMathO), point(end))); }},
      {"through coordinates", [&](End end) { return creator.CreateLine(HyxMathO, end, limits); }},
      {"through points", [&](End end) { return creator.CreateLine(point(HyxMathO), point(end), limits); }},
  };
  for (const auto& row : rows) {
    SCOPED_TRACE(row.name);
    const HyxMathPoint unit(0, 0.6, 0.8);
    // The square of 1e-170 is 1e-340, which is below the smallest double and becomes 0. The points
    // differ, yet no direction can be derived from them.
    EXPECT_EQ(Refusal([&] { row.create(1e-170 * unit); }),
              InputError(HyxTalvexInputError::InvalidInputValueLargerThanR));
    // The square of 1e-150 is 1e-300, an ordinary double. That of 1e-160 is 1e-320, which is still
    // above zero but denormal, so the length has lost digits while the line must be made all the
    // same.
    for (const double length : {1e-150, 1e-160}) {
      HyxLine* const line = row.create(length * unit);
      EXPECT_TRUE(IsAt(line->GetDirection(), unit));
      EXPECT_EQ(limits.GetLowParam(), 0);
      EXPECT_NEAR(limits.GetHighParam() / length, 1, 1e-3);   // the square has few digits left
      EXPECT_TRUE(IsAt(EndOf(creator.CreateLine(line)), EndOf(line)));
    }
  }
}

TEST_F(Creators, TheOriginOfALineSlidesOnlyFromBeyondTheModel) {
  // This is the distance from the origin to a corner of a cube that reaches GetInfinite along each
  // axis, about 1.73e6.
  const double reach = HyxSQRT3 * factory->GetInfinite();
  EXPECT_TRUE(IsAt(factory->CreateLine({reach, 0, 0}, HyxMathI)->GetOrigin(), {reach, 0, 0}));
  // The coordinates 2 and 3 put this origin slightly farther away than reach. It then slides along
  // the line to the point nearest to the model's origin, here (0, 2, 3). The one above lies
  // exactly at reach and stays.
  EXPECT_TRUE(IsAt(factory->CreateLine({reach, 2, 3}, HyxMathI)->GetOrigin(), {0, 2, 3}));
}

TEST_F(Creators, PlanesGetTheirFrames) {
  const double half = std::sqrt(0.5);
  const double third = std::sqrt(1.0 / 3);
  const double sixth = std::sqrt(1.0 / 6);
  using P = HyxMathPoint;
  const HyxMathDirection diagonal(1, 1, 1);
  const P onDiagonal(third, third, third);
  const struct {
    const char* name;
    HyxPlane* plane;
    P origin, u, v;
  } rows[] = {
      {"default", creator.CreatePlane(), {}, {1, 0, 0}, {0, 1, 0}},
      {"three points", creator.CreatePlane(P(1, 2, 3), P(1, 7, 3), P(1, 4, 5)), {1, 2, 3}, {0, 1, 0}, {0, 0, 1}},
      {"z = 5", creator.CreatePlane(HyxMathK, -5), {0, 0, 5}, {0, 1, 0}, {-1, 0, 0}},
      {"least in y", creator.CreatePlane(HyxMathI, 2), {-2, 0, 0}, {0, 0, 1}, {0, -1, 0}},
      {"nearly least in z", creator.CreatePlane(HyxMathDirection(1, 1e-15, 0), 2), {-2, 0, 0}, {0, 0, 1}, {0, -1, 0}},
      {"least in z", creator.CreatePlane(HyxMathDirection(1, 1, 0), 0), {}, {half, -half, 0}, {0, 0, -1}},
      {"least in none", creator.CreatePlane(diagonal, -1), onDiagonal, {0, half, -half}, {-2 * sixth, sixth, sixth}},
  };
  for (const auto& [name, plane, origin, u, v] : rows) {
    SCOPED_TRACE(name);
    EXPECT_TRUE(IsAt(plane->GetAxis().Origin, origin));
    EXPECT_TRUE(IsAt(plane->GetAxis().U, u));
    EXPECT_TRUE(IsAt(plane->GetAxis().V, v));
  }
}

TEST_F(Creators, CollinearPointsGiveNoPlane) {
  // The third point is twice the second, seen from the origin, so the three lie on one line.
  const auto create = [&] { return creator.CreatePlane(HyxMathO, {1, 2, 3}, {2, 4, 6}); };
  EXPECT_EQ(create(), nullptr);
  // The setting turns the null into an error. It has to be set after the first check, which relies
  // on the default.
  const WithSetting raising(&HyxSettings::HyxGeoFactoryProtected_CreatePlaneWithoutThrow, 1);
  EXPECT_EQ(ErrorOf(create), "HyxMathInputError");
  // Neither way of refusing leaves a plane behind.
  EXPECT_EQ(factory->Next(nullptr), nullptr);
}

TEST_F(Creators, ACircleRunsThroughTheFirstThreePointsOfASet) {
  // The first three are 5 away from (1, 2, 3): the second differs by (3, 4, 0), the others by 5 in
  // z. They span half a turn with the second at its quarter. The fourth is off the circle and must
  // be ignored.
  const HyxMathPoint points[] = {{1, 2, 8}, {4, 6, 3}, {1, 2, -2}, {9, 9, 9}};
  const HyxMathSetOfPoints set(4, points);
  HyxCrvLimits limits;
  const HyxCircle* const circle = creator.CreateCircle(&set, limits);
  EXPECT_TRUE(IsAt(circle->GetOrigin(), {1, 2, 3}));
  EXPECT_TRUE(IsAt(StartOf(circle), points[0]));
  EXPECT_TRUE(IsAt(MiddleOf(circle), points[1]));
  EXPECT_TRUE(IsAt(EndOf(circle), points[2]));
  // Unlike the line through two points, the circle itself is cut at its first and third points,
  // and nothing is reported in limits.
  EXPECT_TRUE(limits.IsEmpty());
}

TEST_F(Creators, TheAxisOfAPEllipseHasAnAngleWithinOneTurn) {
  // The major radius is 10, so a slant of 5e-5 moves the end by 5e-4, less than the resolution of
  // 1e-3, and the angle becomes 0. A slant of 2e-4 moves it by 2e-3 and is kept. Negative angles
  // get a full turn added.
  const struct {
    HyxMathVector2D direction;
    double angle;
  } rows[] = {
      {{-1, 0}, HyxPI},              // half a turn
      {{-1, -0.0}, HyxPI},           // half a turn, from the other side
      {{0, -1}, 1.5 * HyxPI},        // not negative
      {{1, 5e-5}, 0},                // moves the end by less than the resolution
      {{1, -5e-5}, 0},               // likewise
      {{1, 2e-4}, 2e-4},             // moves it by more
      {{1, -2e-4}, Hyx2PI - 2e-4},   // likewise
  };
  for (const auto& [direction, angle] : rows) {
    const HyxPEllipse* const ellipse = creator.CreatePEllipse(HyxMathAxis2D{{1, 2}, direction}, 10, 5, Datum());
    EXPECT_NEAR(ellipse->GetAxisAngle(), angle, 1e-10);
    // The middle is half a turn from the start, opposite the major axis. It is derived from the
    // angle that was taken: where 5e-5 became 0, the given direction would be 5e-4 off, far more
    // than IsAt allows.
    const double taken = ellipse->GetAxisAngle();
    EXPECT_TRUE(IsAt(MiddleOf(ellipse), {1 - 10 * std::cos(taken), 2 - 10 * std::sin(taken), 0}));
  }

  // Round a drum of 1 m, v is an angle, and the smallest of these slants moves the end by 0.5 mm.
  HyxLine* const profile = factory->CreateLine(HyxMathPoint(1000, 0, 0), HyxMathPoint(1000, 0, 100));
  HyxSurface* const drum = creator.CreateRevolutionSurface(profile, HyxMathOIJK, 0, Hyx2PI);
  // The same slant that became 0 on the plane is kept here. The end moves by 10 * 5e-5 = 5e-4 in
  // v, which is 0.5 on a radius of 1000, so the test for smallness has to measure in space and not
  // in parameters.
  EXPECT_NEAR(creator.CreatePEllipse(HyxMathAxis2D{{50, 1}, {1, 5e-5}}, 10, 0.5, drum)->GetAxisAngle(), 5e-5, 1e-10);
}

TEST_F(Creators, ATorusThatCrossesItsAxisIsItsOuterOrItsInnerPart) {
  // The tube meets the axis where major + minor * cos(t) = 0. For 5 and 10, cos(t) = -0.5, so t is
  // 2/3 and 4/3 of a half turn, and the outer part lies between -2/3 and 2/3. For 5 and 5 both
  // meet at one half turn, which leaves no inner part, so the flag has no effect.
  const struct {
    double major, minor;
    bool inner;
    double start, end;   // in half turns
  } rows[] = {
      {10, 5, false, -1, 1},               // a ring
      {10, 5, true, -1, 1},                // a ring has no inner part
      {5, 5, true, -1, 1},                 // nor has one that only touches its axis
      {5, 10, false, -2.0 / 3, 2.0 / 3},   // the outer part
      {5, 10, true, 2.0 / 3, 4.0 / 3},     // the inner part
  };
  for (const auto& [major, minor, inner, start, end] : rows) {
    const HyxTorus* const torus = creator.CreateTorus(HyxMathOIJK, major, 0, 1, minor, inner);
    EXPECT_NEAR(torus->GetMinorStartAngle(), start * HyxPI, 1e-12);
    EXPECT_NEAR(torus->GetMinorEndAngle(), end * HyxPI, 1e-12);
  }
}

TEST_F(Creators, OnlyTheFormsThatTellOfReversalSweepTheImageOfAProfile) {
  HyxPLine* const profile = creator.CreatePLine(HyxMathPoint2D(1, 0), HyxMathPoint2D(4, 0));
  // The forms without the reversed argument sweep the p-line itself, so the surface keeps
  // referring to it.
  EXPECT_EQ(creator.CreateTabulatedCylinder(profile, HyxMathK, 0, 2)->GetProfile(), profile);
  EXPECT_EQ(creator.CreateRevolutionSurface(profile, HyxMathOIJK, 0, HyxPIBY2)->GetProfile(), profile);

  // It starts as true so that the false below proves that the creator wrote it.
  bool reversed = true;
  const HyxProfileSurface* const extruded =
      creator.CreateTabulatedCylinder(profile, {1, 2, profile->GetParamReference()}, HyxMathK, 0, 2, reversed);
  EXPECT_FALSE(reversed);
  // The image is a line in space instead of a p-line. The extrusion makes it explicit, while the
  // revolution further down makes it implicit.
  EXPECT_TRUE(extruded->GetProfile()->IsATypeOf(HyxLineType) && extruded->GetProfile()->IsExplicit());
  // The limits 1 to 2 cut the profile, which starts at (1, 0): the surface begins at x = 2 and
  // ends at x = 3, not at the profile's own end of 4.
  EXPECT_TRUE(IsAt(StartOf(extruded), {2, 0, 0}));
  EXPECT_TRUE(IsAt(EndOf(extruded), {3, 0, 2}));

  const HyxProfileSurface* const turned = creator.CreateRevolutionSurface(profile, HyxMathOIJK, 0, HyxPIBY2, reversed);
  EXPECT_TRUE(turned->GetProfile()->IsATypeOf(HyxLineType) && !turned->GetProfile()->IsExplicit());
  // The whole profile is used here, and a quarter turn takes its end (4, 0, 0) to (0, 4, 0).
  EXPECT_TRUE(IsAt(EndOf(turned), {0, 4, 0}));

  // This profile is already a line in space, so even the form with reversed uses it as it is and
  // makes no second image.
  EXPECT_EQ(creator.CreateTabulatedCylinder(turned->GetProfile(), HyxMathK, 0, 2, reversed)->GetProfile(),
            turned->GetProfile());
}

TEST_F(Creators, TheImageOfAProfileGoesWithASweepThatIsRefused) {
  HyxPLine* const profile = creator.CreatePLine(HyxMathPoint2D(1, 0), HyxMathPoint2D(4, 0));
  bool reversed = false;
  // Start and end are both 2, so the sweep has no height and is refused.
  EXPECT_EQ(ErrorOf([&] { creator.CreateTabulatedCylinder(profile, HyxMathK, 2, 2, reversed); }),
            "HyxTalvexInputError");
  // The implicit interface lists implicit objects too. If the image had been left behind, it would
  // follow the profile here.
  EXPECT_EQ(factory->GetImplicitGeoFactory()->Next(profile), nullptr);
}

TEST_F(Creators, AnOffsetKeepsTheLimitsOfItsBaseWhichMayChooseItsKind) {
  HyxPlane* const plane = creator.CreatePlane();
  // The limits are set before the offset, so that its end shows whether they were carried over.
  plane->SetLimits({plane->CreateParam(0.0, 0.0), plane->CreateParam(3.0, 4.0), HyxVerificationOn});
  EXPECT_TRUE(IsAt(EndOf(creator.CreateOffsetSurface(2, plane)), {3, 4, 2}));
  // From here on the base decides the kind: a plane gives another plane, the cylinder below an
  // offset surface. The casts to references throw if the kind is another one.
  EXPECT_TRUE(IsAt(EndOf(&dynamic_cast<HyxPlane&>(*creator.CreateOffset(2, plane))), {3, 4, 2}));
  HyxCylinder* const cylinder = creator.CreateCylinder(HyxMathOIJK, 1, 0, HyxPI, 0, 5);
  // The radius 1 grows by 2, so the end at half a turn is at x = -3 and height 5.
  EXPECT_TRUE(IsAt(EndOf(&dynamic_cast<HyxOffsetSurface&>(*creator.CreateOffset(2, cylinder))), {-3, 0, 5}));
}

TEST_F(Creators, KindsThatTheFactoryLacksAreNull) {
  HyxMathSetOfPointsND samples(1, 1);
  EXPECT_EQ(creator.CreateSweepSegmentSurface(nullptr), nullptr);
  EXPECT_EQ(creator.CreateGenericFillet(&samples, &samples, &samples, &samples, 0, 3, 6, 9, nullptr), nullptr);
  // Nothing may be left behind either. The implicit interface is asked because it would show
  // implicit objects as well.
  EXPECT_EQ(factory->GetImplicitGeoFactory()->Next(nullptr), nullptr);
}

TEST_F(Creators, ANullThatTheyHaveToReadIsFatal) {
  HyxCrvLimits limits;
  bool reversed = false;
  const HyxPoint* const point = factory->CreateCartesianPoint(HyxMathO);
  // The rows hold actions and not results, since each call ends in an error that would otherwise
  // leave the test while the table is being built. The point, limits and reversed only complete
  // the arguments or choose the form.
  const std::pair<const char*, std::function<void()>> rows[] = {
      {"copy of a point on a curve", [&] { creator.CreatePointOnCurve(nullptr); }},
      {"copy of a point on a surface", [&] { creator.CreatePointOnSurface(nullptr); }},
      {"copy of a point on an edge curve", [&] { creator.CreatePointOnEdgeCurve(nullptr); }},
      {"copy of a macro point", [&] { creator.CreateMacroPoint(nullptr); }},
      {"copy of a line", [&] { creator.CreateLine(nullptr); }},
      {"copy of a plane", [&] { creator.CreatePlane(nullptr); }},
      {"copy of a hyperbola", [&] { creator.CreateHyperbola(nullptr); }},
      {"copy of an orientable", [&] { creator.CreateOrientable(nullptr); }},
      {"copy of any geometry", [&] { creator.Clone(nullptr); }},
      {"surface with the limits", [&] { Creator::MapSurLimits(nullptr, Datum()); }},
      {"end of a line", [&] { creator.CreateLine(point, nullptr); }},
      {"start of a line", [&] { creator.CreateLine(nullptr, point, limits); }},
      {"points of a circle", [&] { creator.CreateCircle(nullptr, limits); }},
      {"surface of a p-ellipse", [&] { creator.CreatePEllipse(HyxMathAxis2D(), 2, 1, nullptr); }},
      {"profile", [&] { creator.CreateTabulatedCylinder(nullptr, HyxMathK, 0, 1); }},
      {"profile with limits", [&] { creator.CreateRevolutionSurface(nullptr, limits, HyxMathOIJK, 0, 1, reversed); }},
      {"base of an offset", [&] { creator.CreateOffset(1, nullptr); }},
  };
  for (const auto& [name, action] : rows) {
    SCOPED_TRACE(name);
    // The error has to come as an exception that can be caught, so the fixture's factory serves
    // all rows in turn.
    EXPECT_EQ(ErrorOf(action), "HyxFatalError");
  }
}

TEST_F(Creators, TheObsoleteOrderOfAPLineWorksAndSaysSo) {
  // The capture has to begin before the call, as the notice is written while the p-line is
  // created.
  Capture trace(HyxQelOutput::GetOut());
  EXPECT_TRUE(IsAt(EndOf(creator.CreatePLine(Datum(), Datum()->CreateParam(0.0, 0.0), Datum()->CreateParam(1.0, 2.0))),
                   {1, 2, 0}));
  const std::string stars = std::string(66, '*') + "\n";
  // The whole output is compared, so the notice may appear only once and its wording, line breaks
  // and stars must stay exactly as they are.
  EXPECT_EQ(trace.Take(), stars + stars + "\nHyxGeoFactory::CreatePLine(iSupport,iStart,iEnd) ne plus utiliser.\n" +
                              " Remplacer par CreatePLine(iStart,iEnd,iSupport). Merci.\n\n" + stars + stars);
}

}
