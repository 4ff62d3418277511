#pragma once
#include "HyxCurveQel.h"
#include "HyxKnotPositions.h"

// Base of a kind of curve in space that keeps its shape as a value. The class of the shape is known here, so a position
// or a value takes no detour: behind the interface comes the formula itself (HyxEvalShape).
template <class Shape, class Base = HyxCurveQel> class HyxShapedCurveQel : public Base {
public:
  const Shape& GetShape() const final { return _shape; }

  using Base::CreateParam;
  HyxCrvParam CreateParam(double global) const {
    const HyxKnotVector* const knots = _shape.GetArcs().knots;
    return {HyxLocalPosition(knots, global), this->ReferenceFor(knots)};
  }
  void CreateParam(double global, HyxCrvParam& position) const { position = CreateParam(global); }
  HyxMathPoint EvalPoint(const HyxCrvParam& position) const { return HyxMathPoint(EvalOrder<0>(position)); }
  HyxMathVector EvalFirstDeriv(const HyxCrvParam& position) const { return EvalOrder<1>(position); }
  HyxMathVector EvalSecondDeriv(const HyxCrvParam& position) const { return EvalOrder<2>(position); }
  HyxMathVector EvalThirdDeriv(const HyxCrvParam& position) const { return EvalOrder<3>(position); }

protected:
  using Base::Base;

  Shape _shape;

private:
  template <int order> HyxMathVector EvalOrder(const HyxCrvParam& position) const {
    return HyxEvalShape<order>(_shape, position.GetParamData());
  }
};
