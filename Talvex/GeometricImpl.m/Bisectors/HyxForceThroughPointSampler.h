#pragma once
#include "HyxBissectorSection.h"

class HyxPCurve;

// Rulings that start on a p-curve, on lines that pass through one point. The parameter is the global one of the curve.
class HyxForceThroughPointSampler : public HyxBissectorSection {
public:
  // All rulings have the same length. They lead away from the point, or towards it when the length is negative. The
  // point must not lie on the curve.
  HyxForceThroughPointSampler(const HyxPCurve& curve, const HyxMathPoint& point, double length,
                              const HyxTolerance& tolerance)
      : HyxBissectorSection(nullptr, tolerance), _curve(curve), _point(point), _length(length) {}

  Ruling EvalRuling(double t, int order) override;

private:
  const HyxPCurve& _curve;
  HyxMathPoint _point;
  double _length;
};
