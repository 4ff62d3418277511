/*
 * Copies the points into an implicit binary tree and answers nearest-point queries by leaving out
 * boxes that cannot hold a nearer one. Build reorders _points so that each node owns one
 * contiguous stretch of them, and Visit walks the same stretches, so both must halve alike. A
 * query starts from the distance to _last and may write _last again, so calls on one object must
 * not overlap.
 */
#include "HyxNearestPoint.h"

namespace {

constexpr size_t fewPoints = 8;   // these are not halved any more

int LongestSide(const HyxMathBox& box) {
  const HyxMathVector diagonal = box.High - box.Low;
  const int longer = diagonal.x < diagonal.y ? 1 : 0;
  return diagonal[longer] < diagonal.z ? 2 : longer;
}

}

struct HyxNearestPoint::Search {
  const HyxMathPoint& from;
  const HyxMathBox fromBox{from.x, from.x, from.y, from.y, from.z, from.z};
  double nearest, enough;
};

HyxNearestPoint::HyxNearestPoint(std::span<const HyxMathPoint> points)
    : _points(points.begin(), points.end()), _last(points.front()) {
  Build(0, _points);
}

void HyxNearestPoint::Build(size_t node, std::span<HyxMathPoint> points) {
  if (node >= _boxes.size()) _boxes.resize(2 * node + 1);
  HyxMathBox box;
  for (const HyxMathPoint& point : points) box.AddInside(point);
  _boxes[node] = box;
  if (points.size() <= fewPoints) return;
  // The first half gets size / 2 points: 17 points give 8 and 9, and the 9 then give 4 and 5.
  const auto middle = points.begin() + points.size() / 2;
  std::ranges::nth_element(points, middle, {},
                           [axis = LongestSide(box)](const HyxMathPoint& point) { return point[axis]; });
  Build(2 * node + 1, {points.begin(), middle});
  Build(2 * node + 2, {middle, points.end()});
}

void HyxNearestPoint::Visit(size_t node, std::span<const HyxMathPoint> points, Search& search) {
  if (search.nearest <= search.enough) return;
  if (points.size() <= fewPoints) {
    for (const HyxMathPoint& point : points) {
      const double square = point.SquareDistanceTo(search.from);
      if (!(square < search.nearest)) continue;   // between infinite points it is not a number
      search.nearest = square;
      _last = point;
    }
    return;
  }
  struct Half {
    size_t node;
    std::span<const HyxMathPoint> points;
    double distance;
  };
  const auto half = [&](size_t child, std::span<const HyxMathPoint> inHalf) {
    return Half{child, inHalf, _boxes[child].SquareDistanceTo(search.fromBox)};
  };
  const size_t middle = points.size() / 2;
  Half nearer = half(2 * node + 1, points.first(middle)), farther = half(2 * node + 2, points.subspan(middle));
  // The nearer half goes first: what it finds lowers search.nearest, so the farther half can often
  // be skipped.
  if (farther.distance < nearer.distance) std::swap(nearer, farther);
  if (nearer.distance < search.nearest) Visit(nearer.node, nearer.points, search);
  if (farther.distance < search.nearest) Visit(farther.node, farther.points, search);
}

double HyxNearestPoint::SquareDistanceFrom(const HyxMathPoint& point, double known, double enough) {
  // If the distance to _last is not a number, std::min keeps known, its first argument.
  Search search{.from = point, .nearest = std::min(known, point.SquareDistanceTo(_last)), .enough = enough};
  Visit(0, _points, search);
  return search.nearest;
}
