#include "HyxNurbsGrid.h"

HyxMathBox HyxNurbsGrid::HullOf(const HyxUV<int>& patch, const HyxUV<HyxRange>& local) const {
  const HyxArcPiece inU(u, patch.u, local.u), inV(v, patch.v, local.v);
  HyxMathBox hull;
  if (!inU.IsBoundedByBezierPoints(net) || !inV.IsBoundedByBezierPoints(net)) return hull;

  HyxArcCoefficients coefficients(net.points.data(), net.Weights(), inU.GetVertices(), inV.GetVertices());
  inU.ToBezier(coefficients, HyxArcCoefficients::AlongU);
  inV.ToBezier(coefficients, HyxArcCoefficients::AlongV);
  coefficients.GetBox(0, hull);
  return hull;
}

HyxMathBox HyxNurbsGrid::HullOf(const HyxUV<HyxParamRange<int>>& patches) const {
  const auto verticesOf = [](const HyxKnotVector& knots, const HyxParamRange<int>& arcs) {
    HyxParamRange<int> first;
    knots.FirstVertexForOneArc(arcs.low, first.low);
    knots.FirstVertexForOneArc(arcs.high, first.high);
    return HyxParamRange<int>{first.low - 1, first.high - 1 + knots.GetDegree()};
  };
  const HyxParamRange<int> rows = verticesOf(u, patches.u);
  const HyxParamRange<int> columns = verticesOf(v, patches.v);
  HyxMathBox hull;
  for (int row = rows.low; row <= rows.high; ++row)
    for (int column = columns.low; column <= columns.high; ++column)
      hull.AddInside(net.points[IndexOf(row % u.GetNumberOfControlPoints(), column % v.GetNumberOfControlPoints())]);
  return hull;
}

// Each line of the grid is taken as a curve. Its point at the fixed parameter is a control point of the result.
HyxControlNet HyxNurbsGrid::IsoCurveNet(bool isUFixed, const HyxParamData& fixed) const {
  const HyxKnotVector& across = isUFixed ? u : v;
  const HyxKnotVector& along = isUFixed ? v : u;
  const int stepAcross = isUFixed ? IndexOf(1, 0) : 1;
  const int stepAlong = isUFixed ? 1 : IndexOf(1, 0);
  const HyxArcBasis basis(across.GetFlatKnots(), int(across.GetDegree()), HyxIndexOfArc(across, fixed.index),
                          fixed.local, HyxFixed<0>());
  const HyxControlPolygon firstLine{net.points.data(), net.Weights(), across.GetNumberOfControlPoints(), stepAcross};

  HyxControlNet curve;
  for (int i = 0; i < along.GetNumberOfControlPoints(); ++i) {
    const HyxControlPolygon line = firstLine.Shifted(i * stepAlong);
    HyxMathVector point;
    HyxEvalArc(basis, line, &point);
    curve.points.emplace_back(point);
    if (!net.IsRational()) continue;
    double& weight = curve.weights.emplace_back();
    for (int j = 0; j <= basis.GetDegree(); ++j)
      weight += basis[0][j] * line.weights[(basis.GetFirstVertex() + j) % line.count * line.stride];
  }
  return curve;
}
