// The creators of points, lines and planes.
#include "HyxCartesianPoint.h"
#include "HyxCreatorSteps.h"
#include "HyxCrvLimits.h"
#include "HyxEdgeCurve.h"
#include "HyxLine.h"
#include "HyxListOfHyxPoints.h"
#include "HyxMacroPoint.h"
#include "HyxMathAxis.h"
#include "HyxPointOnEdgeCurve.h"
#include "HyxPointOnSurface.h"
#include "HyxQelOutput.h"
#include "HyxSettings.h"
#include "HyxSurLimits.h"

namespace {

// The position of a point on its support. The `position` that is passed in only chooses the type.
template <class Point> auto PositionOf(const Point& point, auto position) {
  point.GetParam(position);
  return position;
}

// The position on an edge curve where a point lies on one of its curves. From any other curve the parameter is taken
// over.
HyxCrvParam OwnPositionOn(const HyxEdgeCurve& edgeCurve, const HyxPointOnCurve& point) {
  const HyxCrvParam own = PositionOf(point, HyxCrvParam());
  if (!edgeCurve.IsContaining(point.GetCurve())) return own;
  HyxCrvParam position;
  edgeCurve.GetEquivalentParam(own, point.GetCurve(), &edgeCurve, position);
  return position;
}

// Creates a macro point of the points pointAt(1) to pointAt(count).
HyxMacroPoint* CreateMacroPointOf(HyxGeoFactoryProtected& factory, int count, auto pointAt) {
  HyxMacroPoint& macro = HyxRequired(factory.CreateMacroPointBasic());
  HyxRemoveOnError(factory, &macro, [&] {
    for (int i = 1; i <= count; ++i) macro.Append(pointAt(i));
  });
  return &macro;
}

// Directions that are parallel give null, or raise if the settings ask for that.
HyxPlane* CreateSpannedPlane(HyxGeoFactoryProtected& factory, const HyxMathPoint& origin, const HyxMathDirection& u,
                             const HyxMathDirection& v) {
  if (!HyxSettings::Get().CreatesPlaneWithoutThrow()) return factory.CreatePlaneBasic(HyxMathPlane(origin, u, v));
  HyxMathPlane plane;
  return plane.Set(origin, u, v) == 0 ? factory.CreatePlaneBasic(plane) : nullptr;
}

// The first of the axes along which the direction has its smallest component. Components that differ only by rounding
// count as equal, so that directions that are meant to be alike get the same axis.
const HyxMathDirection& MostOrthogonalAxis(const HyxMathDirection& direction) {
  const auto isLarger = [](double a, double b) {
    return std::abs(a) - std::abs(b) > HyxTolerance::DimensionlessEpsilon();
  };
  if (isLarger(direction.x, direction.z) && isLarger(direction.y, direction.z)) return HyxMathK;
  return isLarger(direction.x, direction.y) ? HyxMathJ : HyxMathI;
}

}

// Points

HyxCartesianPoint* HyxGeoFactoryProtected::CreateCartesianPoint() {
  HyxQelOutput::GetOut() << "HyxGeoFactory::CreateCartesianPoint() ne plus utiliser. Merci." << std::endl;
  return CreateCartesianPoint(HyxMathO);
}

HyxCartesianPoint* HyxGeoFactoryProtected::CreateCartesianPoint(HyxCartesianPoint* source) {
  return CreateCartesianPoint(HyxRequired(source).GetMathPoint());
}

HyxPointOnCurve* HyxGeoFactoryProtected::CreatePointOnCurve(HyxPointOnCurve* source) {
  const HyxCrvParam position = PositionOf(HyxRequired(source), HyxCrvParam());
  return CreatePointOnCurveBasic(position, source->GetCurve());
}

HyxPointOnSurface* HyxGeoFactoryProtected::CreatePointOnSurface(const HyxMathPoint2D& point) {
  HyxSurface& plane = HyxDatumPlane(*this);
  return CreatePointOnSurfaceBasic(HyxPositionOn(plane, point), &plane);
}

HyxPointOnSurface* HyxGeoFactoryProtected::CreatePointOnSurface(HyxPointOnSurface* source) {
  const HyxSurParam position = PositionOf(HyxRequired(source), HyxSurParam());
  return CreatePointOnSurfaceBasic(position, source->GetSurface());
}

HyxPointOnEdgeCurve* HyxGeoFactoryProtected::CreatePointOnEdgeCurve(const HyxCurve* first, const HyxCrvParam& onFirst,
                                                                    const HyxCurve* second, const HyxCrvParam& onSecond,
                                                                    const HyxEdgeCurve* edgeCurve) {
  const HyxCurve* const curves[] = {first, second};
  const HyxCrvParam params[] = {onFirst, onSecond};
  return CreatePointOnEdgeCurveBasic(2, curves, params, edgeCurve);
}

HyxPointOnEdgeCurve* HyxGeoFactoryProtected::CreatePointOnEdgeCurve(const HyxPointOnCurve* point,
                                                                    const HyxEdgeCurve* edgeCurve) {
  if (!point || !edgeCurve) HyxQelnull();
  const auto* const carrier =
      point->IsATypeOf(HyxPointOnEdgeCurveType) ? static_cast<const HyxPointOnEdgeCurve*>(point) : nullptr;
  HyxPositionsOnCurves positions;
  if (carrier && carrier->GetNumberOfCurves() > 0)
    positions.AddFrom(*carrier, [&](const HyxCurve* curve) { return edgeCurve->IsContaining(curve); });
  else positions.Add(edgeCurve, OwnPositionOn(*edgeCurve, *point));
  return positions.CreatePoint(*this, edgeCurve);
}

// Its position on the edge curve comes first, since those on other curves may lie a little beside it.
HyxPointOnEdgeCurve* HyxGeoFactoryProtected::CreatePointOnEdgeCurve(HyxPointOnEdgeCurve* source) {
  const HyxEdgeCurve* const edgeCurve = HyxRequired(source).GetEdgeCurve();
  HyxPositionsOnCurves positions;
  positions.Add(edgeCurve, PositionOf(*source, HyxCrvParam()));
  positions.AddFrom(*source, [&](const HyxCurve* curve) { return curve != edgeCurve; });
  return positions.CreatePoint(*this, edgeCurve);
}

HyxMacroPoint* HyxGeoFactoryProtected::CreateMacroPoint(HyxListPtrHyxPoint& points) {
  return CreateMacroPointOf(*this, points.Size(), [&](int i) { return points[i]; });
}

HyxMacroPoint* HyxGeoFactoryProtected::CreateMacroPoint(HyxMacroPoint* source) {
  return CreateMacroPointOf(*this, HyxRequired(source).GetNumberOfPoints(), [&](int i) { return source->GetPoint(i); });
}

// Lines

HyxLine* HyxGeoFactoryProtected::CreateLine(const HyxMathPoint& start, const HyxMathPoint& end, HyxCrvLimits& limits) {
  if (start.SquareDistanceTo(end) == 0)
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueLargerThanR, "Line length", 0.0);
  HyxLine& line = HyxRequired(CreateLineBasic(start, HyxMathDirection(end - start)));
  const HyxCrvParam low = HyxPositionOn(line, start);
  const HyxCrvParam high = HyxPositionOn(line, end);
  limits.SetLow(low);
  limits.SetHigh(high);
  return &line;
}

HyxLine* HyxGeoFactoryProtected::CreateLine(const HyxPoint* start, const HyxPoint* end, HyxCrvLimits& limits) {
  return CreateLine(HyxRequired(start).GetMathPoint(), HyxRequired(end).GetMathPoint(), limits);
}

HyxLine* HyxGeoFactoryProtected::CreateLine(const HyxPoint* start, const HyxPoint* end) {
  return CreateLineBasic(HyxRequired(start).GetMathPoint(), HyxRequired(end).GetMathPoint());
}

HyxLine* HyxGeoFactoryProtected::CreateLine(const HyxMathPoint& origin, const HyxMathDirection& direction) {
  const double reach = HyxSQRT3 * GetInfinite();   // to a corner of the model
  const HyxMathVector fromO = origin - HyxMathO;
  const bool isBeyondReach = fromO.SquareNorm() > reach * reach;
  return CreateLineBasic(isBeyondReach ? origin - (fromO * direction) * direction : origin, direction);
}

// Planes

HyxPlane* HyxGeoFactoryProtected::CreatePlane() { return CreatePlaneBasic(HyxMathOIJ); }

HyxPlane* HyxGeoFactoryProtected::CreatePlane(const HyxMathPoint& origin, const HyxMathPoint& onFirstAxis,
                                              const HyxMathPoint& third) {
  return CreateSpannedPlane(*this, origin, onFirstAxis - origin, third - origin);
}

HyxPlane* HyxGeoFactoryProtected::CreatePlane(const HyxMathDirection& normal, double d) {
  const HyxMathDirection u = normal ^ MostOrthogonalAxis(normal);
  return CreateSpannedPlane(*this, HyxMathO - d / normal.SquareNorm() * normal, u, normal ^ u);
}
