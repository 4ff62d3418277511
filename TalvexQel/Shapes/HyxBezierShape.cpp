/*
 * Evaluates, moves, bounds and compares a chain of Bezier arcs that share their end points. An arc
 * number becomes an index through the knots, and the joints turn that index into a run of control
 * points, so knots, joints and points must keep matching.
 */
#include "HyxBezierShape.h"
#include "HyxControlNet.h"
#include "HyxKnotVectorInternal.h"
#include <numeric>

// The first joint stays 0 and each further one adds a degree: degrees 3 and 2 give joints 0, 3, 5
// and need 6 points.
HyxBezierShape::HyxBezierShape(HyxKnotVector&& knots, std::span<const int> degrees, std::vector<HyxMathPoint> points)
    : _knots(std::move(knots)), _points(std::move(points)), _joints(degrees.size() + 1) {
  std::partial_sum(degrees.begin(), degrees.end(), _joints.begin() + 1);
}

std::span<const HyxMathPoint> HyxBezierShape::PointsOf(int arc) const {
  const int index = HyxIndexOfArc(_knots, arc);
  return GetPoints().subspan(_joints[index], _joints[index + 1] - _joints[index] + 1);
}

HyxRange HyxBezierShape::RatiosOf(int arc, const HyxRange& local) const {
  const double length = LengthAt(HyxIndexOfArc(_knots, arc));
  return HyxRange{local.low / length, local.high / length}.Ordered();
}

void HyxBezierShape::Move(const HyxShapeMove& move) {
  // Scaling comes first because it may raise, and then no point has moved yet.
  if (move.ratio != 1) HyxKnotVectorInternal::Scale(_knots, move.ratio);
  for (HyxMathPoint& point : _points) point = move.map * point;
}

size_t HyxBezierShape::GetMemoryBytes() const {
  return _knots.GetDynamicMemoryBytes() + GetPoints().size_bytes() + std::span(_joints).size_bytes();
}

void HyxBezierShape::AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation& transformation,
                                         HyxMathBox& box) const {
  const std::span<const HyxMathPoint> points = PointsOf(arc);
  const int count = static_cast<int>(points.size());
  const HyxRange ratios = RatiosOf(arc, local);
  HyxArcCoefficients coefficients(points.data(), nullptr, {0, count, count}, {0, 1, 1});
  // Cut to the piece first, or control points of the rest of the arc would enlarge the box.
  coefficients.Restrict(HyxArcCoefficients::AlongU, ratios.low, ratios.high);
  coefficients.Move(transformation);
  box.AddInside(coefficients.GetBox());
}

HyxMathBox HyxBezierShape::HullOf(const HyxParamRange<int>& arcs) const {
  // Neighbouring arcs lie side by side in the points, so one span covers them all. The arcs must
  // be in order.
  return HyxBoxAround({PointsOf(arcs.low).begin(), PointsOf(arcs.high).end()});
}

HyxLikeness HyxBezierShape::LikenessTo(const HyxCurveShape& shape, double tolerance) const {
  const auto& other = static_cast<const HyxBezierShape&>(shape);
  if (_joints != other._joints) return HyxLikeness::Apart;   // their arcs have other degrees
  return std::min(HyxCompareKnots(_knots, other._knots, tolerance),
                  HyxComparePoints(_points, other._points, tolerance));
}
