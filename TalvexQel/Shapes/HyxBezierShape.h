#pragma once
#include "HyxBezierEval.h"
#include "HyxControlNet.h"
#include "HyxCurveShape.h"
#include "HyxShapeMove.h"

// Polynomial Bezier arcs, each of its own degree; the last control point of one is the first of the next.
// The knot vector gives the arcs their parameters and numbers. Its degree and multiplicities only tell callers how
// smoothly they join.
class HyxBezierShape final : public HyxCurveFormula<HyxBezierShape> {
public:
  HyxBezierShape() : HyxBezierShape(HyxKnotVector(1), std::array{1}, {HyxMathO, HyxMathO + HyxMathI}) {}
  // Not checked: the knot vector is valid and open, each of its arcs has a degree from 1 to the vector's, and they use
  // up the points.
  HyxBezierShape(HyxKnotVector&&, std::span<const int> degrees, std::vector<HyxMathPoint>);

  const HyxKnotVector& GetKnots() const { return _knots; }
  std::span<const HyxMathPoint> GetPoints() const { return _points; }
  // The control points of an arc, one more than its degree. An arc that doesn't exist raises.
  std::span<const HyxMathPoint> PointsOf(int arc) const;
  // A piece of an arc, in order, in the parameter that goes from 0 to 1 along the arc. An arc that doesn't exist
  // raises.
  HyxRange RatiosOf(int arc, const HyxRange& local) const;
  void SetTolerance(const HyxTolerance& tolerance) { _knots.SetTolerance(tolerance); }   // of the knots
  // Knots that would no longer increase raise (HyxKnotVectorInternal::Scale).
  void Move(const HyxShapeMove&);
  size_t GetMemoryBytes() const;

  HyxArcs GetArcs() const override { return HyxArcs::Of(_knots); }
  void EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const override {
    const int index = HyxIndexOfArc(_knots, position.index);
    const int first = _joints[index];
    const double length = LengthAt(index);
    const int degree = _joints[index + 1] - first;
    HyxWithOrder(order, [&](auto order) {
      if (degree <= HyxBezier::highestDegree)
        return HyxEvalBezierArc<order>({first, degree, length}, _points.data(), nullptr, position.local, jet);
      const HyxControlPolygon polygon{_points.data(), nullptr, static_cast<int>(_points.size())};
      HyxEvalArc(HyxArcBasis(HyxBezierArc(first, degree, length), degree, position.local, order), polygon, jet);
    });
  }
  void AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation&, HyxMathBox&) const override;
  HyxMathBox HullOf(const HyxParamRange<int>& arcs) const override;
  HyxLikeness LikenessTo(const HyxCurveShape&, double tolerance) const override;

private:
  double LengthAt(int index) const { return _knots.Knots()[index + 1] - _knots.Knots()[index]; }

  HyxKnotVector _knots;
  std::vector<HyxMathPoint> _points;
  std::vector<int> _joints;   // for each knot, the index of its point
};
