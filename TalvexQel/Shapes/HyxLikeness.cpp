/*
 * Judges two definitions by their numbers alone: each answer starts at Close and can only fall,
 * since the enumerators rise from Apart to Close and std::min keeps the worst.
 */
#include "HyxLikeness.h"
#include "HyxControlNet.h"

namespace {

HyxLikeness CompareNumbers(double a, double b, double tolerance) {
  if (a == b) return HyxLikeness::Close;
  return std::abs(a - b) <= tolerance ? HyxLikeness::Unclear : HyxLikeness::Apart;
}

}

HyxLikeness HyxCompareKnots(const HyxKnotVector& first, const HyxKnotVector& second, double tolerance) {
  const bool haveSameForm = first.GetDegree() == second.GetDegree() && first.IsPeriodic() == second.IsPeriodic() &&
                            std::ranges::equal(first.Multiplicities(), second.Multiplicities());
  // Must come before the loop, which indexes both knot lists by the size of the first.
  if (!haveSameForm) return HyxLikeness::Apart;
  HyxLikeness likeness = HyxLikeness::Close;
  for (size_t i = 0; i < first.Knots().size(); ++i)
    likeness = std::min(likeness, CompareNumbers(first.Knots()[i], second.Knots()[i], tolerance));
  return likeness;
}

HyxLikeness HyxComparePoints(std::span<const HyxMathPoint> first, std::span<const HyxMathPoint> second,
                             double tolerance) {
  const auto areNear = [=](const HyxMathPoint& a, const HyxMathPoint& b) { return a.DistanceTo(b) <= tolerance; };
  // Lists of different length are Apart, two empty ones Close.
  return std::ranges::equal(first, second, areNear) ? HyxLikeness::Close : HyxLikeness::Apart;
}

HyxLikeness HyxCompareNets(const HyxControlNet& first, const HyxControlNet& second, double tolerance) {
  HyxLikeness likeness = HyxComparePoints(first.points, second.points, tolerance);
  for (int i = 0; i < first.Size() && likeness != HyxLikeness::Apart; ++i)
    likeness = std::min(likeness, CompareNumbers(first.WeightAt(i), second.WeightAt(i), tolerance));
  return likeness;
}
