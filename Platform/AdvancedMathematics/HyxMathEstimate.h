#pragma once
#include "HyxMathInterval.h"
#include <iterator>

// Ranges of functions that are given by their values alone.

// The i-th of n evenly placed parameters, both ends exact; the low end for n = 1.
inline double HyxMathEvenParameter(const HyxMathInterval& t, int i, int n) {
  if (i == 0) return t.GetLow();
  return i == n - 1 ? t.GetHigh() : t.GetLow() + t.GetWidth() * i / (n - 1);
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
