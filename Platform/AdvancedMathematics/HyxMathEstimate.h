#pragma once
#include "HyxMathInterval.h"
#include <iterator>

// Derivatives and ranges of functions that are given by their values alone.

// The i-th of n evenly placed parameters, both ends exact; the low end for n = 1.
inline double HyxMathEvenParameter(const HyxMathInterval& t, int i, int n) {
  if (i == 0) return t.GetLow();
  return i == n - 1 ? t.GetHigh() : t.GetLow() + t.GetWidth() * i / (n - 1);
}

// The steps of the differences that give the first, second and third derivative, relative to the larger of 1 and |t|.
constexpr double HyxMathDifferenceSteps[] = {6e-6, 1e-4, 1e-3};

// Derivative of an order from 1 to 3 at t: the central difference of `lower`, the derivative below it. Where the value
// is constant on one side only, or is no number there, the difference is taken on the other one: a function that is
// clamped to its domain, or exists only in it, keeps its slope at the ends.
template <class Value, class Lower>
double HyxMathDifference(int order, double t, const Value& value, const Lower& lower) {
  const double step = HyxMathDifferenceSteps[order - 1] * std::max(1.0, std::abs(t));
  const double before = lower(t - step);
  const double after = lower(t + step);
  // The same from one side alone: that to which the step leads.
  const auto oneSided = [&](double h) { return (4 * lower(t + h) - 3 * lower(t) - lower(t + 2 * h)) / (2 * h); };
  if (std::isnan(before) != std::isnan(after)) return oneSided(std::isnan(before) ? step : -step);

  const double central = (after - before) / ((t + step) - (t - step));
  if (order > 1 && before != 0 && after != 0) return central;   // no constant side

  const double middle = value(t);
  const bool flatBefore = (order == 1 ? before : value(t - step)) == middle;
  const bool flatAfter = (order == 1 ? after : value(t + step)) == middle;
  return flatBefore == flatAfter ? central : oneSided(flatBefore ? step : -step);
}

// Range of f(x, y) over a rectangle: that of 9 x 9 samples, widened by what the steepest slope between neighbours makes
// along an eighth of a side. Where no sample is a number, neither is the range.
template <class F>
HyxMathInterval HyxMathEstimateRange(const HyxMathInterval& x, const HyxMathInterval& y, const F& f) {
  // Shares of a side. They are uneven, so that no wave looks constant: up to 64 waves, of any phase, are met in full.
  static constexpr double places[] = {0, 0.149, 0.296, 0.441, 0.543, 0.648, 0.761, 0.880, 1};
  constexpr int n = std::size(places);
  const auto at = [](const HyxMathInterval& t, int i) {
    return i == n - 1 ? t.GetHigh() : t.GetLow() + t.GetWidth() * places[i];
  };
  const auto widening = [](double change, int i) { return std::abs(change) / ((n - 1) * (places[i] - places[i - 1])); };
  const int rows = x.GetLow() < x.GetHigh() ? n : 1;
  const int columns = y.GetLow() < y.GetHigh() ? n : 1;
  double row[n] = {};
  double wideningX = 0, wideningY = 0;
  double low = std::numeric_limits<double>::infinity();
  double high = -low;
  for (int i = 0; i < rows; ++i) {
    for (int j = 0; j < columns; ++j) {
      const double value = f(at(x, i), at(y, j));
      if (i > 0) wideningX = std::max(wideningX, widening(value - row[j], i));
      if (j > 0) wideningY = std::max(wideningY, widening(value - row[j - 1], j));
      row[j] = value;
      low = std::min(low, value);
      high = std::max(high, value);
    }
  }
  if (low > high) return HyxMathInterval(std::numeric_limits<double>::quiet_NaN());
  return {low - (wideningX + wideningY), high + (wideningX + wideningY)};
}

// By how much a function changes more over a way, or less, than the range of its slope allows. It may be twice as much
// or half as much, as an estimated range is rough. 0 or less is no contradiction.
inline double HyxMathContradiction(double way, double change, const HyxMathInterval& slope) {
  const HyxMathInterval possible = slope * HyxMathInterval(way / 2, way * 2);
  return std::max(possible.GetLow() - change, change - possible.GetHigh());
}
