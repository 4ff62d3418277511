/*
 * Builds three tables of test geometry. An entry for a curve or a surface pairs a function that
 * makes the object with a formula for its points, and adds its limits and the widest limits it can
 * take; an entry of the third table has just a name and a maker. Maker and formula must agree on
 * the parameter, which on circles, cylinders and tori is an angle times a radius. The helpers
 * before the tables serve one side or the other, so a number changed in a maker has to change in
 * its formula and limits as well.
 */
#include "Kinds.h"
#include "Definitions.h"
#include "ForeignData.h"
#include "HyxMathPolynomX.h"
#include "HyxQelObject.h"
#include "HyxQelVersionDefinition.h"
#include "HyxTalvex.h"
#include "Nurbs.h"
#include "Splines.h"

namespace {

// Lines and conics.
constexpr double lineExtent = 2e6 * HyxSQRT3;
// The two directions have length 3 and act as the unit vectors (2, 1, 2) / 3 and (-2, 2, 1) / 3.
// Their cross product, (-1, -2, 2) / 3, is the third axis of the frame, and the helices turn about
// it.
const HyxMathPlane conicFrame({1, -2, 3}, HyxMathVector(2, 1, 2), {-2, 2, 1});
// The parameters at which the parabola and the hyperbola are 1e6 away from the origin of their frame.
const double parabolaExtent = std::sqrt(8 * (std::hypot(4, 1e6) - 4));
// The squared distance is 9 cosh^2 + 16 sinh^2 = 9 + 25 sinh^2. For 1e12 the 9 is negligible,
// which leaves sinh(t / 3) = 1e6 / 5.
const double hyperbolaExtent = 3 * std::asinh(1e6 / 5);

// Writes out origin + x U + y V + z W for conicFrame in plain numbers, so a change of conicFrame
// has to be repeated here. For x = 3 and y = z = 0 it gives (3, -1, 5), which is 3 away from the
// origin along U.
HyxMathPoint InConicFrame(double x, double y, double z = 0) {
  return {1 + (2 * x - 2 * y - z) / 3, -2 + (x + 2 * y - 2 * z) / 3, 3 + (2 * x + y + 2 * z) / 3};
}

// The start point is 2 away from the axis and 5 up along it, and the angles run from -1 to 15. The
// parameter is the angle times the starting radius 2, which gives the limits -2 and 30 whatever
// the growth.
HyxCurve* MakeHelix(Creator& creator, double pitch, int orientation, double growth) {
  return creator.CreateHelix({conicFrame.Origin, {-1, -2, 2}}, InConicFrame(2, 0, 5), -1, 15, pitch, orientation,
                             growth);
}

// Growth is the gain in radius over one full turn, as pitch is the gain in height. Going
// backwards, the radius falls to 0.001 after 1.999 turns with growth 1 and after 0.9995 turns with
// growth 2. The maxLow of the conical helix and of the flat spiral stop there, just before the
// axis.
auto HelixFormula(double pitch, int orientation, double growth) {
  return [=](double t) {
    // The angle is t / 2, so the turns are counted from angle 0 and are negative for t below 0:
    // the start at t = -2 already has a slightly different radius when there is growth.
    const double turns = t / 2 / Hyx2PI, radius = 2 + growth * turns;
    // The orientation changes the sign of the sine alone. It reverses the sense of turning but
    // leaves the height to the sign of the pitch.
    return InConicFrame(radius * std::cos(t / 2), orientation * radius * std::sin(t / 2), 5 + pitch * turns);
  };
}

// Curves on surfaces.

using UV = HyxMathPoint2D;

// With radius 2 the angles 0 to 2 pi become u = 0 to 4 pi, about 12.57, where the seam lies.
HyxSurface* Pipe(Creator& creator) { return creator.CreateCylinder(HyxMathOIJK, 2, 0, Hyx2PI, 0, 5); }
// Here u is an angle times 5 and v an angle times 2, so the limits are 0 to 10 pi and -2 pi to 2
// pi.
HyxSurface* Doughnut(Creator& creator) { return creator.CreateTorus(HyxMathOIJK, 5, 0, Hyx2PI, 2, -HyxPI, HyxPI); }
// The sine and cosine repeat by themselves, so this also holds for u beyond one turn, which the
// lines over the seam need.
HyxMathPoint OnPipe(double u, double v) { return {2 * std::cos(u / 2), 2 * std::sin(u / 2), v}; }
// The distance from the z axis is 5 + 2 cos(v / 2): 7 at v = 0 and 3 at v = 2 pi.
HyxMathPoint OnDoughnut(double u, double v) {
  return HyxMathPoint(0, 0, 2 * std::sin(v / 2)) +
         (5 + 2 * std::cos(v / 2)) * HyxMathVector(std::cos(u / 5), std::sin(u / 5), 0);
}

// The parameter is the length in the (u, v) plane, counted from start: {1, 2} to {4, 6} gives 0 to
// 5 along (0.6, 0.8). The ends may lie outside the surface's present limits, as {34, 7} does on
// Pipe, which stops at u = 4 pi and v = 5.
HyxCurve* PLine(Creator& creator, HyxSurface* surface, const UV& start, const UV& end) {
  return creator.CreatePLine(surface->CreateParam(start.x, start.y), surface->CreateParam(end.x, end.y), surface);
}

// Around the center (1, 0) u is 1 + 1.5 cos a. It drops to -0.5 at a = pi, so the arc from angle 1
// to 5 crosses the seam at u = 0 and comes back. The parameter is 1.5 a, hence the limits 1.5 and
// 7.5.
HyxCurve* PCircleOverSeam(Creator& creator) {
  HyxSurface* const surface = Doughnut(creator);
  return creator.CreatePCircle(1.5, surface->CreateParam(1, 0), 1, 5, surface);
}

// The center is (3, 2) and the long axis points along (3, 4) / 5. First x and y are found along
// the axes of the ellipse, then they are turned into (u, v). At t = 0 this gives u = 4.2 and v =
// 3.6.
HyxMathPoint OnPEllipse(double t) {
  const double x = 2 * std::cos(t / 2), y = std::sin(t / 2);
  return OnPipe(3 + 0.6 * x - 0.8 * y, 2 + 0.8 * x + 0.6 * y);
}

HyxCurve* PCurveEquation(Creator& creator) {
  // The coefficients rise by power: u = 2.5 + t + 0.1 t^3 and v = 1 + 2 t - 0.5 t^2. For t from 0
  // to 3, u goes from 2.5 to 8.2 and v stays between 1 and 3, inside the limits of Hills.
  const double u[] = {2.5, 1, 0, 0.1}, v[] = {1, 2, -0.5};
  const HyxMathPolynomX ofU(3, u, 0), ofV(2, v, 0);
  // The limits of the curve, 0.5 and 2.5, come before the widest ones, 0 and 3.
  return creator.CreatePCurveEquation(&ofU, &ofV, 0.5, 2.5, 0, 3, Hills.MakeSurface(creator));
}

// A trimmed curve keeps the parameter of its base, so its formula is that of PNurbs over a shorter
// interval, and its widest limits are still 0 to 3.
HyxCurve* TrimmedPCurve(Creator& creator) {
  HyxPCurve* const base = Track.MakeOn(creator, Dome.MakeSurface(creator));
  return creator.CreateTrimmedPCurve(base->GetSurface(), base, {0.5, 2.5, base->GetParamReference()});
}

// Edge curves.

// An arc, and a line on a cylinder that runs against it.
HyxCurve* ArcOnPipe(Creator& creator) {
  // The circle of radius 2 from angle 0.5 to 3.5 has the parameters 1 to 7. The line covers the
  // same points from u = 7 down to u = 1, while its own parameter rises from 0 to 6.
  HyxListPtrHyxCurve curves;
  curves.Append(creator.CreateCircle(2, {}, 0.5, 3.5));
  curves.Append(PLine(creator, Pipe(creator), {7, 0}, {1, 0}));
  HyxRawCollint orientations;
  // One orientation is appended for each curve, in the order of the curves: the -1 belongs to the
  // line, which runs backwards.
  orientations.Append(1);
  orientations.Append(-1);
  // The entries that use this take the result to have the parameters of the circle, 1 to 7.
  // ContactCurve also casts it to HyxSimCurve without a check, so it has to stay a curve of that
  // type.
  return creator.CreateSimCurve(curves, orientations, 0);
}

// Planes and elementary surfaces.

HyxSurface* LimitedPlane(Creator& creator) {
  // The directions have lengths 5 and 2, yet u and v measure plain lengths: u = 5 with v = 0 is
  // the point (4, 6, 3), and v = 4 lowers z from 3 to -1.
  HyxSurface* const plane =
      creator.CreatePlane(HyxMathPlane({1, 2, 3}, HyxMathVector(3, 4, 0), HyxMathVector(0, 0, -2)));
  // The low corner comes first and then the high one, each as a (u, v) pair, so u runs from -2 to
  // 5 and v from 1 to 4.
  plane->SetLimits({plane->CreateParam(-2, 1), plane->CreateParam(5, 4), HyxVerificationOn});
  return plane;
}

// The numbers stand for low u, high u, low v and high v. The bound is about 3.46e6, the same as
// lineExtent.
const SurfaceKind::Box wholePlane{-2e6 * std::sqrt(3), 2e6 * std::sqrt(3), -2e6 * std::sqrt(3), 2e6 * std::sqrt(3)};

// Has to stay below wholePlane: constants of one file that need code to run for their values get
// them in the order in which they are written.
const double farthest = wholePlane.highU;
// The three directions are unit vectors at right angles to each other, with First ^ Second =
// Third. Around does not normalize them, so new values must keep this.
const HyxMathAxis tilted({1, 2, 3}, {0.6, 0.8, 0}, {-0.48, 0.36, 0.8}, {0.64, -0.48, 0.6});
// Reversing Second alone makes First ^ Second = -Third, so that angles grow the other way about
// Third. It reads tilted and therefore comes after it.
const HyxMathAxis leftHanded(tilted.Origin, tilted.First, -tilted.Second, tilted.Third);

// The angle is in radians. Where a surface parameter is a length on the circle, the caller divides
// it by the radius first, as in Around(tilted, 3, u / 3, v).
HyxMathPoint Around(const HyxMathAxis& axis, double radius, double angle, double height) {
  return axis.Origin + radius * std::cos(angle) * axis.First + radius * std::sin(angle) * axis.Second +
         height * axis.Third;
}
// With major = 0 this is a sphere whose latitude is b. With minor larger than major the distance
// from the axis passes through 0: for 1.5 and 3 this happens at b = 2 pi / 3, or v = 2 pi, where
// the outer part of the torus ends and the inner part begins.
HyxMathPoint OnTorus(double major, double minor, double a, double b) {
  return Around(tilted, major + minor * std::cos(b), a, minor * std::sin(b));
}

// The cone is made with angles a from 1 to 4 and lengths s from -1 to 3 along its slope. After the
// three calls u = 3 a and v = 7 + 2 s, so the limits are 3 to 12 and 5 to 13. The shift itself is
// not scaled.
HyxSurface* RescaledCone(Creator& creator) {
  // Because of the negative angle the radius 2 - s sin(0.5) shrinks as s grows. It reaches 0 at s
  // = 2 / sin(0.5), the apex, and in v that is the upper bound 7 + 4 / sin(0.5).
  HyxCone* const cone = creator.CreateCone(leftHanded, -0.5, 2, 1, 4, -1, 3);
  cone->SetUScale(3);
  cone->SetVShift(7);
  cone->SetVScale(2);
  return cone;
}

// Swept and ruled surfaces.

// A quadratic spline over the knots, whose second derivative jumps at the second one.
struct BentCurve {
  HyxMathPoint origin;
  // In rising order, and at least two of them, because Blossom reads knots[1].
  std::vector<double> knots;

  // The polar form of the spline: it is symmetric in a and b and gives the point of the curve when
  // both are t. It holds as long as a and b are not on opposite sides of knots[1], since the
  // product of the two maxima then belongs to neither piece. The callers pass equal values or
  // neighboring knots.
  HyxMathPoint Blossom(double a, double b) const {
    return origin +
           HyxMathVector((a + b) / 2, std::max(a - knots[1], 0.0) * std::max(b - knots[1], 0.0) / 4, a * b / 8);
  }
  HyxMathPoint operator()(double t) const { return Blossom(t, t); }

  // Makes the spline over all its knots and then cuts it to low and high, which should lie within
  // the knots. The part cut off still counts for the widest limits: bentLow cut to 0.5 and 3 can
  // grow back to 0 and 4.
  HyxCurve* Create(Creator& creator, double low, double high) const {
    HyxMathSetOfPoints points;
    // There is one control point more than there are knots, and each is the blossom of two knots
    // in a row, with the end knots doubled. The knots 0, 1, 2.5, 4 give the pairs (0, 0), (0, 1),
    // (1, 2.5), (2.5, 4) and (4, 4).
    for (size_t i = 0; i <= knots.size(); ++i)
      points.AddPoint(Blossom(knots[i == 0 ? 0 : i - 1], knots[std::min(i, knots.size() - 1)]));
    std::vector<int> multiplicities(knots.size(), 1);
    // A quadratic starts and ends at its outer control points when the end knots count three
    // times. The inner ones count once, which keeps the first derivative continuous. Four knots
    // then count as 3 + 1 + 1 + 3 = 8, and 8 - 2 - 1 = 5 points are needed.
    multiplicities.front() = 3;
    multiplicities.back() = 3;
    const HyxKnotVector knotVector(2, 0, knots.size(), knots.data(), multiplicities.data(), 2);
    HyxCurve* const curve = creator.CreateNurbsCurve(knotVector, 0, points, nullptr, HyxParameterizationNew);
    // The two parameters are made by the curve itself, so this can be done only once it exists.
    curve->SetLimits({curve->CreateParam(low), curve->CreateParam(high), HyxVerificationOn});
    return curve;
  }
};
// The table cuts this curve to 0.5 and 3, an interval that still contains the jump at 1.
const BentCurve bentLow{{2, 0, 0}, {0, 1, 2.5, 4}};
// The ruled surface reaches this curve at 2 u - 1, so u = 0.5 to 3 covers 0 to 5. At u = 3.5 that
// is the last knot, 6, which stops the surface before bentLow ends at 4.
const BentCurve bentHigh{{1, -1, 6}, {-1, 2, 3, 6}};

// The angle counts from the profile and not from the start of the limits: on the surface that runs
// from 4 to 8, v = 4 is the profile turned by 4 radians.
HyxMathPoint TurnedAboutZ(const HyxMathPoint& p, double a) {
  return {p.x * std::cos(a) - p.y * std::sin(a), p.x * std::sin(a) + p.y * std::cos(a), p.z};
}
// The weight is not held to 0 to 1. In RuledBetweenOtherArcs v = 0.5 gives w = 1.25, a point
// beyond b on the same straight line.
HyxMathPoint Between(const HyxMathPoint& a, const HyxMathPoint& b, double w) { return a + w * (b - a); }

// Geometry that follows other geometry.

// (t, t^2, 0) over [1, 4], in two arcs.
HyxCurve* CreateParabolicArcs(Creator& creator) {
  // The curve is one parabola all along, and the knot at 2 merely divides it into two arcs.
  constexpr double knots[] = {1, 2, 4};
  HyxMathSetOfPoints points(4);
  // The control point for the neighboring knots a and b is ((a + b) / 2, a b), so the four are (1,
  // 1), (1.5, 2), (3, 8) and (4, 16). The first element spells out the tuple type, which the
  // braced lists after it take over.
  for (const auto& [i, a, b] : {std::tuple(0, 1.0, 1.0), {1, 1, 2}, {2, 2, 4}, {3, 4, 4}})
    points.SetPoint(i, {(a + b) / 2, a * b, 0});
  return creator.CreateNurbsCurve(HyxKnotVector(0, 3, knots, 1), 0, points, nullptr, HyxParameterizationKept);
}

HyxSurface* CreateSheared(Creator& creator, HyxSurface* base) {
  // The call works on a copy, so that shear, which the formulas use as well, stays as it is.
  HyxMathTransformation transformation = shear;
  return creator.CreateLinearTransfoSurface(transformation, base);
}

template <class Bend> HyxSurface* CreateBent(Creator& creator, HyxSurface* base) {
  // Built with its default constructor here and again in the formula, as in Roll().Apply, so the
  // two agree as long as a bend has no settings that differ between objects.
  Bend bend;
  return creator.CreateNonLinearTransfoSurface(bend, base);
}

// Offsets of a skewed and a sheared surface, each of which is made of the offset before it.
HyxSurface* CreateOffsetOfTransformedOffsets(Creator& creator) {
  // The offsets 0.05 and -0.02 add up to 0.03, because an offset surface has the normals of its
  // base. The last 0.04 cannot be added to them: it is measured after the shear, which changes
  // lengths and normals.
  HyxSurface* const base = creator.CreateOffsetSurface(0.05, Sheet::Create(creator));
  // The skewed surface has its own parameters x and y, and the limits -1 to 2 and -1 to 1 are in
  // these. They lead to u from 1.25 to 3.25 and v from 0.75 to 2.5 on the sheet.
  HyxSurface* const skewed =
      creator.CreateProcSurface(new HyxProcSurfaceLinear2D(base, skew, LimitsOn(*base, -1, 2, -1, 1)));
  return creator.CreateOffsetSurface(0.04, CreateSheared(creator, creator.CreateOffsetSurface(-0.02, skewed)));
}
HyxMathPoint OnOffsetOfTransformedOffsets(double x, double y) {
  // The map from (x, y) to (u, v) that skew stands for. Its determinant is 1/2 * 1/2 + 1/4 * 1/4 =
  // 5/16. Being positive, it leaves the side of the normal unchanged, and the offsets can simply
  // be summed.
  const double u = 2 + x / 2 - y / 4, v = 1.5 + x / 4 + y / 2;
  // Two offsets that are 1 apart differ by the unit normal of the sheet at (u, v).
  const HyxMathVector normal = Sheet::OffsetAt(1, u, v) - Sheet::OffsetAt(0, u, v);
  // These are the images of the three axes, so they are the columns of the matrix of shear.
  const HyxMathVector i = shear * HyxMathVector(1, 0, 0), j = shear * HyxMathVector(0, 1, 0),
                      k = shear * HyxMathVector(0, 0, 1);
  // A normal does not move like a vector under a shear. It follows the cross products of the
  // images of the axes, and this keeps it at right angles to the sheared tangents.
  const HyxMathVector sheared = normal.x * (j ^ k) + normal.y * (k ^ i) + normal.z * (i ^ j);
  // The sheared normal no longer has length 1, so it is divided by its norm before the distance
  // 0.04 is applied.
  return shear * Sheet::OffsetAt(0.03, u, v) + 0.04 / sheared.Norm() * sheared;
}

HyxSurface* CreateSkewedSheet(Creator& creator) {
  HyxSurface* const base = Sheet::Create(creator);
  // The same change of parameters as in the offsets before, applied to the plain sheet. The widest
  // limits, -2 to 3 and -2 to 2, lead to u from 0.5 to 4 and v from 0 to 3.25, where v touches the
  // edge of the sheet.
  return creator.CreateProcSurface(new HyxProcSurfaceLinear2D(base, skew, LimitsOn(*base, -1, 2, -1, 1)));
}

// The normals of the planes are (0, 0, 1) and (0.64, -0.48, 0.6).
HyxSurface* CreateBisectorOfTwoPlanes(Creator& creator) {
  // The direction of the line that the two planes share. It is the u direction of both, so u means
  // the same length on either plane.
  const HyxMathVector edge(0.6, 0.8, 0);
  HyxPCurve* lines[2];
  for (int i = 0; i < 2; ++i) {
    // Both vectors are of length 1 and square to edge. The cross products edge ^ across are the
    // two normals named before.
    const HyxMathVector across = i == 0 ? HyxMathVector(-0.8, 0.6, 0) : HyxMathVector(-0.48, 0.36, 0.8);
    HyxSurface* const plane = creator.CreatePlane(HyxMathPlane({0, 0, 1}, edge, across));
    // Each line follows v = 0 from u = 0 to 5. The planes have the same origin and the same u
    // direction, so the two lines coincide point by point, which the intersection curve made of
    // them needs.
    lines[i] = creator.CreatePLine(plane->CreateParam(0, 0), plane->CreateParam(5, 0), plane);
  }
  // Held in a variable until the surface has been made, as the definition receives just the bare
  // pointer.
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  // The limits 1 and 4 refer to the first line and become the u limits of the surface, while v
  // runs from 0 to 1 over the whole length.
  return creator.CreateSpecSurface(
      new HyxSpecBissectorSurfaceDef(newest.get(), creator.CreateIntCurve(lines[0], lines[1]), lines[0], lines[1],
                                     {1, 4, lines[0]->GetParamReference()}, /*angle=*/0.5, /*length=*/5));
}

// Geometry that an application defines.

HyxCurve* ForeignCurve(Creator& creator) {
  // Made without knots, so it is a single arc over 0 to 4.
  HyxCurve* const curve = creator.CreateForeignCurve(new CubicData);
  // The limits are narrower than the 0 to 4 of the data, so the limits and the widest limits of
  // the entry differ.
  curve->SetLimits({0.5, 3, curve->GetParamReference()});
  return curve;
}
HyxSurface* ForeignSurface(Creator& creator) {
  HyxSurface* const surface = creator.CreateForeignSurface(new SaddleData);
  // u from 1 to 6 still contains the border at u = 2, so both patches remain in use.
  surface->SetLimits(LimitsOn(*surface, 1, 6, 0.5, 3));
  return surface;
}
// The parabola runs from (1, 0.5) to (5, 2.5) in (u, v). It starts in the low corner of the limits
// that ForeignSurface sets and stays within them.
HyxPCurve* ForeignPCurve(Creator& creator) {
  return creator.CreateForeignPCurve(new ParabolaOnSurfaceData, ForeignSurface(creator));
}
// Goes through the two data classes one after the other: t = 2 gives (u, v) = (3, 1) and then the
// point (3, 1, 0.9).
HyxMathPoint OnForeignPCurve(double t) {
  const HyxMathPoint2D uv = ParabolaOnSurfaceData::At(t);
  return SaddleData::At(uv.x, uv.y);
}

}

const std::vector<CurveKind>& CurveKinds() {
  // clang-format off
  static const std::vector<CurveKind> kinds = {
      // Lines and conics.
      {.name = "Line", .type = HyxLineType,
       .make = [](Creator& c) { return c.CreateLine(InConicFrame(0, 0), conicFrame.U); },
       .formula = [](double t) { return InConicFrame(t, 0); },
       .low = -lineExtent, .high = lineExtent, .maxLow = -lineExtent, .maxHigh = lineExtent},
      {.name = "Segment", .type = HyxLineType,
       .make = [](Creator& c) { return c.CreateLineBasic(InConicFrame(1, 1), InConicFrame(4, 5)); },
       .formula = [](double t) { return InConicFrame(1 + 0.6 * t, 1 + 0.8 * t); },
       .low = 0, .high = 5, .maxLow = -lineExtent, .maxHigh = lineExtent},
      {.name = "Circle", .type = HyxCircleType,
       .make = [](Creator& c) { return c.CreateCircle(3, conicFrame); },
       .formula = [](double t) { return InConicFrame(3 * std::cos(t / 3), 3 * std::sin(t / 3)); },
       .low = 0, .high = 3 * Hyx2PI, .maxLow = 0, .maxHigh = 3 * Hyx2PI, .isClosed = true},
      {.name = "ArcOfCircle", .type = HyxCircleType,
       .make = [](Creator& c) { return c.CreateCircle(2, conicFrame, 5, 8); },
       .formula = [](double t) { return InConicFrame(2 * std::cos(t / 2), 2 * std::sin(t / 2)); },
       .low = 10, .high = 16, .maxLow = 10, .maxHigh = 10 + 2 * Hyx2PI, .isClosed = true},
      {.name = "Ellipse", .type = HyxEllipseType,
       .make = [](Creator& c) { return c.CreateEllipse(5, 2, conicFrame, 1, 1 + Hyx2PI); },
       .formula = [](double t) { return InConicFrame(5 * std::cos(t / 5), 2 * std::sin(t / 5)); },
       .low = 5, .high = 5 * (1 + Hyx2PI), .maxLow = 5, .maxHigh = 5 * (1 + Hyx2PI), .isClosed = true},
      {.name = "Parabola", .type = HyxParabolaType,
       .make = [](Creator& c) { return c.CreateParabola(2, conicFrame); },
       .formula = [](double t) { return InConicFrame(t * t / 8, t); },
       .low = -parabolaExtent, .high = parabolaExtent, .maxLow = -parabolaExtent, .maxHigh = parabolaExtent},
      {.name = "Hyperbola", .type = HyxHyperbolaType,
       .make = [](Creator& c) { return c.CreateHyperbola(3, 4, conicFrame); },
       .formula = [](double t) { return InConicFrame(3 * std::cosh(t / 3), 4 * std::sinh(t / 3)); },
       .low = -hyperbolaExtent, .high = hyperbolaExtent, .maxLow = -hyperbolaExtent, .maxHigh = hyperbolaExtent},
      {.name = "Helix", .type = HyxHelixType,
       .make = [](Creator& c) { return MakeHelix(c, 4, 1, 0); },
       .formula = HelixFormula(4, 1, 0),
       .low = -2, .high = 30, .maxLow = -1e6 * HyxPI, .maxHigh = 1e6 * HyxPI},
      {.name = "ConicalHelix", .type = HyxHelixType,
       .make = [](Creator& c) { return MakeHelix(c, -4, -1, 1); },
       .formula = HelixFormula(-4, -1, 1),
       .low = -2, .high = 30, .maxLow = -1.999 * 4 * HyxPI, .maxHigh = 1e6 * HyxPI},
      {.name = "FlatSpiral", .type = HyxHelixType,
       .make = [](Creator& c) { return MakeHelix(c, 0, 1, 2); },
       .formula = HelixFormula(0, 1, 2),
       .low = -2, .high = 30, .maxLow = -1.999 * 2 * HyxPI, .maxHigh = 2e6 * HyxPI},

      // NURBS.
      {.name = "NurbsCurve", .type = HyxNurbsCurveType,
       .make = [](Creator& c) { return Wave.MakeCurve(c); },
       .formula = Wave,
       .low = 2, .high = 9, .maxLow = 2, .maxHigh = 9, .continuity = 1},
      {.name = "RationalNurbsCurve", .type = HyxNurbsCurveType,
       .make = [](Creator& c) { return RationalWave.MakeCurve(c); },
       .formula = RationalWave,
       .low = -1, .high = 4, .maxLow = -1, .maxHigh = 4, .continuity = 4},
      {.name = "PeriodicNurbsCurve", .type = HyxNurbsCurveType,
       .make = [](Creator& c) { return Loop.MakeCurve(c); },
       .formula = Loop,
       .low = 1, .high = 8, .maxLow = 1, .maxHigh = 8, .isClosed = true, .continuity = 2},
      {.name = "PNurbs", .type = HyxPNurbsType,
       .make = [](Creator& c) { return Track.MakeOn(c, Dome.MakeSurface(c)); },
       .formula = [](double t) { return Dome(Track(t).x, Track(t).y); },
       .low = 0, .high = 3, .maxLow = 0, .maxHigh = 3, .continuity = 2},

      // Bezier curves and splines.
      {.name = "BezierCurve", .type = HyxBezierCurveType,
       .make = [](Creator& c) { return c.CreateBezierCurve(8, 3, BezierDegrees, BezierPoints); },
       .formula = OnBezierArcs,
       .low = 0, .high = 3, .maxLow = 0, .maxHigh = 3, .continuity = HyxContinuityQuery::Undetermined},
      {.name = "CubicSpline", .type = HyxSplineCurveType,
       .make = [](Creator& c) { return Stations.MakeCubic(c); },
       .formula = [](double t) { return Stations.Hermite(3, 0, 1, 2, t); },
       .low = 1, .high = 6, .maxLow = 1, .maxHigh = 6, .continuity = 2},
      {.name = "QuinticSpline", .type = HyxSplineCurveType,
       .make = [](Creator& c) { return Stations.MakeQuintic(c); },
       .formula = [](double t) { return Stations.Hermite(5, 3, 1, 5, t); },
       .low = 1, .high = 6, .maxLow = 1, .maxHigh = 6, .continuity = 2},
      {.name = "CubicPSpline", .type = HyxPSplineType,
       .make = [](Creator& c) { return Stations.MakeCubicOn(c, Pipe(c)); },
       .formula = [](double t) { return OnPipe(Stations.Hermite(3, 0, t), Stations.Hermite(3, 4, t)); },
       .low = 1, .high = 6, .maxLow = 1, .maxHigh = 6, .continuity = 2},
      {.name = "QuinticPSpline", .type = HyxPSplineType,
       .make = [](Creator& c) { return Stations.MakeQuinticOn(c, Doughnut(c)); },
       .formula = [](double t) { return OnDoughnut(Stations.Hermite(5, 0, t), Stations.Hermite(5, 4, t)); },
       .low = 1, .high = 6, .maxLow = 1, .maxHigh = 6, .continuity = 2},

      // Curves on surfaces.
      {.name = "PLineOnPlane", .type = HyxPLineType,
       .make = [](Creator& c) { return PLine(c, c.CreatePlane(HyxMathOJK), {1, 2}, {4, 6}); },
       .formula = [](double t) { return HyxMathPoint(0, 1 + 0.6 * t, 2 + 0.8 * t); },
       .low = 0, .high = 5, .maxLow = (-2e6 * std::sqrt(3) - 2) / 0.8, .maxHigh = (2e6 * std::sqrt(3) - 2) / 0.8},
      {.name = "PLineUpACone", .type = HyxPLineType,
       .make = [](Creator& c) { return PLine(c, c.CreateCone(tilted, 0.5, 2, 0, Hyx2PI, 0, 5), {1, 1}, {1, 4}); },
       .formula = [](double t) { return Around(tilted, 2 + (1 + t) * std::sin(0.5), 0.5, (1 + t) * std::cos(0.5)); },
       .low = 0, .high = 3, .maxLow = -1 - 2 / std::sin(0.5), .maxHigh = farthest - 1},
      {.name = "PLineOnTorus", .type = HyxPLineType,
       .make = [](Creator& c) { return PLine(c, Doughnut(c), {3, -4}, {6, 0}); },
       .formula = [](double t) { return OnDoughnut(3 + 0.6 * t, -4 + 0.8 * t); },
       .low = 0, .high = 5, .maxLow = (4 - Hyx2PI) / 0.8, .maxHigh = (4 + Hyx2PI) / 0.8},
      {.name = "PLineOfTwoTurns", .type = HyxPLineType,
       .make = [](Creator& c) { return PLine(c, Pipe(c), {10, 0}, {34, 7}); },
       .formula = [](double t) { return OnPipe(10 + 0.96 * t, 0.28 * t); },
       .low = 0, .high = 25, .maxLow = 0, .maxHigh = 25},
      {.name = "PLineOverSeam", .type = HyxPLineType,
       .make = [](Creator& c) { return PLine(c, Pipe(c), {10, 1}, {14, 1}); },
       .formula = [](double t) { return OnPipe(10 + t, 1); },
       .low = 0, .high = 4, .maxLow = 0, .maxHigh = 2 * Hyx2PI, .isClosed = true},
      {.name = "PCircle", .type = HyxPCircleType,
       .make = PCircleOverSeam,
       .formula = [](double t) { return OnDoughnut(1 + 1.5 * std::cos(t / 1.5), 1.5 * std::sin(t / 1.5)); },
       .low = 1.5, .high = 7.5, .maxLow = 1.5, .maxHigh = 1.5 * (1 + Hyx2PI), .isClosed = true},
      {.name = "PEllipse", .type = HyxPEllipseType,
       .make = [](Creator& c) { return c.CreatePEllipse({{3, 2}, {3, 4}}, 2, 1, Pipe(c)); },
       .formula = OnPEllipse,
       .low = 0, .high = 2 * Hyx2PI, .maxLow = 0, .maxHigh = 2 * Hyx2PI, .isClosed = true},
      {.name = "PParabola", .type = HyxPParabolaType,
       .make = [](Creator& c) { return c.CreatePParabola({{1, 2}}, 0.5, Dome.MakeSurface(c)); },
       .formula = [](double t) { return Dome(1 + t * t / 2, 2 + t); },
       .low = -2, .high = std::sqrt(6), .maxLow = -2, .maxHigh = std::sqrt(6)},
      {.name = "PHyperbola", .type = HyxPHyperbolaType,
       .make = [](Creator& c) { return c.CreatePHyperbola({{2, 0.5}, {0, 1}}, 1.5, 1, -0.5, 1, Dome.MakeSurface(c)); },
       .formula = [](double t) { return Dome(2 - std::sinh(t / 1.5), 0.5 + 1.5 * std::cosh(t / 1.5)); },
       .low = -0.75, .high = 1.5, .maxLow = -1.5 * std::asinh(2), .maxHigh = 1.5 * std::asinh(2)},
      {.name = "PCurveEquation", .type = HyxPCurveEquationType,
       .make = PCurveEquation,
       .formula = [](double t) { return Hills(2.5 + t + 0.1 * t * t * t, 1 + 2 * t - t * t / 2); },
       .low = 0.5, .high = 2.5, .maxLow = 0, .maxHigh = 3, .continuity = HyxContinuityQuery::Undetermined},
      {.name = "TrimmedPCurve", .type = HyxTrimmedPCurveType,
       .make = TrimmedPCurve,
       .formula = [](double t) { return Dome(Track(t).x, Track(t).y); },
       .low = 0.5, .high = 2.5, .maxLow = 0, .maxHigh = 3, .continuity = 2},

      // Geometry that follows other geometry.
      {.name = "ProcCurveOnCircle", .type = HyxProcCurveType,
       .make = [](Creator& c) {
         // The transformed curve keeps the parameter of the circle, so the formula shears the
         // point at the same t. Angle 3 on radius 2 makes the upper limit 6.
         return c.CreateProcCurve(new HyxProcLinearTransfoDef(c.CreateCircle(2, {}, 0, 3), shear));
       },
       .formula = [](double t) { return shear * HyxMathPoint(2 * std::cos(t / 2), 2 * std::sin(t / 2), 0); },
       .low = 0, .high = 6, .maxLow = 0, .maxHigh = 2 * Hyx2PI, .isClosed = true},
      {.name = "ProcCurveOnNurbs", .type = HyxProcCurveType,
       .make = [](Creator& c) { return c.CreateProcCurve(new HyxProcLinearTransfoDef(CreateParabolicArcs(c), shear)); },
       .formula = [](double t) { return shear * HyxMathPoint(t, t * t, 0); },
       .low = 1, .high = 4, .maxLow = 1, .maxHigh = 4, .continuity = 1},
      {.name = "OffsetProfileOfExtrusion", .type = HyxProcCurveType,
       .make = [](Creator& c) {
         // The offset goes along tangent ^ direction of extrusion, (1, 2 t, 0) ^ (0, 0, 1) = (2 t,
         // -1, 0), brought to length 1. This is the outer side of the parabola, so the offset has
         // no cusp. The length 3 of the direction has no effect.
         return c.CreateProcCurve(new HyxProcOffsetTabProfileDef(CreateParabolicArcs(c), {0, 0, 3}, 0.5, 1, -1));
       },
       .formula = [](double t) { return HyxMathPoint(t, t * t, 0) + 0.5 * HyxMathDirection(2 * t, -1, 0); },
       .low = 1, .high = 4, .maxLow = 1, .maxHigh = 4, .thirdDerivativeError = 1e-3, .continuity = 0},
      {.name = "OffsetProfileOfRevolution", .type = HyxProcCurveType,
       .make = [](Creator& c) {
         // The circle stands in the xz plane with its center 5 away from the z axis. That is more
         // than its radius 2, so the profile stays clear of the axis of revolution.
         HyxCurve* const profile = c.CreateCircle(2, {{5, 0, 1}, HyxMathI, HyxMathK}, 0, 3);
         // The offset of 0.5 goes towards the center of the circle and leaves a radius of 1.5. The
         // parameter is still that of the profile, which is why the formula divides t by 2 and not
         // by 1.5.
         return c.CreateProcCurve(new HyxProcOffsetRevolProfileDef(profile, {}, {}, 0.5, 1, -1));
       },
       .formula = [](double t) { return HyxMathPoint(5 + 1.5 * std::cos(t / 2), 0, 1 + 1.5 * std::sin(t / 2)); },
       .low = 0, .high = 6, .maxLow = 0, .maxHigh = 2 * Hyx2PI, .isClosed = true, .thirdDerivativeError = 1e-3},
      {.name = "OffsetProfileSquareToAVector", .type = HyxProcCurveType,
       .make = [](Creator& c) {
         // The offset is square both to the tangent and to the vector: (1, 2 t, 0) ^ (0, 1, 0) =
         // (0, 0, 1), so the parabola is lifted to z = 0.5. The distance does not grow with the
         // vector's length of 3.
         return c.CreateProcCurve(
             new HyxProcOffsetRevolProfileDef(CreateParabolicArcs(c), {}, {0, 3, 0}, 0.5, 1, -1));
       },
       .formula = [](double t) { return HyxMathPoint(t, t * t, 0.5); },
       .low = 1, .high = 4, .maxLow = 1, .maxHigh = 4, .thirdDerivativeError = 1e-3, .continuity = 0},

      // Edge curves.
      {.name = "SimilarCurve", .type = HyxSimCurveType,
       .make = ArcOnPipe,
       .formula = [](double t) { return OnPipe(t, 0); },
       .low = 1, .high = 7, .maxLow = 1, .maxHigh = 7},
      {.name = "IntersectionCurve", .type = HyxIntCurveType,
       .make = [](Creator& c) {
         // The circle of radius 2 and the line around the foot of the pipe start at the same point
         // and have the same length, 4 pi. They therefore agree at equal parameters.
         HyxPCurve* const onPlane = c.CreatePCircle(2, {0, 0}, 0, Hyx2PI);
         // PLine returns a plain HyxCurve pointer and the cast is not checked, so PLine must go on
         // making curves on surfaces.
         return c.CreateIntCurve(onPlane, static_cast<HyxPCurve*>(PLine(c, Pipe(c), {0, 0}, {2 * Hyx2PI, 0})));
       },
       .formula = [](double t) { return OnPipe(t, 0); },
       .low = 0, .high = 2 * Hyx2PI, .maxLow = 0, .maxHigh = 2 * Hyx2PI, .isClosed = true},
      {.name = "MergedCurve", .type = HyxMergedCurveType,
       .make = [](Creator& c) {
         HyxCurve* const ring = Ring.MakeCurve(c);
         // The circle from pi / 2 to 3 pi / 2 has the parameters pi to 3 pi because its radius is
         // 2. The ring is cut to the same interval, so the two supports match without a change of
         // parameter.
         const HyxCrvLimits half(HyxPI, 3 * HyxPI, ring->GetParamReference());
         HyxCurve* const arc = c.CreateCircle(2, {}, HyxPIBY2, 3 * HyxPIBY2);
         return c.CreateMergedCurve(ring, half, arc, arc->GetLimits());
       },
       .formula = Ring,
       .low = HyxPI, .high = 3 * HyxPI, .maxLow = HyxPI, .maxHigh = 3 * HyxPI, .continuity = 0},
      {.name = "ContactCurve", .type = HyxContactCurveType,
       .make = [](Creator& c) { return c.CreateContactCurve(static_cast<HyxSimCurve*>(ArcOnPipe(c)), Pipe(c)); },
       .formula = [](double t) { return OnPipe(t, 0); },
       .low = 1, .high = 7, .maxLow = 1, .maxHigh = 7},
      {.name = "SimilarCurveOfOneCurve", .type = HyxSimCurveType,
       .make = [](Creator& c) { return c.CreateSimCurve(Loop.MakeCurve(c)); },
       .formula = Loop,
       .low = 1, .high = 8, .maxLow = 1, .maxHigh = 8, .isClosed = true, .continuity = 2},

      // Geometry that an application defines, and other geometry on it.
      {.name = "ForeignCurve", .type = HyxIForeignCurveType,
       .make = ForeignCurve,
       .formula = CubicData::At,
       .low = 0.5, .high = 3, .maxLow = 0, .maxHigh = 4, .continuity = HyxContinuityQuery::Undetermined},
      {.name = "ForeignCurveOfThreeArcs", .type = HyxIForeignCurveType,
       .make = [](Creator& c) {
         // The knots cover the same 0 to 4 as the limits of the data. They change the number of
         // arcs but not the shape, so the formula is the one for the curve of one arc.
         constexpr double knots[] = {0, 1, 2.5, 4};
         return c.CreateForeignCurve(new CubicData(HyxKnotVector(/*isPeriodic=*/0, 4, knots, /*continuity=*/2)));
       },
       .formula = CubicData::At,
       .low = 0, .high = 4, .maxLow = 0, .maxHigh = 4, .continuity = HyxContinuityQuery::Undetermined},
      {.name = "ForeignPCurve", .type = HyxIForeignPCurveType,
       .make = ForeignPCurve,
       .formula = OnForeignPCurve,
       .low = 0, .high = 4, .maxLow = 0, .maxHigh = 4, .continuity = HyxContinuityQuery::Undetermined},
      {.name = "TrimmedForeignPCurve", .type = HyxTrimmedPCurveType,
       .make = [](Creator& c) {
         HyxPCurve* const base = ForeignPCurve(c);
         // The limits carry the parameter reference of the base, and t keeps its meaning: 0.5 to
         // 3.5 is a part of the base's 0 to 4.
         return c.CreateTrimmedPCurve(base->GetSurface(), base, {0.5, 3.5, base->GetParamReference()});
       },
       .formula = OnForeignPCurve,
       .low = 0.5, .high = 3.5, .maxLow = 0, .maxHigh = 4, .continuity = HyxContinuityQuery::Undetermined},
      {.name = "PLineOnForeignSurface", .type = HyxPLineType,
       .make = [](Creator& c) { return PLine(c, ForeignSurface(c), {1, 1}, {5, 1}); },
       .formula = [](double t) { return SaddleData::At(1 + t, 1); },
       .low = 0, .high = 4, .maxLow = -1, .maxHigh = 5, .continuity = HyxContinuityQuery::Undetermined},
  };
  // clang-format on
  return kinds;
}

// Limits are given as low u, high u, low v, high v. The widest ones end where the geometry does: a
// cone at its apex, a turned line where it meets the axis, and directions without an end at
// farthest.
const std::vector<SurfaceKind>& SurfaceKinds() {
  // clang-format off
  static const std::vector<SurfaceKind> kinds = {
      // Planes.
      {.name = "Plane", .type = HyxPlaneType,
       .make = LimitedPlane,
       .formula = [](double u, double v) { return HyxMathPoint(1 + 0.6 * u, 2 + 0.8 * u, 3 - v); },
       .limits = {-2, 5, 1, 4}, .maxLimits = wholePlane},
      {.name = "UnlimitedPlane", .type = HyxPlaneType,
       .make = [](Creator& c) { return c.CreatePlane(HyxMathK, -5); },
       .formula = [](double u, double v) { return HyxMathPoint(-v, u, 5); },
       .limits = wholePlane, .maxLimits = wholePlane},

      // Elementary surfaces.
      {.name = "Sphere", .type = HyxSphereType,
       .make = [](Creator& c) { return c.CreateSphere(tilted, 2); },
       .formula = [](double u, double v) { return OnTorus(0, 2, u / 2, v / 2); },
       .limits = {0, 4 * HyxPI, -HyxPI, HyxPI}, .maxLimits = {0, 4 * HyxPI, -HyxPI, HyxPI}, .isClosedU = true},
      {.name = "Cylinder", .type = HyxCylinderType,
       .make = [](Creator& c) { return c.CreateCylinder(tilted, 3, 5, 8, -1, 4); },
       .formula = [](double u, double v) { return Around(tilted, 3, u / 3, v); },
       .limits = {15, 24, -1, 4}, .maxLimits = {15, 15 + 6 * HyxPI, -farthest, farthest}, .isClosedU = true},
      {.name = "ConeFromItsApex", .type = HyxConeType,
       .make = [](Creator& c) { return c.CreateCone(tilted, 0.5, 0, 0, Hyx2PI, 0, 5); },
       .formula = [](double u, double v) { return Around(tilted, v * std::sin(0.5), u, v * std::cos(0.5)); },
       .limits = {0, Hyx2PI, 0, 5}, .maxLimits = {0, Hyx2PI, 0, farthest}, .isClosedU = true},
      {.name = "RescaledCone", .type = HyxConeType,
       .make = RescaledCone,
       .formula = [](double u, double v) {
         // Undoes the scales of RescaledCone: (v - 7) / 2 is the length along the slope and u / 3
         // the angle. At v = 7 the radius is 2.
         return Around(leftHanded, 2 - (v - 7) / 2 * std::sin(0.5), u / 3, (v - 7) / 2 * std::cos(0.5));
       },
       .limits = {3, 12, 5, 13}, .maxLimits = {3, 3 + 6 * HyxPI, 7 - 2 * farthest, 7 + 4 / std::sin(0.5)},
       .isClosedU = true},
      {.name = "Torus", .type = HyxTorusType,
       .make = [](Creator& c) { return c.CreateTorus(tilted, 4, 1, 5, 2, false); },
       .formula = [](double u, double v) { return OnTorus(4, 2, u / 4, v / 2); },
       .limits = {4, 20, -Hyx2PI, Hyx2PI}, .maxLimits = {4, 4 + 8 * HyxPI, -Hyx2PI, Hyx2PI}, .isClosedU = true,
       .isClosedV = true},
      {.name = "OuterPartOfTorus", .type = HyxTorusType,
       .make = [](Creator& c) { return c.CreateTorus(tilted, 1.5, 0, 4, 3, false); },
       .formula = [](double u, double v) { return OnTorus(1.5, 3, u / 1.5, v / 3); },
       .limits = {0, 6, -Hyx2PI, Hyx2PI}, .maxLimits = {0, 3 * HyxPI, -Hyx2PI, Hyx2PI}, .isClosedU = true},
      {.name = "InnerPartOfTorus", .type = HyxTorusType,
       .make = [](Creator& c) { return c.CreateTorus(tilted, 1.5, 0, 4, 3, true); },
       .formula = [](double u, double v) { return OnTorus(1.5, 3, u / 1.5, v / 3); },
       .limits = {0, 6, Hyx2PI, 4 * HyxPI}, .maxLimits = {0, 3 * HyxPI, Hyx2PI, 4 * HyxPI}, .isClosedU = true},

      // NURBS.
      {.name = "NurbsSurface", .type = HyxNurbsSurfaceType,
       .make = [](Creator& c) { return Hills.MakeSurface(c); },
       .formula = Hills,
       .limits = {2, 9, 0, 5}, .maxLimits = {2, 9, 0, 5}, .continuity = 1},
      {.name = "RationalNurbsSurface", .type = HyxNurbsSurfaceType,
       .make = [](Creator& c) { return Dome.MakeSurface(c); },
       .formula = Dome,
       .limits = {0, 4, 0, 5}, .maxLimits = {0, 4, 0, 5}},
      {.name = "PeriodicNurbsSurface", .type = HyxNurbsSurfaceType,
       .make = [](Creator& c) { return Tube.MakeSurface(c); },
       .formula = Tube,
       .limits = {-1, 4, 1, 8}, .maxLimits = {-1, 4, 1, 8}, .isClosedV = true, .continuity = 2},

      // Swept and ruled surfaces.
      {.name = "TabulatedCircle", .type = HyxTabulatedCylinderType,
       .make = [](Creator& c) { return c.CreateTabulatedCylinder(c.CreateCircle(2), {0.6, 0, 0.8}, -1, 3); },
       .formula = [](double u, double v) { return Around(HyxMathOIJK, 2, u / 2, 0) + v * HyxMathVector(0.6, 0, 0.8); },
       .limits = {0, 4 * HyxPI, -1, 3}, .maxLimits = {0, 4 * HyxPI, -farthest, farthest}, .isClosedU = true},
      {.name = "TabulatedNurbs", .type = HyxTabulatedCylinderType,
       .make = [](Creator& c) { return c.CreateTabulatedCylinder(bentLow.Create(c, 0.5, 3), {0, 0.6, -0.8}, 1, 3); },
       .formula = [](double u, double v) { return bentLow(u) + v * HyxMathVector(0, 0.6, -0.8); },
       .limits = {0.5, 3, 1, 3}, .maxLimits = {0, 4, -farthest, farthest}, .continuity = 1},
      {.name = "RevolutionFromPoleToPole", .type = HyxRevolutionSurfaceType,
       .make = [](Creator& c) {
         // A half circle from the tip of Third through First to the opposite pole. Its radius
         // about the axis, 2 sin(u / 2), is 0 at both ends, and this is where the widest limits
         // stop although the circle itself goes on.
         HyxCurve* const profile = c.CreateCircle(2, {tilted.Origin, tilted.Third, tilted.First}, 0, HyxPI);
         // leftHanded shares Third and First with tilted, so the profile lies at v = 0, but v
         // turns the other way. Here v is the angle itself and is not multiplied by a radius.
         return c.CreateRevolutionSurface(profile, leftHanded, 0, Hyx2PI);
       },
       .formula = [](double u, double v) { return Around(leftHanded, 2 * std::sin(u / 2), v, 2 * std::cos(u / 2)); },
       .limits = {0, Hyx2PI, 0, Hyx2PI}, .maxLimits = {0, Hyx2PI, 0, Hyx2PI}, .isClosedV = true},
      {.name = "RevolutionOfLine", .type = HyxRevolutionSurfaceType,
       .make = [](Creator& c) {
         // The line is 5 long and moves away from the axis by 0.6 for each unit of u. Extended
         // backwards it meets the axis at u = -5, since 3 - 0.6 * 5 = 0, and this gives the lowest
         // u.
         return c.CreateRevolutionSurface(c.CreateLineBasic({3, 0, 0}, HyxMathPoint(6, 0, 4)), HyxMathOIJK, 1, 3);
       },
       .formula = [](double u, double v) { return Around(HyxMathOIJK, 3 + 0.6 * u, v, 0.8 * u); },
       .limits = {0, 5, 1, 3}, .maxLimits = {-5, farthest, 1, 1 + Hyx2PI}, .isClosedV = true},
      {.name = "RevolutionOfTwistedNurbs", .type = HyxRevolutionSurfaceType,
       .make = [](Creator& c) { return c.CreateRevolutionSurface(bentLow.Create(c, 0.5, 3), HyxMathOIJK, 4, 8); },
       .formula = [](double u, double v) { return TurnedAboutZ(bentLow(u), v); },
       .limits = {0.5, 3, 4, 8}, .maxLimits = {0, 4, 4, 4 + Hyx2PI}, .isClosedV = true, .continuity = 1},
      {.name = "RuledBetweenCircles", .type = HyxRuledSurfaceType,
       .make = [](Creator& c) {
         // The upper circle starts at angle 1 and the lower one at 0, so a ruling joins points
         // that are one radian apart. The upper circle's parameter is 3 + 1.5 u, which makes its
         // angle 1 + u / 2.
         HyxCurve* const upper = c.CreateCircle(3, {{0, 0, 4}, HyxMathI, HyxMathJ}, 1, 1 + Hyx2PI);
         // The numbers after a curve are first the v at which the surface meets it and then a
         // limit of v. Here the two coincide, at 0 and at 5.
         return c.CreateRuledSurfaceBasic(c.CreateCircle(2), 0, 0, upper, 5, 5);
       },
       .formula = [](double u, double v) {
         return Between(Around(HyxMathOIJK, 2, u / 2, 0), Around(HyxMathOIJK, 3, 1 + u / 2, 4), v / 5);
       },
       .limits = {0, 4 * HyxPI, 0, 5}, .maxLimits = {0, 4 * HyxPI, -farthest, farthest}, .isClosedU = true,
       .continuity = HyxContinuityQuery::Undetermined},
      {.name = "RuledBetweenOtherArcs", .type = HyxRuledSurfaceType,
       .make = [](Creator& c) {
         // The surface meets the first curve at v = 3 and the second at v = 1, so v falls on the
         // way from one to the other. The limits 0.5 and 2.5 leave out the first curve and go past
         // the second.
         return c.CreateRuledSurfaceBasic(bentLow.Create(c, 0.5, 3), 3, 0.5, bentHigh.Create(c, 0, 5), 1, 2.5);
       },
       .formula = [](double u, double v) { return Between(bentLow(u), bentHigh(2 * u - 1), (3 - v) / 2); },
       .limits = {0.5, 3, 0.5, 2.5}, .maxLimits = {0, 3.5, -farthest, farthest},
       .continuity = HyxContinuityQuery::Undetermined},

      // Surfaces through points.
      {.name = "GenericRuledSurface", .type = HyxGenericRuledSurfaceType,
       .make = [](Creator& c) { return Stations.MakeRuled(c); },
       .formula = [](double u, double v) { return Stations.Ruled(u, v); },
       .limits = {1, 6, 0, 1}, .maxLimits = {1, 6, 0, 1}, .continuity = 2},

      // Geometry that follows other geometry.
      {.name = "OffsetOfNurbs", .type = HyxOffsetSurfaceType,
       .make = [](Creator& c) {
         HyxSurface* const base = Sheet::Create(c);
         // The limits are given in the parameters of the base, and the offset can still grow to
         // the full 0 to 5 by 0 to 4 of the sheet.
         return c.CreateOffsetSurface(0.7, base, LimitsOn(*base, 0.5, 5, 0, 3));
       },
       .formula = [](double u, double v) { return Sheet::OffsetAt(0.7, u, v); },
       .limits = {0.5, 5, 0, 3}, .maxLimits = {0, 5, 0, 4}, .thirdDerivativeError = 1e-6, .continuity = 1},
      {.name = "OffsetOfOffset", .type = HyxProcOffsetSurfaceType,
       .make = [](Creator& c) {
         HyxSurface* const base = c.CreateOffsetSurface(0.5, Sheet::Create(c));
         // An offset has the normals of its base, so the distances add up: 0.5 - 1.25 = -0.75,
         // which is on the other side of the sheet.
         return c.CreateProcOffsetSurface(-1.25, base, base->GetLimits());
       },
       .formula = [](double u, double v) { return Sheet::OffsetAt(-0.75, u, v); },
       .limits = {0, 5, 0, 4}, .maxLimits = {0, 5, 0, 4}, .thirdDerivativeError = 1e-4,
       .continuity = HyxContinuityQuery::Undetermined},
      {.name = "OffsetOfSphere", .type = HyxOffsetSurfaceType,
       .make = [](Creator& c) { return c.CreateOffsetSurface(-0.5, c.CreateSphere({}, 2)); },
       .formula = [](double u, double v) {
         // The parameters are those of the sphere of radius 2 although the offset has radius 1.5,
         // so the angles are still u / 2 and v / 2.
         const double a = u / 2, b = v / 2;
         return 1.5 * HyxMathPoint(std::cos(b) * std::cos(a), std::cos(b) * std::sin(a), std::sin(b));
       },
       .limits = {0, 2 * Hyx2PI, -HyxPI, HyxPI}, .maxLimits = {0, 2 * Hyx2PI, -HyxPI, HyxPI}, .isClosedU = true,
       .thirdDerivativeError = 1e-6},
      {.name = "OffsetOfCone", .type = HyxOffsetSurfaceType,
       .make = [](Creator& c) { return c.CreateOffsetSurface(1, c.CreateCone(tilted, 0.5, 0, 0, Hyx2PI, 0, 5)); },
       .formula = [](double u, double v) {
         // The normal points away from the axis by cos(0.5) and down along it by sin(0.5). At v =
         // 0 the apex thus becomes a circle of radius 0.878 at height -0.479.
         return Around(tilted, v * std::sin(0.5) + std::cos(0.5), u, v * std::cos(0.5) - std::sin(0.5));
       },
       .limits = {0, Hyx2PI, 0, 5}, .maxLimits = {0, Hyx2PI, 0, farthest}, .isClosedU = true,
       .thirdDerivativeError = 1e-6},
      {.name = "Sweep", .type = HyxSweepSurfaceType,
       .make = [](Creator& c) {
         HyxNurbsSurface* const carrier = Sheet::Create(c);
         // The carrier is cut before the sweep is made, and the sweep is expected to take over
         // these limits while its widest ones remain those of the sheet.
         carrier->SetLimits(LimitsOn(*carrier, 0.5, 5, 0, 3));
         return c.CreateSweepSurface(carrier);
       },
       .formula = [](double u, double v) { return Sheet::At(u, v); },
       .limits = {0.5, 5, 0, 3}, .maxLimits = {0, 5, 0, 4}, .continuity = 2},
      {.name = "ShearedCylinder", .type = HyxLinearTransfoSurfaceType,
       .make = [](Creator& c) { return CreateSheared(c, c.CreateCylinder(tilted, 3, 0, 4, -1, 4)); },
       .formula = [](double u, double v) { return shear * Around(tilted, 3, u / 3, v); },
       .limits = {0, 12, -1, 4}, .maxLimits = {0, 6 * HyxPI, -farthest, farthest}, .isClosedU = true},
      {.name = "ShearedNurbs", .type = HyxLinearTransfoSurfaceType,
       .make = [](Creator& c) { return CreateSheared(c, Sheet::Create(c)); },
       .formula = [](double u, double v) { return shear * Sheet::At(u, v); },
       .limits = {0, 5, 0, 4}, .maxLimits = {0, 5, 0, 4}, .continuity = 2},
      {.name = "MirroredAndScaledNurbs", .type = HyxLinearTransfoSurfaceType,
       .make = [](Creator& c) {
         // Scaling about the point c = (1, 0, 0) takes p to c - 0.25 (p - c) = -0.25 p + 1.25 c,
         // which explains the 1.25 in the formula. The negative ratio also mirrors the surface.
         HyxMathTransformation transformation(HyxMathPoint(1, 0, 0), -0.25);
         return c.CreateLinearTransfoSurface(transformation, Sheet::Create(c));
       },
       .formula = [](double u, double v) { return -0.25 * Sheet::At(u, v) + HyxMathVector(1.25, 0, 0); },
       .limits = {0, 5, 0, 4}, .maxLimits = {0, 5, 0, 4}, .continuity = 2},
      {.name = "RolledNurbs", .type = HyxNonLinearTransfoSurfaceType,
       .make = [](Creator& c) { return CreateBent<Roll>(c, Sheet::Create(c)); },
       .formula = [](double u, double v) { return Roll().Apply(Sheet::At(u, v)); },
       .limits = {0, 5, 0, 4}, .maxLimits = {0, 5, 0, 4}, .continuity = 2},
      {.name = "ArchedNurbs", .type = HyxNonLinearTransfoSurfaceType,
       .make = [](Creator& c) { return CreateBent<Arch>(c, Sheet::Create(c)); },
       .formula = [](double u, double v) { return Arch().Apply(Sheet::At(u, v)); },
       .limits = {0, 5, 0, 4}, .maxLimits = {0, 5, 0, 4}, .continuity = 2},
      {.name = "OffsetOfTransformedOffsets", .type = HyxOffsetSurfaceType,
       .make = CreateOffsetOfTransformedOffsets,
       .formula = OnOffsetOfTransformedOffsets,
       .limits = {-1, 2, -1, 1}, .maxLimits = {-2, 3, -2, 2}, .thirdDerivativeError = 1e-4,
       .continuity = HyxContinuityQuery::Undetermined},
      {.name = "ProcSurfaceInOtherParameters", .type = HyxProcSurfaceType,
       .make = CreateSkewedSheet,
       .formula = [](double x, double y) { return Sheet::At(2 + x / 2 - y / 4, 1.5 + x / 4 + y / 2); },
       .limits = {-1, 2, -1, 1}, .maxLimits = {-2, 3, -2, 2}, .continuity = HyxContinuityQuery::Undetermined},
      {.name = "ProcSurfaceOfTwoPatches", .type = HyxProcSurfaceType,
       .make = [](Creator& c) { return c.CreateProcSurface(new TwoPatchDefinition(c.CreatePlane())); },
       .formula = [](double u, double v) { return HyxMathPoint(u, v, u * u * v / 10); },
       .limits = {2, 5, 0.5, 2}, .maxLimits = {1, 6, 0, 2}, .continuity = HyxContinuityQuery::Undetermined},
      {.name = "SpecSurface", .type = HyxSpecSurfaceType,
       .make = [](Creator& c) {
         // The function refers to the creator and does not copy it, so the creator has to outlive
         // any call of compute.
         const auto compute = [&c] { return Sheet::Create(c); };
         // The point is given as an input of the definition, but compute does not read it: the
         // surface is the sheet whatever its coordinates.
         return c.CreateSpecSurface(new MadeDefinition(compute, {c.CreateCartesianPoint(1, 2, 3)}));
       },
       .formula = Sheet::At,
       .limits = {0, 5, 0, 4}, .maxLimits = {0, 5, 0, 4}, .continuity = 2},
      {.name = "BisectorOfTwoPlanes", .type = HyxSpecSurfaceType,
       .make = CreateBisectorOfTwoPlanes,
       .formula =
           [](double u, double v) {
             // (1.6, -1.2, 4) is 5 times the mean of the normals (0, 0, 1) and (0.64, -0.48, 0.6),
             // so it leans equally towards both. With v from 0 to 1 it is covered once.
             return HyxMathPoint(0.6 * u, 0.8 * u, 1) + v * HyxMathVector(1.6, -1.2, 4);
           },
       .limits = {1, 4, 0, 1}, .maxLimits = {1, 4, 0, 1}, .continuity = 2},

      // Geometry that an application defines, and other geometry on it.
      {.name = "ForeignSurface", .type = HyxIForeignSurfaceType,
       .make = ForeignSurface,
       .formula = SaddleData::At,
       .limits = {1, 6, 0.5, 3}, .maxLimits = {0, 6, 0, 3}, .continuity = HyxContinuityQuery::Undetermined},
      {.name = "TabulatedForeignCurve", .type = HyxTabulatedCylinderType,
       .make = [](Creator& c) { return c.CreateTabulatedCylinder(ForeignCurve(c), HyxMathK, -1, 2); },
       .formula = [](double u, double v) { return CubicData::At(u) + v * HyxMathVector(0, 0, 1); },
       .limits = {0.5, 3, -1, 2}, .maxLimits = {0, 4, -farthest, farthest},
       .continuity = HyxContinuityQuery::Undetermined},
  };
  // clang-format on
  return kinds;
}

const std::vector<OtherKind>& OtherKinds() {
  static const std::vector<OtherKind> kinds = {
      {"CartesianPoint", [](Creator& c) { return c.CreateCartesianPoint(0.1, -0.0, 1e5); }},
      {"PointOnCurve",
       [](Creator& c) {
         HyxCurve* const wave = Wave.MakeCurve(c);
         // The parameter comes from the same curve that the point is put on, and 4.7 lies within
         // its limits 2 and 9.
         return c.CreatePointOnCurve(wave->CreateParam(4.7), wave);
       }},
      {"PointOnSurface",
       [](Creator& c) {
         HyxSurface* const dome = Dome.MakeSurface(c);
         // The pair (1.1, 2.3) lies inside the dome's limits, 0 to 4 by 0 to 5.
         return c.CreatePointOnSurface(dome->CreateParam(1.1, 2.3), dome);
       }},
      {"PointOnEdgeCurve",
       [](Creator& c) {
         HyxCurve* const wave = Wave.MakeCurve(c);
         // The parameter belongs to the wave and not to the edge curve made over it, so the wave
         // is passed along to say which curve it refers to.
         return c.CreatePointOnEdgeCurve(wave, wave->CreateParam(4.7), c.CreateSimCurve(wave));
       }},
      {"MacroPoint",
       [](Creator& c) {
         HyxCurve* const wave = Wave.MakeCurve(c);
         // Filled after it is made, with a free point and a point tied to a curve, so that one
         // group holds both sorts.
         HyxMacroPoint* const points = c.CreateMacroPoint();
         points->Append(c.CreateCartesianPoint(1, 2, 3));
         points->Append(c.CreatePointOnCurve(wave->CreateParam(3.1), wave));
         return points;
       }},
      {"EmptyMacroPoint", [](Creator& c) { return c.CreateMacroPoint(); }},
      {"Orientable", [](Creator& c) { return c.CreateOrientable(Wave.MakeCurve(c), -1); }},
      {"ConstantLaw", [](Creator& c) { return c.CreateConstantLaw(0.1, -1, 3); }},
      {"LinearLaw", [](Creator& c) { return c.CreateLinearLaw(0.1, 0.7, 2, 5); }},
      {"STypeLaw", [](Creator& c) { return c.CreateSTypeLaw(1, 5.3, 3, 2, 4, 4); }},
      {"SplineLaw",
       [](Creator& c) {
         // The two arrays go together by index and must both have the length passed to the call,
         // 4. The parameters rise but are not evenly spaced.
         const double parameters[] = {0, 1, 2.5, 4}, values[] = {1, 3, 2, 7};
         return c.CreateSplineLaw(4, parameters, values);
       }},
      {"CompositeLaw",
       [](Creator& c) {
         // Three functions need four bounds, one more than the count passed to the call: each
         // function covers the interval between two neighboring bounds.
         const double bounds[] = {0, 1, 2.5, 4}, coefficients[] = {1, 0.1, -0.3};
         const HyxMathPolynomX parabola(2, coefficients, 0.5);
         const HyxMathLinearX line(2, -0.7);
         // The first and the last interval share one function object, so the same pointer occurs
         // twice in the array.
         const HyxMathFunctionX* functions[] = {&parabola, &line, &parabola};
         return c.CreateCompositeLaw(3, bounds, functions);
       }},
  };
  return kinds;
}

// Tells whether an object can be written in the given version: its type has to be registered for
// that version, and the object itself has to agree. The version must be one that has a definition,
// because the result of the query is used directly.
bool CanBeSaved(const HyxIQelObject& object, int version) {
  // Reaches the implementation behind the interface. The pointer is dereferenced at once, so the
  // object must have such an implementation.
  const HyxQelObject& implementation = *object.IsQelKb();
  // Filled by _IsStreamable, which needs a place for this second answer. It is not read here.
  unsigned char mustStream;
  // The object is asked only if its type is registered, since && stops at the first false.
  return HyxQelVersionDefinition::QueryVersionDefinition(version)->IsARegisteredType(implementation.GetType()) &&
         implementation._IsStreamable(version, mustStream);
}
