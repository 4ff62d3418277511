#include "Kinds.h"
#include "Definitions.h"
#include "HyxMathPolynomX.h"
#include "HyxTalvex.h"
#include "Nurbs.h"
#include "Splines.h"

namespace {

// Lines and conics.
constexpr double lineExtent = 2e6 * HyxSQRT3;
const HyxMathPlane conicFrame({1, -2, 3}, HyxMathVector(2, 1, 2), {-2, 2, 1});
// where they are 1e6 out
const double parabolaExtent = std::sqrt(8 * (std::hypot(4, 1e6) - 4)), hyperbolaExtent = 3 * std::asinh(1e6 / 5);

HyxMathPoint InConicFrame(double x, double y, double z = 0) {
  return {1 + (2 * x - 2 * y - z) / 3, -2 + (x + 2 * y - 2 * z) / 3, 3 + (2 * x + y + 2 * z) / 3};
}

HyxCurve* MakeHelix(Creator& creator, double pitch, int orientation, double growth) {
  return creator.CreateHelix({conicFrame.Origin, {-1, -2, 2}}, InConicFrame(2, 0, 5), -1, 15, pitch, orientation,
                             growth);
}

auto HelixFormula(double pitch, int orientation, double growth) {
  return [=](double t) {
    const double turns = t / 2 / Hyx2PI, radius = 2 + growth * turns;
    return InConicFrame(radius * std::cos(t / 2), orientation * radius * std::sin(t / 2), 5 + pitch * turns);
  };
}

// Curves on surfaces.

using UV = HyxMathPoint2D;

HyxSurface* Pipe(Creator& creator) { return creator.CreateCylinder(HyxMathOIJK, 2, 0, Hyx2PI, 0, 5); }
HyxSurface* Doughnut(Creator& creator) { return creator.CreateTorus(HyxMathOIJK, 5, 0, Hyx2PI, 2, -HyxPI, HyxPI); }
HyxMathPoint OnPipe(double u, double v) { return {2 * std::cos(u / 2), 2 * std::sin(u / 2), v}; }
HyxMathPoint OnDoughnut(double u, double v) {
  return HyxMathPoint(0, 0, 2 * std::sin(v / 2)) +
         (5 + 2 * std::cos(v / 2)) * HyxMathVector(std::cos(u / 5), std::sin(u / 5), 0);
}

HyxCurve* PLine(Creator& creator, HyxSurface* surface, const UV& start, const UV& end) {
  return creator.CreatePLine(surface->CreateParam(start.x, start.y), surface->CreateParam(end.x, end.y), surface);
}

HyxCurve* PCircleOverSeam(Creator& creator) {
  HyxSurface* const surface = Doughnut(creator);
  return creator.CreatePCircle(1.5, surface->CreateParam(1, 0), 1, 5, surface);
}

HyxMathPoint OnPEllipse(double t) {
  const double x = 2 * std::cos(t / 2), y = std::sin(t / 2);
  return OnPipe(3 + 0.6 * x - 0.8 * y, 2 + 0.8 * x + 0.6 * y);
}

HyxCurve* PCurveEquation(Creator& creator) {
  const double u[] = {2.5, 1, 0, 0.1}, v[] = {1, 2, -0.5};
  const HyxMathPolynomX ofU(3, u, 0), ofV(2, v, 0);
  return creator.CreatePCurveEquation(&ofU, &ofV, 0.5, 2.5, 0, 3, Hills.MakeSurface(creator));
}

HyxCurve* TrimmedPCurve(Creator& creator) {
  HyxPCurve* const base = Track.MakeOn(creator, Dome.MakeSurface(creator));
  return creator.CreateTrimmedPCurve(base->GetSurface(), base, {0.5, 2.5, base->GetParamReference()});
}

// Planes and elementary surfaces.

HyxSurface* LimitedPlane(Creator& creator) {
  HyxSurface* const plane =
      creator.CreatePlane(HyxMathPlane({1, 2, 3}, HyxMathVector(3, 4, 0), HyxMathVector(0, 0, -2)));
  plane->SetLimits({plane->CreateParam(-2, 1), plane->CreateParam(5, 4), HyxVerificationOn});
  return plane;
}

const SurfaceKind::Box wholePlane{-2e6 * std::sqrt(3), 2e6 * std::sqrt(3), -2e6 * std::sqrt(3), 2e6 * std::sqrt(3)};

const double farthest = wholePlane.highU;
const HyxMathAxis tilted({1, 2, 3}, {0.6, 0.8, 0}, {-0.48, 0.36, 0.8}, {0.64, -0.48, 0.6});
const HyxMathAxis leftHanded(tilted.Origin, tilted.First, -tilted.Second, tilted.Third);

HyxMathPoint Around(const HyxMathAxis& axis, double radius, double angle, double height) {
  return axis.Origin + radius * std::cos(angle) * axis.First + radius * std::sin(angle) * axis.Second +
         height * axis.Third;
}
HyxMathPoint OnTorus(double major, double minor, double a, double b) {
  return Around(tilted, major + minor * std::cos(b), a, minor * std::sin(b));
}

HyxSurface* RescaledCone(Creator& creator) {
  HyxCone* const cone = creator.CreateCone(leftHanded, -0.5, 2, 1, 4, -1, 3);
  cone->SetUScale(3), cone->SetVShift(7), cone->SetVScale(2);
  return cone;
}

// Swept and ruled surfaces.

// A quadratic spline over the knots, whose second derivative jumps at the second one.
struct BentCurve {
  HyxMathPoint origin;
  std::vector<double> knots;

  HyxMathPoint Blossom(double a, double b) const {
    return origin +
           HyxMathVector((a + b) / 2, std::max(a - knots[1], 0.0) * std::max(b - knots[1], 0.0) / 4, a * b / 8);
  }
  HyxMathPoint operator()(double t) const { return Blossom(t, t); }

  HyxCurve* Create(Creator& creator, double low, double high) const {
    HyxMathSetOfPoints points;
    for (size_t i = 0; i <= knots.size(); ++i)
      points.AddPoint(Blossom(knots[i == 0 ? 0 : i - 1], knots[std::min(i, knots.size() - 1)]));
    std::vector<int> multiplicities(knots.size(), 1);
    multiplicities.front() = multiplicities.back() = 3;
    HyxCurve* const curve =
        creator.CreateNurbsCurve(HyxKnotVector(2, 0, knots.size(), knots.data(), multiplicities.data(), 2), 0, points,
                                 nullptr, HyxParameterizationNew);
    curve->SetLimits({curve->CreateParam(low), curve->CreateParam(high), HyxVerificationOn});
    return curve;
  }
};
const BentCurve bentLow{{2, 0, 0}, {0, 1, 2.5, 4}}, bentHigh{{1, -1, 6}, {-1, 2, 3, 6}};

HyxMathPoint TurnedAboutZ(const HyxMathPoint& p, double a) {
  return {p.x * std::cos(a) - p.y * std::sin(a), p.x * std::sin(a) + p.y * std::cos(a), p.z};
}
HyxMathPoint Between(const HyxMathPoint& a, const HyxMathPoint& b, double w) { return a + w * (b - a); }

// Geometry that follows other geometry.
HyxSurface* CreateSheared(Creator& creator, HyxSurface* base) {
  HyxMathTransformation transformation = shear;
  return creator.CreateLinearTransfoSurface(transformation, base);
}

HyxSurface* CreateSkewedSheet(Creator& creator) {
  HyxSurface* const base = Sheet::Create(creator);
  return creator.CreateProcSurface(new HyxProcSurfaceLinear2D(base, skew, LimitsOn(*base, -1, 2, -1, 1)));
}

}

const std::vector<CurveKind>& CurveKinds() {
  static const std::vector<CurveKind> kinds = {
      // Lines and conics.
      {"Line", HyxLineType, [](Creator& c) { return c.CreateLine(InConicFrame(0, 0), conicFrame.U); },
       [](double t) { return InConicFrame(t, 0); }, -lineExtent, lineExtent, -lineExtent, lineExtent},
      {"Segment", HyxLineType, [](Creator& c) { return c.CreateLineBasic(InConicFrame(1, 1), InConicFrame(4, 5)); },
       [](double t) { return InConicFrame(1 + 0.6 * t, 1 + 0.8 * t); }, 0, 5, -lineExtent, lineExtent},
      {"Circle", HyxCircleType, [](Creator& c) { return c.CreateCircle(3, conicFrame); },
       [](double t) { return InConicFrame(3 * std::cos(t / 3), 3 * std::sin(t / 3)); }, 0, 3 * Hyx2PI, 0, 3 * Hyx2PI,
       true},
      {"ArcOfCircle", HyxCircleType, [](Creator& c) { return c.CreateCircle(2, conicFrame, 5, 8); },
       [](double t) { return InConicFrame(2 * std::cos(t / 2), 2 * std::sin(t / 2)); }, 10, 16, 10, 10 + 2 * Hyx2PI,
       true},
      {"Ellipse", HyxEllipseType, [](Creator& c) { return c.CreateEllipse(5, 2, conicFrame, 1, 1 + Hyx2PI); },
       [](double t) { return InConicFrame(5 * std::cos(t / 5), 2 * std::sin(t / 5)); }, 5, 5 * (1 + Hyx2PI), 5,
       5 * (1 + Hyx2PI), true},
      {"Parabola", HyxParabolaType, [](Creator& c) { return c.CreateParabola(2, conicFrame); },
       [](double t) { return InConicFrame(t * t / 8, t); }, -parabolaExtent, parabolaExtent, -parabolaExtent,
       parabolaExtent},
      {"Hyperbola", HyxHyperbolaType, [](Creator& c) { return c.CreateHyperbola(3, 4, conicFrame); },
       [](double t) { return InConicFrame(3 * std::cosh(t / 3), 4 * std::sinh(t / 3)); }, -hyperbolaExtent,
       hyperbolaExtent, -hyperbolaExtent, hyperbolaExtent},
      {"Helix", HyxHelixType, [](Creator& c) { return MakeHelix(c, 4, 1, 0); }, HelixFormula(4, 1, 0), -2, 30,
       -1e6 * HyxPI, 1e6 * HyxPI},
      {"ConicalHelix", HyxHelixType, [](Creator& c) { return MakeHelix(c, -4, -1, 1); }, HelixFormula(-4, -1, 1), -2,
       30, -1.999 * 4 * HyxPI, 1e6 * HyxPI},

      // NURBS.
      {"NurbsCurve", HyxNurbsCurveType, [](Creator& c) { return Wave.MakeCurve(c); }, Wave, 2, 9, 2, 9},
      {"RationalNurbsCurve", HyxNurbsCurveType, [](Creator& c) { return RationalWave.MakeCurve(c); }, RationalWave, -1,
       4, -1, 4},
      {"PeriodicNurbsCurve", HyxNurbsCurveType, [](Creator& c) { return Loop.MakeCurve(c); }, Loop, 1, 8, 1, 8, true},
      {"PNurbs", HyxPNurbsType, [](Creator& c) { return Track.MakeOn(c, Dome.MakeSurface(c)); },
       [](double t) { return Dome(Track(t).x, Track(t).y); }, 0, 3, 0, 3},

      // Bezier curves and splines.
      {"BezierCurve", HyxBezierCurveType,
       [](Creator& c) { return c.CreateBezierCurve(8, 3, BezierDegrees, BezierPoints); }, OnBezierArcs, 0, 3, 0, 3},
      {"CubicSpline", HyxSplineCurveType, [](Creator& c) { return Stations.MakeCubic(c); },
       [](double t) { return Stations.Hermite(3, 0, 1, 2, t); }, 1, 6, 1, 6},
      {"QuinticSpline", HyxSplineCurveType, [](Creator& c) { return Stations.MakeQuintic(c); },
       [](double t) { return Stations.Hermite(5, 3, 1, 5, t); }, 1, 6, 1, 6},
      {"CubicPSpline", HyxPSplineType, [](Creator& c) { return Stations.MakeCubicOn(c, Pipe(c)); },
       [](double t) { return OnPipe(Stations.Hermite(3, 0, t), Stations.Hermite(3, 4, t)); }, 1, 6, 1, 6},
      {"QuinticPSpline", HyxPSplineType, [](Creator& c) { return Stations.MakeQuinticOn(c, Doughnut(c)); },
       [](double t) { return OnDoughnut(Stations.Hermite(5, 0, t), Stations.Hermite(5, 4, t)); }, 1, 6, 1, 6},

      // Curves on surfaces.
      {"PLineOnPlane", HyxPLineType,
       [](Creator& c) {
         return PLine(c, c.CreatePlane(HyxMathOJK), {1, 2}, {4, 6});
       },
       [](double t) { return HyxMathPoint(0, 1 + 0.6 * t, 2 + 0.8 * t); }, 0, 5, (-2e6 * std::sqrt(3) - 2) / 0.8,
       (2e6 * std::sqrt(3) - 2) / 0.8},
      {"PLineOnTorus", HyxPLineType,
       [](Creator& c) {
         return PLine(c, Doughnut(c), {3, -4}, {6, 0});
       },
       [](double t) { return OnDoughnut(3 + 0.6 * t, -4 + 0.8 * t); }, 0, 5, (4 - Hyx2PI) / 0.8, (4 + Hyx2PI) / 0.8},
      {"PLineOfTwoTurns", HyxPLineType,
       [](Creator& c) {
         return PLine(c, Pipe(c), {10, 0}, {34, 7});
       },
       [](double t) { return OnPipe(10 + 0.96 * t, 0.28 * t); }, 0, 25, 0, 25},
      {"PLineOverSeam", HyxPLineType,
       [](Creator& c) {
         return PLine(c, Pipe(c), {10, 1}, {14, 1});
       },
       [](double t) { return OnPipe(10 + t, 1); }, 0, 4, 0, 2 * Hyx2PI, true},
      {"PCircle", HyxPCircleType, PCircleOverSeam,
       [](double t) { return OnDoughnut(1 + 1.5 * std::cos(t / 1.5), 1.5 * std::sin(t / 1.5)); }, 1.5, 7.5, 1.5,
       1.5 * (1 + Hyx2PI), true},
      {"PEllipse", HyxPEllipseType,
       [](Creator& c) {
         return c.CreatePEllipse({{3, 2}, {3, 4}}, 2, 1, Pipe(c));
       },
       OnPEllipse, 0, 2 * Hyx2PI, 0, 2 * Hyx2PI, true},
      {"PParabola", HyxPParabolaType,
       [](Creator& c) {
         return c.CreatePParabola({{1, 2}}, 0.5, Dome.MakeSurface(c));
       },
       [](double t) { return Dome(1 + t * t / 2, 2 + t); }, -2, std::sqrt(6), -2, std::sqrt(6)},
      {"PHyperbola", HyxPHyperbolaType,
       [](Creator& c) {
         return c.CreatePHyperbola({{2, 0.5}, {0, 1}}, 1.5, 1, -0.5, 1, Dome.MakeSurface(c));
       },
       [](double t) { return Dome(2 - std::sinh(t / 1.5), 0.5 + 1.5 * std::cosh(t / 1.5)); }, -0.75, 1.5,
       -1.5 * std::asinh(2), 1.5 * std::asinh(2)},
      {"PCurveEquation", HyxPCurveEquationType, PCurveEquation,
       [](double t) { return Hills(2.5 + t + 0.1 * t * t * t, 1 + 2 * t - t * t / 2); }, 0.5, 2.5, 0, 3},
      {"TrimmedPCurve", HyxTrimmedPCurveType, TrimmedPCurve, [](double t) { return Dome(Track(t).x, Track(t).y); }, 0.5,
       2.5, 0, 3},

      // Geometry that follows other geometry.
      {"ProcCurveOnCircle", HyxProcCurveType,
       [](Creator& c) { return c.CreateProcCurve(new HyxProcLinearTransfoDef(c.CreateCircle(2, {}, 0, 3), shear)); },
       [](double t) { return shear * HyxMathPoint(2 * std::cos(t / 2), 2 * std::sin(t / 2), 0); }, 0, 6, 0, 2 * Hyx2PI,
       true},
      {"ProcCurveOnNurbs", HyxProcCurveType,
       [](Creator& c) {
         constexpr double knots[] = {1, 2, 4};
         HyxMathSetOfPoints points(4);
         for (const auto& [i, a, b] : {std::tuple(0, 1.0, 1.0), {1, 1, 2}, {2, 2, 4}, {3, 4, 4}})
           points.SetPoint(i, {(a + b) / 2, a * b, 0});
         return c.CreateProcCurve(new HyxProcLinearTransfoDef(
             c.CreateNurbsCurve(HyxKnotVector(0, 3, knots, 1), 0, points, nullptr, HyxParameterizationKept), shear));
       },
       [](double t) { return shear * HyxMathPoint(t, t * t, 0); }, 1, 4, 1, 4},
  };
  return kinds;
}

const std::vector<SurfaceKind>& SurfaceKinds() {
  static const std::vector<SurfaceKind> kinds = {
      // Planes.
      {"Plane",
       HyxPlaneType,
       LimitedPlane,
       [](double u, double v) { return HyxMathPoint(1 + 0.6 * u, 2 + 0.8 * u, 3 - v); },
       {-2, 5, 1, 4},
       wholePlane},
      {"UnlimitedPlane", HyxPlaneType, [](Creator& c) { return c.CreatePlane(HyxMathK, -5); },
       [](double u, double v) { return HyxMathPoint(-v, u, 5); }, wholePlane, wholePlane},

      // Elementary surfaces.
      {"Sphere",
       HyxSphereType,
       [](Creator& c) { return c.CreateSphere(tilted, 2); },
       [](double u, double v) { return OnTorus(0, 2, u / 2, v / 2); },
       {0, 4 * HyxPI, -HyxPI, HyxPI},
       {0, 4 * HyxPI, -HyxPI, HyxPI},
       true},
      {"Cylinder",
       HyxCylinderType,
       [](Creator& c) { return c.CreateCylinder(tilted, 3, 5, 8, -1, 4); },
       [](double u, double v) { return Around(tilted, 3, u / 3, v); },
       {15, 24, -1, 4},
       {15, 15 + 6 * HyxPI, -farthest, farthest},
       true},
      {"ConeFromItsApex",
       HyxConeType,
       [](Creator& c) { return c.CreateCone(tilted, 0.5, 0, 0, Hyx2PI, 0, 5); },
       [](double u, double v) { return Around(tilted, v * std::sin(0.5), u, v * std::cos(0.5)); },
       {0, Hyx2PI, 0, 5},
       {0, Hyx2PI, 0, farthest},
       true},
      {"RescaledCone",
       HyxConeType,
       RescaledCone,
       [](double u, double v) {
         return Around(leftHanded, 2 - (v - 7) / 2 * std::sin(0.5), u / 3, (v - 7) / 2 * std::cos(0.5));
       },
       {3, 12, 5, 13},
       {3, 3 + 6 * HyxPI, 7 - 2 * farthest, 7 + 4 / std::sin(0.5)},
       true},
      {"Torus",
       HyxTorusType,
       [](Creator& c) { return c.CreateTorus(tilted, 4, 1, 5, 2, false); },
       [](double u, double v) { return OnTorus(4, 2, u / 4, v / 2); },
       {4, 20, -Hyx2PI, Hyx2PI},
       {4, 4 + 8 * HyxPI, -Hyx2PI, Hyx2PI},
       true,
       true},
      {"OuterPartOfTorus",
       HyxTorusType,
       [](Creator& c) { return c.CreateTorus(tilted, 1.5, 0, 4, 3, false); },
       [](double u, double v) { return OnTorus(1.5, 3, u / 1.5, v / 3); },
       {0, 6, -Hyx2PI, Hyx2PI},
       {0, 3 * HyxPI, -Hyx2PI, Hyx2PI},
       true},
      {"InnerPartOfTorus",
       HyxTorusType,
       [](Creator& c) { return c.CreateTorus(tilted, 1.5, 0, 4, 3, true); },
       [](double u, double v) { return OnTorus(1.5, 3, u / 1.5, v / 3); },
       {0, 6, Hyx2PI, 4 * HyxPI},
       {0, 3 * HyxPI, Hyx2PI, 4 * HyxPI},
       true},

      // NURBS.
      {"NurbsSurface",
       HyxNurbsSurfaceType,
       [](Creator& c) { return Hills.MakeSurface(c); },
       Hills,
       {2, 9, 0, 5},
       {2, 9, 0, 5}},
      {"RationalNurbsSurface",
       HyxNurbsSurfaceType,
       [](Creator& c) { return Dome.MakeSurface(c); },
       Dome,
       {0, 4, 0, 5},
       {0, 4, 0, 5}},
      {"PeriodicNurbsSurface",
       HyxNurbsSurfaceType,
       [](Creator& c) { return Tube.MakeSurface(c); },
       Tube,
       {-1, 4, 1, 8},
       {-1, 4, 1, 8},
       false,
       true},

      // Swept and ruled surfaces.
      {"TabulatedCircle",
       HyxTabulatedCylinderType,
       [](Creator& c) {
         return c.CreateTabulatedCylinder(c.CreateCircle(2), {0.6, 0, 0.8}, -1, 3);
       },
       [](double u, double v) { return Around(HyxMathOIJK, 2, u / 2, 0) + v * HyxMathVector(0.6, 0, 0.8); },
       {0, 4 * HyxPI, -1, 3},
       {0, 4 * HyxPI, -farthest, farthest},
       true},
      {"TabulatedNurbs",
       HyxTabulatedCylinderType,
       [](Creator& c) {
         return c.CreateTabulatedCylinder(bentLow.Create(c, 0.5, 3), {0, 0.6, -0.8}, 1, 3);
       },
       [](double u, double v) { return bentLow(u) + v * HyxMathVector(0, 0.6, -0.8); },
       {0.5, 3, 1, 3},
       {0, 4, -farthest, farthest}},
      {"RevolutionFromPoleToPole",
       HyxRevolutionSurfaceType,
       [](Creator& c) {
         return c.CreateRevolutionSurface(c.CreateCircle(2, {tilted.Origin, tilted.Third, tilted.First}, 0, HyxPI),
                                          leftHanded, 0, Hyx2PI);
       },
       [](double u, double v) { return Around(leftHanded, 2 * std::sin(u / 2), v, 2 * std::cos(u / 2)); },
       {0, Hyx2PI, 0, Hyx2PI},
       {0, Hyx2PI, 0, Hyx2PI},
       false,
       true},
      {"RevolutionOfLine",
       HyxRevolutionSurfaceType,
       [](Creator& c) {
         return c.CreateRevolutionSurface(c.CreateLineBasic({3, 0, 0}, HyxMathPoint(6, 0, 4)), HyxMathOIJK, 1, 3);
       },
       [](double u, double v) { return Around(HyxMathOIJK, 3 + 0.6 * u, v, 0.8 * u); },
       {0, 5, 1, 3},
       {-5, farthest, 1, 1 + Hyx2PI},
       false,
       true},
      {"RevolutionOfTwistedNurbs",
       HyxRevolutionSurfaceType,
       [](Creator& c) { return c.CreateRevolutionSurface(bentLow.Create(c, 0.5, 3), HyxMathOIJK, 4, 8); },
       [](double u, double v) { return TurnedAboutZ(bentLow(u), v); },
       {0.5, 3, 4, 8},
       {0, 4, 4, 4 + Hyx2PI},
       false,
       true},
      {"RuledBetweenCircles",
       HyxRuledSurfaceType,
       [](Creator& c) {
         return c.CreateRuledSurfaceBasic(c.CreateCircle(2), 0, 0,
                                          c.CreateCircle(3, {{0, 0, 4}, HyxMathI, HyxMathJ}, 1, 1 + Hyx2PI), 5, 5);
       },
       [](double u, double v) {
         return Between(Around(HyxMathOIJK, 2, u / 2, 0), Around(HyxMathOIJK, 3, 1 + u / 2, 4), v / 5);
       },
       {0, 4 * HyxPI, 0, 5},
       {0, 4 * HyxPI, -farthest, farthest},
       true},
      {"RuledBetweenOtherArcs",
       HyxRuledSurfaceType,
       [](Creator& c) {
         return c.CreateRuledSurfaceBasic(bentLow.Create(c, 0.5, 3), 3, 0.5, bentHigh.Create(c, 0, 5), 1, 2.5);
       },
       [](double u, double v) { return Between(bentLow(u), bentHigh(2 * u - 1), (3 - v) / 2); },
       {0.5, 3, 0.5, 2.5},
       {0, 3.5, -farthest, farthest}},

      // Surfaces through points.
      {"GenericRuledSurface",
       HyxGenericRuledSurfaceType,
       [](Creator& c) { return Stations.MakeRuled(c); },
       [](double u, double v) { return Stations.Ruled(u, v); },
       {1, 6, 0, 1},
       {1, 6, 0, 1}},

      // Geometry that follows other geometry.
      {"OffsetOfNurbs",
       HyxOffsetSurfaceType,
       [](Creator& c) {
         HyxSurface* const base = Sheet::Create(c);
         return c.CreateOffsetSurface(0.7, base, LimitsOn(*base, 0.5, 5, 0, 3));
       },
       [](double u, double v) { return Sheet::OffsetAt(0.7, u, v); },
       {0.5, 5, 0, 3},
       {0, 5, 0, 4},
       false,
       false,
       1e-6},
      {"OffsetOfOffset",
       HyxProcOffsetSurfaceType,
       [](Creator& c) {
         HyxSurface* const base = c.CreateOffsetSurface(0.5, Sheet::Create(c));
         return c.CreateProcOffsetSurface(-1.25, base, base->GetLimits());
       },
       [](double u, double v) { return Sheet::OffsetAt(-0.75, u, v); },
       {0, 5, 0, 4},
       {0, 5, 0, 4},
       false,
       false,
       1e-4},
      {"OffsetOfSphere",
       HyxOffsetSurfaceType,
       [](Creator& c) { return c.CreateOffsetSurface(-0.5, c.CreateSphere({}, 2)); },
       [](double u, double v) {
         return 1.5 *
                HyxMathPoint(std::cos(v / 2) * std::cos(u / 2), std::cos(v / 2) * std::sin(u / 2), std::sin(v / 2));
       },
       {0, 2 * Hyx2PI, -HyxPI, HyxPI},
       {0, 2 * Hyx2PI, -HyxPI, HyxPI},
       true,
       false,
       1e-6},
      {"OffsetOfCone",
       HyxOffsetSurfaceType,
       [](Creator& c) { return c.CreateOffsetSurface(1, c.CreateCone(tilted, 0.5, 0, 0, Hyx2PI, 0, 5)); },
       [](double u, double v) {
         return Around(tilted, v * std::sin(0.5) + std::cos(0.5), u, v * std::cos(0.5) - std::sin(0.5));
       },
       {0, Hyx2PI, 0, 5},
       {0, Hyx2PI, 0, farthest},
       true,
       false,
       1e-6},
      {"ShearedCylinder",
       HyxLinearTransfoSurfaceType,
       [](Creator& c) { return CreateSheared(c, c.CreateCylinder(tilted, 3, 0, 4, -1, 4)); },
       [](double u, double v) { return shear * Around(tilted, 3, u / 3, v); },
       {0, 12, -1, 4},
       {0, 6 * HyxPI, -farthest, farthest},
       true},
      {"ShearedNurbs",
       HyxLinearTransfoSurfaceType,
       [](Creator& c) { return CreateSheared(c, Sheet::Create(c)); },
       [](double u, double v) { return shear * Sheet::At(u, v); },
       {0, 5, 0, 4},
       {0, 5, 0, 4}},
      {"MirroredAndScaledNurbs",
       HyxLinearTransfoSurfaceType,
       [](Creator& c) {
         HyxMathTransformation transformation(HyxMathPoint(1, 0, 0), -0.25);
         return c.CreateLinearTransfoSurface(transformation, Sheet::Create(c));
       },
       [](double u, double v) { return -0.25 * Sheet::At(u, v) + HyxMathVector(1.25, 0, 0); },
       {0, 5, 0, 4},
       {0, 5, 0, 4}},
      {"ProcSurfaceInOtherParameters",
       HyxProcSurfaceType,
       CreateSkewedSheet,
       [](double x, double y) { return Sheet::At(2 + x / 2 - y / 4, 1.5 + x / 4 + y / 2); },
       {-1, 2, -1, 1},
       {-2, 3, -2, 2}},
      {"ProcSurfaceOfTwoPatches",
       HyxProcSurfaceType,
       [](Creator& c) { return c.CreateProcSurface(new TwoPatchDefinition(c.CreatePlane())); },
       [](double u, double v) { return HyxMathPoint(u, v, u * u * v / 10); },
       {2, 5, 0.5, 2},
       {1, 6, 0, 2}},
      {"SpecSurface",
       HyxSpecSurfaceType,
       [](Creator& c) {
         return c.CreateSpecSurface(
             new MadeDefinition([&c] { return Sheet::Create(c); }, {c.CreateCartesianPoint(1, 2, 3)}));
       },
       Sheet::At,
       {0, 5, 0, 4},
       {0, 5, 0, 4}},
  };
  return kinds;
}
