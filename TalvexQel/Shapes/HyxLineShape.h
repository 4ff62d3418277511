#pragma once
#include "HyxCurveShape.h"
#include "HyxShapeMove.h"

// The line origin + t * direction.
struct HyxLineShape final : HyxCurveFormula<HyxLineShape> {
  HyxMathPoint origin;
  HyxMathDirection direction;
  HyxRange range;

  HyxLineShape() = default;
  HyxLineShape(const HyxMathPoint& origin, const HyxMathDirection& direction, const HyxRange& range)
      : origin(origin), direction(direction), range(range) {}

  // Moves the line, and answers the factor on lengths along it. When that isn't above 0 there is no image, and the line
  // stays as it is.
  double Move(const HyxShapeMove&);
  // Puts the origin at the point of the line that is nearest to the given one. Answers how far along the line that is:
  // all parameters fall by it.
  double MoveOriginNear(const HyxMathPoint&);

  HyxArcs GetArcs() const override { return {range}; }
  void EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const override {
    HyxArcs::CheckOnly(position.index);
    jet[0] = origin - HyxMathO + position.local * direction;
    for (int i = 1; i <= order; ++i) jet[i] = i == 1 ? HyxMathVector(direction) : HyxMathVector();
  }
  void AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation&, HyxMathBox&) const override;
  double FindNearest(const HyxMathPoint&, const HyxRange&, double reach) const override;
  bool MayPassAgain() const override { return false; }
  bool IsUnbounded() const override { return true; }
};
