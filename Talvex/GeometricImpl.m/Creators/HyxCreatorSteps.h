#pragma once
#include "HyxCrvParam.h"
#include "HyxCurve.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxPlane.h"
#include "HyxSurParam.h"
#include "HyxTalvexError.h"

// Steps that several creators of HyxGeoFactoryProtected take.

// The plane that carries 2D input.
inline HyxSurface& HyxDatumPlane(HyxGeoFactoryProtected& factory) {
  return const_cast<HyxSurface&>(HyxRequired(static_cast<const HyxSurface*>(factory.GetDatum(HyxGeoFactory::OIJ))));
}

// The position of a point that must lie on the curve. One that doesn't raises PointCurveProjectionFailed.
inline HyxCrvParam HyxPositionOn(const HyxCurve& curve, const HyxMathPoint& point) {
  HyxCrvParam position;
  if (curve.GetParam(point, position) == HyxCurve::HyxNoSolution)
    HyxTalvexInternalError::Raise(HyxTalvexInternalError::PointCurveProjectionFailed, point.x, point.y, point.z);
  return position;
}

// The position of a point that must lie on the surface. One that doesn't raises PointSurfaceProjectionFailed.
inline HyxSurParam HyxPositionOn(const HyxSurface& surface, const HyxMathPoint& point) {
  HyxSurParam position;
  if (surface.GetParam(point, position) == HyxSurface::HyxNoSolution)
    HyxTalvexInternalError::Raise(HyxTalvexInternalError::PointSurfaceProjectionFailed, point.x, point.y, point.z);
  return position;
}
inline HyxSurParam HyxPositionOn(const HyxSurface& plane, const HyxMathPoint2D& point) {
  return HyxPositionOn(plane, HyxMathPoint(point.x, point.y, 0));
}

// Runs a step and gives its answer. If the step raises, the object that was made for it is removed from the factory.
template <class Step> auto HyxRemoveOnError(HyxGeoFactoryProtected& factory, HyxIQelObject* made, Step step) {
  try {
    return step();
  } catch (...) {
    factory.Remove(made, HyxIQelContainer::HyxKeepDependancies);
    throw;
  }
}
