#pragma once
#include "HyxCrvEvalCommand.h"
#include "HyxCurveShape.h"
#include <vector>

class HyxCurve;
class HyxCurveQel;

// The command that orders the point and all derivatives up to that order.
constexpr HyxCrvEvalCommand HyxCommandUpTo(int order) { return HyxCrvEvalCommand((2 << order) - 1); }

// Any curve as a shape, over its maximal limits. It keeps nothing but the address of the curve, so it follows every
// change of that. One of this library answers by its own shape, any other through its interface.
class HyxCurveAsShape final : public HyxCurveShape {
public:
  explicit HyxCurveAsShape(const HyxCurve&);

  HyxArcs GetArcs() const override;
  void EvalJet(const HyxParamData&, int order, HyxMathVector* jet) const override;
  void AddToBox(int arc, const HyxRange& local, HyxMathBox&) const override;
  double FindNearest(const HyxMathPoint&, const HyxRange&, double reach) const override;
  double GetParamScale() const override;
  bool IsUnbounded() const override;
  void ForEachSmoothStretch(int arc, const HyxRange& local, const StretchAction&) const override;
  HyxRange RangeToSweep(const HyxRange& limits) const override;

  // The local parameters, in order, at which the smooth stretches of a piece of one arc meet.
  std::vector<double> CornersOf(int arc, const HyxRange& local) const;

private:
  const HyxCurve* _curve;
  const HyxCurveQel* _own;   // behind the curve; null for one from elsewhere
};
