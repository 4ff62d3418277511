#pragma once
#include "HyxMathPoint.h"
#include <span>
#include <vector>

// Finds the nearest of many points. The points are sorted into a k-d tree without links: the middle of each range parts
// it along x, y or z by turns.
class HyxNearestPoint {
public:
  // No coordinate may be NaN.
  explicit HyxNearestPoint(std::span<const HyxMathPoint>);

  // The squared distance from a point to the nearest one. The search ends early when it has come down to `enough`, and
  // then answers what it has found. It answers `known` if nothing is nearer than that.
  double SquareDistanceFrom(const HyxMathPoint&, double known, double enough) const;

private:
  std::vector<HyxMathPoint> _tree;
};
