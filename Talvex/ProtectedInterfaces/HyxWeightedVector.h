#pragma once
#include "HyxMathPoint.h"
#include <cstring>

// A vector times its weight, and the weight. In these four coordinates a rational curve or surface is a polynomial.
// They are held as two pairs, since a processor computes with both numbers of a pair at once.
struct HyxWeightedVector {
  using Pair [[gnu::vector_size(2 * sizeof(double))]] = double;

  HyxWeightedVector() = default;   // leaves the numbers unset, unless {} asks for zeros
  HyxWeightedVector(Pair xy, Pair zw) : xy(xy), zw(zw) {}
  // From the origin to the point.
  HyxWeightedVector(const HyxMathPoint& p, double weight) : xy{p.x, p.y}, zw{p.z, weight} {}

  HyxWeightedVector operator+(const HyxWeightedVector& v) const { return {xy + v.xy, zw + v.zw}; }
  HyxWeightedVector operator-(const HyxWeightedVector& v) const { return {xy - v.xy, zw - v.zw}; }
  friend HyxWeightedVector operator*(double s, const HyxWeightedVector& v) { return {s * v.xy, s * v.zw}; }
  void operator+=(const HyxWeightedVector& v) { *this = *this + v; }
  void operator-=(const HyxWeightedVector& v) { *this = *this - v; }

  double Weight() const { return zw[1]; }
  // The vector as it is, not divided by the weight. Its first two coordinates are copied as one pair: compilers would
  // otherwise write z with the x of a next vector, and whoever copies that vector waits until both writes are done.
  HyxMathVector Vector() const {
    HyxMathVector vector;
    std::memcpy(static_cast<void*>(&vector), &xy, sizeof xy);
    vector.z = zw[0];
    return vector;
  }

  Pair xy, zw;
};
