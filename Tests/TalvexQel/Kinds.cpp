#include "Kinds.h"
#include "HyxLine.h"
#include "HyxMathAxis.h"
#include "HyxPlane.h"
#include "HyxSurLimits.h"
#include "Nurbs.h"

namespace {

// Lines and conics.
constexpr double lineExtent = 2e6 * HyxSQRT3;
const HyxMathPlane conicFrame({1, -2, 3}, HyxMathVector(2, 1, 2), {-2, 2, 1});
const double parabolaExtent = std::sqrt(8 * (std::hypot(4, 1e6) - 4)), hyperbolaExtent = 3 * std::asinh(1e6 / 5);   // where they are 1e6 out

HyxMathPoint InConicFrame(double x, double y, double z = 0) { return {1 + (2 * x - 2 * y - z) / 3, -2 + (x + 2 * y - 2 * z) / 3, 3 + (2 * x + y + 2 * z) / 3}; }

HyxCurve* MakeHelix(Creator& creator, double pitch, int orientation, double growth) {
  return creator.CreateHelix({conicFrame.Origin, {-1, -2, 2}}, InConicFrame(2, 0, 5), -1, 15, pitch, orientation, growth);
}

auto HelixFormula(double pitch, int orientation, double growth) {
  return [=](double t) {
    const double turns = t / 2 / Hyx2PI, radius = 2 + growth * turns;
    return InConicFrame(radius * std::cos(t / 2), orientation * radius * std::sin(t / 2), 5 + pitch * turns);
  };
}

// NURBS.

// Bezier curves and splines.

// Curves on surfaces.

// Planes and elementary surfaces.

HyxSurface* LimitedPlane(Creator& creator) {
  HyxSurface* const plane = creator.CreatePlane(HyxMathPlane({1, 2, 3}, HyxMathVector(3, 4, 0), HyxMathVector(0, 0, -2)));
  plane->SetLimits({plane->CreateParam(-2, 1), plane->CreateParam(5, 4), HyxVerificationOn});
  return plane;
}

const SurfaceKind::Box wholePlane{-2e6 * std::sqrt(3), 2e6 * std::sqrt(3), -2e6 * std::sqrt(3), 2e6 * std::sqrt(3)};

// Swept and ruled surfaces.

// Geometry that follows other geometry.

}

const std::vector<CurveKind>& CurveKinds() {
  static const std::vector<CurveKind> kinds = {
      // Lines and conics.
      {"Line", HyxLineType, [](Creator& c) { return c.CreateLine(InConicFrame(0, 0), conicFrame.U); }, [](double t) { return InConicFrame(t, 0); },
       -lineExtent, lineExtent, -lineExtent, lineExtent},
      {"Segment", HyxLineType, [](Creator& c) { return c.CreateLineBasic(InConicFrame(1, 1), InConicFrame(4, 5)); },
       [](double t) { return InConicFrame(1 + 0.6 * t, 1 + 0.8 * t); }, 0, 5, -lineExtent, lineExtent},
      {"Circle", HyxCircleType, [](Creator& c) { return c.CreateCircle(3, conicFrame); },
       [](double t) { return InConicFrame(3 * std::cos(t / 3), 3 * std::sin(t / 3)); }, 0, 3 * Hyx2PI, 0, 3 * Hyx2PI, true},
      {"ArcOfCircle", HyxCircleType, [](Creator& c) { return c.CreateCircle(2, conicFrame, 5, 8); },
       [](double t) { return InConicFrame(2 * std::cos(t / 2), 2 * std::sin(t / 2)); }, 10, 16, 10, 10 + 2 * Hyx2PI, true},
      {"Ellipse", HyxEllipseType, [](Creator& c) { return c.CreateEllipse(5, 2, conicFrame, 1, 1 + Hyx2PI); },
       [](double t) { return InConicFrame(5 * std::cos(t / 5), 2 * std::sin(t / 5)); }, 5, 5 * (1 + Hyx2PI), 5, 5 * (1 + Hyx2PI), true},
      {"Parabola", HyxParabolaType, [](Creator& c) { return c.CreateParabola(2, conicFrame); }, [](double t) { return InConicFrame(t * t / 8, t); },
       -parabolaExtent, parabolaExtent, -parabolaExtent, parabolaExtent},
      {"Hyperbola", HyxHyperbolaType, [](Creator& c) { return c.CreateHyperbola(3, 4, conicFrame); },
       [](double t) { return InConicFrame(3 * std::cosh(t / 3), 4 * std::sinh(t / 3)); }, -hyperbolaExtent, hyperbolaExtent, -hyperbolaExtent, hyperbolaExtent},
      {"Helix", HyxHelixType, [](Creator& c) { return MakeHelix(c, 4, 1, 0); }, HelixFormula(4, 1, 0), -2, 30, -1e6 * HyxPI, 1e6 * HyxPI},
      {"ConicalHelix", HyxHelixType, [](Creator& c) { return MakeHelix(c, -4, -1, 1); }, HelixFormula(-4, -1, 1), -2, 30, -1.999 * 4 * HyxPI, 1e6 * HyxPI},

      // NURBS.
      {"NurbsCurve", HyxNurbsCurveType, [](Creator& c) { return Wave.MakeCurve(c); }, Wave, 2, 9, 2, 9},
      {"RationalNurbsCurve", HyxNurbsCurveType, [](Creator& c) { return RationalWave.MakeCurve(c); }, RationalWave, -1, 4, -1, 4},
      {"PeriodicNurbsCurve", HyxNurbsCurveType, [](Creator& c) { return Loop.MakeCurve(c); }, Loop, 1, 8, 1, 8, true},
      {"PNurbs", HyxPNurbsType, [](Creator& c) { return Track.MakeOn(c, Dome.MakeSurface(c)); }, [](double t) { return Dome(Track(t).x, Track(t).y); }, 0, 3, 0, 3},

      // Bezier curves and splines.

      // Curves on surfaces.

      // Geometry that follows other geometry.
  };
  return kinds;
}

const std::vector<SurfaceKind>& SurfaceKinds() {
  static const std::vector<SurfaceKind> kinds = {
      // Planes.
      {"Plane", HyxPlaneType, LimitedPlane, [](double u, double v) { return HyxMathPoint(1 + 0.6 * u, 2 + 0.8 * u, 3 - v); }, {-2, 5, 1, 4}, wholePlane},
      {"UnlimitedPlane", HyxPlaneType, [](Creator& c) { return c.CreatePlane(HyxMathK, -5); }, [](double u, double v) { return HyxMathPoint(-v, u, 5); }, wholePlane, wholePlane},

      // Elementary surfaces.

      // NURBS.
      {"NurbsSurface", HyxNurbsSurfaceType, [](Creator& c) { return Hills.MakeSurface(c); }, Hills, {2, 9, 0, 5}, {2, 9, 0, 5}},
      {"RationalNurbsSurface", HyxNurbsSurfaceType, [](Creator& c) { return Dome.MakeSurface(c); }, Dome, {0, 4, 0, 5}, {0, 4, 0, 5}},
      {"PeriodicNurbsSurface", HyxNurbsSurfaceType, [](Creator& c) { return Tube.MakeSurface(c); }, Tube, {-1, 4, 1, 8}, {-1, 4, 1, 8}, false, true},

      // Swept and ruled surfaces.

      // Surfaces through points.

      // Geometry that follows other geometry.
  };
  return kinds;
}
