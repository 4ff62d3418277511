#pragma once
#include "HyxCurveShape.h"
#include "HyxMathAxis.h"
#include "HyxShapeMove.h"
#include "HyxSinCos.h"

// O + (radius + growth n) (cos a X + sin a Y) + pitch n Z at t = radius a, after n = a / 2 pi turns. Pitch and growth
// are not both 0.
struct HyxHelixShape final : HyxCurveFormula<HyxHelixShape> {
  HyxMathAxis frame;
  double radius = 1, pitch = 1, growth = 0;
  HyxRange range;

  HyxHelixShape() = default;
  // Its range goes as far as `extent` up, down and outwards, and inwards to the least radius.
  HyxHelixShape(const HyxMathAxis& frame, double radius, double pitch, double growth, double leastRadius,
                double extent);

  void MoveAlike(const HyxShapeMove&);   // by a similitude

  HyxArcs GetArcs() const override { return {range}; }
  void EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const override {
    HyxArcs::CheckOnly(position.index);
    const double t = position.local, k = 1 / radius;
    const auto [s, c] = HyxSinCos(t / radius);
    const double widening = growth / Turn();
    const double r = radius + widening * t;
    const HyxMathVector out = c * frame.First + s * frame.Second;
    const HyxMathVector along = c * frame.Second - s * frame.First;
    const HyxMathVector rise = pitch / Turn() * frame.Third;
    jet[0] = frame.Origin - HyxMathO + r * out + t * rise;
    if (order > 0) jet[1] = widening * out + r * k * along + rise;
    if (order > 1) jet[2] = k * (2 * widening * along - r * k * out);
    if (order > 2) jet[3] = -k * k * (3 * widening * out + r * k * along);
  }
  void AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation&, HyxMathBox&) const override;
  double FindNearest(const HyxMathPoint&, const HyxRange&, double reach) const override;
  bool MayPassAgain() const override { return false; }
  bool IsUnbounded() const override { return true; }
  // Over the millions of turns that a model holds, the rounding of its definition would add up to a gap.
  HyxRange RangeToCompare(const HyxRange& limits) const override { return range.Intersection(limits.Widened(Turn())); }
  // A surface has no formula that picks the nearest of millions of turns.
  HyxRange RangeToSweep(const HyxRange& limits) const override {
    return RangeToCompare(limits).Union(range.Intersection({-sweptTurns * Turn(), sweptTurns * Turn()}));
  }

private:
  static constexpr double sweptTurns = 50;   // to each side of the start, over which a swept surface may be extended

  double Turn() const { return Hyx2PI * radius; }   // in parameters
};
