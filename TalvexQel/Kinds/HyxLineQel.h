#pragma once
#include "HyxFormulaCurveQel.h"
#include "HyxLine.h"
#include "HyxLineShape.h"
#include "HyxMathAxis.h"

// A straight line, whose parameter is the distance from its origin. Its maximal limits reach across the model; a change
// keeps its limits.
class HyxLineQel final : public HyxFormulaCurveQel<HyxLineQel> {
  HyxDeclareKind(HyxLineQel, HyxCurveQel, HyxLineType, HyxStreamedType::Line)

  // The line starts with its maximal limits.
  explicit HyxLineQel(HyxQelContainer*, const HyxMathPoint& origin = HyxMathO, const HyxMathDirection& = HyxMathI);
  // The line is limited to the two points. They must differ, by however little.
  HyxLineQel(HyxQelContainer*, const HyxMathPoint& start, const HyxMathPoint& end);

  const HyxLineShape& GetShape() const override { return _shape; }

  void GetOrigin(HyxMathPoint& origin) const { origin = _shape.origin; }
  void GetDirection(HyxMathDirection& direction) const { direction = _shape.direction; }
  void SetOrigin(const HyxMathPoint& origin) { Redefine({origin, _shape.direction}, "SetOrigin"); }
  void SetDirection(const HyxMathDirection& direction) { Redefine({_shape.origin, direction}, "SetDirection"); }
  void Set(const HyxMathPoint& origin, const HyxMathDirection& direction) { Set({origin, direction}); }
  void Set(const HyxMathLine& line) { Redefine(line, "Set"); }

private:
  bool ReachesThroughModel() const override { return true; }
  void FitToModel() override;
  bool IsInReach(const HyxMathPoint& origin) const;
  void CheckLine(const HyxMathLine&) const;
  void Define(const HyxMathLine&, double leastLength);
  void Redefine(const HyxMathLine&, const char* method);
  HyxPCurve* ProjectExactly(HyxPlane&, HyxMathTransformation1D& map) const override;
  void TakeValuesOf(const HyxConcreteQel& source) override {
    HyxCurveQel::TakeValuesOf(source);
    Take(source, &HyxLineQel::_shape);
  }
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  HyxLineShape _shape;
};
