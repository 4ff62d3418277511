// GetParam may find a point at several positions of a curve or a surface. It takes one within the limits of that. These
// serve for one direction of parameters.
#pragma once
#include "HyxArcs.h"

// Of arcs that repeat, GetParam searches one turn at most. It begins with the given limits. If these are longer than a
// turn, it begins so much later that it holds all they share with the range of the arcs, where the limits of the curve
// or the surface lie.
inline HyxArcs HyxTurnToSearch(const HyxArcs& arcs, const HyxRange& given, const HyxTolerance& tolerance) {
  const double epsilon = tolerance.ParametricEpsilon();
  if (given.Widened(epsilon).Contains(arcs.range)) return arcs;
  // Limits that are longer by less are one turn that was rounded. A point at their start is still found there.
  double start = given.low;
  const bool isMoreThanTurn = given.high - given.low > arcs.Length() + tolerance.Resolution();
  if (isMoreThanTurn && given.Meets(arcs.range))
    start = std::max(start, std::min(given.high, arcs.range.high) - arcs.Length());
  return arcs.TurnOf({start, given.high}, epsilon);
}

// Whether a point that was found just before the start of the arcs lies there only by rounding, so that the start is
// meant. This serves callers who search from before the start, if the limits of the curve or the surface hold it.
// pointAt(parameter) is the place on the curve or the surface.
template <class PointAt>
bool HyxIsRoundedStart(const HyxArcs& arcs, const HyxRange& given, const HyxRange& limitsAsSet, double found,
                       const HyxTolerance& tolerance, PointAt pointAt) {
  const double start = arcs.range.low, epsilon = tolerance.ParametricEpsilon();
  const bool reachesBack = given.low < start - epsilon && start <= given.high;
  if (!reachesBack || arcs.LimitsFrom(limitsAsSet).low > start + epsilon) [[likely]]
    return false;

  constexpr double longestWay = 0.001;   // as a share of a turn. Near a pole, much more lies as near to the start.
  const double before = found < start ? found : found - arcs.Length();
  const double rounding = 0.01 * tolerance.Resolution();   // more than the sixth decimal
  return start - before <= longestWay * arcs.Length() && pointAt(found).DistanceTo(pointAt(start)) < rounding;
}

// The parameters around an end of the limits at which the point may lie nearer than there. `speed` is that of the curve
// at the end. On the next arc it may run slower.
inline HyxRange HyxAroundEnd(double end, double speed, double resolution) {
  constexpr double slowest = 0.01;   // as a share of the speed at the end
  const double way = resolution / (slowest * speed);
  return {end - way, end + way};
}

// Whether limits are those of a whole ring, but were rounded, and so begin just beside its start. wayAcross(range) is
// the distance between the places at both ends of a range, where that is widest.
template <class WayAcross>
bool HyxBeginBesideStart(const HyxArcs& arcs, const HyxRange& limits, const HyxTolerance& tolerance,
                         WayAcross wayAcross) {
  constexpr double leastShare = 0.99;   // of a turn. Near a pole, much more than the rest lies within the resolution.
  if (limits.low <= arcs.range.low || limits.high - limits.low < leastShare * arcs.Length()) return false;
  const double resolution = tolerance.Resolution(), epsilon = tolerance.ParametricEpsilon();
  const auto isRounding = [&](const HyxRange& leftOut) {
    constexpr double placeBetween = 0.37;   // so uneven that what winds round a pipe doesn't come back there, too
    return leftOut.high - leftOut.low <= epsilon ||
           (wayAcross(leftOut) <= resolution && wayAcross({leftOut.low, leftOut.At(placeBetween)}) <= resolution);
  };
  return isRounding({arcs.range.low, limits.low}) && isRounding({limits.high, arcs.range.high}) &&
         (arcs.isFullTurn || wayAcross(arcs.range) <= epsilon);
}

// Where the arcs close, a point lies at both ends of them. This answers which parameter is meant when one was found in
// the searched range: the start, unless the limits hold only the end. distanceAt(parameter) is that from the point, and
// HyxBeginBesideStart tells what wayAcross is.
//
// The limits are those that were set. The arcs may have shrunk since.
template <class DistanceAt, class WayAcross>
double HyxChooseAtSeam(const HyxArcs& arcs, const HyxRange& searched, const HyxRange& limitsAsSet, double found,
                       const HyxTolerance& tolerance, DistanceAt distanceAt, WayAcross wayAcross) {
  const double resolution = tolerance.Resolution(), epsilon = tolerance.ParametricEpsilon();
  const bool isEnd = found >= arcs.range.high - epsilon;
  if (!isEnd && found < searched.high - epsilon && limitsAsSet.Contains(found)) return found;

  // The limits of a whole ring hold its start, even if they were rounded.
  const HyxRange limits = arcs.LimitsFrom(limitsAsSet), inside = searched.Intersection(limits);
  if (searched.Widened(epsilon).Contains(limitsAsSet) && HyxBeginBesideStart(arcs, inside, tolerance, wayAcross)) {
    const bool isAtSeam = isEnd || found < inside.low || distanceAt(found) > epsilon;
    if (isAtSeam && distanceAt(inside.low) <= resolution) return inside.low;
  }

  // Rounding must not choose between the end and the start.
  if (isEnd && searched.low <= arcs.range.low + epsilon) {
    const double reach = arcs.isFullTurn ? resolution : std::min(distanceAt(found) + epsilon, resolution);
    if (distanceAt(searched.low) <= reach) found = searched.low;
  }

  // What lies beyond one end of the limits may have come round to the other end.
  if (limits.Contains(found) || !limits.Meets(searched)) return found;
  const auto [end, otherEnd] = found < inside.low ? inside : HyxRange{inside.high, inside.low};
  const double distance = distanceAt(otherEnd);
  return distance <= resolution && distance <= distanceAt(end) + epsilon ? otherEnd : found;
}
