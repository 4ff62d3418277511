// The creators of conics, helices and curves on a surface.
#include "HyxCircle.h"
#include "HyxCreatorSteps.h"
#include "HyxCrvLimits.h"
#include "HyxEllipse.h"
#include "HyxMathAxis.h"
#include "HyxMathSetOfPoints.h"
#include "HyxQelOutput.h"
#include <string>

namespace {

// How far the ends of the axes of an ellipse in (u, v) move in space when it is turned by this angle from the direction
// of u.
double GapOfTurn(const HyxSurface& surface, const HyxMathPoint2D& centre, double major, double minor, double angle) {
  const auto pointAt = [&](double u, double v, double turn) {
    const double cosine = std::cos(turn), sine = std::sin(turn);
    return surface.EvalPoint(surface.CreateParam(centre.x + cosine * u - sine * v, centre.y + sine * u + cosine * v));
  };
  double gap = 0;
  for (const auto& [u, v] : {std::pair(major, 0.0), {-major, 0.0}, {0.0, minor}, {0.0, -minor}})
    gap = std::max(gap, pointAt(u, v, angle).DistanceTo(pointAt(u, v, 0)));
  return gap;
}

}

// In space

HyxCircle* HyxGeoFactoryProtected::CreateCircle(double radius) { return CreateCircle(radius, HyxMathOIJ); }

HyxCircle* HyxGeoFactoryProtected::CreateCircle(const HyxMathSetOfPoints* points, HyxCrvLimits&) {
  if (HyxRequired(points).GetNumberOfPoints() < 3)
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueLargerThanI, "Number of points", 2);
  const HyxMathPoint& a = points->GetPoint(0);
  const HyxMathPoint& b = points->GetPoint(1);
  const HyxMathPoint& c = points->GetPoint(2);
  HyxMathPlane plane(a, b, c);
  const HyxMathCircleArc2D arc(plane.Projection(a), plane.Projection(b), plane.Projection(c));
  plane.Origin = plane.EvalPoint(arc.Center.x, arc.Center.y);
  return CreateCircleBasic(arc.Radius, plane, arc.StartAngle, arc.EndAngle);
}

HyxEllipse* HyxGeoFactoryProtected::CreateEllipse(double major, double minor) {
  return CreateEllipse(major, minor, HyxMathOIJ);
}

HyxHelix* HyxGeoFactoryProtected::CreateHelix(HYX_HELIX_PARAMETERS) {
  return CreateHelixBasic(axis, start, startAngle, endAngle, pitch, orientation, radiusGrowth);
}

// On a surface

HyxPLine* HyxGeoFactoryProtected::CreatePLine(HyxSurface* support, const HyxSurParam& start, const HyxSurParam& end) {
  std::string stars(66, '*');
  stars += '\n';
  HyxQelOutput::GetOut() << stars.c_str() << stars.c_str() << "\n"
                         << "HyxGeoFactory::CreatePLine(iSupport,iStart,iEnd) ne plus utiliser.\n"
                         << " Remplacer par CreatePLine(iStart,iEnd,iSupport). Merci.\n\n"
                         << stars.c_str() << stars.c_str() << std::flush;
  return CreatePLineBasic(support, start, end);
}

HyxPLine* HyxGeoFactoryProtected::CreatePLine(const HyxMathPoint2D& start, const HyxMathPoint2D& end) {
  HyxSurface& plane = HyxDatumPlane(*this);
  const HyxSurParam from = HyxPositionOn(plane, start);
  const HyxSurParam to = HyxPositionOn(plane, end);
  return CreatePLineBasic(&plane, from, to);
}

HyxPLine* HyxGeoFactoryProtected::CreatePLine(const HyxMathLine2D& line) {
  return CreatePLine(line.EvalPoint(0), line.EvalPoint(1));
}

HyxPCircle* HyxGeoFactoryProtected::CreatePCircle(double radius, const HyxMathPoint2D& centre, double startAngle,
                                                  double endAngle) {
  HyxSurface& plane = HyxDatumPlane(*this);
  return CreatePCircleBasic(radius, plane.CreateParam(centre.x, centre.y), startAngle, endAngle, &plane);
}

HyxPCircle* HyxGeoFactoryProtected::CreatePCircle(const HyxSurParam& a, const HyxSurParam& b, const HyxSurParam& c,
                                                  HyxSurface* support) {
  if (!support) HyxQelnull();
  const HyxMathCircleArc2D arc(a.GetParams(), b.GetParams(), c.GetParams());
  const HyxSurParam centre = support->CreateParam(arc.Center.x, arc.Center.y);
  return CreatePCircleBasic(arc.Radius, centre, arc.StartAngle, arc.EndAngle, support);
}

HyxPCircle* HyxGeoFactoryProtected::CreatePCircle(const HyxMathPoint2D& a, const HyxMathPoint2D& b,
                                                  const HyxMathPoint2D& c) {
  HyxSurface& plane = HyxDatumPlane(*this);
  return CreatePCircle(plane.CreateParam(a.x, a.y), plane.CreateParam(b.x, b.y), plane.CreateParam(c.x, c.y), &plane);
}

HyxPEllipse* HyxGeoFactoryProtected::CreatePEllipse(const HyxMathAxis2D& axis, double major, double minor,
                                                    double startAngle, double endAngle, HyxSurface* support) {
  const HyxSurParam centre = HyxRequired(support).CreateParam(axis.Origin.x, axis.Origin.y);
  double angle = std::atan2(axis.First.y, axis.First.x);
  // A small step in (u, v) may be a long way in space, as one around a surface of revolution is.
  const bool isSmall = std::abs(angle) * major <= GetResolution();
  if (isSmall && (angle == 0 || GapOfTurn(*support, axis.Origin, major, minor, angle) <= GetResolution())) angle = 0;
  else if (angle < 0) angle += Hyx2PI;
  return CreatePEllipseBasic(major, minor, angle, centre, startAngle, endAngle, support);
}

HyxPCurveEquation* HyxGeoFactoryProtected::CreatePCurveEquation(const HyxMathFunctionX* u, const HyxMathFunctionX* v,
                                                                const HyxCrvLimits& limits,
                                                                const HyxCrvLimits& maxLimits, HyxSurface* support) {
  return CreatePCurveEquationBasic(u, v, limits.GetLowParam(), limits.GetHighParam(), maxLimits.GetLowParam(),
                                   maxLimits.GetHighParam(), support);
}

HyxTrimmedPCurve* HyxGeoFactoryProtected::CreateTrimmedPCurve(HyxSurface* support, HyxPCurve* curve,
                                                              const HyxCrvLimits& limits) {
  return CreateTrimmedPCurveBasic(support, curve, limits);
}
