#pragma once
#include "HyxMathBox.h"
#include <span>
#include <vector>

// Finds the nearest of many points: they are halved again and again across the longest side of their box, and a search
// leaves out the boxes that are too far away.
class HyxNearestPoint {
public:
  // There is a point at least, and no coordinate is NaN.
  explicit HyxNearestPoint(std::span<const HyxMathPoint>);

  // The squared distance from a point to the nearest one. The search ends early when it has come down to `enough`, and
  // then answers what it has found. It answers `known` if nothing is nearer than that. Points that are asked for in
  // turn are found faster if they lie near each other.
  double SquareDistanceFrom(const HyxMathPoint&, double known, double enough);

private:
  struct Search;

  void Build(size_t node, std::span<HyxMathPoint>);
  void Visit(size_t node, std::span<const HyxMathPoint>, Search&);

  std::vector<HyxMathPoint> _points;
  std::vector<HyxMathBox> _boxes;   // the halves of node k are the nodes 2 k + 1 and 2 k + 2
  HyxMathPoint _last;               // the one found last
};
