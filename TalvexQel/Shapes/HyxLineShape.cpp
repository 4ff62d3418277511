/*
 * Moves a line with its range, and finds its box and nearest point directly, without the sampling
 * or search of the base class.
 */
#include "HyxLineShape.h"

double HyxLineShape::Move(const HyxShapeMove& move) {
  const HyxMathVector along = move.map * static_cast<const HyxMathVector&>(direction);
  const double factor = move.isSimilitude ? move.ratio : along.Norm();
  // Written so that NaN is refused too, and before any member changes.
  if (!(factor > 0)) return factor;
  origin = move.map * origin;
  direction = along;
  range = {factor * range.low, factor * range.high};
  return factor;
}

double HyxLineShape::MoveOriginNear(const HyxMathPoint& point) {
  // The projection is a parameter because the direction has unit length. If it is 3, a range of 0
  // to 10 becomes -3 to 7.
  const double way = (point - origin) * direction;
  origin = origin + way * direction;
  range = {range.low - way, range.high - way};
  return way;
}

void HyxLineShape::AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation& transformation,
                                       HyxMathBox& box) const {
  // A straight piece stays straight, so its ends span the box.
  box.AddInside(transformation * PointAt({local.low, arc}));
  box.AddInside(transformation * PointAt({local.high, arc}));
}

double HyxLineShape::FindNearest(const HyxMathPoint& point, const HyxRange& within, double) const {
  return std::clamp((point - origin) * direction, within.low, within.high);
}
