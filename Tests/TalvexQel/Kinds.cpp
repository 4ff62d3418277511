#include "Kinds.h"
#include "HyxMathAxis.h"
#include "HyxPlane.h"
#include "HyxSurLimits.h"

namespace {

// Lines and conics.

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

      // NURBS.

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

      // Swept and ruled surfaces.

      // Surfaces through points.

      // Geometry that follows other geometry.
  };
  return kinds;
}
