// The position of a point on a surface.
#include "HyxLimitsFirst.h"
#include "HyxSurfaceQel.h"

namespace {

// Cuts a range of one turn at most at the seam, and calls action(part, shift) for its one or two parts. Each part has
// been moved back by `shift` into the maximal limits.
template <class Action> void ForEachPartInFirstTurn(const HyxArcs& arcs, const HyxRange& range, Action action) {
  if (arcs.range.Contains(range)) return action(range, 0.0);
  const double first = arcs.Length() * std::floor(arcs.range.RatioOf(range.low));
  for (const double shift : {first, first + arcs.Length()}) {
    const std::optional<HyxRange> part = arcs.PartOf({range.low - shift, range.high - shift}, 0);
    if (part) action(*part, shift);
  }
}

// Does what FindNearest does, in ranges that may lie across a seam or in another turn.
HyxUV<double> NearestInAnyTurn(const HyxSurfaceShape& shape, const HyxMathPoint& point, const HyxUV<HyxRange>& ranges,
                               double reach) {
  const HyxUV<HyxArcs> patches = shape.GetPatches();
  if (patches.u.range.Contains(ranges.u) && patches.v.range.Contains(ranges.v))
    return shape.FindNearest(point, ranges, reach);
  HyxUV<double> nearest{ranges.u.low, ranges.v.low};
  ForEachPartInFirstTurn(patches.u, ranges.u, [&](const HyxRange& u, double shiftU) {
    ForEachPartInFirstTurn(patches.v, ranges.v, [&](const HyxRange& v, double shiftV) {
      const HyxUV<double> found = shape.FindNearest(point, {u, v}, reach);
      const double distance = shape.PointAt(found).DistanceTo(point);
      if (distance <= reach) {
        nearest = {found.u + shiftU, found.v + shiftV};
        reach = distance;
      }
    });
  });
  return nearest;
}

// Where the surface passes the point within its limits, that position is meant, even if it passes there again beyond
// them. At their borders it may go on towards the point.
template <class DistanceAt>
HyxUV<double> NearestLimitsFirst(const HyxSurfaceQel& surface, const HyxMathPoint& point, const HyxUV<HyxRange>& ranges,
                                 const HyxTolerance& tolerance, DistanceAt distanceAt) {
  const HyxUV<HyxRange> limits = surface.GetRanges();
  const double reach = tolerance.Resolution(), epsilon = tolerance.ParametricEpsilon();
  const bool staysWithin = limits.u.Contains(ranges.u) && limits.v.Contains(ranges.v);
  if (staysWithin || !limits.u.Meets(ranges.u) || !limits.v.Meets(ranges.v))
    return NearestInAnyTurn(surface, point, ranges, reach);

  const HyxUV<HyxRange> inside{ranges.u.Intersection(limits.u), ranges.v.Intersection(limits.v)};
  const HyxUV<double> within = surface.FindNearest(point, inside, reach);
  const double distance = distanceAt(within.u, within.v);
  if (!(distance <= reach)) return NearestInAnyTurn(surface, point, ranges, reach);
  const bool isAtBorder =
      !inside.u.Widened(-epsilon).Contains(within.u) || !inside.v.Widened(-epsilon).Contains(within.v);
  if (distance <= epsilon || !isAtBorder) return within;

  const HyxSurfaceJet jet = surface.JetAt(within, 1);
  const HyxUV<HyxRange> around{ranges.u.Intersection(HyxAroundEnd(within.u, jet(1, 0).Norm(), reach)),
                               ranges.v.Intersection(HyxAroundEnd(within.v, jet(0, 1).Norm(), reach))};
  const HyxUV<double> beside = NearestInAnyTurn(surface, point, around, reach);
  return distanceAt(beside.u, beside.v) < distance - epsilon ? beside : within;
}

// Answers the positions on both sides of a global parameter, which differ only on a knot. Neither leaves the range.
HyxEnds SidesWithin(const HyxArcs& arcs, double global, const HyxRange& range) {
  const HyxEnds sides = arcs.SidesOf(global);
  const HyxEnds ends = arcs.ToLocal(range);
  const auto within = [&](const HyxParamData& side) { return std::min(std::max(side, ends.low), ends.high); };
  return {within(sides.low), within(sides.high)};
}

struct Side {
  HyxParamData u, v;
  double distance;
};

// A knot belongs to the patch that starts there, unless the surface jumps away from the point.
Side NearestSide(const HyxSurfaceShape& shape, const HyxUV<HyxEnds>& sides, const HyxMathPoint& point, double epsilon) {
  Side nearest{sides.u.high, sides.v.high, shape.PointAt(sides.u.high, sides.v.high).DistanceTo(point)};
  if (sides.u.low == sides.u.high && sides.v.low == sides.v.high) return nearest;
  for (const HyxParamData& u : {sides.u.high, sides.u.low}) {
    for (const HyxParamData& v : {sides.v.high, sides.v.low}) {
      const double distance = shape.PointAt(u, v).DistanceTo(point);
      if (distance < nearest.distance - epsilon) nearest = {u, v, distance};
    }
  }
  return nearest;
}

// How far apart the two sides of a seam lie, at its widest place. That decides for the whole seam, or a line along it
// would begin at the start of the surface and finish at its end. wayAt(parameter) leads from one side to the other.
template <class WayAt> double WidestWay(const HyxRange& seam, WayAt wayAt) {
  return std::max({wayAt(seam.low).Norm(), wayAt(seam.At(0.5)).Norm(), wayAt(seam.high).Norm()});
}

}

HyxSurface::HyxSolutionDiagnostic HyxSurfaceQel::GetParam(const HyxMathPoint& point, HyxSurParam& position) const {
  return Locate(point, GetMaxRanges(), position);
}

HyxSurface::HyxSolutionDiagnostic HyxSurfaceQel::GetParam(const HyxMathPoint& point, HyxSurParam& position,
                                                          const HyxSurLimits& limits) const {
  return Locate(point, RangesOf(limits), position);
}

// The fixed parameter is that of `from`.
HyxSurface::HyxSolutionDiagnostic HyxSurfaceQel::GetParamOnIsopar(const HyxMathPoint& point, HyxIsoParameter iso,
                                                                  const HyxSurParam& from, const HyxSurParam& to,
                                                                  double& running) const {
  CheckFamily(iso);
  const HyxUV<double> start = GlobalOf(from), end = GlobalOf(to);
  const HyxUV<HyxRange> ranges{HyxRange{start.u, iso == HyxIsoU ? start.u : end.u}.Ordered(),
                               HyxRange{start.v, iso == HyxIsoV ? start.v : end.v}.Ordered()};
  HyxSurParam position;
  const HyxSurface::HyxSolutionDiagnostic diagnostic = Locate(point, ranges, position);
  if (diagnostic != HyxSurface::HyxNoSolution) running = iso == HyxIsoU ? position.GetParamV() : position.GetParamU();
  return diagnostic;
}

HyxSurface::HyxSolutionDiagnostic HyxSurfaceQel::Locate(const HyxMathPoint& point, const HyxUV<HyxRange>& ranges,
                                                        HyxSurParam& position) const {
  const double resolution = GetResolution();   // raises when the surface was removed
  const HyxTolerance& tolerance = GetToleranceObject();
  const double epsilon = tolerance.ParametricEpsilon();
  const HyxUV<HyxArcs> maximal = GetPatches();
  const HyxUV<HyxArcs> patches{HyxTurnToSearch(maximal.u, ranges.u, tolerance),
                               HyxTurnToSearch(maximal.v, ranges.v, tolerance)};
  const std::optional<HyxRange> rangeU = patches.u.PartOf(ranges.u, resolution);
  const std::optional<HyxRange> rangeV = patches.v.PartOf(ranges.v, resolution);
  if (!rangeU || !rangeV || !std::isfinite(point.SquareDistanceTo(HyxMathO))) return HyxSurface::HyxNoSolution;

  const auto sideAt = [&](double u, double v) {
    return NearestSide(*this, {SidesWithin(patches.u, u, *rangeU), SidesWithin(patches.v, v, *rangeV)}, point, epsilon);
  };
  const auto distanceAt = [&](double u, double v) { return sideAt(u, v).distance; };
  auto [u, v] = NearestLimitsFirst(*this, point, {*rangeU, *rangeV}, tolerance, distanceAt);
  if (!(distanceAt(u, v) <= resolution)) return HyxSurface::HyxNoSolution;

  const auto acrossU = [&](const HyxRange& part) {
    return WidestWay(GetRanges().v, [&](double v) { return PointAt({part.low, v}) - PointAt({part.high, v}); });
  };
  const auto acrossV = [&](const HyxRange& part) {
    return WidestWay(GetRanges().u, [&](double u) { return PointAt({u, part.low}) - PointAt({u, part.high}); });
  };
  u = HyxChooseAtSeam(
      patches.u, *rangeU, _ranges.u, u, tolerance, [&](double t) { return distanceAt(t, v); }, acrossU);
  v = HyxChooseAtSeam(
      patches.v, *rangeV, _ranges.v, v, tolerance, [&](double t) { return distanceAt(u, t); }, acrossV);
  const auto pointAtU = [&](double t) { return PointAt({t, v}); };
  const auto pointAtV = [&](double t) { return PointAt({u, t}); };
  if (HyxIsRoundedStart(maximal.u, ranges.u, _ranges.u, u, tolerance, pointAtU)) u = maximal.u.range.low;
  if (HyxIsRoundedStart(maximal.v, ranges.v, _ranges.v, v, tolerance, pointAtV)) v = maximal.v.range.low;
  const Side side = sideAt(u, v);
  position = {side.u, side.v, GetParamReference()};
  return HyxSurface::HyxOneSolution;
}
