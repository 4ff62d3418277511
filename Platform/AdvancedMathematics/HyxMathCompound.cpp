/*
 * Checks and copies the breaks of a piecewise function, and cuts an interval to one piece before
 * shifting it to that piece's own parameter.
 */
#include "HyxMathCompound.h"

HyxMathBreaks::HyxMathBreaks(int n, const double* breaks, const double* starts) {
  if (n < 1 || !breaks) HyxQelnull();
  // Negated, the test refuses equal breaks and NaN too.
  for (int i = 0; i < n; ++i)
    if (!(breaks[i] < breaks[i + 1])) HyxQelnull();
  _breaks.assign(breaks, breaks + n + 1);
  if (starts) _starts.assign(starts, starts + n);
  else _starts.resize(n);
}

HyxMathInterval HyxMathBreaks::ToPiece(int i, const HyxMathInterval& t) const {
  const double low = i > 0 ? std::max(t.GetLow(), _breaks[i]) : t.GetLow();
  const double high = i < GetNumberOfPieces() - 1 ? std::min(t.GetHigh(), _breaks[i + 1]) : t.GetHigh();
  return {ToPiece(i, low), ToPiece(i, high)};
}
