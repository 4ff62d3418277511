// A few maps are guessed, and each is tried on samples of every patch of both shapes.
#include "HyxSurfaceMatch.h"

namespace {

using Map = HyxMathTransformation2D;

// The ways to lay one rectangle of parameters on another are the sums of these bits.
enum Variant { ReversedU = 1, ReversedV = 2, Exchanged = 4 };
constexpr int variantCount = 8;

// At this ratio of a range there is neither a border nor a line of symmetry.
constexpr double ordinaryRatio = 0.43;
// A range may have no end, so ordinary parameters are taken within this distance of 0, times the model's scale.
constexpr double ordinarySpan = 100;

// The directions, for what is done in each of them.
constexpr auto alongU = [](auto& uv) -> auto& { return uv.u; };
constexpr auto alongV = [](auto& uv) -> auto& { return uv.v; };

struct MovedShape {
  const HyxSurfaceShape& shape;
  HyxUV<HyxRange> limits;
  HyxMathTransformation move;
  HyxUV<HyxArcs> patches = shape.GetPatches();

  HyxMathPoint PointAt(const HyxUV<double>& global) const { return move * shape.PointAt(global); }
};

// Whether a surface neither closes nor goes on beyond its patches. Only patches between knots are known to end there.
bool HasAllBorders(const HyxUV<HyxArcs>& patches) {
  const auto ends = [](const HyxArcs& arcs) { return arcs.knots && !arcs.isFullTurn; };
  return ends(patches.u) && ends(patches.v);
}

bool StaysInPlace(const MovedShape& moved, const HyxGap& gap) {
  const auto [u, v] = moved.patches;
  return gap.HoldsMoved(moved.shape, moved.shape.PointAt({u.range.low, v.range.low}),
                        HyxPatchBlock{{u.First(), u.Last()}, {v.First(), v.Last()}}, moved.move);
}

// Answers the map that lays the maximal limits of one shape on those of the other, in the way that the variant says.
Map MapOfRanges(const HyxUV<HyxArcs>& from, const HyxUV<HyxArcs>& to, int variant) {
  Map map{{0, 0, 0, 0, 0, 0}};
  for (int row = 0; row < 2; ++row) {
    const int column = variant & Exchanged ? 1 - row : row;
    const HyxRange& source = (column ? from.v : from.u).range;
    const HyxRange& target = (row ? to.v : to.u).range;
    const bool isReversed = variant & (row ? ReversedV : ReversedU);
    const double slope = (isReversed ? -1 : 1) * (target.high - target.low) / (source.high - source.low);
    map.c[2 * column + row] = slope;
    map.c[4 + row] = (isReversed ? target.high : target.low) - slope * source.low;
  }
  return map;
}

// A parameter on no border and no line of symmetry, and near 0 in a range without end.
double Ordinary(const HyxRange& range, double span) {
  const double origin = std::clamp(0.0, range.low, range.high);
  return range.Intersection({origin - span, origin + span}).At(ordinaryRatio);
}

HyxUV<double> OrdinaryPosition(const MovedShape& moved, const HyxTolerance& tolerance) {
  const double span = ordinarySpan * tolerance.Scale();
  return {Ordinary(moved.patches.u.range, span), Ordinary(moved.patches.v.range, span)};
}

// The map that takes one place and its tangents to those of the other shape.
Map MapOfTangents(const MovedShape& from, const HyxUV<double>& source, const MovedShape& to,
                  const HyxUV<double>& target) {
  const HyxSurfaceJet here = from.shape.JetAt(source, 1);
  const HyxSurfaceJet there = to.shape.JetAt(target, 1);

  const HyxMathVector normal = there(1, 0) ^ there(0, 1);
  const HyxMathVector dualU = (there(0, 1) ^ normal) / normal.SquareNorm();
  const HyxMathVector dualV = (normal ^ there(1, 0)) / normal.SquareNorm();
  const HyxMathVector du = from.move * here(1, 0);
  const HyxMathVector dv = from.move * here(0, 1);
  Map map{{du * dualU, du * dualV, dv * dualU, dv * dualV, 0, 0}};
  // At the far end of a ruling, rounding that mixes the parameters would count a million times.
  const double largest = std::ranges::max(map.c, {}, [](double c) { return std::abs(c); });
  for (double& c : map.c)
    if (std::abs(c) < HyxTolerance::UnitEpsilon() * std::abs(largest)) c = 0;
  const HyxMathPoint2D turned = map * HyxMathPoint2D(source.u, source.v);
  map.c[4] = target.u - turned.x;
  map.c[5] = target.v - turned.y;
  return map;
}

std::optional<Map> InverseOf(const Map& map) {
  HyxMath2x2Matrix inverse;
  if (!std::ranges::all_of(map.c, [](double c) { return std::isfinite(c); })) return {};
  if (HyxMath2x2Matrix{map.c[0], map.c[2], map.c[1], map.c[3]}.Inverse(inverse) != 0) return {};
  const HyxMathPoint2D shift = inverse * HyxMathPoint2D(-map.c[4], -map.c[5]);
  return Map{{inverse.a11, inverse.a21, inverse.a12, inverse.a22, shift.x, shift.y}};
}

// Tells whether holds(t) on samples of each arc, and near 0, since the other samples of a range without end may all lie
// outside the model.
template <class Holds> bool HoldsAlong(const HyxArcs& arcs, const HyxTolerance& tolerance, Holds holds) {
  return holds(Ordinary(arcs.range, tolerance.Scale())) &&
         holds(Ordinary(arcs.range, ordinarySpan * tolerance.Scale())) && arcs.HoldsOnSamples(arcs.range, holds);
}

// What one shape has outside the model of the other needs no counterpart.
bool LiesOn(const MovedShape& from, const Map& map, const MovedShape& to, const HyxGap& gap,
            const HyxTolerance& tolerance) {
  const HyxUV<double> ordinary = OrdinaryPosition(to, tolerance);
  const auto pointAtU = [&](double u) { return to.shape.PointAt({u, ordinary.v}); };
  const auto pointAtV = [&](double v) { return to.shape.PointAt({ordinary.u, v}); };
  const auto meets = [&](double u, double v) {
    const HyxMathPoint2D mapped = map * HyxMathPoint2D(u, v);
    const HyxUV<double> image{to.patches.u.InFirstTurn(mapped.x), to.patches.v.InFirstTurn(mapped.y)};
    const HyxUV<double> inside{std::clamp(image.u, to.patches.u.range.low, to.patches.u.range.high),
                               std::clamp(image.v, to.patches.v.range.low, to.patches.v.range.high)};
    return HyxIsBeyondModel(image.u, to.patches.u, tolerance, pointAtU) ||
           HyxIsBeyondModel(image.v, to.patches.v, tolerance, pointAtV) ||
           gap.Joins(from.PointAt({u, v}), to.PointAt(inside));
  };
  return HoldsAlong(from.patches.u, tolerance, [&](double u) {
    return HoldsAlong(from.patches.v, tolerance, [&](double v) { return meets(u, v); });
  });
}

// Whether a surface may pass its own places again, as a wall along a helix does. What closes comes into its limits by
// whole turns, and needs nothing more. What is flat at an ordinary place passes none twice.
bool MayPassAgain(const MovedShape& moved, const HyxUV<double>& place) {
  if (moved.patches.u.isFullTurn || moved.patches.v.isFullTurn) return false;
  const HyxSurfaceJet jet = moved.shape.JetAt(place, 2);
  const double bend = jet(2, 0).Norm() + jet(1, 1).Norm() + jet(0, 2).Norm();
  return bend > HyxTolerance::UnitEpsilon();
}

// Given a place where the surface passes the point, answers the one of all such places that suits the limits best.
// Distances count from the middle of the limits, as multiples of the way to their ends.
HyxUV<double> NearestToLimits(const HyxMathPoint& point, const HyxUV<double>& place, const MovedShape& shape,
                              const HyxGap& gap) {
  constexpr double near = 0.1;   // from there on, a window might only hold the same place again
  const auto distanceAlong = [&](auto direction, const HyxUV<double>& at) {
    return HyxDistanceFromMiddle(direction(shape.limits), direction(at));
  };
  // Each round looks for a place that lies at most half as far away, in one direction, as the last.
  const auto nearestAlong = [&](auto direction) {
    HyxUV<double> nearest = place;
    double distance = distanceAlong(direction, place);
    while (distance > near) {
      distance /= 2;
      HyxUV<HyxRange> window = shape.shape.GetMaxRanges();
      direction(window) = HyxAroundMiddle(direction(shape.limits), distance).Intersection(direction(window));
      const HyxUV<double> found = shape.shape.FindNearest(point, window, gap.Around(point));
      if (!gap.Joins(point, shape.PointAt(found))) break;
      nearest = found;
      distance = std::min(distance, distanceAlong(direction, found));
    }
    return nearest;
  };
  // What moves along the helix keeps its height on the wall, but may come far along.
  const HyxUV<double> byV = nearestAlong(alongV);
  if (distanceAlong(alongV, byV) <= near) return byV;
  const HyxUV<double> byU = nearestAlong(alongU);
  const auto sum = [&](const HyxUV<double>& at) { return distanceAlong(alongU, at) + distanceAlong(alongV, at); };
  return sum(byU) < sum(byV) ? byU : byV;
}

}

std::optional<Map> HyxMatchSurfaces(const HyxLimitedSurface& first, const HyxMathTransformation& move,
                                    const HyxLimitedSurface& second, const HyxGap& gap, const HyxTolerance& tolerance) {
  const MovedShape from{first.shape, first.limits, move}, to{second.shape, second.limits, {}};
  if (&first.shape == &second.shape && StaysInPlace(from, gap)) return Map();
  const auto fits = [&](const Map& map) {
    const std::optional<Map> inverse = InverseOf(map);
    return inverse && LiesOn(from, map, to, gap, tolerance) && LiesOn(to, *inverse, from, gap, tolerance);
  };
  for (int variant = 0; variant < variantCount; ++variant)
    if (const Map map = MapOfRanges(from.patches, to.patches, variant); fits(map)) return map;
  if (HasAllBorders(from.patches) && HasAllBorders(to.patches)) return {};   // one pair of borders would have fitted
  const HyxUV<double> source = OrdinaryPosition(from, tolerance);
  const HyxUV<double> target =
      to.shape.FindNearest(from.PointAt(source), to.shape.GetMaxRanges(), tolerance.Resolution());
  const Map map = MapOfTangents(from, source, to, target);
  if (!fits(map)) return {};
  if (!MayPassAgain(to, target)) return map;

  const HyxUV<double> middle{from.limits.u.At(0.5), from.limits.v.At(0.5)};
  const HyxMathPoint2D mapped = map * HyxMathPoint2D(middle.u, middle.v);
  const HyxUV<double> nearest = NearestToLimits(from.PointAt(middle), {mapped.x, mapped.y}, to, gap);
  if (nearest.u == mapped.x && nearest.v == mapped.y) return map;
  const Map nearer = MapOfTangents(from, middle, to, nearest);
  return fits(nearer) ? nearer : map;
}
