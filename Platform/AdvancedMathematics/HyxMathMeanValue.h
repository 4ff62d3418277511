#pragma once
#include "HyxMathFunctionXY.h"

// Ranges of functions made of others. A formula gives too wide a range when one quantity stands in several places of it. The mean-value form
// f(m) + f'(X) (X - m), with m the middle of X, cuts the range of the value and the first derivatives: what is left too much falls with the
// square of the width.
//
// formula(x, order, jet) and formula(x, y, order, jet) fill jets as EvalJet does.

template <class Formula> void HyxMathCutRange(const HyxMathInterval& x, int order, HyxMathInterval* jet, const Formula& formula) {
  if (x.GetLow() == x.GetHigh()) return formula(x, order, jet);
  const HyxMathInterval m(x.GetMiddle()), dx = x - m;
  const int cut = std::min(order, 1);
  HyxMathInterval range[3], middle[2];
  formula(x, std::min(order + 1, 2), range);
  formula(m, cut, middle);
  for (int i = cut; i >= 0; --i) range[i] = range[i].ClampTo(middle[i] + range[i + 1] * dx);
  std::copy(range, range + order + 1, jet);
}

template <class Formula>
void HyxMathCutRange(const HyxMathInterval& x, const HyxMathInterval& y, int order, HyxMathInterval* jet, const Formula& formula) {
  if (x.GetLow() == x.GetHigh() && y.GetLow() == y.GetHigh()) return formula(x, y, order, jet);
  const HyxMathInterval mx(x.GetMiddle()), my(y.GetMiddle()), dx = x - mx, dy = y - my;
  HyxMathInterval range[6], middle[3];
  formula(x, y, std::min(order + 1, 2), range);
  formula(mx, my, std::min(order, 1), middle);
  if (order > 0) {
    range[1] = range[1].ClampTo(middle[1] + range[3] * dx + range[4] * dy);
    range[2] = range[2].ClampTo(middle[2] + range[4] * dx + range[5] * dy);
  }
  range[0] = range[0].ClampTo(middle[0] + range[1] * dx + range[2] * dy);
  std::copy(range, range + HyxMathJetSize(order), jet);
}
