#include "HyxNurbsShape.h"

void HyxNurbsShape::AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation& transformation,
                                        HyxMathBox& box) const {
  const HyxArcPiece piece(_knots, arc, local);
  if (!piece.IsBoundedByBezierPoints(_net)) return HyxCurveShape::AddTransformedToBox(arc, local, transformation, box);

  HyxArcCoefficients coefficients(_net.points.data(), _net.Weights(), piece.GetVertices(), {0, 1, 1});
  piece.ToBezier(coefficients, HyxArcCoefficients::AlongU);
  coefficients.Move(transformation);
  HyxMathBox hull;
  coefficients.GetBox(0, hull);
  box.AddInside(hull);
}

// Past the seam of a periodic curve its control points begin again.
HyxMathBox HyxNurbsShape::HullOf(const HyxParamRange<int>& arcs) const {
  const std::span points(_net.points);
  const int low = HyxIndexOfArc(_knots, arcs.low);
  const int high = HyxIndexOfArc(_knots, arcs.high);
  if (high - low != arcs.high - arcs.low) return HyxBoxAround(points);
  const size_t end = _knots.GetFirstVertexOfArc(high) + _knots.GetDegree() + 1;
  const size_t last = std::min(end, points.size());
  HyxMathBox hull = HyxBoxAround(points.first(last).subspan(_knots.GetFirstVertexOfArc(low)));
  hull.AddInside(HyxBoxAround(points.first(std::min(end - last, points.size()))));
  return hull;
}

HyxLikeness HyxNurbsShape::LikenessTo(const HyxCurveShape& shape, double tolerance) const {
  const auto& other = static_cast<const HyxNurbsShape&>(shape);
  return std::min(HyxCompareKnots(_knots, other._knots, tolerance), HyxCompareNets(_net, other._net, tolerance));
}
