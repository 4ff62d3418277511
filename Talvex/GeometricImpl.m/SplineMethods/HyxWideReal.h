#pragma once
#include <cfloat>
#include <cmath>
#include <compare>
#include <type_traits>
#include <utility>

// A number with twice the digits of a double: the sum of two, where the first is the double nearest to it. The range is
// that of a double.
//
// An operation computes its result in doubles, and then what that lacks. So the compiler must round where it is told
// to, which it doesn't with -ffast-math.
class HyxTwoDoubles {
public:
  HyxTwoDoubles() = default;   // without a value, like a double
  HyxTwoDoubles(double value) : _high(value), _low(0) {}
  explicit operator double() const { return _high; }

  friend HyxTwoDoubles operator+(HyxTwoDoubles a, HyxTwoDoubles b) {
    const double sum = a._high + b._high;
    const double fromB = sum - a._high, fromA = sum - fromB;
    const double lost = (a._high - fromA) + (b._high - fromB);
    return Sum(sum, lost + (a._low + b._low));
  }
  friend HyxTwoDoubles operator-(HyxTwoDoubles a) {
    a._high = -a._high;
    a._low = -a._low;
    return a;
  }
  friend HyxTwoDoubles operator-(HyxTwoDoubles a, HyxTwoDoubles b) { return a + -b; }
  friend HyxTwoDoubles operator*(HyxTwoDoubles a, HyxTwoDoubles b) {
    const double product = a._high * b._high;
    const double lost = std::fma(a._high, b._high, -product);
    return Sum(product, lost + (a._high * b._low + a._low * b._high));
  }
  friend HyxTwoDoubles operator/(HyxTwoDoubles a, HyxTwoDoubles b) {
    const double quotient = a._high / b._high;
    const double rest = std::fma(-quotient, b._high, a._high) + (a._low - quotient * b._low);
    return Sum(quotient, rest / b._high);
  }
  friend HyxTwoDoubles sqrt(HyxTwoDoubles a) {
    const double root = std::sqrt(a._high);
    if (root == 0) return root;
    const double rest = std::fma(-root, root, a._high) + a._low;
    return Sum(root, rest / (2 * root));
  }
  friend HyxTwoDoubles abs(HyxTwoDoubles a) { return a._high < 0 ? -a : a; }

  HyxTwoDoubles& operator+=(HyxTwoDoubles b) { return *this = *this + b; }
  HyxTwoDoubles& operator-=(HyxTwoDoubles b) { return *this = *this - b; }
  HyxTwoDoubles& operator*=(HyxTwoDoubles b) { return *this = *this * b; }
  HyxTwoDoubles& operator/=(HyxTwoDoubles b) { return *this = *this / b; }

  friend bool operator==(const HyxTwoDoubles&, const HyxTwoDoubles&) = default;
  friend auto operator<=>(const HyxTwoDoubles&, const HyxTwoDoubles&) = default;

private:
  // The second number is the smaller one.
  static HyxTwoDoubles Sum(double large, double small) {
    HyxTwoDoubles sum(large + small);
    sum._low = small - (sum._high - large);
    return sum;
  }

  double _high, _low;
};

// The length of the vector (a, b), which isn't null.
inline long double HyxLengthOf(long double a, long double b) { return std::sqrt(a * a + b * b); }
inline HyxTwoDoubles HyxLengthOf(HyxTwoDoubles a, HyxTwoDoubles b) {
  a = abs(a);
  b = abs(b);
  if (a < b) std::swap(a, b);
  const HyxTwoDoubles ratio = b / a;   // the squares themselves may be too small for a double
  return a * sqrt(1 + ratio * ratio);
}

// For computations that lose more digits than a double has to spare. A long double of 64 binary digits is computed by
// the processor. Others are left to software, which takes some twelve times as long, or are no wider than a double.
using HyxWideReal = std::conditional_t<LDBL_MANT_DIG == 64, long double, HyxTwoDoubles>;
