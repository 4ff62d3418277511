#pragma once
#include "HyxMathFunctionX.h"
#include "HyxMathFunctionXY.h"

// Ranges of functions made of others. A formula gives too wide a range when one quantity stands in several places of
// it. The mean-value form f(m) + f'(X) (X - m), with m the middle of X, cuts the range of the value: what is left too
// much falls with the square of the width. The derivatives keep the range of their formula, as they may jump where
// pieces meet.
//
// `f` is the function that the formula is of. formula(x, order, jet) and formula(x, y, order, jet) fill jets as EvalJet
// does.

// Whether slopes cut the range of a value. Where they are only estimated, they take many values and may cut off too
// much. So they serve only a caller who asks for them, too.
inline bool HyxMathIsCutBySlopes(const HyxMathFunctionGeneral& f, int order) {
  return order > 0 || f.IsOption(HyxMathMaskFirstRange);
}

// Where a function makes a step, its slopes can't bound the value.
template <class Formula>
void HyxMathCutRange(const HyxMathFunctionX& f, const HyxMathInterval& x, int order, HyxMathInterval* jet,
                     const Formula& formula) {
  if (x.GetWidth() == 0 || !HyxMathIsCutBySlopes(f, order) || f.HasStep(x, 0)) return formula(x, order, jet);
  HyxMathInterval range[3], middle;
  formula(x, std::clamp(order, 1, 2), range);
  const HyxMathInterval m(x.GetMiddle());
  formula(m, 0, &middle);
  range[0] = range[0].ClampTo(middle + range[1] * (x - m));
  std::copy(range, range + order + 1, jet);
}

template <class Formula>
void HyxMathCutRange(const HyxMathFunctionXY& f, const HyxMathInterval& x, const HyxMathInterval& y, int order,
                     HyxMathInterval* jet, const Formula& formula) {
  if (!HyxMathIsCutBySlopes(f, order)) return formula(x, y, order, jet);
  HyxMathInterval range[6], middle;
  formula(x, y, std::clamp(order, 1, 2), range);
  const HyxMathInterval mx(x.GetMiddle()), my(y.GetMiddle());
  formula(mx, my, 0, &middle);
  range[0] = range[0].ClampTo(middle + range[1] * (x - mx) + range[2] * (y - my));
  std::copy(range, range + HyxMathJetSize(order), jet);
}
