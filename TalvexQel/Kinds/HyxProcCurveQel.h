#pragma once
#include "HyxCurveAsShape.h"
#include "HyxCurveQel.h"
#include "HyxDefinedQel.h"
#include "HyxProcCurveDef.h"

// The curve that a definition computes, in the parameter and the arcs of its base curve. It begins with the limits of
// the base.
class HyxProcCurveQel final : public HyxDefinedQel<HyxCurveQel, HyxProcCurveDef>, private HyxCurveShape {
  HyxDeclareKind(HyxProcCurveQel, HyxCurveQel, HyxProcCurveType, HyxStreamedType::ProcCurve)

  explicit HyxProcCurveQel(HyxQelContainer*);
  HyxProcCurveQel(HyxQelContainer*, HyxProcCurveDef*);

  HyxCurve* GetCurve() const { return &SupportOf<HyxCurve>(_base); }
  const HyxCurveShape& GetShape() const override { return *this; }

private:
  HyxArcs GetArcs() const override;
  void EvalJet(const HyxParamData&, int order, HyxMathVector* jet) const override;
  double FindNearest(const HyxMathPoint&, const HyxRange&, double reach) const override;
  void ForEachSmoothStretch(int arc, const HyxRange& local, const StretchAction&) const override;
  double GetParamScale() const override { return BaseShape().GetParamScale(); }
  bool IsUnbounded() const override { return BaseShape().IsUnbounded(); }
  HyxRange RangeToSweep(const HyxRange& limits) const override {
    return BaseShape().RangeToSweep(limits).Intersection(GetArcs().range);
  }
  Equations MakeEquations(int arc) const override;

  std::span<Link> Links() override { return {&_base, 1}; }
  // The third derivative of an offset profile is a difference of two second ones, which need the third one of the base.
  HyxEvaluations GetEvaluationsOver(const HyxConcreteQel& base) const override {
    return base.GetEvaluations().OneAbove(GetDefinition() && IsOffsetProfile() ? 2 : 1);
  }
  bool IsComparable() const override { return AsLinearTransfo() || IsOffsetProfile(); }
  // A profile that is its own image may run the other way there, and the offset would lie on the wrong side.
  bool MustFollow(const Link&) const override { return IsOffsetProfile(); }
  void Follow(Change) override;
  void TakeSupports() override;
  void TakeValuesOf(const HyxConcreteQel& source) override;
  bool CanFollow(const HyxMovement&) const override;
  bool KeepsSupports(const HyxMovement&) const override;
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;
  const HyxCurveAsShape& BaseShape() const;
  const HyxProcCurveQel* GetBelow() const;   // null when the base is no procedural curve
  const HyxProcLinearTransfoDef* AsLinearTransfo() const;
  bool IsOffsetProfile() const;
  std::optional<HyxMathTransformation> GetWayBack() const;

  Link _base{HyxCurveType, HyxSubscribe};
  mutable std::optional<HyxCurveAsShape> _baseShape;
  // What its definition has given in the middle at the creation. The creation of a next curve over this one asks for it
  // again, and would otherwise go down the whole chain.
  struct Middle {
    HyxParamData position;
    HyxMathPoint point;
  };
  std::optional<Middle> _middle;
  // The lowest one in a chain of procedural curves. All of them have the arcs of its base.
  const HyxProcCurveQel* _lowest = this;
};
