#pragma once
#include "HyxCrvEvalCommand.h"
#include "HyxCurveShape.h"
#include <vector>

class HyxCurve;

// The command that orders the point and all derivatives up to that order.
constexpr HyxCrvEvalCommand HyxCommandUpTo(int order) { return HyxCrvEvalCommand((2 << order) - 1); }

// Any curve as a shape, over its maximal limits. One of this library answers by its own shape, any other through its
// interface. It holds no reference and keeps nothing that a change of the curve would spoil, so it may be kept as long
// as the curve lives.
class HyxCurveAsShape final : public HyxCurveShape {
public:
  explicit HyxCurveAsShape(const HyxCurve&);

  HyxArcs GetArcs() const override { return _direct ? _direct->GetArcs() : GetArcsThroughInterface(); }
  void EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const override {
    if (_direct) _direct->EvalJet(position, order, jet);
    else EvalThroughInterface(position, order, jet);
  }
  void EvalJets(std::span<const HyxParamData> positions, int order, HyxCurveJet* jets) const override {
    if (_direct) _direct->EvalJets(positions, order, jets);
    else HyxCurveShape::EvalJets(positions, order, jets);
  }
  void AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation&, HyxMathBox&) const override;
  double FindNearest(const HyxMathPoint&, const HyxRange&, double reach) const override;
  double GetParamScale() const override;
  bool IsUnbounded() const override;
  void ForEachSmoothStretch(int arc, const HyxRange& local, const StretchAction&) const override;
  HyxRange RangeToSweep(const HyxRange& limits) const override;

  // The local parameters, in order, at which the smooth stretches of a piece of one arc meet.
  std::vector<double> CornersOf(int arc, const HyxRange& local) const;

private:
  HyxArcs GetArcsThroughInterface() const;
  void EvalThroughInterface(const HyxParamData&, int order, HyxMathVector* jet) const;

  const HyxCurve* _curve;
  const HyxCurveShape* _direct;   // null for a curve from elsewhere
};
