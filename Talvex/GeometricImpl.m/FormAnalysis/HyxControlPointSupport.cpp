/*
 * Measures polygons through the places of their points, and evaluates three coordinate functions
 * at a point whose x and y are the parameters u and v. A polygon needs at least one point.
 */
#include "HyxControlPointSupport.h"
#include "HyxMathFunctionXY.h"
#include "HyxQelnull.h"

double HyxControlPointSupport::MeasureLength(std::span<const HyxMathPoint> points) const {
  double length = 0;
  HyxMathPoint previous = PlaceOf(points[0]);
  for (const HyxMathPoint& point : points.subspan(1)) {
    const HyxMathPoint place = PlaceOf(point);
    length += place.DistanceTo(previous);
    previous = place;
  }
  return length;
}

HyxMathPoint HyxControlPointSupport::Eval(const HyxMathPoint& point) const {
  const double u = point.x, v = point.y;
  return {HyxRequired(_x).Eval(u, v), HyxRequired(_y).Eval(u, v), HyxRequired(_z).Eval(u, v)};
}
