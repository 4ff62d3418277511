#pragma once
#include "HyxCurveAsShape.h"
#include "HyxPCurveQel.h"

// The (u, v) of another p-curve, with limits and a surface of its own. Parameter, arcs and maximal limits are those of
// the other, whose changes it follows.
class HyxTrimmedPCurveQel final : public HyxPCurveQel {
  HyxDeclareKind(HyxTrimmedPCurveQel, HyxPCurveQel, HyxTrimmedPCurveType, HyxStreamedType::TrimmedPCurve)

  explicit HyxTrimmedPCurveQel(HyxQelContainer*);
  HyxTrimmedPCurveQel(HyxQelContainer*, HyxSurface*, HyxPCurve*, const HyxCrvLimits&);

  const HyxCurveShape& GetShapeUV() const override;
  HyxPCurve* GetPCurve() const { return &SupportOf<HyxPCurve>(_links[PCurveLink]); }

private:
  // The (u, v) of a p-curve that is not of this library.
  class ForeignShape final : public HyxCurveShape {
  public:
    explicit ForeignShape(const HyxPCurve& curve) : _curve(curve), _inSpace(curve) {}

    HyxArcs GetArcs() const override { return _inSpace.GetArcs(); }
    void EvalJet(const HyxParamData&, int order, HyxMathVector* jet) const override;

  private:
    const HyxPCurve& _curve;
    HyxCurveAsShape _inSpace;
  };

  std::span<Link> Links() override { return _links; }
  // The (u, v) of the other p-curve call nothing.
  HyxEvaluations GetEvaluationsOver(const HyxConcreteQel& support) const override {
    return support.IsATypeOf(HyxPCurveType) ? HyxEvaluations() : HyxPCurveQel::GetEvaluationsOver(support);
  }
  bool HasDefinitionOf(const HyxConcreteQel&, const HyxCompareContext&) const override { return true; }
  void TakeSupports() override;
  bool NeedsOtherKind(const HyxMovement&) const override;
  HyxGeometry* CreateOtherKind(HyxMovement& movement) const override { return CreateFittedImage(movement); }
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override {}
  void DumpValues(HyxQelOutput&) const override {}
  void TakeShapeOf(const HyxPCurve&);
  const HyxCurveShape& GetShapeOfPCurve() const { return _own ? _own->GetShapeUV() : _foreign.value(); }

  // The (u, v) come from one of these two. For a p-curve of this library, _own is the object behind it, or the object
  // at the end of a chain of trimmed ones, which all hold it. For any other p-curve, _own is null.
  const HyxPCurveQel* _own = nullptr;
  std::optional<ForeignShape> _foreign;
};
