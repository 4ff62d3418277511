#pragma once
#include "HyxConicShapes.h"

// The way of a point that turns about an axis at any speed: centre + cos a toStart + sin a toSide at t = a / rate. It
// is the image of a curve that has another measure of length than the circle in space.
struct HyxTurnShape final : HyxCurveFormula<HyxTurnShape> {
  HyxMathPoint centre;
  HyxMathVector toStart, toSide;   // perpendicular, and as long as the radius
  double rate;                     // of the angle
  HyxRange range;

  // The turn that starts with these derivatives at t = 0.
  HyxTurnShape(const HyxMathPoint& start, const HyxMathVector& first, const HyxMathVector& second, double rate,
               const HyxRange& range)
      : centre(start + second / (rate * rate)), toStart(second / (-rate * rate)), toSide(first / rate), rate(rate),
        range(range) {}

  HyxArcs GetArcs() const override { return {range}; }
  void EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const override {
    HyxArcs::CheckOnly(position.index);
    const auto [s, c] = HyxSinCos(rate * position.local);
    HyxFillJetAbout(centre, c * toStart + s * toSide, rate * (c * toSide - s * toStart), -rate * rate, order, jet);
  }
  void AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation&, HyxMathBox&) const override;
  double FindNearest(const HyxMathPoint&, const HyxRange&, double reach) const override;
};
