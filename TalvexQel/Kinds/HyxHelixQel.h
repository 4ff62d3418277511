#pragma once
#include "HyxFormulaCurveQel.h"
#include "HyxHelixShape.h"

// A helix on a cylinder or a cone, or a flat spiral. Angles count from the start point, in the sense in which it turns,
// and may span many turns. Its maximal limits end where it comes within the resolution of its axis, or has gone as far
// as the infinite value of the model.
class HyxHelixQel final : public HyxFormulaCurveQel<HyxHelixQel> {
  HyxDeclareKind(HyxHelixQel, HyxCurveQel, HyxHelixType, HyxStreamedType::Helix)

  explicit HyxHelixQel(HyxQelContainer* container)
      : HyxHelixQel(container, {}, {0, RadiusOfEmpty(container), 0}, 0, Hyx2PI, /*pitch=*/RadiusOfEmpty(container), 1,
                    0) {}
  // In each turn it advances by the pitch along the axis, and its radius by the growth; one of the two is at least the
  // resolution in size. Orientation 1 turns counter-clockwise about the axis, -1 clockwise.
  HyxHelixQel(HyxQelContainer*, const HyxMathLine& axis, const HyxMathPoint& start, double startAngle, double endAngle,
              double pitch, int orientation, double growth);

  const HyxHelixShape& GetShape() const override { return _shape; }
  const HyxLaw* GetLaw(int) const { return nullptr; }

private:
  bool ReachesThroughModel() const override { return true; }
  void FitToModel() override;
  void TakeValuesOf(const HyxConcreteQel& source) override {
    HyxCurveQel::TakeValuesOf(source);
    Take(source, &HyxHelixQel::_shape);
  }
  bool CanFollow(const HyxMovement&) const override;
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  HyxHelixShape _shape;
};
