// Bisectors: surfaces that stand on an edge and follow the normals of the faces there.
#include "AtLevel.h"
#include "HyxQelDebug.h"
#include "Talvex/Capture.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Definitions.h"
#include <filesystem>

namespace {

using Definition = HyxSpecBissectorSurfaceDef;
using Configuration = HyxKept<HyxSoftwareConfiguration>;

// Makes bisectors over a part of an edge and compares their rulings with formulas that don't use
// the code under test. An Edge supplies the curves and the formulas, Define turns it into a
// definition, CreateSpecSurface computes the surface, and ExpectRulings samples it. In u the
// surface normally has the parameter of the first curve; v = 0 lies on the edge and v = 1 at the
// tips of the rulings. Other tests lengthen, move, copy or save the bisector and then look at the
// rulings again. LineOn makes the straight lines in the parameters of a surface on which many of
// these edges run.
HyxPCurve* LineOn(Creator& creator, HyxSurface* surface, const HyxMathPoint2D& from, const HyxMathPoint2D& to) {
  return creator.CreatePLine(surface->CreateParam(from.x, from.y), surface->CreateParam(to.x, to.y), surface);
}

// The parameters of the sphere are angles times its radius. At the height 5 * 0.8 = 4 the circle
// has the radius 3, so a quarter turn is 5 pi / 2 in the parameter but 3 pi / 2 in length.
HyxPCurve* AroundSphere(Creator& creator) {   // with the radius 5, at the height 4
  const double latitude = 5 * std::asin(0.8);
  return LineOn(creator, creator.CreateSphere({}, 5), {0, latitude}, {5 * HyxPIBY2, latitude});
}

// An edge along one curve or two, and its rulings by a formula of their own.
struct Edge {
  using Curves = std::pair<HyxPCurve*, HyxPCurve*>;   // the second may be null

  const char* name;
  // Makes new curves in the given factory at each call. The list of edges outlives the factories
  // of the tests, so it can't hold the curves themselves.
  std::function<Curves(Creator&)> makeCurves;
  // A share and not an angle: the ruling is this times the first normal plus the rest of 1 times
  // the second, which may be turned round first. With one curve the formulas expect the whole
  // normal.
  double angle;
  double length;   // of the first curve, whose parameters the formulas take
  std::function<HyxMathPoint(double)> start;
  // For a height of 1. It is the mean of two unit normals and is shorter than 1 where they differ.
  std::function<HyxMathVector(double)> direction;
};

// Tests pick edges by their index, and the one about older rules takes the last. Another order, or
// a new edge at the end, would change what they check.
const std::vector<Edge>& Edges() {
  static const std::vector<Edge> edges = {
      {"planes at 120 degrees",
       [](Creator& c) {
         // The normal of the roof is (0, -0.87, -0.5), which points away from that of the floor,
         // (0, 0, 1). It is therefore turned round, and with the share 0.3 the ruling is 0.3 (0,
         // 0, 1) + 0.7 (0, 0.87, 0.5).
         HyxSurface* const roof = c.CreatePlane(HyxMathPlane({}, HyxMathI, {0, -0.5, HyxSQRT3 / 2}));
         return Edge::Curves(LineOn(c, c.CreatePlane(), {0, 0}, {10, 0}), LineOn(c, roof, {0, 0}, {10, 0}));
       },
       0.3, 10, [](double t) { return HyxMathPoint(t, 0, 0); },
       [](double) { return HyxMathVector(0, 0.7 * HyxSQRT3 / 2, 0.3 + 0.7 / 2); }},
      {"sphere and cylinder",
       [](Creator& c) {
         // Here a quarter turn is 3 pi / 2 long in the parameter, against 5 pi / 2 on the sphere.
         // The curves meet at equal ratios, not at equal parameters.
         HyxSurface* const cylinder = c.CreateCylinder(HyxMathOIJK, 3, 0, Hyx2PI, 0, 9);
         return Edge::Curves(AroundSphere(c), LineOn(c, cylinder, {0, 4}, {3 * HyxPIBY2, 4}));
       },
       0.5, 5 * HyxPIBY2, [](double t) { return HyxMathPoint(3 * std::cos(t / 5), 3 * std::sin(t / 5), 4); },
       [](double t) { return HyxMathVector(0.8 * std::cos(t / 5), 0.8 * std::sin(t / 5), 0.4); }},
      {"sphere and a plane with other parameters",
       [](Creator& c) {
         HyxKnotVector knots(2);
         // The weight in the middle makes this an exact quarter circle. It runs from 0 to 1, but
         // not evenly in the angle, so equal ratios don't belong to the same point.
         const double quarter[] = {3, 0, 3, 3, 0, 3}, weights[] = {1, std::sqrt(0.5), 1};
         HyxSurface* const lid = c.CreatePlane(HyxMathPlane({0, 0, 4}, HyxMathI, HyxMathJ));
         return Edge::Curves(AroundSphere(c), c.CreatePNurbs(knots, 1, quarter, weights, lid, HyxParameterizationKept));
       },
       0.5, 5 * HyxPIBY2, [](double t) { return HyxMathPoint(3 * std::cos(t / 5), 3 * std::sin(t / 5), 4); },
       [](double t) { return HyxMathVector(0.3 * std::cos(t / 5), 0.3 * std::sin(t / 5), 0.9); }},
      {"helix on a cylinder",
       [](Creator& c) {
         // The line from (0, 0) to (8, 6) is 10 long. Per unit it goes 0.8 round, an angle of 0.4
         // on the radius 2, and 0.6 upwards.
         HyxSurface* const cylinder = c.CreateCylinder(HyxMathOIJK, 2, 0, Hyx2PI, 0, 9);
         return Edge::Curves(LineOn(c, cylinder, {0, 0}, {8, 6}), nullptr);
       },
       0.5, 10, [](double t) { return HyxMathPoint(2 * std::cos(0.4 * t), 2 * std::sin(0.4 * t), 0.6 * t); },
       [](double t) { return HyxMathVector(std::cos(0.4 * t), std::sin(0.4 * t), 0); }},
      {"across a NURBS surface",
       [](Creator& c) {
         // The line is 5 long and crosses both inner knots of the sheet: v = 1 at t = 0.83 and u =
         // 2 at t = 1.875.
         return Edge::Curves(LineOn(c, Sheet::Create(c), {0.5, 0.5}, {4.5, 3.5}), nullptr);
       },
       0.5, 5, [](double t) { return Sheet::At(0.5 + 0.8 * t, 0.5 + 0.6 * t); },
       [](double t) {
         const double u = 0.5 + 0.8 * t, v = 0.5 + 0.6 * t;
         // An offset by 1 less the point itself is the unit normal, taken from the formula of the
         // sheet and not from its control points.
         return Sheet::OffsetAt(1, u, v) - Sheet::At(u, v);
       }},
      {"circle on a plane, and a sphere",   // a turn of the circle shifts its parameters
       [](Creator& c) {
         // The circle comes first here, so the formulas count in its parameter, 3 to a radian, and
         // not in that of the sphere.
         HyxSurface* const lid = c.CreatePlane(HyxMathPlane({0, 0, 4}, HyxMathI, HyxMathJ));
         return Edge::Curves(c.CreatePCircle(3, lid->CreateParam(0, 0), 0, HyxPIBY2, lid), AroundSphere(c));
       },
       0.5, 3 * HyxPIBY2, [](double t) { return HyxMathPoint(3 * std::cos(t / 3), 3 * std::sin(t / 3), 4); },
       [](double t) { return HyxMathVector(0.3 * std::cos(t / 3), 0.3 * std::sin(t / 3), 0.9); }},
      {"sphere, and a cylinder on which the curve runs ten times as fast from one knot on",
       [](Creator& c) {
         HyxSurface* const cylinder = c.CreateCylinder(HyxMathOIJK, 3, 0, Hyx2PI, 0, 9);
         // The middle point is at 1/11 of the way while its knot is halfway. The second arc thus
         // covers 10/11 in the same time as the first covers 1/11.
         const double knots[] = {0, 1, 2}, around[] = {0, 4, 3 * HyxPIBY2 / 11, 4, 3 * HyxPIBY2, 4};
         HyxKnotVector twoArcs(0, 3, knots, 0);
         return Edge::Curves(AroundSphere(c),
                             c.CreatePNurbs(twoArcs, 0, around, nullptr, cylinder, HyxParameterizationKept));
       },
       0.5, 5 * HyxPIBY2, [](double t) { return HyxMathPoint(3 * std::cos(t / 5), 3 * std::sin(t / 5), 4); },
       [](double t) { return HyxMathVector(0.8 * std::cos(t / 5), 0.8 * std::sin(t / 5), 0.4); }},
  };
  return edges;
}

// The definitions get the configuration "newest" unless a test is about other rules, so what they
// compute doesn't hang on a default. A definition without a configuration is a case of its own.
struct Bisectors : WithFactory {
  // Define uses this length unless told otherwise, and ExpectRulings counts on it. A bisector of
  // another length can't be checked by ExpectRulings.
  static constexpr double height = 2.5;
  static constexpr double tolerance = 2e-4;

  // A definition over a part of the edge, given as ratios of its length.
  Definition* Define(const Edge& edge, double from, double to, double length = height) {
    const auto [first, second] = edge.makeCurves(creator);
    // An edge with a single curve has no edge curve either, and the definition then gets null for
    // both.
    HyxEdgeCurve* const edgeCurve = second ? creator.CreateIntCurve(first, second) : nullptr;
    // Until CreateSpecSurface has taken the definition, it belongs to the caller.
    return new Definition(newest.get(), edgeCurve, first, second, PartOf(edge, *first, from, to), edge.angle, length);
  }
  static HyxCrvLimits PartOf(const Edge& edge, const HyxCurve& curve, double from, double to) {
    // The limits refer to the given curve. For a copied or moved bisector it must be the curve of
    // that one, which CurveOf finds. Ratios below 0 or above 1 lie beyond the edge.
    return {from * edge.length, to * edge.length, curve.GetParamReference()};
  }
  void Lengthen(Definition& definition, const Edge& edge, double from, double to) const {
    // The same target is asked for once for each end.
    for (int end = 0; end < 2; ++end)
      definition.Extrapolation(PartOf(edge, CurveOf(definition), from, to), newest.get());
  }
  // Lengthens both ends by these. After a move, the first curve may have other parameters than before.
  void LengthenBy(Definition& definition, double atLow, double atHigh) const {
    // Read once in front of the loop. If the second call started from the limits that the first
    // one has widened, it would lengthen too far.
    const HyxCrvLimits limits = LimitsOf(definition);
    const HyxCrvLimits wider(limits.GetLowParam() - atLow, limits.GetHighParam() + atHigh,
                             CurveOf(definition).GetParamReference());
    for (int end = 0; end < 2; ++end) definition.Extrapolation(wider, newest.get());
  }
  // The copy of a new bisector has no configuration, and is lengthened without one.
  Definition* LengthenedCopyOf(Definition* source, const Edge& edge, double from, double to) {
    // The surface is computed before the copying, so that the copy begins with a finished part and
    // has to add to it.
    HyxSpecSurface* const surface = creator.CreateSpecSurface(source);
    HyxCloneManager manager(factory, HyxCloneAll, nullptr);
    manager.Add(surface);
    manager.Run();
    auto* const copy =
        static_cast<Definition*>(static_cast<HyxSpecSurface*>(manager.ReadImage(surface))->GetDefinition());
    // The limits are taken on the curve of the copy, since that of the source is another object.
    for (int end = 0; end < 2; ++end) copy->Extrapolation(PartOf(edge, CurveOf(*copy), from, to), nullptr);
    return copy;
  }
  // The first curve is dereferenced, so the definition must have one. The other results are asked
  // for because they come in the same call.
  static const HyxPCurve& CurveOf(const Definition& definition) {
    HyxEdgeCurve* edge;
    HyxPCurve *first, *second;
    HyxCrvLimits limits;
    definition.GetBissectorData(edge, first, second, limits);
    return *first;
  }
  static HyxCrvLimits LimitsOf(const Definition& definition) {
    HyxEdgeCurve* edge;
    HyxPCurve *first, *second;
    HyxCrvLimits limits;
    definition.GetBissectorData(edge, first, second, limits);
    return limits;
  }

  // Takes v as a share of the ruling: 0 is its foot on the edge and 1 its tip.
  static HyxMathPoint At(const HyxSurface& surface, double u, double v) {
    return surface.EvalPoint(surface.CreateParam(u, v));
  }
  // Checks the limits in u and then both ends of 101 rulings. A failed ASSERT leaves just this
  // function, and the calling test goes on.
  static void ExpectRulings(const Edge& edge, const HyxSurface& surface, double from, double to) {
    double lowU, lowV, highU, highV;
    surface.GetLimits().GetExtremities(lowU, lowV, highU, highV);
    EXPECT_NEAR(lowU, from * edge.length, 1e-12);
    EXPECT_NEAR(highU, to * edge.length, 1e-12);
    for (int i = 0; i <= 100; ++i) {
      // Interpolated between the limits that the surface reports, so that rounding can't put the
      // first or last parameter outside it.
      const double t = std::lerp(lowU, highU, i / 100.0);
      const HyxMathPoint start = edge.start(t);
      ASSERT_LT(At(surface, t, 0).DistanceTo(start), tolerance) << t;
      ASSERT_LT(At(surface, t, 1).DistanceTo(start + height * edge.direction(t)), tolerance) << t;
    }
  }

  // The ends on the first curve correspond to 0 and 1 on the second one. Nothing is known of what lies between.
  HyxEdgeCurve* EdgeKnownByItsEnds(HyxPCurve* first, double start, double end, HyxPCurve* second) {
    const double onFirst[] = {start, end}, onSecond[] = {0, 1};
    // The map has two pairs, (start, 0) and (end, 1), so it is right between them only if both
    // curves run evenly. The bisector has to find the true partner of a point itself. The second
    // curve must run from 0 to 1.
    const HyxSetOfPointsMapX couples(first, start, end, second, 0, 1, /*maxGap=*/0, 2, onFirst, onSecond, /*copy=*/1);
    const HyxMapX* mappings[] = {&couples};
    return creator.CreateIntCurve(1, mappings, 0.001);
  }

  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  const Configuration newest{HyxCreateSoftwareConfiguration(HyxNewestRules)};
};

TEST_F(Bisectors, FollowTheNormalsAlongTheEdgeAndWhenTheyAreLengthened) {
  for (const Edge& edge : Edges()) {
    SCOPED_TRACE(edge.name);
    Definition* const definition = Define(edge, 0.2, 0.7);
    // Given out of order on purpose of the check: neither their order nor their spacing follows
    // the edge.
    const double mandatory[] = {0.61 * edge.length, 0.33 * edge.length};
    HyxRawColldouble parameters(mandatory, 2);
    // Must come before the surface is computed. At these parameters the surface then meets the
    // edge within 1e-7, and not just within the tolerance.
    definition->AppendMandatorySamplingPoints(parameters);
    const HyxSurface& surface = *creator.CreateSpecSurface(definition);
    ExpectRulings(edge, surface, 0.2, 0.7);
    for (const double t : mandatory) EXPECT_LT(At(surface, t, 0).DistanceTo(edge.start(t)), 1e-7);

    HyxMathSetOfPointsND* mapping;
    definition->GetMapping(mapping);
    // More than the two ends must have been sampled.
    ASSERT_GT(mapping->GetNumberOfPoints(), 2);
    for (int i = 0; i < mapping->GetNumberOfPoints(); ++i) {
      double pair[2];   // on the curve, and on the surface
      mapping->GetPoint(i, pair);
      EXPECT_LT(At(surface, pair[1], 0).DistanceTo(edge.start(pair[0])), tolerance);
    }

    // This point lies in the part that exists before the lengthening. It must stay within 1e-12,
    // so new parts may be added but the old one not approximated again.
    const HyxMathPoint before = At(surface, 0.3 * edge.length, 0.6);
    Lengthen(*definition, edge, 0, 1);
    ExpectRulings(edge, surface, 0, 1);
    EXPECT_LT(At(surface, 0.3 * edge.length, 0.6).DistanceTo(before), 1e-12);
    Lengthen(*definition, edge, 0.1, 0.9);   // shorter than it is
    ExpectRulings(edge, surface, 0, 1);
    // The definition now ends at 0.2 and 0.7 while the surface spans the whole edge. The next
    // lengthening must cope with parts that are already there.
    definition->Unextrapolation(PartOf(edge, CurveOf(*definition), 0.2, 0.7));   // the surface stays as long
    Lengthen(*definition, edge, 0, 1);
    ExpectRulings(edge, surface, 0, 1);
  }
}

// A run that is replayed under older rules gets the rib that it had, which slid along this edge.
TEST_F(Bisectors, StayWhereTheyWereUnderOlderRules) {
  // On this edge the second curve speeds up at 1/11 of the way, and the point looked at below, at
  // 0.129, lies a little behind that.
  const Edge& edge = Edges().back();
  const auto [first, second] = edge.makeCurves(creator);
  // One below a level means the last rules without the change that the level is named after.
  const Configuration older(GetQelSoftwareConfiguration(HyxQelVersionLevel_SpecBissectorSampler_FindAllPositions - 1));
  const HyxSurface& surface = *creator.CreateSpecSurface(
      new Definition(older.get(), creator.CreateIntCurve(first, second), first, second, first->GetLimits(), 0.5, 1));
  const double t = 0.129 * edge.length;
  // This distance is a result to be repeated. A rib nearer to the edge would fail here too, since
  // the replay must give the same one.
  EXPECT_NEAR(At(surface, t, 0).DistanceTo(edge.start(t)), 0.081759, 1e-6);

  // At a right angle but for rounding, it keeps the side that this chose, and an end pinned across has no height.
  const Configuration last(GetQelSoftwareConfiguration(HyxQelVersionLevel_BissectorSurface_KnowRightAngles - 1));
  // The normal of this wall is (0, 1, 1e-11), and its product with the normal of the floor is
  // 1e-11. Being just positive, it leaves the normal as it is, and the ruling is (0, 1, 1) for the
  // length 2.
  HyxSurface* const wall = creator.CreatePlane(HyxMathPlane({}, HyxMathI, HyxMathVector(0, 1e-11, -1)));
  HyxPCurve* const onFloor = LineOn(creator, creator.CreatePlane(), {0, 0}, {10, 0});
  HyxPCurve* const onWall = LineOn(creator, wall, {0, 0}, {10, 0});
  auto* const definition = new Definition(last.get(), creator.CreateIntCurve(onFloor, onWall), onFloor, onWall,
                                          onFloor->GetLimits(), 0.5, 2);
  // The direction along the edge is at a right angle to the ruling there, so nothing of the ruling
  // is left at this end: its foot and tip coincide.
  definition->SetConstraintsAtExtremities({}, HyxMathI, 0);
  const HyxSurface& rib = *creator.CreateSpecSurface(definition);
  EXPECT_LT(At(rib, 10, 1).DistanceTo({10, 1, 1}), tolerance);
  EXPECT_LT(At(rib, 0, 1).DistanceTo(At(rib, 0, 0)), 1e-9);

  // When it lengthened a copy, the new part slid. Outside such a run it doesn't.
  const auto gapOfCopy = [&] {
    // The copy grows from 0.5 down to 0, so the point at 0.129 lies in the new part. It is
    // lengthened without a configuration, which leaves the choice of the rules to the level of the
    // run.
    return At(*LengthenedCopyOf(Define(edge, 0.5, 0.8), edge, 0, 1)->GetSurface(), t, 0).DistanceTo(edge.start(t));
  };
  EXPECT_LT(gapOfCopy(), tolerance);
  // Holds from here to the end of the test. The check above must therefore stay in front of it.
  const AtLevel run(HyxQelVersionLevel_BissectorSurface_CopiesFollowOperator - 1);
  EXPECT_GT(gapOfCopy(), 0.01);
}

TEST_F(Bisectors, StandOnAnEdgeAlongWhichACurveStartsFromAStandstill) {
  HyxSurface* const cylinder = creator.CreateCylinder(HyxMathOIJK, 3, 0, Hyx2PI, 0, 9);
  // The first two control points coincide, so the curve starts with speed 0 and goes as the square
  // of its parameter. A hundredth of the way round is reached at 0.1 already.
  const double around[] = {0, 4, 0, 4, 3 * HyxPIBY2, 4};
  HyxKnotVector quadratic(2);
  HyxPCurve* const first = AroundSphere(creator);
  HyxPCurve* const second = creator.CreatePNurbs(quadratic, 0, around, nullptr, cylinder, HyxParameterizationKept);
  const HyxSurface& surface = *creator.CreateSpecSurface(
      new Definition(newest.get(), creator.CreateIntCurve(first, second), first, second, first->GetLimits(), 0.5, 1));
  for (int i = 0; i <= 100; ++i) {
    const double t = 5 * HyxPIBY2 * i / 100;
    EXPECT_LT(At(surface, t, 0).DistanceTo({3 * std::cos(t / 5), 3 * std::sin(t / 5), 4}), 1e-3) << i;
  }
}

// It also begins a hair beside the first one.
TEST_F(Bisectors, StandOnAnEdgeAlongWhichACurveSetsOffSlowly) {
  HyxSurface* const wall = creator.CreatePlane(HyxMathPlane({}, HyxMathI, HyxMathK));
  HyxPCurve* const first = LineOn(creator, creator.CreatePlane(), {0, 0}, {10, 0});
  // The second control point is only 0.005 along, which gives a speed of about 0.015 at the start,
  // while the whole line is 10 long. The first lies 1e-5 beside the start of the other curve.
  const double along[] = {1e-5, 0, 0.005, 0, 5, 0, 10, 0};
  HyxKnotVector cubic(3);
  HyxPCurve* const second = creator.CreatePNurbs(cubic, 0, along, nullptr, wall, HyxParameterizationKept);
  HyxEdgeCurve* const edge = EdgeKnownByItsEnds(first, 0, 10, second);
  const HyxSurface& surface =
      *creator.CreateSpecSurface(new Definition(newest.get(), edge, first, second, first->GetLimits(), 0.5, 1));
  for (int i = 0; i <= 1000; ++i) EXPECT_LT(At(surface, i / 100.0, 0).DistanceTo({i / 100.0, 0, 0}), tolerance) << i;
}

// The first curve runs around a hole, and the second one on its wall ever slower. Only the ends of the two are known to
// correspond.
TEST_F(Bisectors, StandOnAClosedEdgeOfWhichTheCallerKnowsOnlyTheEnds) {
  HyxSurface* const floor = creator.CreatePlane();
  HyxSurface* const wall = creator.CreateCylinder(HyxMathOIJK, 3, 0, Hyx2PI, -5, 5);
  // On the radius 3 a turn is 6 pi long. Halfway in its parameter this curve is at 4.875 pi
  // already, where the known ends alone would suggest 3 pi. At the end, where two control points
  // coincide, it stands still.
  const double around[] = {0, 0, 5 * HyxPI, 0, 6 * HyxPI, 0, 6 * HyxPI, 0};
  HyxKnotVector cubic(3);
  HyxPCurve* const first = creator.CreatePCircle(3, floor->CreateParam(0, 0), 0, Hyx2PI, floor);
  HyxPCurve* const second = creator.CreatePNurbs(cubic, 0, around, nullptr, wall, HyxParameterizationKept);
  // The start and the end of a closed edge are the same point, so a position there can't tell the
  // parameter 0 from 6 pi.
  HyxEdgeCurve* const edge = EdgeKnownByItsEnds(first, 0, 6 * HyxPI, second);
  const HyxSurface& surface =
      *creator.CreateSpecSurface(new Definition(newest.get(), edge, first, second, first->GetLimits(), 0.5, 1));
  for (int i = 0; i <= 200; ++i) {
    const double t = 6 * HyxPI * i / 200;
    EXPECT_LT(At(surface, t, 0).DistanceTo({3 * std::cos(t / 3), 3 * std::sin(t / 3), 0}), 0.1) << i;
  }
}

// The edge begins a little behind the rib, where the second curve sets off slowly.
TEST_F(Bisectors, StayNearTheirCurveBeyondTheEdge) {
  HyxSurface* const wall = creator.CreatePlane(HyxMathPlane({}, HyxMathI, HyxMathK));
  HyxPCurve* const first = LineOn(creator, creator.CreatePlane(), {0, 0}, {10, 0});
  // The curve starts at x = 1 with a speed of 0.02, against 9 on average. Going on straight from
  // there, a small step back in x takes a large one in the parameter.
  const double along[] = {1, 0, 1.01, 0, 10, 0};
  HyxKnotVector quadratic(2);
  HyxPCurve* const second = creator.CreatePNurbs(quadratic, 0, along, nullptr, wall, HyxParameterizationKept);
  HyxEdgeCurve* const edge = EdgeKnownByItsEnds(first, 1, 10, second);
  // The first of the edges lends just its length of 10 here: the rib begins at 0.09 * 10 = 0.9,
  // and the edge at 1.
  const HyxSurface& surface = *creator.CreateSpecSurface(
      new Definition(newest.get(), edge, first, second, PartOf(Edges()[0], *first, 0.09, 1), 0.5, 1));
  for (int i = 90; i <= 1000; ++i) EXPECT_LT(At(surface, i / 100.0, 0).DistanceTo({i / 100.0, 0, 0}), 0.1) << i;
}

TEST_F(Bisectors, StandOnEachOther) {
  HyxSurface* top = creator.CreatePlane();
  for (int i = 0; i < 20; ++i) {
    // The line runs halfway up the surface beneath, so that each bisector stands on the ruled
    // surface made in the round before.
    HyxPCurve* const line = LineOn(creator, top, {0, 0.5}, {10, 0.5});
    top = creator.CreateSpecSurface(
        new Definition(newest.get(), nullptr, line, nullptr, line->GetLimits(), /*angle=*/1, height));
  }
  // Compared exactly, as even a small drift for each of the 20 levels would add up.
  EXPECT_EQ(At(*top, 0, 0).x, 0);
}

// At a right angle both sides of the second normal are as good, and it is turned round.
TEST_F(Bisectors, StayOnOneSideAtTheEdgeOfAHole) {
  // The plane is tilted against all axes, so the products that should be 0 at a right angle come
  // out as small numbers of either sign.
  const HyxMathPlane floor({1, 2, 3}, HyxMathVector(0.3, 0.5, -0.2), {-0.7, 0.4, 0.9});
  const HyxMathDirection axis(floor.U ^ floor.V);
  const auto makeCurves = [&](Creator& c) {
    HyxSurface* const plane = c.CreatePlane(floor);
    HyxSurface* const pipe = c.CreateCylinder({floor.Origin, floor.U, floor.V, axis}, 3, 0, Hyx2PI, -5, 5);
    return Edge::Curves(c.CreatePCircle(3, plane->CreateParam(0, 0), 0, Hyx2PI, plane),
                        LineOn(c, pipe, {0, 0}, {6 * HyxPI, 0}));
  };
  // The formulas are left empty and would throw if they were called, so this edge can't go to
  // ExpectRulings. The test works out the foot and the ruling itself.
  const Edge hole{"hole", makeCurves, 0.5, 6 * HyxPI, {}, {}};
  // The parts differ a little from round to round, and so does the rounding. Even rounds lengthen
  // the bisector itself and odd ones a copy, and both must choose the same side.
  for (int i = 0; i < 16; ++i) {
    Definition* definition = Define(hole, 0.3 + 0.01 * i, 0.6 + 0.013 * i);
    if (i % 2 == 0) {
      creator.CreateSpecSurface(definition);
      Lengthen(*definition, hole, 0.1, 0.9);
    } else {
      definition = LengthenedCopyOf(definition, hole, 0.1, 0.9);
    }
    const HyxSurface& surface = *definition->GetSurface();
    for (int k = 0; k <= 100; ++k) {
      const double t = std::lerp(0.1, 0.9, k / 100.0) * hole.length;
      const HyxMathPoint start = At(surface, t, 0);
      const HyxMathVector ruling = At(surface, t, 1) - start;
      EXPECT_LT(start.DistanceTo(floor.EvalPoint(3 * std::cos(t / 3), 3 * std::sin(t / 3))), tolerance);
      // The vector from the middle of the hole to the edge is 3 long, and dividing by it leaves
      // the share of the ruling that points outwards.
      const double outwards = ruling * (start - floor.Origin) / 3;
      // With the share 0.5, half of 2.5 goes to each normal: 1.25 along the axis, and 1.25 into
      // the hole because the normal of the pipe was turned round.
      EXPECT_NEAR(ruling * axis, height / 2, tolerance) << i;
      EXPECT_NEAR(outwards, -height / 2, tolerance) << i;
    }
  }
}

// Seats round a ring, each with an upright wall on its floor. Rounding gives either sign to what is 0 at a right angle.
TEST_F(Bisectors, LeanToTheSameSideHoweverTheModelLies) {
  for (int i = 0; i < 12; ++i) {
    SCOPED_TRACE(i);
    const double turn = i * Hyx2PI / 12;
    // Two unit vectors at a right angle, along the ring and towards its middle. In most of the
    // twelve places their coordinates are rounded, and the signs of the errors vary.
    const HyxMathVector along(std::cos(turn), std::sin(turn), 0), inwards(-std::sin(turn), std::cos(turn), 0);
    const HyxMathPoint origin = HyxMathO - 50 * inwards;
    HyxPCurve* const onWall =
        LineOn(creator, creator.CreatePlane(HyxMathPlane(origin, along, HyxMathK)), {0, 0}, {10, 0});
    // The curve on the wall is always the first, so the side is settled against the normal of the
    // wall, and x is a parameter of that curve.
    const auto rulingAt = [&](HyxPCurve* onFloor, double x, bool isPinned) {
      HyxEdgeCurve* const edge = creator.CreateIntCurve(onWall, onFloor);
      auto* const definition = new Definition(newest.get(), edge, onWall, onFloor, onWall->GetLimits(), 0.5, 2);
      if (isPinned) definition->SetConstraintsAtExtremities(origin, along, 0);
      const HyxSurface& surface = *creator.CreateSpecSurface(definition);
      return At(surface, x, 1) - At(surface, x, 0);
    };

    HyxSurface* const floor = creator.CreatePlane(HyxMathPlane(origin, along, inwards));
    HyxPCurve* const onFloor = LineOn(creator, floor, {0, 0}, {10, 0});
    // The normal of the wall is the opposite of inwards, and that of the floor, upwards, is turned
    // round. For the length 2 and equal shares the ruling is their sum.
    EXPECT_LT((rulingAt(onFloor, 5, false) + inwards + HyxMathK).Norm(), tolerance);
    // Under the newest rules such an end takes the given direction with the full length 2, unlike
    // the one without height under the older rules further up.
    EXPECT_LT((rulingAt(onFloor, 0, true) - 2 * along).Norm(), tolerance) << "pinned at a right angle to the ruling";

    // This floor stands at a right angle to the wall at its start only, and then leans ever more.
    HyxMathGridOfPoints corners(2, 2);
    for (const int x : {0, 1})
      for (const int y : {0, 1})
        corners.SetPoint(x, y, origin + 10 * x * along + (2 * y - 1) * (inwards + x * HyxMathK));
    HyxSurface* const twisted =
        creator.CreateNurbsSurface(HyxKnotVector(1), HyxKnotVector(1), 0, corners, nullptr, HyxParameterizationKept);
    // At the far end the normal of the floor leans to that of the wall. Their product is positive
    // there, so the normal isn't turned, although the start alone would leave this open.
    const HyxMathVector ruling = rulingAt(LineOn(creator, twisted, {0, 0.5}, {1, 0.5}), 10, false);
    EXPECT_LT((ruling + inwards - HyxMathDirection(HyxMathK - inwards)).Norm(), tolerance);
  }
}

// There the normals are parallel, and only the length of the rulings tells how the second one was turned.
TEST_F(Bisectors, KeepTheirLengthWhereAPlaneRunsIntoItsFillet) {
  for (double i = 0; i < 20; ++i) {
    const HyxMathPlane floor({1, 2, 3}, HyxMathVector(1, 0.1 * i, 0.3), {-0.2 * i, 1, 0.4});
    const HyxMathVector up = floor.U ^ floor.V;
    const auto makeCurves = [&](Creator& c) {
      // The axis of the fillet lies 3 below the floor. At a quarter of a turn, the parameter 3 pi
      // / 2, it touches the floor, and both normals point up.
      HyxSurface* const fillet =
          c.CreateCylinder({floor.Origin - 3 * up, floor.V, up, floor.U}, 3, 0, HyxPI, 0, /*endLength=*/10);
      return Edge::Curves(LineOn(c, c.CreatePlane(floor), {0, 0}, {10, 0}),
                          LineOn(c, fillet, {3 * HyxPIBY2, 0}, {3 * HyxPIBY2, 10}));
    };
    // Unturned, the normals add up to the full height. Turned, 0.3 - 0.7 would leave a ruling of
    // 0.4 times the height on the other side, and 0.5 - 0.5 nothing at all.
    for (const double angle : {0.3, 0.5}) {
      SCOPED_TRACE(testing::Message() << i << ", " << angle);
      const Edge tangent{"tangent edge",
                         makeCurves,
                         angle,
                         10,
                         [&](double t) { return floor.EvalPoint(t, 0); },
                         [&](double) { return up; }};
      Definition* const definition = Define(tangent, 0.2, 0.7);
      const HyxSurface& surface = *creator.CreateSpecSurface(definition);
      Lengthen(*definition, tangent, 0, 1);
      ExpectRulings(tangent, surface, 0, 1);
    }
  }
}

// A line of 500 mm whose parameter runs from 0 to 1.
TEST_F(Bisectors, AreLengthenedByLittleOnACurveWithAShortParameter) {
  // The speed is 500, so each end lacks 0.0009 * 500 = 0.45 mm. A threshold in millimetres that
  // was applied to the parameter would take this for nothing.
  const double ends[] = {0, 0, 500, 0};
  HyxKnotVector knots(1);
  HyxPCurve* const line = creator.CreatePNurbs(knots, 0, ends, nullptr, creator.CreatePlane(), HyxParameterizationKept);
  auto* const definition =
      new Definition(newest.get(), nullptr, line, nullptr, {0.0009, 0.9991, line->GetParamReference()}, 1, height);
  const HyxSurface& surface = *creator.CreateSpecSurface(definition);
  for (int end = 0; end < 2; ++end) definition->Extrapolation(line->GetLimits(), newest.get());
  EXPECT_TRUE(surface.GetLimits().IsContaining(LimitsOn(surface, 0, 1, 0, 1), /*tolerance=*/1e-9));
  for (const double t : {0.0, 0.5, 1.0}) EXPECT_LT(At(surface, t, 1).DistanceTo({500 * t, 0, height}), tolerance);
}

// Faces of real models have sides that have all but collapsed, and patches of no width. There rounding spoils the
// derivatives of the normal, and not the normal itself.
TEST_F(Bisectors, StandOnFacesWithSpoiltDerivatives) {
  constexpr double hair = 1e-9;
  // The first three points are the side at u = 0, which is 2e-9 long. A derivative along it is of
  // the size of rounding errors, and the normal has to come from elsewhere.
  const HyxMathPoint rows[] = {{0, 0, 0},    {0, hair, hair}, {0, 2 * hair, 0}, {30, 0, 10}, {30, 20, 20},
                               {30, 40, 10}, {60, 0, 0},      {60, 40, 10},     {60, 80, 0}};
  const HyxKnotVector quadratic(2);
  const struct {
    const char* name;
    HyxSurface* face;
    double length;   // of its parameter in u
  } cases[] = {
      {"collapsed side",
       creator.CreateNurbsSurface(quadratic, quadratic, 0, HyxMathGridOfPoints(3, 3, rows), nullptr,
                                  HyxParameterizationKept),
       1},
      {"thin patch at an end", Sheet::Create(creator, {0, 0, 0, 1e-8, 2, 5, 5, 5}, 100), 5},
  };
  for (const auto& [name, face, length] : cases) {
    SCOPED_TRACE(name);
    HyxPCurve* const across = LineOn(creator, face, {0, 0.6}, {length, 0.6});
    const HyxSurface& surface = *creator.CreateSpecSurface(
        new Definition(newest.get(), nullptr, across, nullptr, across->GetLimits(), 1, height));
    for (int i = 0; i <= 1000; ++i) {
      // The square makes the first step a millionth of the parameter range and the last about
      // 0.002 of it.
      const double t = std::pow(i / 1000.0, 2) * length;   // closer together towards that side
      const HyxSurParam position = face->CreateParam(t, 0.6);
      ASSERT_LT(At(surface, t, 0).DistanceTo(face->EvalPoint(position)), tolerance) << t;
      // The face itself tells the normal here. With one curve and the share 1, the ruling is that
      // normal times the height.
      const HyxMathVector normal = face->EvalNormal(position);
      ASSERT_LT((At(surface, t, 1) - At(surface, t, 0) - height * normal).Norm(), tolerance) << t;
    }
  }
}

TEST_F(Bisectors, GoOnBeyondTheEdgeCurve) {
  for (const int i : {0, 1}) {
    SCOPED_TRACE(Edges()[i].name);
    Definition* const definition = Define(Edges()[i], 0, 1);
    const HyxSurface& surface = *creator.CreateSpecSurface(definition);
    // The limits exceed those of the first curve by a tenth at one end and a fifth at the other.
    // The formulas of these two edges hold there as well, since a line and a circle simply go on.
    Lengthen(*definition, Edges()[i], -0.1, 1.2);
    ExpectRulings(Edges()[i], surface, -0.1, 1.2);
  }
}

// Also where the curve has other parameters than before, as when a bisector on a cylinder is turned about its axis.
TEST_F(Bisectors, AreLengthenedAfterAMoveAsTheyWouldHaveBeenBefore) {
  const struct {
    const char* name;
    HyxMathTransformation map;
    double ratio;
  } moves[] = {
      {"turn", {{{{0, -1, 0}, {1, 0, 0}, {0, 0, 1}}}, {}}, 1},
      {"mirror", {{{{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}, {}}, 1},
      {"mirror and scaling", {{{{0, 0, 2}, {0, 2, 0}, {2, 0, 0}}}, {1, 2, 3}}, 2},
  };
  for (const Edge& edge : Edges()) {
    for (const auto& [name, map, ratio] : moves) {
      for (const auto type : {HyxTransfoManager::SingleDuplicate, HyxTransfoManager::Replace}) {
        SCOPED_TRACE(testing::Message() << edge.name << ", " << name << ", " << type);
        Definition* const definition = Define(edge, 0.2, 0.7);
        HyxSpecSurface* const source = creator.CreateSpecSurface(definition);
        // From now on the definition covers 0.3 to 0.6 and the surface still 0.2 to 0.7. The move
        // has to take both along.
        definition->Unextrapolation(PartOf(edge, CurveOf(*definition), 0.3, 0.6));   // the surface stays as long
        HyxTransfoManager manager(map, factory, type, nullptr);
        manager.Add(source);
        manager.Run();
        const auto& surface = static_cast<const HyxSpecSurface&>(*manager.ReadImage(source));
        // A replacement is its own image, and a duplicate must be another surface.
        ASSERT_EQ(&surface == source, type == HyxTransfoManager::Replace);

        auto& moved = static_cast<Definition&>(*surface.GetDefinition());
        EXPECT_DOUBLE_EQ(moved.GetLength(), ratio * height);
        // Given as lengths to add, because the ends themselves may have other parameters after a
        // turn. From 0.3 to 0.6 this leads to 0.1 to 0.9, the range sampled below.
        LengthenBy(moved, 0.2 * ratio * edge.length, 0.3 * ratio * edge.length);
        for (int i = 0; i <= 40; ++i) {
          const double t = std::lerp(0.1, 0.9, i / 40.0) * edge.length;
          const HyxMathPoint start = edge.start(t), end = start + height * edge.direction(t);
          // The surface keeps its parameter apart from the scale, even where its curve got a new
          // one. So the formula is taken at t, moved, and compared at ratio * t.
          ASSERT_LT(At(surface, ratio * t, 0).DistanceTo(map * start), ratio * tolerance) << t;
          ASSERT_LT(At(surface, ratio * t, 1).DistanceTo(map * end), ratio * tolerance) << t;
        }
      }
    }
  }
}

TEST_F(Bisectors, CantBeLengthenedOnceTheComputedSurfaceIsRemoved) {
  Definition* const definition = Define(Edges()[0], 0.2, 0.7);
  const HyxSurface& surface = *creator.CreateSpecSurface(definition);
  // Computing again gives the definition a surface of its own, apart from the one made above.
  // Removing it takes away what a lengthening would build on.
  definition->CreateSurface();
  factory->Remove(definition->GetSurface());
  EXPECT_EQ(ErrorOf([&] { Lengthen(*definition, Edges()[0], 0, 1); }), "HyxGeoObInError");
  // The refusal must leave the surface in the model as it was.
  ExpectRulings(Edges()[0], surface, 0.2, 0.7);
}

TEST_F(Bisectors, ComeBackFromAFileAndCanBeCopiedAndLengthenedThere) {
  const Edge& edge = Edges()[1];
  Definition* const definition = Define(edge, 0.2, 0.7);
  // Position and direction agree with the formulas of the edge, so this bisector too can be
  // checked by ExpectRulings.
  definition->SetFirstOrderConstraints(0, edge.start(0.2 * edge.length), edge.direction(0.2 * edge.length), HyxMathK,
                                       HyxMathK);
  // The plain bisector is made first because the loaded factory is walked in this order: the first
  // found is the plain one, the next the constrained one.
  creator.CreateSpecSurface(Define(edge, 0.2, 0.7));
  creator.CreateSpecSurface(definition);
  const std::string path = testing::TempDir() + "Bisectors.qel";
  HyxQelDebug::Save(factory, path.c_str(), /*all=*/1, HyxQelStreamVersionOfNQelSaved());
  HyxGeoFactory* loaded;
  HyxQelDebug::Load(path.c_str(), loaded, /*light=*/0, /*status=*/nullptr);
  // The file has been read, so it can go before the checks, and a failing one leaves nothing
  // behind.
  std::filesystem::remove(path);

  const auto definitionOf = [](HyxGeometry* surface) -> Definition& {
    return static_cast<Definition&>(*static_cast<HyxSpecSurface*>(surface)->GetDefinition());
  };
  HyxGeometry* const found = loaded->Next(nullptr, HyxSpecSurfaceType);
  Capture trace(HyxQelOutput::GetOut());
  EXPECT_EQ(ErrorOf([&] { Lengthen(definitionOf(found), edge, 0, 1); }), "HyxGeoObIntError");   // it is frozen
  HyxCloneManager copies(loaded, HyxCloneAll, nullptr);
  copies.Add(found);
  copies.Run();
  auto* const copy = static_cast<HyxSpecSurface*>(copies.ReadImage(found));
  // The copy was made in the loaded factory and isn't frozen, so it accepts what its source has
  // just refused.
  Lengthen(definitionOf(copy), edge, 0, 1);
  ExpectRulings(edge, *copy, 0, 1);

  // The derivatives at the constrained end are not saved. They are then left as they are, and not taken as 0.
  Definition& constrained = definitionOf(loaded->Next(found, HyxSpecSurfaceType));
  // Forces a computation from the loaded data, where the surface that came from the file would
  // show nothing.
  constrained.CreateSurface();
  ExpectRulings(edge, *constrained.GetSurface(), 0.2, 0.7);
  // The fixture doesn't know this second factory. What was found in it can't be used after this.
  HyxCloseQelContainer(loaded);
}

// The curve under a bisector may lose arcs, also while nothing tells the bisector.
TEST_F(Bisectors, AreSavedAndLengthenedOnACurveWithFewerArcs) {
  HyxSurface* const floor = creator.CreatePlane();
  const double corners[] = {0, 0, 2, 0, 5, 0, 10, 0}, knots[] = {0, 2, 5, 10}, ends[] = {0, 0, 10, 0};
  HyxKnotVector threeArcs(0, 4, knots, 0), oneArc(1, 0, 1, 0, 10);
  HyxPNurbs* const line = creator.CreatePNurbs(threeArcs, 0, corners, nullptr, floor, HyxParameterizationKept);
  // The limits 3 and 7 lie on the second and the third arc of the line.
  auto* const definition =
      new Definition(newest.get(), nullptr, line, nullptr, {3, 7, line->GetParamReference()}, 1, height);
  const HyxSurface& surface = *creator.CreateSpecSurface(definition);
  // The line now has a single arc from 0 to 10. The parameters 3 and 7 still lie on it, but the
  // arcs on which the definition placed them no longer exist.
  line->SetDefinition(oneArc, 0, ends, nullptr, floor, HyxParameterizationKept);

  const std::string path = testing::TempDir() + "OnFewerArcs.qel";
  HyxQelDebug::Save(factory, path.c_str(), /*all=*/1, HyxQelStreamVersionOfNQelSaved());
  HyxGeoFactory* loaded;
  HyxQelDebug::Load(path.c_str(), loaded, /*light=*/0, /*status=*/nullptr);
  std::filesystem::remove(path);
  auto* const read = static_cast<HyxSpecSurface*>(loaded->Next(nullptr, HyxSpecSurfaceType));
  const HyxCrvLimits limits = LimitsOf(static_cast<const Definition&>(*read->GetDefinition()));
  // The limits must come back as parameters on the whole curve, whatever arcs they had been on.
  EXPECT_EQ(limits.GetLowParam(), 3);
  EXPECT_EQ(limits.GetHighParam(), 7);
  HyxCloseQelContainer(loaded);

  // A single call suffices, as just the lower end is looked at afterwards.
  definition->Extrapolation(line->GetLimits(), newest.get());
  EXPECT_LT(At(surface, 0, 1).DistanceTo({0, 0, height}), tolerance);
}

// The second face is z = x y. Its normal (0, -x, 1) changes sides against that of the first one at x = 0.
TEST_F(Bisectors, KeepTheirSideWhereTheFacesTwist) {
  HyxMathGridOfPoints corners(2, 2);
  for (const double i : {0, 1})
    for (const double j : {0, 1}) {
      // A surface that is linear in both directions reproduces x y exactly from these four
      // corners.
      const double x = std::lerp(-1000, 10, i), y = std::lerp(-1, 1, j);
      corners.SetPoint(int(i), int(j), {x, y, x * y});
    }
  HyxSurface* const saddle =
      creator.CreateNurbsSurface(HyxKnotVector(1), HyxKnotVector(1), 0, corners, nullptr, HyxParameterizationKept);
  HyxSurface* const wall = creator.CreatePlane(HyxMathPlane({}, HyxMathI, HyxMathK));
  const double ends[] = {-1000, 0, 10, 0};
  HyxKnotVector knots(1);
  const struct {
    const char* name;
    HyxPCurve* first;
    double speed;   // in millimetres for each unit of the parameter
  } cases[] = {
      {"line", LineOn(creator, wall, {-1000, 0}, {10, 0}), 1},
      {"from 0 to 1", creator.CreatePNurbs(knots, 0, ends, nullptr, wall, HyxParameterizationKept), 1010},
  };
  for (const auto& [name, first, speed] : cases) {
    SCOPED_TRACE(name);
    HyxPCurve* const second = LineOn(creator, saddle, {0, 0.5}, {1, 0.5});
    // In x this is the part from -1 to 5, since the lines start at -1000. The second line covers
    // the same 1010 mm within one unit of its parameter.
    const HyxCrvLimits limits(999 / speed, 1005 / speed, first->GetParamReference());

    Capture trace(HyxQelOutput::GetOut());
    const HyxSurface& surface = *creator.CreateSpecSurface(
        new Definition(newest.get(), creator.CreateIntCurve(first, second), first, second, limits, 0.5, 2));
    // The change of sides must be reported, and the rulings must nevertheless not jump.
    EXPECT_NE(trace.Take().find("INVERSION"), std::string::npos);
    for (const double x : {-1.0, 0.0, 2.0, 5.0}) {
      const double t = (x + 1000) / speed;
      EXPECT_LT(At(surface, t, 0).DistanceTo({x, 0, 0}), tolerance);
      // The normal of the wall is (0, -1, 0), so its product with the second one has the sign of
      // x. Turning the normal wherever it is negative would break the rib at x = 0. It stays
      // unturned at x = -1 too.
      const HyxMathVector direction = 0.5 * HyxMathDirection(0, -x, 1) - 0.5 * HyxMathJ;
      EXPECT_LT((At(surface, t, 1) - At(surface, t, 0) - 2 * direction).Norm(), tolerance);
    }
  }
}

TEST_F(Bisectors, MeetTheConstraintsAtTheirEnds) {
  const Edge& edge = Edges()[4];
  const HyxMathPoint start(1, 0.5, 0.2), end(4, 3, 2);
  const HyxMathVector along(0.7, 0.7, 0.1), turn(0.01, -0.02, 0.03), up(0.1, 0, 1);
  Definition* definition = Define(edge, 0.2, 0.7);
  // The arguments are the foot, the ruling for a height of 1, and the derivatives of both along
  // the edge. The vector up is a little longer than 1 and isn't normalised.
  definition->SetFirstOrderConstraints(0, start, up, along, turn);
  definition->SetConstraintsAtExtremities(end, up, 1);
  const HyxSurface* surface = creator.CreateSpecSurface(definition);
  const HyxSurLimits limits = surface->GetLimits();
  // Together with limits, the numbers are ratios between them, so 0 and 1 are the ends whatever
  // the parameter is.
  EXPECT_LT(surface->EvalPoint(HyxSurParam(0, 0, limits)).DistanceTo(start), 1e-9);
  EXPECT_LT(surface->EvalPoint(HyxSurParam(1, 0, limits)).DistanceTo(end), 1e-9);
  EXPECT_LT(surface->EvalPoint(HyxSurParam(1, 1, limits)).DistanceTo(end + height * up), 1e-9);
  HyxMathVector du, dv;
  surface->EvalFirstDeriv(HyxSurParam(0, 1, limits), du, dv);
  EXPECT_LT((dv - height * up).Norm(), 1e-9);
  // At v = 1 the derivative of the tip is that of the foot plus the height times that of the
  // ruling: along + 2.5 * turn.
  EXPECT_LT((du - along - height * turn).Norm(), 1e-9);

  // A position alone leaves the ruling on its side.
  definition = Define(edge, 0.2, 0.7);
  // The opposite direction is given, and the tip must still lie at +up. Such a constraint sets the
  // line of the ruling but not its side.
  definition->SetConstraintsAtExtremities(end, -up, 1);
  surface = creator.CreateSpecSurface(definition);
  EXPECT_LT(surface->EvalPoint(HyxSurParam(1, 1, limits)).DistanceTo(end + height * up), 1e-9);
  // The other end is free and stays on the edge, at 0.2 * 5 = 1.
  EXPECT_LT(surface->EvalPoint(HyxSurParam(0, 0, limits)).DistanceTo(edge.start(1)), 1e-9);
}

// The ruling at the end is then much shorter than the others, and tells neither their length nor the side of the second
// normal.
TEST_F(Bisectors, GoOnWithTheirOwnLengthBehindAnEndThatIsPinnedLow) {
  for (const int i : {0, 1, 2}) {
    const Edge& edge = Edges()[i];
    // With the share 0.05 the pinned ruling has a twentieth of its usual length, 0.125 instead of
    // 2.5 where the direction is 1 long.
    for (const double share : {0.05, 0.3}) {
      SCOPED_TRACE(testing::Message() << edge.name << ", " << share);
      Definition* const definition = Define(edge, 0.3, 0.7);
      for (const short end : {0, 1}) {
        const double t = (end == 0 ? 0.3 : 0.7) * edge.length;
        definition->SetConstraintsAtExtremities(edge.start(t), share * edge.direction(t), end);
      }
      const HyxSurface& surface = *creator.CreateSpecSurface(definition);
      Lengthen(*definition, edge, 0, 1);
      // These are the new ends, beyond both pinned ones. There the ruling must have its full
      // length again.
      for (const double t : {0.0, edge.length}) {
        const HyxMathVector ruling = At(surface, t, 1) - At(surface, t, 0);
        EXPECT_LT((ruling - height * edge.direction(t)).Norm(), tolerance) << t;
      }
    }
  }
}

// Such an end has no direction. A mirror can turn the normals of the faces round, and the rib must stay on its side.
TEST_F(Bisectors, GoOnToTheirSideBehindAnEndWithoutHeight) {
  const HyxMathTransformation moves[] = {{}, {{{{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}, {}}};
  for (const Edge& edge : Edges()) {
    for (const HyxMathTransformation& move : moves) {
      for (const short end : {0, 1}) {
        SCOPED_TRACE(testing::Message() << edge.name << ", " << (&move - moves) << ", " << end);
        Definition* const definition = Define(edge, 0.3, 0.7);
        // The null direction leaves no ruling at this end, so the lengthening can't read the side
        // off it.
        definition->SetConstraintsAtExtremities(edge.start((end == 0 ? 0.3 : 0.7) * edge.length), {}, end);
        // The bisector is replaced and not copied, so the pointer to its definition stays good for
        // the lengthening.
        HyxTransfoManager manager(move, factory, HyxTransfoManager::Replace, nullptr);
        manager.Add(creator.CreateSpecSurface(definition));
        manager.Run();
        LengthenBy(*definition, 0.1 * edge.length, 0.1 * edge.length);
        // The tip of the new part behind the pinned end: 0.3 - 0.1 at the lower end, 0.7 + 0.1 at
        // the upper one.
        const double t = (end == 0 ? 0.2 : 0.8) * edge.length;
        const HyxSurface& surface = *definition->GetSurface();
        const HyxMathVector ruling = At(surface, t, 1) - At(surface, t, 0);
        EXPECT_LT((ruling - height * (move * edge.direction(t))).Norm(), tolerance);
      }
    }
  }
}

TEST_F(Bisectors, AreNotLengthenedBesideTheirEndAfterTheirCurvesHaveMovedAlone) {
  HyxPlane* const floor = creator.CreatePlane();
  HyxPCurve* const line = LineOn(creator, floor, {0, 0}, {100, 0});
  auto* const definition =
      new Definition(newest.get(), nullptr, line, nullptr, {20, 70, line->GetParamReference()}, 1, height);
  const HyxSurface& surface = *creator.CreateSpecSurface(definition);
  // The line is given in the parameters of the plane and moves with it, while the computed
  // bisector stays. A gap of 0.05 is accepted, and the new part follows the line.
  floor->SetAxis(HyxMathPlane({0, 0, 0.05}, HyxMathI, HyxMathJ));   // as after a thinning
  LengthenBy(*definition, 10, 0);
  EXPECT_LT(At(surface, 10, 0).DistanceTo({10, 0, 0.05}), tolerance);
  floor->SetAxis(HyxMathPlane({0, 3, 0}, HyxMathI, HyxMathJ));
  // With a gap of 3 the new part would stand beside the old one, so the lengthening is refused.
  // The definition must then keep its end at 70.
  EXPECT_EQ(Refusal([&] { LengthenBy(*definition, 0, 10); }).first, "HyxGeoObInError");
  EXPECT_EQ(LimitsOf(*definition).GetHighParam(), 70);
  EXPECT_LT(At(surface, 70, 0).DistanceTo({70, 0, 0}), tolerance);
}

TEST_F(Bisectors, TakeTheirConstraintsAlongWhenTheyAreMoved) {
  const Edge& edge = Edges()[4];
  // A quarter turn about z with a doubling, and a shift. Positions, directions and derivatives
  // each have to change in their own way.
  const HyxMathTransformation map({{{0, -2, 0}, {2, 0, 0}, {0, 0, 2}}}, {1, 2, 3});
  const struct {
    const char* name;
    bool isForced;
    HyxTransfoManager::HyxTransfoManagerType type;
  } cases[] = {{"in place", false, HyxTransfoManager::Replace},
               {"as a copy", false, HyxTransfoManager::SingleDuplicate},
               {"in place, through a point", true, HyxTransfoManager::Replace}};
  for (const auto& [name, isForced, type] : cases) {
    SCOPED_TRACE(name);
    Definition* const source = Define(edge, 0.2, 0.7);
    source->SetFirstOrderConstraints(0, {1, 0.5, 0.2}, {0.1, 0, 1}, {0.7, 0.7, 0.1}, {0.01, -0.02, 0.03});
    source->SetConstraintsAtExtremities({4, 3, 2}, {0, 0.1, 1}, 1);
    if (isForced) source->ForceThroughPoint({1, 0.5, -3});
    HyxSpecSurface* const surface = creator.CreateSpecSurface(source);
    HyxTransfoManager manager(map, factory, type, nullptr);
    manager.Add(surface);
    manager.Run();

    // Computed again, the surface is the same.
    HyxSpecSurfaceDef& definition = *static_cast<HyxSpecSurface*>(manager.ReadImage(surface))->GetDefinition();
    // Must be fetched before the next computation, after which the definition returns the new
    // surface.
    const HyxSurface& moved = *definition.GetSurface();
    definition.CreateSurface();
    const HyxSurface& again = *definition.GetSurface();
    // The move has stretched the forced rulings from 1 to 2, and the new computation makes them 1
    // long again. Half of the moved ruling is then the whole new one.
    const double length = isForced ? 0.5 : 1;   // a forced one has a length that doesn't grow
    for (int i = 0; i <= 20; ++i) {
      const HyxSurParam start(i / 20.0, 0, moved.GetLimits()), end(i / 20.0, length, moved.GetLimits());
      EXPECT_LT(again.EvalPoint(start).DistanceTo(moved.EvalPoint(start)), 2 * tolerance);
      EXPECT_LT(At(again, end.GetParamU(), 1).DistanceTo(moved.EvalPoint(end)), 2 * tolerance);
    }
  }
}

TEST_F(Bisectors, PassThroughAForcedPointAlsoWhenTheyAreLengthened) {
  const struct {
    int edge;
    HyxMathPoint forced;
  } cases[] = {{0, {1, 0.5, -3}}, {3, {1, 0.5, -3}}, {4, {1, 0.5, -3}}, {4, {1, 0.5, 30}}};
  for (const auto& [i, forced] : cases) {
    SCOPED_TRACE(Edges()[i].name);
    Definition* const definition = Define(Edges()[i], 0.2, 0.7);
    definition->ForceThroughPoint(forced);
    const HyxSurface& surface = *creator.CreateSpecSurface(definition);
    Lengthen(*definition, Edges()[i], 0.1, 0.9);
    for (int k = 0; k <= 40; ++k) {
      const double t = std::lerp(0.1, 0.9, k / 40.0) * Edges()[i].length;
      const HyxMathPoint start = At(surface, t, 0), end = At(surface, t, 1);
      EXPECT_LT(start.DistanceTo(Edges()[i].start(t)), tolerance);
      // With a forced point the rulings are 1 long, and not as long as the height given to Define.
      EXPECT_NEAR(start.DistanceTo(end), 1, tolerance);
      // The ruling and the line to the forced point must be parallel. As the ruling is 1 long,
      // this product is the distance times the sine of the angle between them, hence the factor on
      // the right.
      EXPECT_LT(((end - start) ^ (start - forced)).Norm(), tolerance * start.DistanceTo(forced));
      EXPECT_GT((end - start) * Edges()[i].direction(t), 0) << "on the side of the normal";
    }
  }
}

// The parameter of the surface is 201 times as long as that around the cylinder.
TEST_F(Bisectors, HaveALongerParameterOnAThinCylinder) {
  constexpr double radius = 0.005;
  HyxPCurve* const around =
      LineOn(creator, creator.CreateCylinder(HyxMathOIJK, radius, 0, Hyx2PI, 0, 1), {0, 0}, {0.03, 0});
  auto* const definition = new Definition(newest.get(), nullptr, around, nullptr,
                                          {0.01, 0.02, around->GetParamReference()}, 1, /*length=*/1);
  definition->ForceLevel(1);
  const HyxSurface& surface = *creator.CreateSpecSurface(definition);
  // The rulings reach from the radius 0.005 out to 1.005, which is 201 times as much. Lambda is
  // the parameter of the curve for one unit of the surface.
  EXPECT_DOUBLE_EQ(definition->GetLambda(), 1 / 201.0);
  for (int end = 0; end < 2; ++end) definition->Extrapolation(around->GetLimits(), nullptr);
  for (int i = 0; i <= 30; ++i) {
    // Step i is 0.001 i on the curve and 0.201 i on the surface. Both belong to the same angle.
    const double angle = i * 0.001 / radius;
    const HyxMathPoint far(std::cos(angle) * (1 + radius), std::sin(angle) * (1 + radius), 0);
    EXPECT_LT(At(surface, i * 0.201, 1).DistanceTo(far), tolerance) << i;
  }
}

TEST_F(Bisectors, EndBeforeTheirRulingsTurnOver) {
  // A floor from x = 0 to 5 and a wall that rises from its end, meeting at u = 5. The rulings go
  // up from the floor and back over it from the wall, so they cross near the fold.
  const HyxMathPoint folded[] = {{0, 0, 0}, {0, 1, 0}, {5, 0, 0}, {5, 1, 0}, {5, 0, 5}, {5, 1, 5}};
  const double knots[] = {0, 5, 10};
  const int multiplicities[] = {2, 1, 2};
  HyxSurface* const surface =
      creator.CreateNurbsSurface(HyxKnotVector(1, 0, 3, knots, multiplicities), HyxKnotVector(1), 0,
                                 HyxMathGridOfPoints(3, 2, folded), nullptr, HyxParameterizationKept);
  HyxPCurve* const across = LineOn(creator, surface, {0, 0.5}, {10, 0.5});
  const auto limitsOf = [&](double low, double high) { return HyxCrvLimits(low, high, across->GetParamReference()); };
  // The third number lies beyond the fold: once behind the upper end, 3, and once in front of the
  // lower end, 7. In the second case the limits are therefore passed with the larger number first.
  for (const auto& [from, to, wider] : {std::tuple(1.0, 3.0, 9.0), {7.0, 9.0, 1.0}}) {
    auto* const definition = new Definition(newest.get(), nullptr, across, nullptr, limitsOf(from, to), 1, height);
    const HyxSurface& bisector = *creator.CreateSpecSurface(definition);
    Capture trace(HyxQelOutput::GetOut());
    // The second call starts at the fold and must not step over it.
    for (int twice = 0; twice < 2; ++twice) definition->Extrapolation(limitsOf(from, wider), nullptr);
    EXPECT_NE(trace.Take().find("TwistDetected"), std::string::npos);
    const HyxCrvLimits limits = LimitsOf(*definition);
    const double end = wider > to ? limits.GetHighParam() : limits.GetLowParam();
    // The bisector may stop a little before or behind the fold, but its foot must lie on the line
    // there.
    EXPECT_NEAR(end, 5, 0.02);
    EXPECT_LT(At(bisector, end, 0).DistanceTo(across->EvalPoint(across->CreateParam(end))), 1e-9);
  }
}

TEST_F(Bisectors, RefuseWhatTheyCannotBeMadeOf) {
  // Static, so that the lambdas without a capture can take its address.
  static constexpr double nan = std::numeric_limits<double>::quiet_NaN();
  const auto notFinite = InputError(HyxTalvexInputError::InvalidInputValueBeetweenR);
  const auto notMade = InternalError(HyxTalvexInternalError::ObjectCreationFailed);
  const Edge& edge = Edges()[3];
  const struct {
    const char* name;
    std::function<void(Definition&)> spoil;
    std::pair<std::string, unsigned> refusal;
  } cases[] = {
      {"length", [](Definition& d) { d.OperateOnCrvLimitsAndLengthParameter(nullptr, nan); }, notFinite},
      {"sampling parameter",
       [](Definition& d) {
         HyxRawColldouble parameters(&nan, 1);
         d.AppendMandatorySamplingPoints(parameters);
       },
       notFinite},
      {"constraint",
       [](Definition& d) {
         d.SetConstraintsAtExtremities({}, {0, nan, 0}, 1);
       },
       notFinite},
      {"forced point",
       [](Definition& d) {
         d.ForceThroughPoint({nan, 0, 0});
       },
       notFinite},
      {"forced point on the curve", [&](Definition& d) { d.ForceThroughPoint(edge.start(5)); }, notMade},
      {"no length",
       [&](Definition& d) { d.SetLimitsOnPCrv1(PartOf(edge, CurveOf(d), 0.2, 0.2)); },
       {"HyxFatalError", 0}},
      {"third end", [](Definition& d) { d.SetConstraintsAtExtremities({}, {}, 2); }, notMade},
  };
  for (const auto& [name, spoil, refusal] : cases) {
    const std::unique_ptr<Definition> definition(Define(edge, 0.2, 0.7));
    // Goes to the last object after Define has made the curves, so that anything found behind it
    // later comes from the attempt itself.
    HyxGeometry* last = nullptr;
    while (HyxGeometry* const next = factory->Next(last)) last = next;
    EXPECT_EQ(Refusal([&] {
                // Some values are refused by the setter and others only by the computation, so
                // both steps stand in the same call.
                spoil(*definition);
                creator.CreateSpecSurface(definition.get());
              }),
              refusal)
        << name;
    // A refused surface must not leave an object in the factory, not even a half made one.
    EXPECT_EQ(factory->Next(last), nullptr) << name;
  }
}

}
