#pragma once
#include "HyxBezierEval.h"
#include "HyxControlNet.h"
#include "HyxCurveShape.h"
#include "HyxKnotVectorInternal.h"
#include "HyxShapeMove.h"

// A NURBS curve, rational or not. A periodic one is evaluated in any period.
class HyxNurbsShape final : public HyxCurveFormula<HyxNurbsShape> {
public:
  HyxNurbsShape() : HyxNurbsShape(HyxKnotVector(1), {{HyxMathO, HyxMathO + HyxMathI}}) {}
  // Not checked: the knot vector is valid, and there are as many control points as it asks for.
  HyxNurbsShape(HyxKnotVector&& knots, HyxControlNet net) : _knots(std::move(knots)), _net(std::move(net)) {}

  const HyxKnotVector& GetKnots() const { return _knots; }
  const HyxControlNet& GetNet() const { return _net; }
  void SetPoint(int index, const HyxMathPoint& point) { _net.points[index] = point; }   // from 0
  // Calls action(knots, net), which may change both. Afterwards they must fit again.
  template <class Action> void Change(Action action) { action(_knots, _net); }
  void SetTolerance(const HyxTolerance& tolerance) { _knots.SetTolerance(tolerance); }   // of the knots
  // Knots that would no longer increase raise (HyxKnotVectorInternal::Scale).
  void Move(const HyxShapeMove& move) {
    if (move.ratio != 1) HyxKnotVectorInternal::Scale(_knots, move.ratio);
    _net.Move(move.map);
  }
  size_t GetMemoryBytes() const { return _knots.GetDynamicMemoryBytes() + _net.GetMemoryBytes(); }

  HyxArcs GetArcs() const override { return HyxArcs::Of(_knots); }
  void EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const override {
    const int arc = HyxIndexOfArc(_knots, position.index);
    HyxWithOrder(order, [&](auto order) {
      if (_knots.HasBezierArcs() && !(_knots.IsPeriodic() && IsAcrossSeam(arc)))
        return HyxEvalBezierArc<order>({_knots, arc}, _net.points.data(), _net.Weights(), position.local, jet);
      const HyxControlPolygon polygon{_net.points.data(), _net.Weights(), _knots.GetNumberOfControlPoints()};
      HyxWithDegree(_knots.GetDegree(), [&](auto degree) {
        HyxEvalArc(HyxArcBasis(_knots, degree, arc, position.local, order), polygon, jet);
      });
    });
  }
  // Several positions on one arc share its Bezier points.
  void EvalJets(std::span<const HyxParamData> positions, int order, HyxCurveJet* jets) const override;
  void AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation&, HyxMathBox&) const override;
  HyxMathBox HullOf(const HyxParamRange<int>& arcs) const override;
  HyxLikeness LikenessTo(const HyxCurveShape&, double tolerance) const override;

private:
  // Whether an arc, from 0, needs the first control points again behind the last one.
  bool IsAcrossSeam(int arc) const;

  HyxKnotVector _knots;
  HyxControlNet _net;
};
