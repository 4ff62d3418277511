#pragma once
#include "HyxMathBox.h"

// How much too large the box of a shape may be along an axis, as a share of its size.
constexpr double HyxBoxSlack = 0.02;

// Whether a hull lies inside the box of a shape, or reaches out of it by no more than the slack. What is in the hull
// then needs no closer look. An empty hull tells nothing, so the answer is no.
inline bool HyxIsNearlyInside(const HyxMathBox& hull, const HyxMathBox& box) {
  const HyxMathVector slack = HyxBoxSlack * (box.High - box.Low);
  const HyxMathBox widened(box.Low.x - slack.x, box.High.x + slack.x, box.Low.y - slack.y, box.High.y + slack.y,
                           box.Low.z - slack.z, box.High.z + slack.z);
  return !hull.IsEmpty() && widened.IsContaining(hull);
}
