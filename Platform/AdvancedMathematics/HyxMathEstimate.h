#pragma once
#include "HyxMathInterval.h"

// Derivatives and ranges of functions that are given by their values alone.

// The i-th of n evenly placed parameters, both ends exact; the low end for n = 1.
inline double HyxMathEvenParameter(const HyxMathInterval& t, int i, int n) {
  if (i == 0) return t.GetLow();
  return i == n - 1 ? t.GetHigh() : t.GetLow() + t.GetWidth() * i / (n - 1);
}

// The steps of the differences that give the first, second and third derivative, relative to the larger of 1 and |t|.
constexpr double HyxMathDifferenceSteps[] = {6e-6, 1e-4, 1e-3};

// Derivative of an order from 1 to 3 at t: the central difference of `lower`, the derivative below it. Where the value
// is constant on one side only, the difference is taken on the other one: a function clamped to its domain keeps its
// slope at the ends.
template <class Value, class Lower>
double HyxMathDifference(int order, double t, const Value& value, const Lower& lower) {
  const double step = HyxMathDifferenceSteps[order - 1] * std::max(1.0, std::abs(t));
  const double before = lower(t - step);
  const double after = lower(t + step);
  const double central = (after - before) / ((t + step) - (t - step));
  if (order > 1 && before != 0 && after != 0) return central;   // no constant side

  const double middle = value(t);
  const bool flatBefore = (order == 1 ? before : value(t - step)) == middle;
  const bool flatAfter = (order == 1 ? after : value(t + step)) == middle;
  if (flatBefore == flatAfter) return central;
  const double h = flatBefore ? step : -step;
  return (4 * lower(t + h) - 3 * lower(t) - lower(t + 2 * h)) / (2 * h);
}

// Range of f(x, y) over a rectangle: that of 9 x 9 even samples, widened by the largest steps between neighbours.
template <class F>
HyxMathInterval HyxMathEstimateRange(const HyxMathInterval& x, const HyxMathInterval& y, const F& f) {
  constexpr int n = 9;
  const int rows = x.GetLow() < x.GetHigh() ? n : 1;
  const int columns = y.GetLow() < y.GetHigh() ? n : 1;
  double row[n] = {};
  double stepX = 0, stepY = 0;
  double low = std::numeric_limits<double>::infinity();
  double high = -low;
  for (int i = 0; i < rows; ++i) {
    for (int j = 0; j < columns; ++j) {
      const double value = f(HyxMathEvenParameter(x, i, rows), HyxMathEvenParameter(y, j, columns));
      if (i > 0) stepX = std::max(stepX, std::abs(value - row[j]));
      if (j > 0) stepY = std::max(stepY, std::abs(value - row[j - 1]));
      row[j] = value;
      low = std::min(low, value);
      high = std::max(high, value);
    }
  }
  return {low - (stepX + stepY), high + (stepX + stepY)};
}
