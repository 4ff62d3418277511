#pragma once
#include "HyxMathPoint.h"
#include <span>

class HyxKnotVector;
struct HyxControlNet;

// What the numbers that define two shapes of one class say about their points.
enum class HyxLikeness {
  Apart,     // one of the numbers differs by more than the tolerance
  Unclear,   // only the points themselves can tell
  Close      // points at equal parameters lie within the tolerance of each other
};

// Each of these compares a part of two definitions. What follows from several parts is the least of the answers.
//
// The points of two shapes with equal knots and weights lie no farther apart than their control points. So control
// points can be close, but knots and weights only when they are equal.
HyxLikeness HyxCompareKnots(const HyxKnotVector&, const HyxKnotVector&, double tolerance);
HyxLikeness HyxComparePoints(std::span<const HyxMathPoint>, std::span<const HyxMathPoint>, double tolerance);
HyxLikeness HyxCompareNets(const HyxControlNet&, const HyxControlNet&, double tolerance);
