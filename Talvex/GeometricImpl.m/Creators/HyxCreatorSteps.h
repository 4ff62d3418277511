#pragma once
#include "HyxCrvParam.h"
#include "HyxCurve.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxPlane.h"
#include "HyxPointOnEdgeCurve.h"
#include "HyxRemoveOnError.h"
#include "HyxSurParam.h"
#include "HyxTalvexError.h"
#include <vector>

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

// The positions with which a point on an edge curve is created. The first one tells where it lies.
class HyxPositionsOnCurves {
public:
  void Add(const HyxCurve* curve, const HyxCrvParam& param) {
    _curves.push_back(curve);
    _params.push_back(param);
  }

  // Adds those that the point carries on curves for which isKept(curve) holds.
  void AddFrom(const HyxPointOnEdgeCurve& point, auto isKept) {
    for (int i = 0; i < point.GetNumberOfCurves(); ++i) {
      HyxCurve* curve = nullptr;
      HyxCrvParam param;
      point.GetCurveAndParam(i, curve, param);
      if (isKept(curve)) Add(curve, param);
    }
  }

  HyxPointOnEdgeCurve* CreatePoint(HyxGeoFactoryProtected& factory, const HyxEdgeCurve* edgeCurve) const {
    return factory.CreatePointOnEdgeCurve(static_cast<int>(_curves.size()), _curves.data(), _params.data(), edgeCurve);
  }

private:
  std::vector<const HyxCurve*> _curves;
  std::vector<HyxCrvParam> _params;
};
