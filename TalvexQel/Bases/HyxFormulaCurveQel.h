#pragma once
#include "HyxCurveQel.h"
#include "HyxInlining.h"

// Base of a curve whose shape in space is a formula, or a choice of a few. The class that derives from it, `Curve`,
// answers that shape with its own class, by a final GetShape. What is asked most then takes no detour: behind the
// interface comes what the formula needs for that order, without a virtual call (HyxEvalShape).
template <class Curve, class Base = HyxCurveQel> class HyxFormulaCurveQel : public Base {
public:
  using Base::CreateParam;
  HyxCrvParam CreateParam(double global) const {
    const HyxArcs arcs = Shape().GetArcs();
    return {arcs.ToLocal(global), this->ReferenceFor(arcs.knots)};
  }
  void CreateParam(double global, HyxCrvParam& position) const { position = CreateParam(global); }

  HYX_INLINE_CALLS HyxMathPoint EvalPoint(const HyxCrvParam& position) const {
    return HyxMathPoint(EvalOrder<0>(position));
  }
  HYX_INLINE_CALLS HyxMathVector EvalFirstDeriv(const HyxCrvParam& position) const { return EvalOrder<1>(position); }
  HYX_INLINE_CALLS HyxMathVector EvalSecondDeriv(const HyxCrvParam& position) const { return EvalOrder<2>(position); }
  HYX_INLINE_CALLS HyxMathVector EvalThirdDeriv(const HyxCrvParam& position) const { return EvalOrder<3>(position); }

  using Base::Eval;
  HYX_INLINE_CALLS void Eval(const HyxCrvParam& position, const HyxCrvEvalCommand& command, HyxMathPoint* point,
                             HyxMathVector* first, HyxMathVector* second, HyxMathVector* third) const {
    this->EvalShape(Shape(), position, command, point, first, second, third);
  }
  HYX_INLINE_CALLS void Eval(const HyxCrvParam& position, const HyxCrvEvalCommand& command,
                             HyxCrvEvalLocal& result) const {
    this->EvalShape(Shape(), position, command, result);
  }

protected:
  using Base::Base;

private:
  const auto& Shape() const { return static_cast<const Curve&>(*this).GetShape(); }

  template <int order> HyxMathVector EvalOrder(const HyxCrvParam& position) const {
    HyxMathVector jet[order + 1];
    Shape().EvalJet(position.GetParamData(), order, jet);
    return jet[order];
  }
};
