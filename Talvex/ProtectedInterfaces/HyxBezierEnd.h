#pragma once
#include "HyxMathPoint.h"
#include <array>

// The three outermost control points at one end of a Bezier arc, from the end inwards, for its value and its two
// derivatives there. The degree is 2 at least. `reach` is the length of the arc in its parameter, and negative at the
// end where the arc stops.
inline std::array<HyxMathPoint, 3> HyxBezierEnd(const HyxMathVector& value, const HyxMathVector& first,
                                                const HyxMathVector& second, int degree, double reach) {
  const HyxMathVector leg = first * (reach / degree);
  const HyxMathPoint neighbour = HyxMathO + (value + leg);
  return {HyxMathO + value, neighbour, neighbour + (leg + second * (reach * reach / (degree * (degree - 1))))};
}
