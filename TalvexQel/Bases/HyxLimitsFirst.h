// GetParam may find a point at several positions of a curve or a surface. It takes one within the limits of that. These
// serve for one direction of parameters.
#pragma once
#include "HyxArcs.h"

// The parameters around an end of the limits at which the point may lie nearer than there. `speed` is that of the curve
// at the end. On the next arc it may run slower.
inline HyxRange HyxAroundEnd(double end, double speed, double resolution) {
  constexpr double slowest = 0.01;   // as a share of the speed at the end
  const double way = resolution / (slowest * speed);
  return {end - way, end + way};
}

// Where the arcs close, a point lies at both ends of them. This answers which parameter is meant when one was found in
// the searched range: the start, unless the limits hold only the end. distanceAt(parameter) is that from the point.
//
// The limits are those that were set. The arcs may have shrunk since.
template <class DistanceAt>
double HyxChooseAtSeam(const HyxArcs& arcs, const HyxRange& searched, const HyxRange& limitsAsSet, double found,
                       const HyxTolerance& tolerance, DistanceAt distanceAt) {
  const double resolution = tolerance.Resolution(), epsilon = tolerance.ParametricEpsilon();
  const bool isEnd = found >= arcs.range.high - epsilon;
  if (!isEnd && limitsAsSet.Contains(found)) return found;

  // Rounding must not choose between the end and the start.
  if (isEnd && searched.low <= arcs.range.low + epsilon) {
    const double reach = arcs.isFullTurn ? resolution : std::min(distanceAt(found) + epsilon, resolution);
    if (distanceAt(searched.low) <= reach) found = searched.low;
  }

  // What lies beyond one end of the limits may have come round to the other end.
  const HyxRange limits = arcs.LimitsFrom(limitsAsSet);
  if (limits.Contains(found) || !limits.Meets(searched)) return found;
  const HyxRange inside = searched.Intersection(limits);
  const auto [end, otherEnd] = found < inside.low ? inside : HyxRange{inside.high, inside.low};
  const double distance = distanceAt(otherEnd);
  if (!(distance <= resolution && distance <= distanceAt(end) + epsilon)) return found;

  // Limits that were rounded hold the start, too, though they begin just beside it. Near a pole, a large part of the
  // turn lies within the resolution, and what winds round a pipe comes back to the point after a small one.
  constexpr double mostLeftOut = 0.01;    // of the turn
  constexpr double placeBetween = 0.37;   // so uneven that no winding line comes back there, too
  const HyxRange leftOut{searched.low, inside.low};
  const bool beginsAtStart = found < inside.low && leftOut.high - leftOut.low < mostLeftOut * arcs.Length() &&
                             distanceAt(leftOut.high) <= resolution &&
                             distanceAt(leftOut.At(placeBetween)) <= resolution;
  return beginsAtStart ? end : otherEnd;
}
