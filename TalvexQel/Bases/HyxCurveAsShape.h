#pragma once
#include "HyxCurveShape.h"
#include <vector>

class HyxCurve;
class HyxCurveQel;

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

  std::vector<double> CornersOf(int arc, const HyxRange& local) const;   // where its smooth stretches meet, in order

private:
  const HyxCurve* _curve;
  const HyxCurveQel* _own;   // behind the curve; null for one from elsewhere
};
