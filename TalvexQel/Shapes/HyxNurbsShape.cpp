#include "HyxNurbsShape.h"

namespace {

// From so many positions on, it pays to find the Bezier points first.
constexpr int leastToShare = 8;

// On an arc that is shorter than this part of the knots that shape it, the Bezier points lie so close together that
// rounding shows in their differences: in third derivatives, with the third power of the ratio.
constexpr double leastPartToShare = 0.01;

bool HasDistinctBezierPoints(const HyxKnotVector& knots, int arc) {
  const double* const shaping = &knots.GetFlatKnots().values[knots.GetFirstVertexOfArc(arc) + 1];
  const double length = knots.Knots()[arc + 1] - knots.Knots()[arc];
  return length > leastPartToShare * (shaping[2 * knots.GetDegree() - 1] - shaping[0]);
}

// The Bezier points of one arc, relative to the control point at its end or at its start.
class BezierPoints {
public:
  BezierPoints(const HyxKnotVector& knots, const HyxControlNet& net, int arc, bool isBehindMiddle)
      : _degree(knots.GetDegree()), _isRational(net.IsRational()),
        _length(knots.Knots()[arc + 1] - knots.Knots()[arc]) {
    const int first = knots.GetFirstVertexOfArc(arc);
    const auto vertexAt = [&](int i) { return (first + i) % net.Size(); };
    _origin = {net.points[vertexAt(isBehindMiddle ? _degree : 0)], 0};
    for (int i = 0; i <= _degree; ++i)
      _points[i] = net.WeightAt(vertexAt(i)) * (HyxWeightedVector(net.points[vertexAt(i)], 1) - _origin);
    HyxBlendToBezier(&knots.GetFlatKnots().values[first], _degree, [&](int i, double ratio, int target) {
      _points[target] = (1 - ratio) * _points[i] + ratio * _points[i + 1];
    });
  }

  template <int order> void Eval(double local, HyxMathVector* jet) const {
    HyxWeightedVector sums[order + 1];
    const auto pointAt = [&](int i) { return _points[i]; };
    HyxBezier::Eval<order>(_degree, local / _length, 1 / _length, pointAt, sums);
    if (_isRational) HyxDivideByWeight(sums);
    sums[0] += _origin;
    for (int k = 0; k <= order; ++k) jet[k] = sums[k].Vector();
  }

private:
  int _degree;
  bool _isRational;
  double _length;
  HyxWeightedVector _origin, _points[HyxBezier::highestDegree + 1];
};

}

void HyxNurbsShape::EvalJets(std::span<const HyxParamData> positions, int order, HyxCurveJet* jets) const {
  // Bezier arcs have their points already. But a periodic curve lacks them on the arc at its seam.
  if ((_knots.HasBezierArcs() && !_knots.IsPeriodic()) || _knots.GetDegree() > HyxBezier::highestDegree)
    return HyxCurveFormula::EvalJets(positions, order, jets);

  while (!positions.empty()) {
    const int arc = HyxIndexOfArc(_knots, positions[0].index);
    const double middle = (_knots.Knots()[arc + 1] - _knots.Knots()[arc]) / 2;
    const bool isBehindMiddle = positions[0].local > middle;
    const auto isBeside = [&](const HyxParamData& position) {
      return position.index == positions[0].index && (position.local > middle) == isBehindMiddle;
    };
    const auto sharing = positions.first(std::ranges::find_if_not(positions, isBeside) - positions.begin());
    if (std::ssize(sharing) < leastToShare || !HasDistinctBezierPoints(_knots, arc)) {
      HyxCurveFormula::EvalJets(sharing, order, jets);
    } else {
      const BezierPoints points(_knots, _net, arc, isBehindMiddle);
      HyxWithOrder(order, [&](auto order) {
        for (size_t i = 0; i < sharing.size(); ++i) points.Eval<order>(sharing[i].local, jets[i]);
      });
    }
    positions = positions.subspan(sharing.size());
    jets += sharing.size();
  }
}

void HyxNurbsShape::AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation& transformation,
                                        HyxMathBox& box) const {
  const HyxArcPiece piece(_knots, arc, local);
  if (!piece.IsBoundedByBezierPoints(_net)) return HyxCurveShape::AddTransformedToBox(arc, local, transformation, box);

  HyxArcCoefficients coefficients(_net.points.data(), _net.Weights(), piece.GetVertices(), {0, 1, 1});
  piece.ToBezier(coefficients, HyxArcCoefficients::AlongU);
  coefficients.Move(transformation);
  box.AddInside(coefficients.GetBox());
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

bool HyxNurbsShape::IsAcrossSeam(int arc) const {
  return _knots.GetFirstVertexOfArc(arc) + _knots.GetDegree() >= _knots.GetNumberOfControlPoints();
}
