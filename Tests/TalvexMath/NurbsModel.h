#pragma once
#include "HyxCrvLimits.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxKnotVector.h"
#include "HyxMathAxis.h"
#include "HyxMathSetOfPoints.h"
#include "HyxSurLimits.h"
#include "Talvex/Model.h"
#include "TalvexMath/Forms.h"

// A model that makes geometry from arrays. Without points all control points lie at the origin, and without weights the
// geometry is not rational.
struct NurbsModel : Model {
  using Points = std::vector<HyxMathPoint>;
  using Weights = std::vector<double>;

  HyxGeoFactoryProtected& Creator() { return *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory); }

  HyxLine* Line() { return factory->CreateLine(HyxMathO, HyxMathPoint(9, 0, 0)); }
  HyxPlane* Plane() { return factory->CreatePlane(HyxMathPlane()); }

  HyxNurbsCurve* Curve(const HyxKnotVector& knots, Points points = {}, const Weights& weights = {}) {
    points.resize(knots.GetNumberOfControlPoints());
    return factory->CreateNurbsCurve(knots, !weights.empty(),
                                     HyxMathSetOfPoints(knots.GetNumberOfControlPoints(), points.data()),
                                     weights.data(), HyxParameterizationNew);
  }

  // The x and y of the points are taken as u and v.
  HyxPNurbs* CurveOn(HyxSurface* surface, HyxKnotVector knots, const Points& points = {}, const Weights& weights = {}) {
    std::vector<double> uv;
    for (const HyxMathPoint& point : points) uv.insert(uv.end(), {point.x, point.y});
    uv.resize(2 * knots.GetNumberOfControlPoints());
    return Creator().CreatePNurbs(knots, !weights.empty(), uv.data(), weights.data(), surface, HyxParameterizationNew);
  }

  // In the points and weights, v runs fastest.
  HyxNurbsSurface* Surface(const HyxKnotVector& u, const HyxKnotVector& v, const Points& points = {},
                           const Weights& weights = {}) {
    const HyxMathGridOfPoints grid(u.GetNumberOfControlPoints(), v.GetNumberOfControlPoints(),
                                   points.empty() ? nullptr : points.data());
    return factory->CreateNurbsSurface(u, v, !weights.empty(), grid, weights.data(), HyxParameterizationNew);
  }
};

// The largest distance between the first form and the curve, within the curve's limits.
inline double GapBetween(const HyxMathNurbsMultiForm& form, const HyxCurve& curve) {
  double gap = 0;
  for (double ratio = 0.013; ratio < 1; ratio += 0.05) {
    const double t = std::lerp(curve.GetLimits().GetLowParam(), curve.GetLimits().GetHighParam(), ratio);
    gap = std::max(gap, curve.EvalPoint(curve.CreateParam(t)).DistanceTo(PointAt(form, t)));
  }
  return gap;
}
