#pragma once
#include "HyxCurveShape.h"

// A shape whose jet is formula(position, order, jet): a curve that is made for one search or one box.
template <class Formula> class HyxFormulaShape final : public HyxCurveShape {
public:
  HyxFormulaShape(const HyxArcs& arcs, Formula formula) : _arcs(arcs), _formula(formula) {}

  HyxArcs GetArcs() const override { return _arcs; }
  void EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const override {
    _formula(position, order, jet);
  }

private:
  HyxArcs _arcs;
  Formula _formula;
};
