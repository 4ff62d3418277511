#include "Kinds.h"

namespace {

// Lines and conics.

// NURBS.

// Bezier curves and splines.

// Curves on surfaces.

// Planes and elementary surfaces.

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

      // Elementary surfaces.

      // NURBS.

      // Swept and ruled surfaces.

      // Surfaces through points.

      // Geometry that follows other geometry.
  };
  return kinds;
}
