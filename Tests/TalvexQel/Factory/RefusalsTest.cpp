// What each creator refuses: what is given, which error with which parameters comes back, and that nothing was created.
#include "HyxAdjustedMapX.h"
#include "HyxGuards.h"
#include "HyxLinearMapX.h"
#include "HyxListOfHyxPoints.h"
#include "HyxMathPolynomX.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Definitions.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Nurbs.h"
#include "TalvexQel/Splines.h"
#include <array>
#include <climits>
#include <limits>

namespace {

using Input = HyxTalvexInputError;
using Internal = HyxTalvexInternalError;
// Ordered comparisons with it are false, so a check that only refuses what lies below a bound
// would let it pass. The rows for radii, weights and tolerances therefore expect the same error as
// for a value that is too small. The spline law through one value passes it too, yet expects the
// count of 1 to be refused, so there the count has to be checked before the values.
constexpr double notANumber = std::numeric_limits<double>::quiet_NaN();

// A factory, and the supports that creations may take.
struct Given {
  // The test fills this struct as an aggregate and gives only this member; the initializers below
  // then run in the order of declaration. So creator has to stay first, floor has to come before
  // corner and pCircle, ring before edge, and the three curves before the mappings that point to
  // them. Moving a member above one that it uses would read it before it is set.
  Creator& creator;
  HyxSurface* const floor = creator.CreatePlane(HyxMathOIJ);
  const HyxSurParam corner = floor->CreateParam(0, 0);
  HyxPCurve* const pCircle = creator.CreatePCircle(1, corner, floor);
  // At parameter 1 ramp gives 1 and steepRamp gives 1e9. An equation made of ramp alone stays
  // inside the model from 0 to 1, while one with steepRamp leaves it although its limits are in
  // order, so only the position can be refused.
  const HyxMathLinearX ramp{0, 1}, steepRamp{0, 1e9};
  // The line lies on the K axis through the origin. Extruded along K or turned about that axis it
  // sweeps no area, and that is what the rows on swept surfaces need. As a valid curve of length 1
  // it also serves where a row wants something that doesn't run alongside a circle.
  HyxCurve* const onAxis = creator.CreateLineBasic(HyxMathO, HyxMathPoint(0, 0, 1));
  // Parameters on these circles are lengths: radius 2 gives 0 to 4 pi, about 12.57, and radius 3
  // gives 0 to 6 pi, about 18.85. The numbers in the mappings and in the rows that go past the end
  // of a curve depend on this, such as 20 on ring and 30 on otherRing. Another radius would need
  // other numbers there.
  HyxCurve* const ring = creator.CreateCircle(2);
  HyxCurve* const otherRing = creator.CreateCircle(3);
  // The edge is made from ring and not from otherRing, so a point given on otherRing has to be
  // refused as lying on a curve that is not in the edge.
  HyxEdgeCurve* const edge = creator.CreateSimCurve(ring);
  HyxSurface* const sheet = Sheet::Create(creator);
  // This mapping names ring alone. Put before and after toOther, it brings the reference curve in
  // twice without repeating otherRing.
  const HyxMapX ofRing{ring};
  // The range 0 to 12 on ring goes with 0 to 18 on otherRing, and 2/3 leads from the second back
  // to the first: 18 * 2/3 = 12. Both ranges end a little before the full turn, at 12.57 and
  // 18.85, so the mapping is accepted by itself and a row can spoil one thing around it.
  const HyxLinearMapX toOther{ring, 0, 12, otherRing, 0, 18, 0, 2 / 3.0, 0};
  // Its first curve is onAxis, while toOther starts from ring. Each mapping is in order by itself,
  // but together they have no common reference curve.
  const HyxLinearMapX fromAxis{onAxis, 0, 1, ring, 0, 1, 0, 1, 0};
};

struct Row {
  const char* name;
  // The call is only stored while the table is made. It runs later under Caught, so that the test
  // can compare the contents of the factory right after each single creation.
  std::function<void(Given&)> create;
  // The whole text has to match, so a row fails when nothing is refused and also when a different
  // check answers first.
  std::string error;
};

// Class, identifier and message go into one string, so the parameters of an error count as far as
// its message shows them. A null error gives "none", which can't be mistaken for a text that
// starts with a class name, so a creation that is accepted by mistake fails its row.
std::string TextOf(const HyxKept<HyxError>& error) {
  return error ? std::string(error->IsA()) + " " + std::to_string(error->GetId()) + ": " +
                     error->GetNLSMessage().CastToCharPtr()
               : "none";
}

// The expected error is built straight from its key and parameters, without calling a creator, and
// goes through the same TextOf as the caught one, so the rows need not repeat the wording of
// messages. The class name is part of the text, so a row that expects something other than an
// input error has to name the class, as in Raises<Internal>. Where a row puts a key in braces with
// a second string, the two together form the HyxErrorOrigin.
template <class Error = Input, class... T> std::string Raises(const HyxErrorOrigin& key, const T&... parameters) {
  return TextOf(HyxKept<HyxError>(Error::Make(key, parameters...)));
}

// The error is really raised with this reason and caught again, so the expected text is made from
// a thrown error just as the actual one is. The rows then only need the reason, not the class or
// identifier that goes with it.
std::string MathRaises(const char* reason) {
  return TextOf(Caught([&] { HyxMathRaiseInputError(reason); }));
}

// The line and circle rows look only at the error and at the contents of the factory, never at
// this object, so they can share it.
HyxCrvLimits unusedLimits;

void CreateCircleThrough(Given& given, const std::vector<HyxMathPoint>& points) {
  // The number of points is passed on as it is, so two points arrive as a count of 2 and are
  // refused for that. Three points pass the count and fail by their position: (2, 4, 6) is twice
  // (1, 2, 3), so the directions from the first point, the origin, are parallel. With a coordinate
  // that is not a number the same refusal is expected.
  const HyxMathSetOfPoints set(static_cast<int>(points.size()), points.data());
  given.creator.CreateCircle(&set, unusedLimits);
}

void CreateMacroPointOfNull(Given& given) {
  HyxListPtrHyxPoint points;
  // The list gets one entry, which is null. That differs from an empty list, so the error has to
  // name the point and not a number of points.
  points.Append(nullptr);
  given.creator.CreateMacroPoint(points);
}

// The definitions lie on the stack, so it would show if a refused creation deleted one.
void CreateMovedCurve(Given& g, HyxCurve* base, const HyxMathVector& move) {
  // What is wrong lies inside the definition and not in an argument of the creator: one row gives
  // a null base, another a move with a coordinate that is not a number. The empty braces leave the
  // matrix at its default, so move is all that changes.
  HyxProcLinearTransfoDef definition(base, {{}, move});
  g.creator.CreateProcCurve(&definition);
}
void CreateOffsetProfile(Given& g, const HyxMathVector& direction, double uMax) {
  // Direction and interval are spoiled one at a time. The row on the direction ends the interval
  // at 2, and the row on the interval takes the plain direction K and an infinite end, so each
  // error can only come from the value that its row names.
  HyxProcOffsetTabProfileDef definition(g.ring, direction, 1, 0, uMax);
  g.creator.CreateProcCurve(&definition);
}
void CreateInOtherParameters(Given& g, const HyxMathTransformation2D& map, const HyxSurLimits& limits) {
  // The rows spoil either the limits or the map. With the map {1, 1, 1, 1, 0, 0} the determinant
  // is 1 * 1 - 1 * 1 = 0, so the whole parameter plane falls onto one line of the base and no
  // surface is left. With skew the map is usable, but the full limits of sheet then lead outside
  // sheet.
  HyxProcSurfaceLinear2D definition(g.sheet, map, limits);
  g.creator.CreateProcSurface(&definition);
}
void CreateOnForeignLink(Given& g, HyxSurface* computed) {
  HyxGeoFactory* const other = HyxCreateQelContainer();
  // This closes the other container also when the refusal is thrown. It has to stand before the
  // definition: locals are destroyed in reverse order, so the definition, which links to a plane
  // in that container, goes first and the container after it.
  const HyxAtScopeEnd close([other] { HyxCloseQelContainer(other); });
  MadeDefinition definition([&] { return Sheet::Create(g.creator); },
                            {g.ring, Creator::GetFactoryProtectedInterface(other)->CreatePlane()});
  // A null surface leaves the definition without a result, and sheet gives it one that belongs to
  // the right factory. Both must be refused, because one of the links leads to another factory
  // whether or not the surface has been computed.
  definition.SetSurface(computed);
  g.creator.CreateSpecSurface(&definition);
}
void CreateMovedSurface(Given& g, HyxSurface* base, HyxMathTransformation move) {
  // The rows give a null surface with a usable transformation, or sheet with one that can't be
  // used: a scaling by 0, which takes every point to the origin, and a move by 1e9, which is
  // regular but leaves the model.
  g.creator.CreateLinearTransfoSurface(move, base);
}

void CreateQuinticWith(Given& given, const std::function<void(Nodes&)>& change) {
  // The nodes start out complete and usable, and change spoils one part of them, such as emptying
  // the second derivatives, before the spline is made. So the error can be put down to that one
  // change. The nodes are local, and a change doesn't carry over to the next row.
  Nodes nodes;
  change(nodes);
  nodes.MakeQuintic(given.creator);
}

void CreateCubicOf(Given& given, const HyxMathSetOfPointsNDWithVectors& set) {
  // The creator gets no second object here, only the set with its tangents. The rows vary the set
  // alone: tangents with two coordinates instead of three, or a single node, which leaves no
  // interval for a curve.
  given.creator.CreateSplineCurve(&set, nullptr);
}

using Mappings = std::vector<const HyxMapX*>;
void CreateEdge(Given& g, Mappings mappings, double tolerance = 0) {
  // The creator gets the bare array and its length, so an empty list arrives as a count of 0 and a
  // null entry stays in its place. The first curve of the first mapping is the reference curve
  // that the later mappings must share. The mappings themselves are only pointed to and have to
  // live until the call returns.
  g.creator.CreateIntCurve(static_cast<int>(mappings.size()), mappings.data(), tolerance);
}

void CreateEdgeInOtherFactory(Given& g) {
  HyxGeoFactory* const other = HyxCreateQelContainer();
  // The container must be closed on the way out of the throw as well, and after toForeign is gone,
  // which the order of these declarations ensures. An edge that took the foreign line would be
  // left with a curve from a closed container, which is why it matters that the creation is
  // refused.
  const HyxAtScopeEnd close([other] { HyxCloseQelContainer(other); });
  // The first curve is ring, from the right factory, and only the second is foreign. So it isn't
  // enough for the creator to look at the reference curve.
  const HyxLinearMapX toForeign(g.ring, 0, 1, other->CreateLine(HyxMathO, HyxMathI), 0, 1, 0, 1, 0);
  CreateEdge(g, {&toForeign});
}

// A list of curves of which each describes the whole edge.
struct Sides {
  // The three lists run in parallel: element i of each belongs to the same curve. Rows that drop
  // or add an element break this on purpose, and the number of curves is then what the other two
  // are measured against.
  std::vector<HyxCurve*> curves;
  std::vector<HyxCrvLimits> limits;
  std::vector<int> orientations;
  double tolerance = 0;

  // The start is a valid edge of two full circles that run the same way. The limits are read from
  // the curves in the loop, so they fit each circle although the two have different lengths.
  explicit Sides(const Given& given) : curves{given.ring, given.otherRing}, orientations{1, 1} {
    for (const HyxCurve* curve : curves) limits.push_back(curve->GetLimits());
  }
};
void CreateEdgeWith(Given& g, const std::function<void(Sides&)>& change) {
  Sides sides(g);
  // The change has to be finished before the lists below are made. They are filled from these
  // vectors, and the list of limits holds addresses of their elements, which a later push_back
  // could leave dangling.
  change(sides);
  HyxListPtrHyxCurve curves(sides.curves.data(), int(sides.curves.size()));
  HyxListPtrHyxCrvLimits limits;
  // Only addresses are appended, so sides must outlive the call. The loop takes references for the
  // same reason: with copies, each address would belong to a variable that ends with its pass.
  for (HyxCrvLimits& ofCurve : sides.limits) limits.Append(&ofCurve);
  HyxRawCollint orientations(sides.orientations.data(), int(sides.orientations.size()));
  g.creator.CreateSimCurve(curves, limits, orientations, sides.tolerance);
}

void CreateMergedBy(Given& g, const std::vector<std::array<double, 2>>& couples) {
  // The set has dimension 2 and starts without points. AddPoint gets a bare pointer and so reads
  // two numbers, which is just what each couple holds.
  HyxMathSetOfPointsND set(2, 0);
  for (const auto& couple : couples) set.AddPoint(couple.data());
  // A couple gives a parameter on ring first and one on otherRing second, in the order of the
  // curves here. Both curves come with their full limits, so a row can only go wrong by its
  // couples: a single one, or one like 12 with something that is not a number.
  g.creator.CreateMergedCurve(g.ring, g.ring->GetLimits(), g.otherRing, g.otherRing->GetLimits(), set, 0);
}

void CreatePointAt(Given& g, const HyxCurve* curve, double t, int count = 1) {
  const HyxCrvParam at({t, 1}, nullptr);
  // Both arrays hold the same entry twice and count says how many are used. With 1 it is a plain
  // point, with 2 the same curve comes twice. A larger count would read past the arrays.
  const HyxCurve* const curves[] = {curve, curve};
  const HyxCrvParam positions[] = {at, at};
  g.creator.CreatePointOnEdgeCurve(count, curves, positions, g.edge);
}

// The table is made after the test has recorded the contents of the factory, so building it must
// not create geometry there; the creations wait in their lambdas. The expected bounds follow from
// the other arguments. An arc from 1 to 8 exceeds one turn, since it may end at 1 + 2 pi at most,
// about 7.28. A torus with radii 1 and 2 meets its axis where 1 + 2 cos(a) = 0, so its minor angle
// must stay within acos(-0.5), or 120 degrees, to either side.
std::vector<Row> Rows() {
  // clang-format off
  return {
      // Points.
      {"point outside the model", [](Given& g) { g.creator.CreateCartesianPoint(0, 1e9, 0); },
       Raises(Input::InvalidInputObjectNotInInfiniteBox, "Point")},
      {"point that is not a number", [](Given& g) { g.creator.CreateCartesianPoint(0, 0, notANumber); },
       Raises(Input::InvalidInputObjectNotInInfiniteBox, "Point")},
      {"point on no curve", [](Given& g) { g.creator.CreatePointOnCurve(HyxCrvParam(), nullptr); },
       Raises(Input::InvalidPointer, "Curve")},
      {"point on no surface", [](Given& g) { g.creator.CreatePointOnSurface(HyxSurParam(), nullptr); },
       Raises(Input::InvalidPointer, "Surface")},
      {"orientable of nothing", [](Given& g) { g.creator.CreateOrientable(nullptr, 1); },
       Raises(Input::InvalidPointer, "Geometry")},

      // Laws.
      {"law on a reversed range", [](Given& g) { g.creator.CreateConstantLaw(1, 2, 0); },
       Raises(Input::BadOrder, "Start parameter", "smaller than", "End parameter")},
      {"law on a range without length", [](Given& g) { g.creator.CreateSTypeLaw(0, 1, 0, 0, 1e-200, 0); },
       Raises(Input::NonIncreasingValues, "Law range")},
      {"law that ends on no number", [](Given& g) { g.creator.CreateLinearLaw(0, notANumber, 0, 1); },
       Raises(Input::InvalidInputValueBeetweenR, "End value", -HyxMathInfinite, HyxMathInfinite)},
      {"spline law through one value", [](Given& g) { g.creator.CreateSplineLaw(1, &notANumber, &notANumber); },
       Raises(Input::InvalidInputValueLargerThanI, "Number of values", 1)},
      {"spline law without values", [](Given& g) { g.creator.CreateSplineLaw(2, std::array{0., 1.}.data(), nullptr); },
       Raises(Input::InvalidPointer, "Values")},
      {"spline law with a parameter twice",
       [](Given& g) { g.creator.CreateSplineLaw(3, std::array{0., 1., 1.}.data(), std::array{0., 1., 2.}.data()); },
       Raises(Input::NonIncreasingValues, "Parameters")},
      {"composite law of no functions", [](Given& g) { g.creator.CreateCompositeLaw(0, nullptr, nullptr); },
       Raises(Input::InvalidInputValueLargerThanI, "Number of functions", 0)},
      {"composite law of a null function", [](Given& g) {
         // The empty braces fill the array with one null pointer. The count of 1 and the two ends
         // 0 and 1 fit together, so the function is all that is wrong. Both arrays are temporaries
         // that live until the call is over.
         g.creator.CreateCompositeLaw(1, std::array{0., 1.}.data(), std::array<const HyxMathFunctionX*, 1>{}.data());
       },
       Raises(Input::InvalidPointer, "Function")},
      {"extrapolation of no law", [](Given& g) { g.creator.CreateC2ExtrapolationCompositeLaw(nullptr, 0, 1, 0); },
       Raises(Input::InvalidPointer, "Law")},

      // What the creators check themselves.
      {"line without length", [](Given& g) { g.creator.CreateLine({1, 2, 3}, {1, 2, 3}, unusedLimits); },
       Raises(Input::InvalidInputValueLargerThanR, "Line length", 0.0)},
      {"unlimited line whose squared length is 0",
       [](Given& g) { g.creator.CreateLine(HyxMathO, {1e-170, 0, 0}, unusedLimits); },
       Raises(Input::InvalidInputValueLargerThanR, "Line length", 0.0)},
      {"circle through two points", [](Given& g) { CreateCircleThrough(g, {{0, 0, 0}, {1, 0, 0}}); },
       Raises(Input::InvalidInputValueLargerThanI, "Number of points", 2)},
      {"circle through collinear points", [](Given& g) { CreateCircleThrough(g, {{0, 0, 0}, {1, 2, 3}, {2, 4, 6}}); },
       MathRaises("The directions of a plane are parallel")},
      {"circle through no number", [](Given& g) { CreateCircleThrough(g, {{0, 0, 0}, {1, 2, 3}, {notANumber, 0, 0}}); },
       MathRaises("The directions of a plane are parallel")},
      {"p-circle through a point twice", [](Given& g) { g.creator.CreatePCircle({0, 0}, {1, 2}, {1, 2}); },
       MathRaises("The points of an arc lie on one line")},
      {"2D point beyond the datum plane", [](Given& g) { g.creator.CreatePointOnSurface(HyxMathPoint2D(1e9, 2)); },
       Raises<Internal>(Internal::PointSurfaceProjectionFailed, 1e9, 2.0, 0.0)},
      {"2D line beyond the datum plane", [](Given& g) { g.creator.CreatePLine({0, 0}, {1e9, 2}); },
       Raises<Internal>(Internal::PointSurfaceProjectionFailed, 1e9, 2.0, 0.0)},
      {"macro point of a null point", CreateMacroPointOfNull,
       Raises(Input::InvalidPointer, "Point")},

      // Lines and conics.
      {"line whose squared length is 0",
       [](Given& g) { g.creator.CreateLineBasic(HyxMathO, HyxMathPoint(1e-170, 0, 0)); },
       Raises(Input::InvalidInputValueLargerThanR, "Line length", 0.0)},
      {"line that ends outside the model",
       [](Given& g) { g.creator.CreateLineBasic(HyxMathO, HyxMathPoint(2e6, 0, 0)); },
       Raises(Input::InvalidInputObjectNotInInfiniteBox, "Point")},
      {"line that passes the model by", [](Given& g) { g.creator.CreateLine(HyxMathPoint(0, 2e6, 0), HyxMathI); },
       Raises(Input::InvalidInputObjectNotInInfiniteBox, "Point")},
      {"circle below the resolution", [](Given& g) { g.creator.CreateCircle(9e-4); },
       Raises(Input::InvalidInputValueLargerThanR, "Radius", 1e-3)},
      {"circle whose radius is not a number", [](Given& g) { g.creator.CreateCircle(notANumber); },
       Raises(Input::InvalidInputValueLargerThanR, "Radius", 1e-3)},
      {"circle around a point outside the model",
       [](Given& g) { g.creator.CreateCircle(1, {{2e6, 0, 0}, HyxMathI, HyxMathJ}); },
       Raises(Input::InvalidInputObjectNotInInfiniteBox, "Point")},
      {"arc of more than a turn", [](Given& g) { g.creator.CreateCircle(1, {}, 1, 8); },
       Raises(Input::InvalidInputValueBeetweenR, "End angle (radians)", 1.0, 1 + Hyx2PI)},
      {"ellipse with its radii exchanged", [](Given& g) { g.creator.CreateEllipse(2, 3); },
       Raises(Input::InvalidInputValueBeetweenR, "Minor radius", 1e-3, 2.0)},
      {"parabola without focal distance", [](Given& g) { g.creator.CreateParabola(0, {}); },
       Raises(Input::InvalidInputValueLargerThanR, "Focal distance", 1e-3)},
      {"hyperbola with a negative radius", [](Given& g) { g.creator.CreateHyperbola(1, -1, {}); },
       Raises(Input::InvalidInputValueLargerThanR, "Minor radius", 1e-3)},
      {"helix that starts on its axis", [](Given& g) { g.creator.CreateHelix({}, {5, 0, 0}, 0, 9, 1, 1, 0); },
       Raises(Input::InvalidInputValueLargerThanR, "Radius", 1e-3)},
      {"helix that is a circle", [](Given& g) { g.creator.CreateHelix({}, {0, 1, 0}, 0, 9, 0, 1, 0); },
       Raises(Input::InvalidInputValueLargerThanR, "Pitch", 1e-3)},
      {"helix without orientation", [](Given& g) { g.creator.CreateHelix({}, {0, 1, 0}, 0, 9, 1, 0, 0); },
       Raises(Input::InvalidInputOrientation)},
      {"helix that ends before it starts", [](Given& g) { g.creator.CreateHelix({}, {0, 1, 0}, 9, 0, 1, 1, 0); },
       Raises(Input::BadOrder, "Start angle", "smaller than", "End angle")},
      {"helix that narrows through its axis", [](Given& g) { g.creator.CreateHelix({}, {0, 1, 0}, 0, 9, 1, 1, -1); },
       Raises(Input::InvalidInputValueBeetweenR, "End angle (radians)", -1e6 * Hyx2PI, 0.999 * Hyx2PI)},

      // NURBS.
      {"NURBS curve with a point too few",
       [](Given& g) { Wave.With([](Nurbs& n) { n.points.pop_back(); }).MakeCurve(g.creator); },
       Raises(Input::InvalidInputValueBeetweenI, "Number of control points", 8, 8)},
      {"NURBS curve with a point that is not a number",
       [](Given& g) { Wave.With([](Nurbs& n) { n.points[7].y = notANumber; }).MakeCurve(g.creator); },
       Raises(Input::InvalidInputObjectNotInInfiniteBox, "Point")},
      {"NURBS curve with a weight of 0",
       [](Given& g) { Loop.With([](Nurbs& n) { n.weights.back() = 0; }).MakeCurve(g.creator); },
       Raises(Input::InvalidInputValueLargerThanR, "Weight", 0.0)},
      {"NURBS curve with a weight of next to nothing",
       [](Given& g) { Loop.With([](Nurbs& n) { n.weights.back() = 1e-110; }).MakeCurve(g.creator); },
       Raises(Input::InvalidInputValueLargerThanR, "Weight", 1e-30 * std::ranges::max(Loop.weights))},
      {"rational curve without weights", [](Given& g) {
         // Degree 1 without inner knots takes two control points, and two are given. So the
         // numbers agree, and the call fails only because it claims to be rational and has no
         // weights.
         g.creator.CreateNurbsCurve(HyxKnotVector(1), true, HyxMathSetOfPoints(2), nullptr, HyxParameterizationNew);
       },
       Raises(Input::InvalidPointer, "Weights")},
      {"NURBS curve on a knot vector that is not clamped", [](Given& g) {
         // A clamped end of degree 2 needs multiplicity 3, one more than the degree, and this knot
         // is set to 2. The 3 in the expected error is that required multiplicity.
         HyxKnotVector knots(2); knots.SetKnotMultiplicity(1, 2); g.creator.CreateNurbsCurve(knots, false,
                             HyxMathSetOfPoints(3), nullptr, HyxParameterizationNew);
       },
       Raises(Input::InvalidInputNonPeriodicMultiplicities, 3)},
      {"periodic NURBS curve with a huge degree for its points", [](Given& g) {
         // The degree is one above the highest that the error names, 316, so this row sits right
         // at the bound. The knot vector is periodic and made for 5 points, and 5 are given, so
         // the number of points can't be what is refused.
         g.creator.CreateNurbsCurve(HyxKnotVector(317, true, 5, 0.0, 1.0), false, HyxMathSetOfPoints(5), nullptr,
                                    HyxParameterizationNew);
       },
       Raises(Input::InvalidInputValueBeetweenI, "Degree", 1, 316)},
      {"p-NURBS without a surface", [](Given& g) { Track.MakeOn(g.creator, nullptr); },
       Raises(Input::InvalidPointer, "Surface")},
      {"NURBS surface with its directions exchanged", [](Given& g) {
         // Degree 1 in u takes 2 points and degree 2 in v takes 3, but the grid has 3 by 2. The
         // total of 6 is right either way, so the creator has to check each direction by itself; u
         // comes first in the error.
         g.creator.CreateNurbsSurface(HyxKnotVector(1), HyxKnotVector(2), false, HyxMathGridOfPoints(3, 2), nullptr,
                                      HyxParameterizationNew);
       },
       Raises(Input::InvalidInputValueBeetweenI, "Number of control points in u", 2, 2)},
      {"NURBS surface with a weight that is not a number",
       [](Given& g) { Dome.With([](Nurbs& n) { n.weights.back() = notANumber; }).MakeSurface(g.creator); },
       Raises(Input::InvalidInputValueLargerThanR, "Weight", 0.0)},

      // Bezier curves and splines.
      {"Bezier curve of degree 0", [](Given& g) { g.creator.CreateBezierCurve(7, 0, BezierPoints); },
       Raises(Input::InvalidInputValueLargerThanI, "Degree", 0)},
      {"Bezier curve with an arc of degree 0",
       [](Given& g) { g.creator.CreateBezierCurve(7, 2, std::array{3, 0}.data(), BezierPoints); },
       Raises(Input::InvalidInputValueLargerThanI, "Degree", 0)},
      {"Bezier curve of the highest degree",
       [](Given& g) { g.creator.CreateBezierCurve(7, 2, std::array{3, INT_MAX}.data(), BezierPoints); },
       Raises(Input::InvalidInputValueBeetweenI, "Degree", 1, 32766)},
      {"Bezier curve of one point", [](Given& g) { g.creator.CreateBezierCurve(1, BezierPoints); },
       Raises(Input::InvalidInputValueLargerThanI, "Number of control points", 1)},
      {"Bezier curve whose points fill no arc", [](Given& g) { g.creator.CreateBezierCurve(4, 4, BezierPoints); },
       Raises(Input::InvalidInputValueLargerThanI, "Number of arcs", 0)},
      {"Bezier curve with a point too few",
       [](Given& g) { g.creator.CreateBezierCurve(7, 3, BezierDegrees, BezierPoints); },
       Raises(Input::InvalidInputValueLargerThanI, "Number of control points", 7)},
      {"Bezier curve without points", [](Given& g) { g.creator.CreateBezierCurve(4, nullptr); },
       Raises(Input::InvalidPointer, "Control points")},
      {"Bezier curve with a point that is not a number",
       [](Given& g) { g.creator.CreateBezierCurve(2, std::array{HyxMathO, HyxMathPoint(0, notANumber, 0)}.data()); },
       Raises(Input::InvalidInputObjectNotInInfiniteBox, "Point")},
      {"spline with tangents in the plane", [](Given& g) { CreateCubicOf(g, Stations.WithTangents({0, 1})); },
       Raises<Internal>(Internal::ObjectCreationFailed, "HyxSplineCurve")},
      {"spline with one tangent", [](Given& g) { CreateCubicOf(g, Nodes(std::vector{1.0}).WithTangents({0, 1, 2})); },
       Raises<Internal>(Internal::ObjectCreationFailed, "HyxSplineCurve")},
      {"spline through points of one dimension",
       [](Given& g) { g.creator.CreateSplineCurve(&Stations.params, 0, 0, 0, nullptr); },
       Raises<Internal>(Internal::ObjectCreationFailed, "HyxSplineCurve")},
      {"spline through a coordinate that the points lack",
       [](Given& g) { g.creator.CreateSplineCurve(&Stations.values, 0, 1, 6, nullptr); },
       Raises<Internal>(Internal::ObjectCreationFailed, "HyxSplineCurve")},
      {"spline with a parameter twice", [](Given& g) { Nodes({1, 2, 2}).MakeCubic(g.creator); },
       Raises(Input::NonIncreasingValues, "Parameters")},
      {"quintic of a coordinate that the sets lack", [](Given& g) { Stations.MakeQuintic(g.creator, 0, 6); },
       Raises(Input::InvalidInputValueBeetweenI, "Coordinate index", 0, 5)},
      {"quintic with too few derivatives",
       [](Given& g) { CreateQuinticWith(g, [](Nodes& n) { n.second.RemoveAll(); }); },
       Raises(Input::InvalidInputValueBeetweenI, "Number of points", 5, 5)},
      {"quintic with a derivative that is not a number",
       [](Given& g) { CreateQuinticWith(g, [](Nodes& n) { n.first.SetPoint(4, std::vector(6, notANumber).data()); }); },
       Raises(Input::InvalidInputValueBeetweenR, "First derivative", -HyxMathInfinite, HyxMathInfinite)},
      {"quintic with parameters of six dimensions",
       [](Given& g) { CreateQuinticWith(g, [](Nodes& n) { n.params = n.values; }); },
       Raises(Input::InvalidInputValueBeetweenI, "Dimension of the parameters", 1, 1)},
      {"quintic without derivatives",
       [](Given& g) { g.creator.CreateSplineCurve(&Stations.params, &Stations.values, nullptr, nullptr, 0, 1, 2); },
       Raises(Input::InvalidPointer, "First derivatives")},
      {"p-spline at one parameter", [](Given& g) { Nodes(std::vector{1.0}).MakeQuinticOn(g.creator, g.floor); },
       Raises<Internal>(Internal::ObjectCreationFailed, "HyxPSpline")},
      {"p-spline through a negative coordinate index",
       [](Given& g) { g.creator.CreatePSpline(&Stations.values, -1, 0, nullptr, g.floor); },
       Raises<Internal>(Internal::ObjectCreationFailed, "HyxPSpline")},
      {"p-spline without a surface", [](Given& g) { Stations.MakeCubicOn(g.creator, nullptr); },
       Raises(Input::InvalidPointer, "Surface")},
      {"generic ruled surface whose second border the sets lack", [](Given& g) { Stations.MakeRuled(g.creator, 4); },
       Raises(Input::InvalidInputValueBeetweenI, "End offset", 0, 3)},

      // Curves on surfaces.
      {"p-line without a surface",
       [](Given& g) { g.creator.CreatePLine(g.corner, g.floor->CreateParam(1, 0), nullptr); },
       Raises(Input::InvalidPointer, "Surface")},
      {"p-line without length",
       [](Given& g) { g.creator.CreatePLine(g.corner, g.floor->CreateParam(1e-170, 0), g.floor); },
       Raises(Input::InvalidInputValueLargerThanR, "Line length", 0.0)},
      {"p-line to no number",
       [](Given& g) { g.creator.CreatePLine(g.corner, g.floor->CreateParam(0, notANumber), g.floor); },
       Raises(Input::InvalidInputObjectNotInInfiniteBox, "Point")},
      {"p-circle below the resolution", [](Given& g) { g.creator.CreatePCircle(9e-4, g.corner, g.floor); },
       Raises(Input::InvalidInputValueLargerThanR, "Radius", 1e-3)},
      {"p-circle of more than a turn", [](Given& g) { g.creator.CreatePCircle(1, g.corner, 0, 7, g.floor); },
       Raises(Input::InvalidInputValueBeetweenR, "End angle (radians)", 0.0, Hyx2PI)},
      {"p-ellipse with its radii exchanged", [](Given& g) { g.creator.CreatePEllipse(1, 2, 0, g.corner, g.floor); },
       Raises(Input::InvalidInputValueBeetweenR, "Minor radius", 1e-3, 1.0)},
      {"p-ellipse at no angle", [](Given& g) { g.creator.CreatePEllipse(2, 1, notANumber, g.corner, g.floor); },
       Raises(Input::InvalidInputValueBeetweenR, "Axis angle", -HyxMathInfinite, HyxMathInfinite)},
      {"p-parabola without a direction", [](Given& g) { g.creator.CreatePParabola({{}, {0, 0}}, 1, g.floor); },
       Raises(Input::InvalidInputValueLargerThanR, "Length of the first direction", 0.0)},
      {"p-parabola with its limits exchanged", [](Given& g) { g.creator.CreatePParabola({}, 1, 2, 1, g.floor); },
       Raises(Input::BadOrder, "Start", "smaller than", "End")},
      {"p-hyperbola that passes its surface by", [](Given& g) { g.creator.CreatePHyperbola({}, 4e6, 1, g.floor); },
       Raises(Input::InvalidInputObjectIsEmpty, "Conic", "points within the limits of the surface")},
      {"p-curve equation without a function",
       [](Given& g) { g.creator.CreatePCurveEquation(&g.ramp, nullptr, 0, 1, 0, 1, g.floor); },
       Raises(Input::InvalidPointer, "Function of v")},
      {"p-curve equation beyond its maximal limits",
       [](Given& g) { g.creator.CreatePCurveEquation(&g.ramp, &g.ramp, 0, 2, 0, 1, g.floor); },
       Raises(Input::InvalidInputValueBeetweenR, "Limits", 0.0, 1.0)},
      {"p-curve equation that leaves the model",
       [](Given& g) { g.creator.CreatePCurveEquation(&g.ramp, &g.steepRamp, 0, 1, 0, 1, g.floor); },
       Raises(Input::InvalidInputObjectNotInInfiniteBox, "Point")},
      {"trimmed p-curve of nothing", [](Given& g) { g.creator.CreateTrimmedPCurve(g.floor, nullptr, {}); },
       Raises(Input::InvalidPointer, "Curve")},
      {"trimmed p-curve longer than its p-curve",
       [](Given& g) { g.creator.CreateTrimmedPCurve(g.floor, g.pCircle, {0.0, 7.0, g.pCircle->GetParamReference()}); },
       Raises(Input::InvalidInputValueBeetweenR, "Limits", 0.0, Hyx2PI)},

      // Planes.
      {"plane outside the model", [](Given& g) { g.creator.CreatePlane(HyxMathK, 1e9); },
       Raises(Input::InvalidInputObjectNotInInfiniteBox, "Point")},

      // Elementary surfaces.
      {"sphere without radius", [](Given& g) { g.creator.CreateSphere(HyxMathOIJK, 0); },
       Raises(Input::InvalidInputValueLargerThanR, "Radius", 1e-3)},
      {"sphere on oblique axes", [](Given& g) { g.creator.CreateSphere({HyxMathO, HyxMathI, {1, 1, 0}, HyxMathK}, 1); },
       Raises(Input::InvalidInputObjectTypeNotSupported, "Axis", "frame of perpendicular unit vectors")},
      {"sphere beyond its pole", [](Given& g) { g.creator.CreateSphere(HyxMathOIJK, 1, 0, 1, 0, 2); },
       Raises(Input::InvalidInputValueBeetweenR, "End latitude (radians)", -HyxPIBY2, HyxPIBY2)},
      {"cylinder of more than a turn", [](Given& g) { g.creator.CreateCylinder(HyxMathOIJK, 1, 0, 7, 0, 1); },
       Raises(Input::InvalidInputValueBeetweenR, "End angle (radians)", 0.0, Hyx2PI)},
      {"cylinder that ends before it starts", [](Given& g) { g.creator.CreateCylinder(HyxMathOIJK, 1, 0, 1, 2, 1); },
       Raises(Input::BadOrder, "Start length", "smaller than", "End length")},
      {"cylinder shorter than the resolution",
       [](Given& g) { g.creator.CreateCylinder(HyxMathOIJK, 1, 0, 1, 0, 1e-4); },
       Raises(Input::InvalidInputValueLargerThanR, "Length", 1e-3)},
      {"cone without opening", [](Given& g) { g.creator.CreateCone(HyxMathOIJK, 0, 1, 0, 1, 0, 1); },
       Raises(Input::InvalidInputValueBeetweenR, "Semi angle (radians)", 1e-10, HyxPIBY2 - 1e-10)},
      {"cone beyond its apex", [](Given& g) { g.creator.CreateCone(HyxMathOIJK, 1, 0, 0, 1, -1, 1); },
       Raises(Input::InvalidInputValueBeetweenR, "Length", 0.0, 2e6 * HyxSQRT3)},
      {"torus whose radius is not a number",
       [](Given& g) { g.creator.CreateTorus(HyxMathOIJK, 2, 0, 1, notANumber, 0, 1); },
       Raises(Input::InvalidInputValueLargerThanR, "Minor radius", 1e-3)},
      {"torus through its axis", [](Given& g) { g.creator.CreateTorus(HyxMathOIJK, 1, 0, 1, 2, 0, 3); },
       Raises(Input::InvalidInputValueBeetweenR, "Minor end angle (radians)", -std::acos(-0.5), std::acos(-0.5))},

      // Swept and ruled surfaces.
      {"line extruded along itself", [](Given& g) { g.creator.CreateTabulatedCylinder(g.onAxis, HyxMathK, 0, 1); },
       Raises(Input::InvalidInputValueLargerThanR, "Width of the profile across the direction", 1e-3)},
      {"extrusion of nothing of a curve",
       [](Given& g) { g.creator.CreateTabulatedCylinderBasic(g.onAxis, {}, HyxMathI, 0, 1); },
       Raises(Input::InvalidInputObjectIsEmpty, "HyxCrvLimits", "HyxCrvParam")},
      {"line turned about itself", [](Given& g) { g.creator.CreateRevolutionSurface(g.onAxis, HyxMathOIJK, 0, 1); },
       Raises(Input::InvalidInputValueLargerThanR, "Distance of the profile from the axis", 1e-3)},
      {"revolution without angle", [](Given& g) { g.creator.CreateRevolutionSurface(g.ring, HyxMathOIJK, 1, 1); },
       Raises(Input::InvalidInputValueBeetweenR, "End angle (radians)", 1.0, 1 + Hyx2PI)},
      {"rulings to no curve", [](Given& g) { g.creator.CreateRuledSurfaceBasic(g.ring, 0, 0, nullptr, 1, 1); },
       Raises(Input::InvalidPointer, "Second curve")},
      {"rulings without length", [](Given& g) { g.creator.CreateRuledSurfaceBasic(g.ring, 0, 0, g.ring, 1, 1); },
       Raises(Input::InvalidInputValueLargerThanR, "Distance of the curves", 1e-3)},
      {"curves at the same v", [](Given& g) { g.creator.CreateRuledSurfaceBasic(g.ring, 1, 0, g.onAxis, 1, 1); },
       Raises(Input::InvalidInputValueLargerThanR, "Distance in v of the curves", 1e-9)},

      // Edge curves.
      {"edge without mappings", [](Given& g) { CreateEdge(g, {}); },
       Raises(Input::InvalidInputValueLargerThanI, "Number of mappings", 0)},
      {"edge with a null mapping", [](Given& g) { CreateEdge(g, {&g.toOther, nullptr}); },
       Raises(Input::InvalidPointer, "Mapping")},
      {"edge with another reference curve", [](Given& g) { CreateEdge(g, {&g.toOther, &g.fromAxis}); },
       Raises({Input::InvalidInputCurveDoesNotBelongToEdgeCurve, "GeoObInMappingOfOtherCurve"})},
      {"edge with an adjusted mapping",
       [](Given& g) {
         // The adjusted mapping below takes the address of this copy, so the copy is declared
         // first and is destroyed last.
         HyxLinearMapX wrapped = g.toOther;
         const HyxCrvParam low = g.ring->CreateParam(1), high = g.ring->CreateParam(2);
         // Here 1 to 2 on ring goes with 1 to 3 on otherRing, while toOther by itself would send 1
         // to 1.5 and 2 to 3. The expected error is the one for a mapping of another curve, even
         // though both curves are the usual ones.
         const HyxAdjustedMapX adjusted(&wrapped, low, high, g.otherRing->CreateParam(1), g.otherRing->CreateParam(3));
         CreateEdge(g, {&adjusted});
       },
       Raises({Input::InvalidInputCurveDoesNotBelongToEdgeCurve, "GeoObInMappingOfOtherCurve"})},
      {"edge with a curve of another factory", CreateEdgeInOtherFactory,
       Raises(Input::ObjectCannotBeReferredTo)},
      {"edge with a curve twice", [](Given& g) { CreateEdge(g, {&g.toOther, &g.toOther}); },
       Raises(Input::InvalidInputCurveSeveralTimesInEdgeCurve)},
      {"edge with its reference curve twice", [](Given& g) { CreateEdge(g, {&g.ofRing, &g.toOther, &g.ofRing}); },
       Raises(Input::InvalidInputCurveSeveralTimesInEdgeCurve)},
      {"edge with a negative tolerance", [](Given& g) { CreateEdge(g, {&g.toOther}, -1e-3); },
       Raises(Input::InvalidInputValueLargerThanR, "Tolerance", 0.0)},
      {"edge with a tolerance that is not a number", [](Given& g) { CreateEdge(g, {&g.toOther}, notANumber); },
       Raises(Input::InvalidInputValueLargerThanR, "Tolerance", 0.0)},
      {"edge whose mappings cover nothing in common",
       [](Given& g) {
         // One mapping covers 0 to 1 on ring and the other 2 to 3. Each lies well within the
         // circle and starts from the same reference curve, but they share no stretch, so the
         // limits of the edge come out empty.
         const HyxLinearMapX low(g.ring, 0, 1, g.otherRing, 0, 1, 0, 1, 0), high(g.ring, 2, 3, g.onAxis, 0, 1, 0, 1, 2);
         CreateEdge(g, {&low, &high});
       },
       Raises(Input::InvalidInputObjectIsEmpty, "HyxCrvLimits", "HyxCrvParam")},
      {"edge with a mapping that gives no numbers",
       [](Given& g) {
         // The ranges are the good ones of toOther and only the factor is not a number. Nothing in
         // the limits shows this; it comes out when a parameter is sent through the mapping, which
         // is what the error names.
         const HyxLinearMapX mapping(g.ring, 0, 12, g.otherRing, 0, 18, 0, notANumber, 0);
         CreateEdge(g, {&mapping});
       },
       Raises(Input::InvalidInputValueBeetweenR, "Parameter from a mapping", -HyxMathInfinite, HyxMathInfinite)},
      {"edge with a mapping that lies beyond its curve",
       [](Given& g) {
         // The circle ends at about 12.57, so 20 to 21 has nothing in common with it. The range is
         // not brought back by a full turn although the circle is closed. The error is the same as
         // for mappings without a common stretch.
         const HyxLinearMapX mapping(g.ring, 20, 21, g.otherRing, 0, 1, 0, 1, 20);
         CreateEdge(g, {&mapping});
       },
       Raises(Input::InvalidInputObjectIsEmpty, "HyxCrvLimits", "HyxCrvParam")},
      {"similar curve of nothing", [](Given& g) { CreateEdgeWith(g, [](Sides& s) { s.curves.clear(); }); },
       Raises(Input::InvalidInputValueLargerThanI, "Number of curves", 0)},
      {"similar curve without the last limits",
       [](Given& g) { CreateEdgeWith(g, [](Sides& s) { s.limits.pop_back(); }); },
       Raises(Input::InvalidInputValueBeetweenI, "Number of limits", 2, 2)},
      {"similar curve with an orientation too many",
       [](Given& g) { CreateEdgeWith(g, [](Sides& s) { s.orientations.push_back(1); }); },
       Raises(Input::InvalidInputValueBeetweenI, "Number of orientations", 2, 2)},
      {"similar curve that runs nowhere", [](Given& g) { CreateEdgeWith(g, [](Sides& s) { s.orientations[1] = 0; }); },
       Raises(Input::InvalidInputOrientation)},
      {"similar curve with empty limits",
       [](Given& g) { CreateEdgeWith(g, [](Sides& s) { s.limits[1].SetToEmpty(); }); },
       Raises(Input::InvalidInputObjectIsEmpty, "HyxCrvLimits", "HyxCrvParam")},
      {"similar curve beyond a curve",
       [](Given& g) { CreateEdgeWith(g, [](Sides& s) { s.limits[1] = {0, 30, s.curves[1]->GetParamReference()}; }); },
       Raises(Input::InvalidInputValueBeetweenR, "Limits", 0.0, 3 * Hyx2PI)},
      {"similar curve of a curve twice",
       [](Given& g) { CreateEdgeWith(g, [](Sides& s) { s.curves[1] = s.curves[0]; }); },
       Raises(Input::InvalidInputCurveSeveralTimesInEdgeCurve)},
      {"merged curve of nothing", [](Given& g) { g.creator.CreateMergedCurveBasic(nullptr, {}, g.ring, {}); },
       Raises(Input::InvalidPointer, "Curve")},
      {"merged curve with empty limits",
       [](Given& g) { g.creator.CreateMergedCurve(g.otherRing, g.otherRing->GetLimits(), g.ring, {}); },
       Raises(Input::InvalidInputObjectIsEmpty, "HyxCrvLimits", "HyxCrvParam")},
      {"merged curve with limits of no length",
       [](Given& g) {
         // Limits from 1 to 1 are not empty, but they have no length. That is a case apart from
         // the default limits in the row before, and it has its own error with 1e-9 as the least
         // range.
         const HyxCrvLimits atOnePoint(1, 1, g.ring->GetParamReference());
         // The first curve comes with its own full limits, so the error can only concern the
         // second. The range has to be refused before the creator finds that a line and a circle
         // don't run alongside, which would raise another error.
         g.creator.CreateMergedCurve(g.onAxis, g.onAxis->GetLimits(), g.ring, atOnePoint);
       },
       Raises(Input::InvalidInputValueLargerThanR, "Range of a curve", 1e-9)},
      {"merged curve of a curve twice", [](Given& g) { g.creator.CreateMergedCurve(g.ring, g.ring); },
       Raises(Input::InvalidInputCurveSeveralTimesInEdgeCurve)},
      {"merged curves that don't run alongside", [](Given& g) { g.creator.CreateMergedCurve(g.ring, g.onAxis); },
       Raises(Input::InvalidInputMergeIsNotPossible)},
      {"merged curve with one couple", [](Given& g) { CreateMergedBy(g, {{0, 0}}); },
       Raises(Input::InvalidInputValueLargerThanI, "Number of couples", 1)},
      {"merged curve with a couple that is not a number",
       [](Given& g) { CreateMergedBy(g, {{0, 0}, {12, notANumber}}); },
       Raises(Input::InvalidInputValueBeetweenR, "Couple", -HyxMathInfinite, HyxMathInfinite)},
      {"intersection curve of one p-curve", [](Given& g) { g.creator.CreateIntCurve(g.pCircle, nullptr); },
       Raises(Input::InvalidPointer, "Curve")},
      {"contact of nothing", [](Given& g) { g.creator.CreateContactCurve(nullptr, g.floor); },
       Raises(Input::InvalidPointer, "Edge curve")},
      {"contact on no surface", [](Given& g) { g.creator.CreateContactCurve(g.edge, nullptr); },
       Raises(Input::InvalidPointer, "Surface")},
      {"point on a curve of another edge", [](Given& g) { CreatePointAt(g, g.otherRing, 0); },
       Raises({Input::InvalidInputCurveDoesNotBelongToEdgeCurve, "GeoObInCurveNotInEdge"})},
      {"point at no number on an edge", [](Given& g) { CreatePointAt(g, g.ring, notANumber); },
       Raises(Input::InvalidInputValueBeetweenR, "Parameter", -HyxMathInfinite, HyxMathInfinite)},
      {"point with a curve twice", [](Given& g) { CreatePointAt(g, g.ring, 1, 2); },
       Raises({Input::InvalidInputCurveSeveralTimesInEdgeCurve, "GeoObInSecondPositionOnCurve"})},

      // Geometry that follows other geometry.
      {"offset of nothing", [](Given& g) { g.creator.CreateOffsetSurface(1, nullptr, g.sheet->GetLimits()); },
       Raises(Input::InvalidPointer, "Surface")},
      {"offset that is not a number", [](Given& g) { g.creator.CreateOffsetSurface(notANumber, g.sheet); },
       Raises(Input::InvalidInputValueBeetweenR, "Offset", -1e6, 1e6)},
      {"offset beyond its base",
       [](Given& g) { g.creator.CreateProcOffsetSurface(1, g.sheet, LimitsOn(*g.sheet, 0, 5, 0, 4.1)); },
       Raises(Input::InvalidInputValueBeetweenR, "Limits in v", 0.0, 4.0)},
      {"sweep without a surface",
       [](Given& g) { g.creator.CreateSweepSurface(static_cast<HyxNurbsSurface*>(nullptr)); },
       Raises(Input::InvalidPointer, "Surface")},
      {"transformed nothing", [](Given& g) { CreateMovedSurface(g, nullptr, shear); },
       Raises(Input::InvalidPointer, "Surface")},
      {"surface shrunk to a point", [](Given& g) { CreateMovedSurface(g, g.sheet, {HyxMathO, 0}); },
       Raises(Input::InvalidInputObjectTypeNotSupported, "Transformation", "regular transformation")},
      {"surface moved out of the model", [](Given& g) { CreateMovedSurface(g, g.sheet, {{}, {1e9, 0, 0}}); },
       Raises(Input::InvalidInputObjectNotInInfiniteBox, "Point")},
      {"procedural curve without definition", [](Given& g) { g.creator.CreateProcCurve(nullptr); },
       Raises(Input::InvalidPointer, "Definition")},
      {"procedural curve without base", [](Given& g) { CreateMovedCurve(g, nullptr, {}); },
       Raises(Input::InvalidPointer, "Curve")},
      {"procedural curve that is not a number", [](Given& g) { CreateMovedCurve(g, g.ring, {0, notANumber, 0}); },
       Raises(Input::InvalidInputValueBeetweenR, "Transformation", -HyxMathInfinite, HyxMathInfinite)},
      {"offset profile with a direction that is not a number",
       [](Given& g) { CreateOffsetProfile(g, {0, notANumber, 1}, 2); },
       Raises(Input::InvalidInputValueBeetweenR, "Direction", -HyxMathInfinite, HyxMathInfinite)},
      {"offset profile for an interval without end",
       [](Given& g) { CreateOffsetProfile(g, HyxMathK, std::numeric_limits<double>::infinity()); },
       Raises(Input::InvalidInputValueBeetweenR, "Interval", -HyxMathInfinite, HyxMathInfinite)},
      {"procedural surface without definition", [](Given& g) { g.creator.CreateProcSurface(nullptr); },
       Raises(Input::InvalidPointer, "Definition")},
      {"procedural surface without limits", [](Given& g) { CreateInOtherParameters(g, {}, {}); },
       Raises(Input::InvalidInputObjectIsEmpty, "HyxSurLimits", "HyxSurParam")},
      {"procedural surface beyond its base", [](Given& g) { CreateInOtherParameters(g, skew, g.sheet->GetLimits()); },
       Raises(Input::BadOrder, "Limits", "within", "maximal limits of the base surface")},
      {"procedural surface on a line of its base",
       [](Given& g) { CreateInOtherParameters(g, {{1, 1, 1, 1, 0, 0}}, LimitsOn(*g.sheet, 0, 1, 0, 1)); },
       Raises(Input::InvalidInputObjectTypeNotSupported, "Transformation", "regular transformation")},
      {"kept surface without definition", [](Given& g) { g.creator.CreateSpecSurface(nullptr); },
       Raises(Input::InvalidPointer, "Definition")},
      {"surface to compute from another factory", [](Given& g) { CreateOnForeignLink(g, nullptr); },
       Raises(Input::ObjectCannotBeReferredTo)},
      {"surface computed from another factory", [](Given& g) { CreateOnForeignLink(g, g.sheet); },
       Raises(Input::ObjectCannotBeReferredTo)},
  };
  // clang-format on
}

// Each object of the factory, with the references that others hold on it.
std::vector<std::pair<HyxGeometry*, unsigned>> Contents(HyxGeoFactory& factory) {
  std::vector<std::pair<HyxGeometry*, unsigned>> contents;
  // The walk goes over the implicit factory, so that objects which a creator makes for its own use
  // are counted along with those it returns.
  HyxGeoFactory& all = *factory.GetImplicitGeoFactory();
  // A null argument asks for the first object, and a null result ends the walk. An empty factory
  // gives an empty list.
  for (HyxGeometry* object = all.Next(nullptr); object; object = all.Next(object))
    contents.emplace_back(object, object->GetUseCount(HyxQelInternalReferences));
  // The pointers own nothing. Two such lists are equal only if the same objects come in the same
  // order with the same counts, so a reference left on ring by a refused edge shows even when no
  // object was added. The comparison reads addresses and counts and doesn't touch the objects.
  return contents;
}

using Refusals = WithFactory;

TEST_F(Refusals, NameWhatIsWrongAndCreateNothing) {
  // The supports are made once and serve all rows. That works only because a refused creation
  // changes nothing, which is what the test checks after each row.
  Given given{*Creator::GetFactoryProtectedInterface(factory)};
  // The rows with 2D points and lines work on this plane. If the first of them had to make it, the
  // plane would appear as something that a refused creation left behind.
  given.creator.GetDatum(HyxGeoFactory::OIJ);   // made at the first request
  // This has to come after the supports and the datum plane, so that they belong to the expected
  // contents. It is not taken again between rows, so if one row leaves something behind, the rows
  // after it fail too, and the first failure is the one to look at.
  const auto before = Contents(*factory);
  for (const Row& row : Rows()) {
    SCOPED_TRACE(row.name);
    // Caught hands back the error that the creation raised, or nothing, which TextOf turns into
    // "none". The expectation doesn't stop the test, so the contents are compared and the other
    // rows run even after a mismatch.
    EXPECT_EQ(TextOf(Caught([&] { row.create(given); })), row.error);
    EXPECT_EQ(Contents(*factory), before);
  }
}

}
