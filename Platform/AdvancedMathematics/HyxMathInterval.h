#pragma once
#include "HyxMathConstants.h"
#include <algorithm>
#include <cmath>

// Interval arithmetic. Every result is widened by one unit in the last place on both sides, so that rounding never
// loses a value. The range of a function that has no numbers is an interval of which both ends are NaN.
class HyxMathInterval {
public:
  HyxMathInterval() = default;   // [0, 0]
  explicit HyxMathInterval(double x) : _low(x), _high(x) {}
  HyxMathInterval(double a, double b) : _low(b < a ? b : a), _high(b < a ? a : b) {}   // two ends in either order

  double GetLow() const { return _low; }
  double GetHigh() const { return _high; }
  double GetWidth() const { return _high - _low; }
  double GetMiddle() const { return _low + GetWidth() / 2; }
  int IsContaining(double x) const { return _low <= x && x <= _high; }   // ends included

  HyxMathInterval operator-() const { return {-_high, -_low}; }
  HyxMathInterval operator+(const HyxMathInterval& x) const { return Around(_low + x._low, _high + x._high); }
  HyxMathInterval operator-(const HyxMathInterval& x) const { return Around(_low - x._high, _high - x._low); }
  HyxMathInterval operator*(const HyxMathInterval& x) const {
    const double a = _low * x._low, b = _low * x._high, c = _high * x._low, d = _high * x._high;
    return Around(std::min(std::min(a, b), std::min(c, d)), std::max(std::max(a, b), std::max(c, d)));
  }
  // Division by an interval that holds 0 gives [-HyxMathInfinite, HyxMathInfinite]; by one without numbers, that one.
  HyxMathInterval operator/(const HyxMathInterval& x) const {
    if (!(x._low > 0 || x._high < 0))
      return std::isnan(x._low) ? x : HyxMathInterval(-HyxMathInfinite, HyxMathInfinite);
    const double a = _low / x._low, b = _low / x._high, c = _high / x._low, d = _high / x._high;
    return Around(std::min(std::min(a, b), std::min(c, d)), std::max(std::max(a, b), std::max(c, d)));
  }

  HyxMathInterval operator+(double x) const { return Around(_low + x, _high + x); }
  HyxMathInterval operator-(double x) const { return Around(_low - x, _high - x); }
  HyxMathInterval operator*(double x) const {
    return x < 0 ? Around(_high * x, _low * x) : Around(_low * x, _high * x);
  }
  HyxMathInterval operator/(double x) const { return *this / HyxMathInterval(x); }
  friend HyxMathInterval operator+(double x, const HyxMathInterval& y) { return y + x; }
  friend HyxMathInterval operator-(double x, const HyxMathInterval& y) { return -y + x; }
  friend HyxMathInterval operator*(double x, const HyxMathInterval& y) { return y * x; }
  friend HyxMathInterval operator/(double x, const HyxMathInterval& y) { return HyxMathInterval(x) / y; }

  // The results of Square and Sqrt never reach below 0.
  HyxMathInterval Square() const {
    const double a = _low * _low, b = _high * _high;
    return Around(IsContaining(0) ? 0 : std::min(a, b), std::max(a, b)).WithoutNegative();
  }
  HyxMathInterval Sqrt() const {   // takes a negative end as 0
    return Around(std::sqrt(std::max(_low, 0.0)), std::sqrt(std::max(_high, 0.0))).WithoutNegative();
  }

  // Grows this interval until it holds the other. If either has no numbers, that is the one that has some.
  void AddInside(const HyxMathInterval& x) {
    *this = std::isnan(_low) ? x : HyxMathInterval(std::min(_low, x._low), std::max(_high, x._high));
  }
  // Moves both ends into the other interval. That gives the intersection or, when the two are apart, the other's nearer
  // end.
  HyxMathInterval ClampTo(const HyxMathInterval& x) const {
    return {std::min(std::max(_low, x._low), x._high), std::min(std::max(_high, x._low), x._high)};
  }

private:
  // The neighbouring doubles outside of both ends (Rump, Zimmermann, Boldo, Melquiond: Computing predecessor and
  // successor in rounding to nearest). 0 stays 0: it is exact but for an underflow, and its neighbours would slow down
  // all that follows. An overflow at either end leaves nothing that could be told: the whole line.
  static HyxMathInterval Around(double low, double high) {
    constexpr double unit = 0x1.0000000000001p-53;
    low -= std::abs(low) * unit;
    high += std::abs(high) * unit;
    if (!(high - low < std::numeric_limits<double>::infinity())) [[unlikely]]
      return {-std::numeric_limits<double>::infinity(), std::numeric_limits<double>::infinity()};
    return {low, high};
  }
  HyxMathInterval WithoutNegative() const { return {std::max(_low, 0.0), _high}; }

  double _low = 0, _high = 0;
};
