#include "HyxNurbsGrid.h"

namespace {

// A point times its weight, and the weight. In these coordinates a rational surface is a polynomial.
struct Weighted {
  Weighted operator-(const Weighted& other) const { return {vector - other.vector, weight - other.weight}; }
  void operator+=(const Weighted& other) {
    vector += other.vector;
    weight += other.weight;
  }
  friend Weighted operator*(double s, const Weighted& x) { return {s * x.vector, s * x.weight}; }

  HyxMathVector vector;
  double weight = 0;
};

int Following(int vertex, int count) { return vertex + 1 < count ? vertex + 1 : 0; }

// Sums valueAt(index of a control point) over the B-splines of one patch. sums[k][l] becomes the derivative of that sum
// k times by u and l times by v, for k + l up to the order. Derivatives come from differences, as in HyxEvalArc.
template <int Order, class Value>
[[gnu::always_inline]] inline void SumPatch(const HyxNurbsGrid& grid, const auto& inU, const auto& inV, auto valueAt,
                                            Value (&sums)[Order + 1][Order + 1]) {
  const int rows = grid.u.GetNumberOfControlPoints();
  const int columns = grid.v.GetNumberOfControlPoints();
  Value firstRow[Order + 1];
  int row = inU.GetFirstVertex();
  for (int i = 0; i <= inU.GetDegree(); ++i) {
    const Value first = valueAt(row * columns + inV.GetFirstVertex());
    Value along[Order + 1] = {inV[0][0] * first};
    int column = inV.GetFirstVertex();
    for (int j = 1; j <= inV.GetDegree(); ++j) {
      column = Following(column, columns);
      const Value value = valueAt(row * columns + column);
      along[0] += inV[0][j] * value;
      for (int l = 1; l <= Order; ++l) along[l] += inV[l][j] * (value - first);
    }
    for (int l = 0; l <= Order; ++l) {
      sums[0][l] += inU[0][i] * along[l];
      if (i == 0) {
        firstRow[l] = along[l];
      } else {
        for (int k = 1; k + l <= Order; ++k) sums[k][l] += inU[k][i] * (along[l] - firstRow[l]);
      }
    }
    row = Following(row, rows);
  }
}

template <int Order>
void EvalPolynomial(const HyxNurbsGrid& grid, const auto& inU, const auto& inV, HyxSurfaceJet& jet) {
  HyxMathVector sums[Order + 1][Order + 1];
  const auto pointAt = [points = grid.net.points.data()](int index) { return points[index] - HyxMathO; };
  SumPatch<Order>(grid, inU, inV, pointAt, sums);
  for (int k = 0; k <= Order; ++k)
    for (int l = 0; k + l <= Order; ++l) jet(k, l) = sums[k][l];
}

// This is Leibniz' rule on w S, solved for the derivatives of S. The points are taken relative to a control point of
// the patch, so that no digits are lost to their distance from the origin.
template <int Order> void EvalRational(const HyxNurbsGrid& grid, const auto& inU, const auto& inV, HyxSurfaceJet& jet) {
  constexpr int binomial[4][4] = {{1}, {1, 1}, {1, 2, 1}, {1, 3, 3, 1}};
  const HyxControlNet& net = grid.net;
  const HyxMathPoint origin = net.points[grid.IndexOf(inU.GetFirstVertex(), inV.GetFirstVertex())];
  Weighted sums[Order + 1][Order + 1];
  const auto weightedAt = [&](int index) { return net.weights[index] * Weighted{net.points[index] - origin, 1}; };
  SumPatch<Order>(grid, inU, inV, weightedAt, sums);
  for (int k = 0; k <= Order; ++k) {
    for (int l = 0; k + l <= Order; ++l) {
      HyxMathVector rest = sums[k][l].vector;
      for (int i = 0; i <= k; ++i) {
        for (int j = i == 0 ? 1 : 0; j <= l; ++j)
          rest -= binomial[k][i] * binomial[l][j] * sums[i][j].weight * jet(k - i, l - j);
      }
      jet(k, l) = rest / sums[0][0].weight;
    }
  }
  jet(0, 0) += origin - HyxMathO;
}

template <int Order>
void Eval(const HyxNurbsGrid& grid, const HyxParamData& u, const HyxParamData& v, HyxFixed<Order> order,
          HyxSurfaceJet& jet) {
  const int arcU = HyxIndexOfArc(grid.u, u.index);
  const int arcV = HyxIndexOfArc(grid.v, v.index);
  const auto evaluate = [&](auto degreeU, auto degreeV) {
    const HyxArcBasis inU(grid.u.GetFlatKnots(), degreeU, arcU, u.local, order);
    const HyxArcBasis inV(grid.v.GetFlatKnots(), degreeV, arcV, v.local, order);
    if (grid.net.IsRational()) EvalRational<Order>(grid, inU, inV, jet);
    else EvalPolynomial<Order>(grid, inU, inV, jet);
  };
  const int degreeU = grid.u.GetDegree(), degreeV = grid.v.GetDegree();
  if (degreeU == 3 && degreeV == 3) evaluate(HyxFixed<3>(), HyxFixed<3>());
  else evaluate(degreeU, degreeV);
}

}

void HyxNurbsGrid::EvalJet(const HyxParamData& atU, const HyxParamData& atV, int order, HyxSurfaceJet& jet) const {
  HyxWithOrder(order, [&](auto order) { Eval(*this, atU, atV, order, jet); });
}

[[gnu::flatten]] HyxMathPoint HyxNurbsGrid::EvalPoint(const HyxParamData& atU, const HyxParamData& atV) const {
  HyxSurfaceJet jet;
  Eval(*this, atU, atV, HyxFixed<0>(), jet);
  return HyxMathPoint(jet(0, 0));
}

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
