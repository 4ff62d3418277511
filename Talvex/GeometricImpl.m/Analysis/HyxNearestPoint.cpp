/*
 * Builds the tree by partial sorting around medians and searches it by the same halving, so Sort
 * and Search must agree on the middle and on the order of the axes.
 */
#include "HyxNearestPoint.h"
#include <algorithm>

namespace {

using Points = std::span<const HyxMathPoint>;

void Sort(std::span<HyxMathPoint> points, int axis) {
  if (points.size() < 2) return;
  const size_t middle = points.size() / 2;
  std::ranges::nth_element(points, points.begin() + middle, {}, [=](const HyxMathPoint& point) { return point[axis]; });
  const int next = (axis + 1) % 3;
  Sort(points.first(middle), next);
  Sort(points.subspan(middle + 1), next);
}

void Search(Points points, int axis, const HyxMathPoint& from, double enough, double& nearest) {
  if (points.empty() || nearest <= enough) return;
  const size_t middle = points.size() / 2;
  const HyxMathPoint& parting = points[middle];
  nearest = std::min(nearest, from.SquareDistanceTo(parting));
  const Points low = points.first(middle), high = points.subspan(middle + 1);
  const double offset = from[axis] - parting[axis];
  const int next = (axis + 1) % 3;
  // The half that holds the point comes first, since a near hit there often spares the other half.
  // That one lies at least `offset` away: with an offset of 3 and a `nearest` of 4, 9 is not below
  // 4 and it is skipped.
  Search(offset < 0 ? low : high, next, from, enough, nearest);
  if (offset * offset < nearest) Search(offset < 0 ? high : low, next, from, enough, nearest);
}

}

HyxNearestPoint::HyxNearestPoint(std::span<const HyxMathPoint> points) : _tree(points.begin(), points.end()) {
  Sort(_tree, 0);
}

double HyxNearestPoint::SquareDistanceFrom(const HyxMathPoint& point, double known, double enough) const {
  Search(_tree, 0, point, enough, known);
  return known;
}
