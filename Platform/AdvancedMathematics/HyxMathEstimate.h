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

// Derivative of an order from 1 to 3 at t, taken from `lower`, the derivative below it, at t, t + step and t + 2 step.
// It counts as far as `lower` goes that way at once: just before a ramp, the function still rests.
template <class Lower> double HyxMathOneSidedDifference(int order, double t, double step, const Lower& lower) {
  const double middle = lower(t), next = lower(t + step);
  const double slope = (3 * (next - middle) - (lower(t + 2 * step) - next)) / (2 * step);
  // A derivative that isn't 0 doesn't rest. And there rounding would hide what it does at once.
  if (order > 1 && middle != 0 && slope * step * (next - middle) > 0) return slope;

  // Rounded values often stay the same over the beginning of a step, even on a ramp.
  constexpr double beginning = 1.0 / 8, tiny = 1.0 / 64;   // of a step
  const bool isRounded = order == 1 && lower(t + step + tiny * step) == next;
  const double way = isRounded ? step : beginning * step;
  const double steepest = 2 * (lower(t + way) - middle) / way;
  return std::clamp(steepest, std::min(slope, 0.0), std::max(slope, 0.0));
}

// Derivative of an order from 1 to 3 at t: the central difference of `lower`, the derivative below it. Where the value
// is constant on one side only, or is no number there, the difference is taken on the other one: a function that is
// clamped to its domain, or exists only in it, keeps its slope up to the ends.
template <class Value, class Lower>
double HyxMathDifference(int order, double t, const Value& value, const Lower& lower) {
  const double step = HyxMathDifferenceSteps[order - 1] * std::max(1.0, std::abs(t));
  const double before = lower(t - step), after = lower(t + step);
  const auto fromSide = [&](double side) { return HyxMathOneSidedDifference(order, t, side, lower); };
  if (std::isnan(before) != std::isnan(after)) return fromSide(std::isnan(before) ? step : -step);

  // On a constant side, the function changes less than on the other one. Where both change alike, neither is constant.
  // The first derivative is a difference of values; for the others, `lower` tells the change itself.
  constexpr double alike = 1e-4;
  const double middle = order == 1 ? value(t) : 0;
  const double changeBefore = std::abs(middle - before), changeAfter = std::abs(after - middle);
  const double larger = std::max(changeBefore, changeAfter);
  const double central = (after - before) / ((t + step) - (t - step));
  if (!(std::min(changeBefore, changeAfter) < (1 - alike) * larger)) return central;

  const double side = changeBefore < changeAfter ? -step : step;
  const auto isConstant = [&](double side) {
    const double next = side < 0 ? before : after;
    return (order == 1 ? next : value(t + side)) == value(t + 2 * side);
  };
  return isConstant(side) && !isConstant(-side) ? fromSide(-side) : central;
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
