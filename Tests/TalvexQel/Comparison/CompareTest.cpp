// Which geometries are the same, and which are a part of another one.
#include "HyxCompareContext.h"
#include "HyxCompareGeometry.h"
#include "HyxQelStream.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Definitions.h"
#include "TalvexQel/Nurbs.h"
#include "TalvexQel/Splines.h"
#include <string_view>

namespace {

// The tests pick their deviations around this bound: a tenth of it (1e-4) has to pass as the same,
// ten times it (1e-2) has to count as different.
constexpr double tolerance = 1e-3;

// Holds a second factory beside the inherited one, so that geometries can be compared within one
// container and across two. The two contexts live as long as the test and gather outcomes from one
// comparison to the next.
class Comparison : public WithFactory {
protected:
  // The body runs before the members are destroyed, so the second container closes while both
  // contexts still exist. The contexts go next, and the base class closes the first container
  // last.
  ~Comparison() override {
    if (!otherFactory->IsNull()) HyxCloseQelContainer(otherFactory);
  }

  // Runs a single comparison in exactly the given context, with its switches as they are. The
  // first geometry is dereferenced here and must not be null; the second is passed on untouched,
  // so a test can hand in null. Besides returning the outcome, it checks that CompareGeometry
  // returns true for the same, smaller and larger, and false for the rest.
  static HyxCompareGeometryOutcome CompareIn(HyxCompareContext& context, const HyxGeometry* first,
                                             const HyxGeometry* second, bool allowSmaller, bool allowLarger) {
    // The two permissions travel in the result object, which also receives the outcome. A fresh
    // one for each call keeps an earlier outcome from being read again.
    HyxCompareResult result(allowSmaller, allowLarger);
    const auto* const object = static_cast<const HyxGeometryQel*>(first->IsQelKb());
    const bool isAccepted = object->CompareGeometry(second, context, result);
    const HyxCompareGeometryOutcome outcome = result.GetOutcome();
    EXPECT_EQ(isAccepted, outcome == HyxCompareSame || outcome == HyxCompareSmaller || outcome == HyxCompareLarger);
    return outcome;
  }
  // A context that has compared before must answer like a new one, and the other way round when the two change places.
  static HyxCompareGeometryOutcome Compare(HyxCompareContext& context, const HyxGeometry* first,
                                           const HyxGeometry* second, bool allowSmaller = true,
                                           bool allowLarger = true) {
    // Takes over the configuration but not the switches of the given context. A test that has
    // changed a switch must therefore call CompareIn, because this new context would still work
    // with the default.
    HyxCompareContext unused(context.GetConfig(), tolerance);
    const HyxCompareGeometryOutcome outcome = CompareIn(unused, first, second, allowSmaller, allowLarger);
    EXPECT_EQ(CompareIn(context, first, second, allowSmaller, allowLarger), outcome);
    // The repetition gives the context a chance to answer from what it has just stored, which must
    // not alter the outcome.
    EXPECT_EQ(CompareIn(context, first, second, allowSmaller, allowLarger), outcome);
    // With the geometries swapped the permissions swap too, and so does the outcome: if the first
    // was larger than the second, the second must now come out as smaller than the first.
    EXPECT_EQ(CompareIn(context, second, first, allowLarger, allowSmaller), HyxSwappedOutcome(outcome));
    return outcome;
  }
  HyxCompareGeometryOutcome Compare(const HyxGeometry* first, const HyxGeometry* second) {
    return Compare(withCurrentLimits, first, second);
  }
  // Both compare two points on one curve or surface. Those of a surface have the parameters (a, 0) and (b, 0).
  void ExpectOfPoints(HyxCompareGeometryOutcome outcome, HyxCurve* curve, double a, double b) {
    const auto pointAt = [&](double t) { return creator.CreatePointOnCurve(curve->CreateParam(t), curve); };
    EXPECT_EQ(Compare(pointAt(a), pointAt(b)), outcome);
  }
  void ExpectOfPoints(HyxCompareGeometryOutcome outcome, HyxSurface* surface, double a, double b) {
    const auto pointAt = [&](double u) { return creator.CreatePointOnSurface(surface->CreateParam(u, 0), surface); };
    EXPECT_EQ(Compare(pointAt(a), pointAt(b)), outcome);
  }

  // `trim` takes away a tenth of the geometry at one end.
  template <class Kind> void CompareTwins(const Kind& kind, auto trim) {
    SCOPED_TRACE(kind.name);
    // For these kinds the library is expected to give no verdict, whatever the limits. They are
    // recognised by their type or by the name in the table of kinds, so renaming a kind there can
    // change what is expected here.
    const bool isOnClientsDefinition = kind.type == HyxNonLinearTransfoSurfaceType ||
                                       std::string_view(kind.name) == "SpecSurface" ||
                                       std::string_view(kind.name) == "ProcSurfaceOfTwoPatches" ||
                                       std::string_view(kind.name).find("Foreign") != std::string_view::npos;
    const auto expected = [&](HyxCompareGeometryOutcome outcome) {
      return isOnClientsDefinition ? HyxCompareUnavailable : outcome;
    };
    auto* const geometry = kind.make(creator);
    // The same geometry meets a twin from its own container first and then one from the other
    // container.
    for (Creator* const place : {&creator, &otherCreator}) {
      auto* const twin = kind.make(*place);
      EXPECT_EQ(Compare(withCurrentLimits, geometry, twin), expected(HyxCompareSame));
      EXPECT_EQ(Compare(withMaximalLimits, geometry, twin), expected(HyxCompareSame));

      // Trims the very twin that both contexts have just found to be the same, so an answer kept
      // from before the change would fail the next checks.
      trim(*twin);
      // The untrimmed geometry comes first, so it is the larger one. Without permission for
      // larger, the next check expects the same pair to be plainly different.
      EXPECT_EQ(Compare(withCurrentLimits, geometry, twin), expected(HyxCompareLarger));
      EXPECT_EQ(Compare(withCurrentLimits, geometry, twin, true, false), expected(HyxCompareDifferent));
      // This context looks at how far the geometries could extend and not at their current limits,
      // so the trimming makes no difference to it.
      EXPECT_EQ(Compare(withMaximalLimits, geometry, twin), expected(HyxCompareSame));
    }
  }

  // The order of these members matters: the second factory must exist before its creator interface
  // is asked for, and the contexts come last so that they are destroyed first.
  HyxGeoFactory* const otherFactory = HyxCreateQelContainer();
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  Creator& otherCreator = *Creator::GetFactoryProtectedInterface(otherFactory);
  HyxCompareContext withCurrentLimits{nullptr, tolerance};   // as the first releases had it
  // The temporary holder lets go of the configuration at the end of this initializer. Later calls
  // of GetConfig, as in Compare, rely on the context keeping it.
  HyxCompareContext withMaximalLimits{
      HyxKept<HyxSoftwareConfiguration>(HyxCreateSoftwareConfiguration(HyxNewestRules)).get(), tolerance};
};

TEST_F(Comparison, FindsEveryKindTheSameAsItsTwinAndLargerOnceTheTwinIsTrimmed) {
  for (const CurveKind& kind : CurveKinds()) {
    CompareTwins(kind, [&](HyxCurve& curve) {
      // Cuts at the start: a curve from 0 to 10 would keep 1 to 10.
      curve.SetLimits({std::lerp(kind.low, kind.high, 0.1), kind.high, curve.GetParamReference()});
    });
  }
  for (const SurfaceKind& kind : SurfaceKinds()) {
    CompareTwins(kind, [&](HyxSurface& surface) {
      const auto [lowU, highU, lowV, highV] = kind.limits;
      // Cuts at the upper end of the second parameter and leaves the first one whole: 0 to 10
      // would become 0 to 9.
      surface.SetLimits(LimitsOn(surface, lowU, highU, lowV, std::lerp(lowV, highV, 0.9)));
    });
  }
}

// Each makes a geometry in which one defining value, or a support, is moved by the shift.
struct Definition {
  const char* name;
  // Builds a new geometry, with its supports, in the given container at each call. A shift of 0
  // gives the reference that the shifted ones are compared with.
  std::function<HyxGeometry*(Creator&, double shift)> make;
};

const HyxMathAxis& frame = HyxMathOIJK;
HyxMathPlane PlaneAt(double z) { return {{0, 0, z}, HyxMathI, HyxMathJ}; }
HyxCurve* Limited(HyxCurve* curve) {
  // Gives the open-ended conics a finite piece, from -1 to 2, that is the same for each shift.
  curve->SetLimits({-1, 2, curve->GetParamReference()});
  return curve;
}
HyxSurface* Pipe(Creator& c, double radius = 2) { return c.CreateCylinder(frame, radius, 0, Hyx2PI, 0, 5); }
// Runs from (1, startV) to (4, 3) in the parameters of the surface. On a pipe that is well inside
// 0 to 2 pi and 0 to 5, so small shifts don't push it over a border.
HyxCurve* PLineOn(Creator& c, HyxSurface* surface, double startV = 1) {
  return c.CreatePLine(surface->CreateParam(1, startV), surface->CreateParam(4, 3), surface);
}
// An edge curve of two lines. The first one, from 0 to 2, corresponds to the second, from 0 to its length.
HyxEdgeCurve* Edge(Creator& c, double y, double length) {
  HyxCurve* const lines[] = {c.CreateLine(HyxMathO, HyxMathI), c.CreateLine({0, y, 0}, HyxMathI)};
  // The list of limits receives pointers to these local objects, so they have to stay alive until
  // CreateSimCurve has returned.
  HyxCrvLimits ranges[] = {{0, 2, lines[0]->GetParamReference()}, {0, length, lines[1]->GetParamReference()}};
  HyxListPtrHyxCurve curves;
  HyxListPtrHyxCrvLimits limits;
  for (const int i : {0, 1}) {
    curves.Append(lines[i]);
    limits.Append(&ranges[i]);
  }
  HyxRawCollint orientations(std::array{1, 1}.data(), 2);
  return c.CreateSimCurve(curves, limits, orientations, 0);
}
// The outer profile of a square tube. It jumps at each corner.
HyxCurve* AroundSquare(Creator& c, double thickness) {
  // Degree 1 with knots 4 apart and sides of length 4, so the parameter advances like the length
  // and the whole round is 0 to 16, the range given to the offset below.
  const Nurbs square{{1, {0, 4, 8, 12, 16}, {1, 1, 1, 1, 1}, true}, {}, {{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}}};
  return c.CreateProcCurve(new HyxProcOffsetTabProfileDef(square.MakeCurve(c), HyxMathK, thickness, 0, 16));
}
HyxMathAxis2D AxisAt(double u) { return {{u, 2}}; }
// Works on a copy that With hands out, so the shared sample stays as it is for the other entries
// and tests.
Nurbs WithPointMoved(const Nurbs& nurbs, double shift) {
  return nurbs.With([=](Nurbs& n) { n.points[1].y += shift; });
}
// Needs a sample that has weights, at least two of them; the table uses it with Loop and Dome.
Nurbs WithWeightMoved(const Nurbs& nurbs, double shift) {
  return nurbs.With([=](Nurbs& n) { n.weights[1] += shift; });
}

// clang-format off
const Definition definitions[] = {
    {"point", [](Creator& c, double d) { return c.CreateCartesianPoint(1, 2 + d, 3); }},
    {"point on curve", [](Creator& c, double d) {
       HyxCurve* const line = c.CreateLine(HyxMathO, HyxMathI);
       return c.CreatePointOnCurve(line->CreateParam(2 + d), line); }},
    {"point on surface", [](Creator& c, double d) {
       HyxSurface* const pipe = Pipe(c);
       return c.CreatePointOnSurface(pipe->CreateParam(2 + d, 1), pipe); }},
    {"point of macro point", [](Creator& c, double d) {
       HyxMacroPoint* const macro = c.CreateMacroPoint();
       macro->Append(c.CreateCartesianPoint(0, 0, 0));
       // With no shift both points coincide. The moved one is the second, so a comparison that
       // stopped at the first point would miss it.
       macro->Append(c.CreateCartesianPoint(d, 0, 0));
       return macro; }},
    {"oriented curve", [](Creator& c, double d) { return c.CreateOrientable(c.CreateCircle(2 + d), -1); }},

    {"origin of line", [](Creator& c, double d) { return c.CreateLine({0, d, 0}, HyxMathI); }},
    {"end of segment", [](Creator& c, double d) { return c.CreateLineBasic(HyxMathO, HyxMathPoint(3, 4, d)); }},
    {"radius of circle", [](Creator& c, double d) { return c.CreateCircle(2 + d); }},
    {"plane of circle", [](Creator& c, double d) { return c.CreateCircle(2, PlaneAt(d)); }},
    {"minor radius of ellipse", [](Creator& c, double d) { return c.CreateEllipse(3, 2 + d); }},
    {"parabola", [](Creator& c, double d) { return Limited(c.CreateParabola(2 + d, {})); }},
    {"hyperbola", [](Creator& c, double d) { return Limited(c.CreateHyperbola(3, 2 + d, {})); }},
    {"pitch of helix", [](Creator& c, double d) { return c.CreateHelix({}, {0, 1, 0}, 0, 9, 2 + d, 1, 0); }},
    {"point of NURBS curve", [](Creator& c, double d) { return WithPointMoved(Wave, d).MakeCurve(c); }},
    {"weight of NURBS curve", [](Creator& c, double d) { return WithWeightMoved(Loop, d).MakeCurve(c); }},
    {"knot of NURBS curve", [](Creator& c, double d) {
       return Wave.With([=](Nurbs& n) { n.u.knots[2] += d; }).MakeCurve(c); }},
    {"degree of periodic NURBS curve", [](Creator& c, double d) {
       // A degree is a whole number and can't move a little. A shift of 1e-4 leaves it alone,
       // while 1e-2 in either direction raises it by one, which fits the outcomes that the test
       // expects of the other entries.
       return Loop.With([=](Nurbs& n) { n.u.degree += std::abs(d) > tolerance; }).MakeCurve(c); }},
    {"point of Bezier curve", [](Creator& c, double d) {
       // Copied because the sample points are shared; only the fourth point of the copy moves.
       std::vector<HyxMathPoint> points(std::begin(BezierPoints), std::end(BezierPoints));
       points[3].z += d;
       return c.CreateBezierCurve(8, 3, BezierDegrees, points.data()); }},
    {"node of spline", [](Creator& c, double d) { return Nodes({1, 2 + d, 3.5, 6}).MakeQuintic(c); }},

    {"end of curve on surface", [](Creator& c, double d) { return PLineOn(c, Pipe(c), 1 + d); }},
    {"surface under curve", [](Creator& c, double d) { return PLineOn(c, Pipe(c, 2 + d)); }},
    {"circle on surface", [](Creator& c, double d) {
       HyxSurface* const pipe = Pipe(c);
       // Around (5, 2) with radius 1, the circle reaches from 4 to 6 in the first parameter. Even
       // with the largest shift it ends at 6.01, short of the seam at about 6.28.
       return c.CreatePCircle(1 + d, pipe->CreateParam(5, 2), pipe); }},
    {"ellipse on surface", [](Creator& c, double d) { return c.CreatePEllipse(AxisAt(5), 2, 1 + d, Pipe(c)); }},
    {"parabola on surface", [](Creator& c, double d) { return c.CreatePParabola(AxisAt(3), 1 + d, Pipe(c)); }},
    {"hyperbola on surface", [](Creator& c, double d) { return c.CreatePHyperbola(AxisAt(3), 1, 1 + d, Pipe(c)); }},
    {"NURBS curve on surface", [](Creator& c, double d) {
       return WithPointMoved(Track, d).MakeOn(c, Dome.MakeSurface(c)); }},
    {"functions on surface", [](Creator& c, double d) {
       // Both functions are of degree 1. The first gives 1 + t, so the curve runs from 1 to 4 over
       // its range of 0 to 3.
       const double u[] = {1, 1}, v[] = {1 + d, 0.5};
       const HyxMathPolynomX ofU(1, u, 0), ofV(1, v, 0);
       return c.CreatePCurveEquation(&ofU, &ofV, 0, 3, 0, 3, Pipe(c)); }},
    {"trimmed curve on surface", [](Creator& c, double d) {
       HyxSurface* const pipe = Pipe(c);
       auto* const line = static_cast<HyxPCurve*>(PLineOn(c, pipe, 1 + d));
       // Trimming to the line's own limits removes nothing. The shift sits in the line below, so
       // the comparison has to look through the trimmed curve to find it.
       return c.CreateTrimmedPCurve(pipe, line, line->GetLimits()); }},
    {"thickness of square tube", [](Creator& c, double d) { return AroundSquare(c, 1 + d); }},
    {"transformation of curve", [](Creator& c, double d) {
       return c.CreateProcCurve(new HyxProcLinearTransfoDef(c.CreateCircle(2), {{}, {0, 0, d}})); }},

    {"curve of edge curve", [](Creator& c, double d) { return Edge(c, 0.1 + d, 2); }},
    {"mapping of edge curve", [](Creator& c, double d) { return Edge(c, 0.1, 2 + d); }},
    {"point on edge curve", [](Creator& c, double d) {
       const HyxEdgeCurve* const edge = Edge(c, 0.1, 2);
       // Next(nullptr) gives the first curve of the edge, and Next of that one the second.
       const HyxCurve* const second = edge->Next(edge->Next(nullptr));
       return c.CreatePointOnEdgeCurve(second, second->CreateParam(1 + d), edge); }},
    {"place on another curve of the edge", [](Creator& c, double d) {
       const HyxEdgeCurve* const edge = Edge(c, 0.1, 2);
       const HyxCurve* const first = edge->Next(nullptr);
       const HyxCurve* const second = edge->Next(first);
       // The place on the first curve stays at 1 and only the one on the second moves, so
       // comparing the first place alone would not be enough.
       return c.CreatePointOnEdgeCurve(first, first->CreateParam(1), second, second->CreateParam(1 + d), edge); }},

    {"plane", [](Creator& c, double d) { return c.CreatePlane(PlaneAt(d)); }},
    {"sphere", [](Creator& c, double d) { return c.CreateSphere(frame, 2 + d); }},
    {"cylinder", [](Creator& c, double d) { return Pipe(c, 2 + d); }},
    {"angle of cone", [](Creator& c, double d) { return c.CreateCone(frame, 0.5 + d, 2, 0, 3, 0, 5); }},
    {"minor radius of torus", [](Creator& c, double d) { return c.CreateTorus(frame, 4, 0, 3, 2 + d, false); }},
    {"point of NURBS surface", [](Creator& c, double d) { return WithPointMoved(Hills, d).MakeSurface(c); }},
    {"weight of NURBS surface", [](Creator& c, double d) { return WithWeightMoved(Dome, d).MakeSurface(c); }},
    {"knot of NURBS surface", [](Creator& c, double d) {
       return Hills.With([=](Nurbs& n) { n.v.knots[1] += d; }).MakeSurface(c); }},
    {"direction of extrusion", [](Creator& c, double d) {
       return c.CreateTabulatedCylinder(Wave.MakeCurve(c), HyxMathVector(d, 0, 1), 0, 2); }},
    {"thickness of extruded tube", [](Creator& c, double d) {
       return c.CreateTabulatedCylinder(AroundSquare(c, 1 + d), HyxMathK, 0, 2); }},
    {"axis of revolution", [](Creator& c, double d) {
       return c.CreateRevolutionSurface(c.CreateLineBasic({3, 0, 0}, HyxMathPoint(4, 0, 2)),
                                        {{0, d, 0}, HyxMathI, HyxMathJ, HyxMathK}, 0, 3); }},
    {"curve under ruled surface", [](Creator& c, double d) {
       // Here the second circle moves away while the widths stay at 5; the next entry keeps both
       // circles and changes a width instead.
       return c.CreateRuledSurfaceBasic(c.CreateCircle(2), 0, 0, c.CreateCircle(3, PlaneAt(4 + d)), 5, 5); }},
    {"width of ruled surface", [](Creator& c, double d) {
       return c.CreateRuledSurfaceBasic(c.CreateCircle(2), 0, 0, c.CreateCircle(3, PlaneAt(4)), 5 + d, 5); }},
    {"node of generic ruled surface", [](Creator& c, double d) { return Nodes({1, 2 + d, 3.5, 6}).MakeRuled(c); }},
    {"offset", [](Creator& c, double d) { return c.CreateOffsetSurface(1 + d, Pipe(c)); }},
    {"surface under offset", [](Creator& c, double d) { return c.CreateOffsetSurface(1, Pipe(c, 2 + d)); }},
    {"transformation of surface", [](Creator& c, double d) {
       HyxMathTransformation move({}, {0, 0, d});
       return c.CreateLinearTransfoSurface(move, Pipe(c)); }},
    {"parameters of surface", [](Creator& c, double d) {
       HyxSurface* const sheet = Sheet::Create(c);
       // Identity but for d, which displaces the first parameter. The sheet below stays the same,
       // so the difference lies in the mapping alone.
       const HyxMathTransformation2D shift{{1, 0, 0, 1, d, 0}};
       return c.CreateProcSurface(new HyxProcSurfaceLinear2D(sheet, shift, LimitsOn(*sheet, 1, 4, 1, 3))); }},

    {"constant law", [](Creator& c, double d) { return c.CreateConstantLaw(1 + d, 0, 2); }},
    {"range of law", [](Creator& c, double d) { return c.CreateConstantLaw(1, 0, 2 + d); }},
    {"value of spline law", [](Creator& c, double d) {
       // Only the value at 3 moves; the places and the other values stay.
       const double at[] = {0, 1, 3, 4}, values[] = {0, 2, 1 + d, 0};
       return c.CreateSplineLaw(4, at, values); }},
};
// clang-format on

TEST_F(Comparison, TellsWhenOneDefiningValueOrASupportHasMoved) {
  for (const auto& [name, make] : definitions) {
    SCOPED_TRACE(name);
    // Made once and kept for the whole entry, while each check below builds its own counterpart.
    // The context thus meets one geometry with several partners and must keep their outcomes
    // apart.
    const HyxGeometry* const geometry = make(creator, 0);
    for (Creator* const place : {&creator, &otherCreator}) {
      EXPECT_EQ(Compare(geometry, make(*place, 0.1 * tolerance)), HyxCompareSame);
      EXPECT_EQ(Compare(geometry, make(*place, 10 * tolerance)), HyxCompareDifferent);
      // The opposite direction guards against a comparison that forgets to take the absolute
      // difference.
      EXPECT_EQ(Compare(geometry, make(*place, -10 * tolerance)), HyxCompareDifferent);
    }
  }
}

// A metre with parameters up to 1 or to a million, and a ring of that length.
TEST_F(Comparison, MeasuresInSpaceWhatLimitsLeaveOut) {
  const auto onKnotsUpTo = [](double end, std::vector<HyxMathPoint> points) {
    return Nurbs{{1, {0, end}, {2, 2}}, {}, std::move(points)};
  };
  const auto sheetUpTo = [](double end) {
    return Nurbs{{1, {0, end}, {2, 2}}, {1, {0, 1}, {2, 2}}, {{0, 0, 0}, {0, 1, 0}, {1000, 0, 0}, {1000, 1, 0}}};
  };
  const std::vector<HyxMathPoint> metre{{0, 0, 0}, {1000, 0, 0}};
  for (const double end : {1.0, 1e6}) {
    const Nurbs line = onKnotsUpTo(end, metre), sheet = sheetUpTo(end);
    for (const auto& [missing, outcome] : {std::pair(0.9, HyxCompareLarger), {0.0001, HyxCompareSame}}) {
      SCOPED_TRACE(std::to_string(missing) + " mm of the parameters up to " + std::to_string(end));
      // Converts millimetres to parameters. With end 1 and 0.9 mm missing, the parameters differ
      // by 0.0009, less than the tolerance, though the length differs by far more. With end 1e6
      // and 0.0001 mm missing they differ by 0.1, though the length hardly does. Comparing
      // parameters directly would get both wrong.
      const double cut = end * (1 - missing / 1000);
      HyxCurve *const whole = line.MakeCurve(creator), *const part = line.MakeCurve(creator);
      part->SetLimits({0, cut, part->GetParamReference()});
      EXPECT_EQ(Compare(whole, part), outcome);
      HyxSurface *const wholeSheet = sheet.MakeSurface(creator), *const partOfIt = sheet.MakeSurface(creator);
      partOfIt->SetLimits(LimitsOn(*partOfIt, 0, cut, 0, 1));
      EXPECT_EQ(Compare(wholeSheet, partOfIt), outcome);

      // A point has no extent, so two points too far apart are different and not larger or
      // smaller.
      const HyxCompareGeometryOutcome ofPoints = outcome == HyxCompareSame ? HyxCompareSame : HyxCompareDifferent;
      ExpectOfPoints(ofPoints, whole, end, cut);
      ExpectOfPoints(ofPoints, wholeSheet, end, cut);
    }
  }
  HyxCurve *const ring = Ring.MakeCurve(creator), *const start = Ring.MakeCurve(creator);
  start->SetLimits({0, 1e-4, start->GetParamReference()});   // both end where they start
  // The gap between the end points reveals nothing here, so the missing length itself has to be
  // noticed.
  EXPECT_EQ(Compare(ring, start), HyxCompareLarger);
}

TEST_F(Comparison, MeasuresBetweenPositionsTheShorterWayRound) {
  // With radius 1 an angle equals the length along the circle, so the differences below can be
  // held against the tolerance directly.
  HyxCurve* const ring = creator.CreateCircle(1);
  HyxSurface* const pipe = Pipe(creator, 1);
  // The first pair is two full turns apart and thus in one place. The second is 0.01 apart once
  // the turn is taken off. Across the seam, 1e-4 and -1e-4 are 0.0002 apart, not nearly a full
  // turn, and 1e-2 and -1e-2 are 0.02 apart.
  for (const auto& [position, other, outcome] : {std::tuple(1.0, 1 + 2 * Hyx2PI, HyxCompareSame),
                                                 {1.0, 1.01 + Hyx2PI, HyxCompareDifferent},
                                                 {1e-4, -1e-4, HyxCompareSame},   // on both sides of the seam
                                                 {1e-2, -1e-2, HyxCompareDifferent}}) {
    SCOPED_TRACE(other);
    ExpectOfPoints(outcome, ring, position, other);
    ExpectOfPoints(outcome, pipe, position, other);
  }
}

// Over the millions of turns that a model holds, a billionth of a millimetre adds up to a length.
TEST_F(Comparison, OverlooksHowFarASpringCouldGoOn) {
  const auto createSpring = [&](double radius) { return creator.CreateHelix({}, {0, radius, 0}, 0, 9, 2, 1, 0); };
  // One turn differs by 2 pi times 1e-9, about 6.3e-9 mm. A million turns would add up to 0.0063
  // mm, more than the tolerance, so measuring the full possible length would wrongly tell these
  // springs apart.
  EXPECT_EQ(Compare(withMaximalLimits, createSpring(2), createSpring(2 + 1e-9)), HyxCompareSame);
}

TEST_F(Comparison, NoticesWhatHasChangedSinceTheLastTime) {
  // Has the same values as Pipe but keeps the type of a cylinder, whose radius and length can be
  // set later.
  HyxCylinder* const cylinder = creator.CreateCylinder(frame, 2, 0, Hyx2PI, 0, 5);
  const HyxCurve* const onCylinder = PLineOn(creator, cylinder);
  const HyxCurve* const twin = PLineOn(creator, Pipe(creator));
  EXPECT_EQ(Compare(onCylinder, twin), HyxCompareSame);
  // Changes only the support; the curve itself isn't touched. The context must still give up the
  // outcome it has for the curve.
  cylinder->SetRadius(3);
  EXPECT_EQ(Compare(onCylinder, twin), HyxCompareDifferent);
  cylinder->SetRadius(2);
  // The curve ends at 3 in this direction and still fits on the shortened cylinder. It counts as
  // smaller because its support is now a part of the twin's.
  cylinder->SetLength(0, 4);
  EXPECT_EQ(Compare(onCylinder, twin), HyxCompareSmaller);
  withCurrentLimits.SetCheckCurrentLimits(false);
  // With the current limits ignored, the shorter support no longer matters, even though neither
  // smaller nor larger is allowed. CompareIn is called directly because Compare would check
  // against a context with the default switch.
  EXPECT_EQ(CompareIn(withCurrentLimits, onCylinder, twin, false, false), HyxCompareSame);

  // A macro point doesn't hear of the points behind its first one.
  HyxMacroPoint* const macros[] = {creator.CreateMacroPoint(), creator.CreateMacroPoint()};
  HyxCartesianPoint* last = nullptr;
  for (HyxMacroPoint* const macro : macros) {
    macro->Append(creator.CreateCartesianPoint(0, 0, 0));
    // After the loop this is the second point of the second macro point, the one that is moved
    // below.
    last = creator.CreateCartesianPoint(1, 0, 0);
    macro->Append(last);
  }
  EXPECT_EQ(Compare(macros[0], macros[1]), HyxCompareSame);
  last->SetX(2);
  EXPECT_EQ(Compare(macros[0], macros[1]), HyxCompareDifferent);
}

TEST_F(Comparison, AnswersForWhatItCannotCompare) {
  HyxCurve* const circle = creator.CreateCircle(2);
  HyxGeometry* const user = creator.CreateUserGeometry(circle);
  EXPECT_EQ(Compare(circle, creator.CreateLine(HyxMathO, HyxMathI)), HyxCompareDifferent);
  EXPECT_EQ(Compare(circle, user), HyxCompareUnavailable);
  // Both are built on the same circle, yet that gives no verdict. Only the identical object,
  // checked next, is known to be the same.
  EXPECT_EQ(Compare(user, creator.CreateUserGeometry(circle)), HyxCompareUnavailable);
  EXPECT_EQ(Compare(user, user), HyxCompareSame);

  // The extra reference keeps the object usable after the factory has removed it.
  const HyxKept<HyxCurve> removed = HyxKeep<HyxCurve>(creator.CreateCircle(2));
  // Puts the pair into the context as the same before the removal, so that the next comparison
  // can't pass by repeating it.
  EXPECT_EQ(Compare(circle, removed.get()), HyxCompareSame);
  factory->Remove(removed.get());
  EXPECT_EQ(Compare(circle, removed.get()), HyxCompareInvalidInput);
  // An invalid geometry takes precedence over one that can't be compared.
  EXPECT_EQ(Compare(user, removed.get()), HyxCompareInvalidInput);
  // Not done through Compare, which also swaps the two geometries and would then dereference the
  // null one.
  EXPECT_EQ(CompareIn(withCurrentLimits, circle, nullptr, true, true), HyxCompareInvalidInput);
  EXPECT_EQ(HyxCompareGeometry::CreateCompareGeometry(&withCurrentLimits), nullptr);
}

TEST_F(Comparison, ComparesASharedSupportOnceAndALongChainWithoutADeepStack) {
  constexpr int length = 30000;
  const HyxPCurve* curves[2];
  for (int i = 0; i < 2; ++i) {
    Creator& place = i == 0 ? creator : otherCreator;
    HyxSurface* const pipe = Pipe(place);
    auto* curve = static_cast<HyxPCurve*>(PLineOn(place, pipe));
    // Each curve trims the one before it to unchanged limits, and all lie on the same pipe. A
    // comparison that called itself for each link would nest 30000 deep.
    for (int k = 0; k < length; ++k) curve = place.CreateTrimmedPCurve(pipe, curve, curve->GetLimits());
    curves[i] = curve;
  }
  EXPECT_EQ(CompareIn(withCurrentLimits, curves[0], curves[1], false, false), HyxCompareSame);
  // One entry for each of the 30000 trimmed pairs, one for the lines at the bottom and one for the
  // pipes. A higher count would mean that the shared pipes had been stored more than once.
  EXPECT_EQ(withCurrentLimits.GetNumCacheElements(), length + 2);

  // What it has compared may go before it.
  HyxCloseQelContainer(factory);
  // The context still knew this pair as the same before the container was closed and must not
  // repeat that.
  EXPECT_EQ(CompareIn(withCurrentLimits, curves[0], curves[1], false, false), HyxCompareInvalidInput);
}

// The record of a context that knows the outcome of a pair of points, two of curves and one of surfaces.
class ComparisonRecord : public Comparison {
protected:
  using Bytes = std::vector<unsigned char>;

  ComparisonRecord() {
    HyxCurve* const arc = creator.CreateCircle(2, {}, 0, 3);
    HyxCurve* const shorter = creator.CreateCircle(2, {}, 0, 2);
    // In this order the outcomes are different, larger (0 to 3 against 0 to 2), different and the
    // same. The tests below refer to the last pair by its index.
    pairs = {{creator.CreateCartesianPoint(1, 2, 3), creator.CreateCartesianPoint(1, 2, 4)},
             {arc, shorter},
             {shorter, creator.CreateLine(HyxMathO, HyxMathI)},
             {Pipe(creator), Pipe(creator)}};
    // The switches come before the comparisons because changing one empties the context, as the
    // test of reading back expects of its copy.
    withMaximalLimits.SetCheckCurrentLimits(true);
    withMaximalLimits.SetCheckExtrapolatedGeometry(true);
    // Compared the other way round than the tests ask later, so the stored outcomes have to be
    // turned when they are looked up.
    for (const auto& [first, second] : pairs) CompareIn(withMaximalLimits, second, first, true, true);
    CompareIn(withMaximalLimits, arc, otherCreator.CreateCircle(2), true, true);   // no part of the record

    HyxQelStream stream;
    withMaximalLimits.Stream(stream);
    record.resize(stream.GetLength());
    HyxQelStream::u64 copied;
    stream.GetMemoryCopy(record.size(), record.data(), copied);
  }

  // The stream works on the bytes of the parameter, which last until the call is over. The
  // references in the record are resolved in the first factory.
  void Read(HyxCompareContext& context, Bytes bytes) const {
    HyxQelStream stream(bytes.data(), bytes.size());
    context.UnStream(factory, stream);
  }
  std::vector<int> CheckSums(const HyxCompareContext& context) const {
    HyxRawCollint values;
    EXPECT_TRUE(context.ComputeCheckSumValues(factory, values));
    // The collection counts from 1, so its first value is at index 1 and the range ends Size()
    // values later. It must not be empty.
    return {&values[1], &values[1] + values.Size()};
  }

  std::vector<std::pair<HyxGeometry*, HyxGeometry*>> pairs;
  Bytes record;
};

TEST_F(ComparisonRecord, IsReadBackIntoAContextThatAnswersAlike) {
  // A tolerance other than the recorded one shows that reading replaces it.
  HyxCompareContext read(nullptr, 1);
  // Has to be set before reading, since the list of equal pairs is filled while the record is
  // read.
  read.SetStoreSameComparedGeometries(true);
  Read(read, record);
  EXPECT_EQ(read.GetTolerance(), tolerance);
  EXPECT_EQ(read.GetCurrentLevel(), GetNuvQelLevel());
  EXPECT_TRUE(read.GetCheckCurrentLimits() && read.GetCheckCircleMaxLimits() && read.GetCheckMaximumLimits() &&
              read.GetCheckExtrapolatedGeometry());
  EXPECT_EQ(read.GetNumCacheElements(), 4);
  EXPECT_EQ(CheckSums(read), (std::vector{1, 2, 1, 0, 1, 2, 0, 0, 0, 1}));
  // The writing context also knows the pair that reaches into the other factory, but the sums for
  // this factory leave it out.
  EXPECT_EQ(CheckSums(withMaximalLimits), CheckSums(read));

  for (const auto& [first, second] : pairs) {
    HyxCompareResult known, again;
    EXPECT_TRUE(withMaximalLimits.GetComparison(first, second, known) && read.GetComparison(first, second, again));
    EXPECT_EQ(known.GetOutcome(), again.GetOutcome());
  }
  HyxGeometry *first, *second;
  EXPECT_EQ(read.GetNumSameComparedGeometries(), 1);
  read.GetSameComparedGeometries(0, first, second);
  // The pair was compared with its members swapped, so the order in which it comes back is left
  // open.
  EXPECT_TRUE(std::minmax(first, second) == std::minmax(pairs[3].first, pairs[3].second));

  HyxCompareContext copy = read;
  // Changing a switch makes the outcomes obsolete and must empty the copy, but not the context it
  // was copied from.
  copy.SetCheckMaximumLimits(false);
  EXPECT_EQ(copy.GetNumCacheElements() + copy.GetNumSameComparedGeometries(), 0);
  EXPECT_EQ(read.GetNumCacheElements(), 4);
}

TEST_F(ComparisonRecord, LeavesTheContextAsItWasWhenItIsDamaged) {
  std::vector<Bytes> damaged;
  // Takes each shorter beginning of the record, from no bytes to all but the last, so that reading
  // breaks off at each possible place.
  for (size_t length = 0; length < record.size(); ++length)
    damaged.emplace_back(record.begin(), record.begin() + length);
  // The record ends with four pairs of 10 bytes, preceded by three counts of 4 bytes for points,
  // curves and surfaces. This is where the count of points starts, lowest byte first, so 0x80 in
  // its fourth byte makes it negative.
  const size_t counts = record.size() - 4 * 10 - 3 * 4;
  for (const auto& [position, byte] :
       std::vector<std::pair<size_t, int>>{{0, 0},   // the version
                                           {0, 8},
                                           {9, 0xFF},            // the tolerance
                                           {counts, 2},          // too many points
                                           {counts + 3, 0x80},   // a negative number of them
                                           {record.size() - 2, 7},
                                           {record.size() - 1, 0xFF}}) {
    damaged.push_back(record);
    damaged.back()[position] = static_cast<unsigned char>(byte);
  }
  for (const Bytes& bytes : damaged) {
    EXPECT_EQ(ErrorOf([&] { Read(withCurrentLimits, bytes); }), "HyxMathStreamError") << bytes.size();
    // One context goes through all the damaged records. The intact record would bring outcomes,
    // another switch and a configuration, so these checks show whether a failed reading left a
    // part of it behind.
    EXPECT_EQ(withCurrentLimits.GetNumCacheElements(), 0);
    EXPECT_FALSE(withCurrentLimits.GetCheckMaximumLimits());
    EXPECT_EQ(withCurrentLimits.GetConfig(), nullptr);
  }
}

TEST_F(ComparisonRecord, OfTheFirstVersionHoldsOnlyTheTolerance) {
  // The version and the tolerance take up the first 10 bytes. With the newer version number, this
  // same beginning is among the damaged records above.
  Bytes first(record.begin(), record.begin() + 10);
  first[0] = 1;
  // Read into the context that has its switches on, so that those the old record lacks must be
  // turned off and not just left alone.
  Read(withMaximalLimits, first);
  EXPECT_TRUE(withMaximalLimits.GetCheckCurrentLimits());
  EXPECT_FALSE(withMaximalLimits.GetCheckCircleMaxLimits() || withMaximalLimits.GetCheckMaximumLimits() ||
               withMaximalLimits.GetCheckExtrapolatedGeometry());
}

}
