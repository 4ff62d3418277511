#pragma once
#include <algorithm>
#include <compare>

// A position along one direction: a parameter measured within an arc of a curve, or within a row or column of patches
// of a surface. Positions are ordered by index, then by local parameter.
struct HyxParamData {
  double local = 0;
  int index = 1;   // of the arc or patch

  bool operator==(const HyxParamData&) const = default;
  std::partial_ordering operator<=>(const HyxParamData& other) const {
    return index != other.index ? index <=> other.index : local <=> other.local;
  }
};

// The two ends of limits along one direction, both included. T is double for global parameters, or HyxParamData.
template <class T> struct HyxParamRange {
  T low{}, high{};

  bool operator==(const HyxParamRange&) const = default;
  bool Contains(const T& x) const { return low <= x && x <= high; }
  bool Contains(const HyxParamRange& other) const { return low <= other.low && other.high <= high; }
  bool Meets(const HyxParamRange& other) const { return low <= other.high && other.low <= high; }

  HyxParamRange Ordered() const { return low > high ? HyxParamRange{high, low} : *this; }
  HyxParamRange Widened(double margin) const { return {low - margin, high + margin}; }
  HyxParamRange Including(const T& x) const {
    return x < low ? HyxParamRange{x, high} : HyxParamRange{low, std::max(high, x)};
  }
  HyxParamRange Union(const HyxParamRange& other) const {
    return {std::min(low, other.low), std::max(high, other.high)};
  }
  // The two ranges must meet, or the ends of the result are out of order.
  HyxParamRange Intersection(const HyxParamRange& other) const {
    return {std::max(low, other.low), std::min(high, other.high)};
  }

  // A ratio is 0 at the low end and 1 at the high end. For a range without length, RatioOf always answers 0.
  double RatioOf(double x) const { return low == high ? 0 : (x - low) / (high - low); }
  double At(double ratio) const { return low + (high - low) * ratio; }
};
