/*
 * Decides whether two curves pass the same places once the first is moved, and finds the linear
 * map from the parameters of the first to those of the second. It tries the ends against each
 * other, in both senses, and then a map through a nearest point. Each such candidate must pass the
 * same test on samples of both shapes, and the caller's map is written only when one does.
 */
#include "HyxCurveMatch.h"
#include <array>

namespace {

HyxMathPoint PointOn(const HyxCurveShape& shape, const HyxArcs& arcs, double t) {
  t = arcs.InFirstTurn(t);
  return shape.PointAt(shape.IsUnbounded() ? arcs.ToLocal(t) : arcs.ToLocalWithin(t, arcs.range));
}

bool IsBeyondModel(const HyxCurveShape& shape, const HyxArcs& arcs, double t, const HyxTolerance& tolerance) {
  return HyxIsBeyondModel(t, arcs, tolerance, [&](double end) { return shape.PointAt(end); });
}

// Whether both ends of a shape are its own, rather than those of the model.
bool HasAllEnds(const HyxCurveShape& shape, const HyxArcs& arcs, const HyxTolerance& tolerance) {
  // An infinite parameter lies past either end, so its sign chooses the end that is asked about.
  constexpr double endless = std::numeric_limits<double>::infinity();
  return !shape.IsUnbounded() && !IsBeyondModel(shape, arcs, -endless, tolerance) &&
         !IsBeyondModel(shape, arcs, endless, tolerance);
}

HyxMathVector TangentAt(const HyxCurveShape& shape, double t) {
  HyxCurveJet jet;
  shape.EvalJet(shape.GetArcs().ToLocal(t), 1, jet);
  return jet[1];
}

// The map takes `from` to `to`: from 2 to 10 with the factor 3 it is 3 t + 4.
HyxMathTransformation1D MapThrough(double from, double to, double factor) { return {factor, to - factor * from}; }

}

HyxArcs HyxRepeatedArcsOf(const HyxCurveShape& shape, const HyxGap& gap) {
  HyxArcs arcs = shape.GetArcs();
  // Compares points one length of the range apart: for 0 to 10 these are 0 and 10, 3 and 13, 7 and
  // 17. A curve whose ends merely touch passes the first pair but not the others.
  const auto repeatsAt = [&](double ratio) {
    return gap.Joins(shape.PointAt(arcs.range.At(ratio)), shape.PointAt(arcs.range.At(ratio + 1)));
  };
  if (!arcs.isFullTurn && !arcs.knots) arcs.isFullTurn = repeatsAt(0) && repeatsAt(0.3) && repeatsAt(0.7);
  return arcs;
}

bool HyxMatchCurves(const HyxLimitedShape& first, const HyxMathTransformation& move, const HyxLimitedShape& second,
                    const HyxGap& gap, const HyxTolerance& tolerance, HyxMathTransformation1D* map) {
  const HyxCurveShape& shape = first.shape;
  const HyxCurveShape& other = second.shape;
  const HyxArcs arcs = HyxRepeatedArcsOf(shape, gap);
  if (&shape == &other &&
      gap.HoldsMoved(shape, shape.PointAt(arcs.range.low), HyxParamRange<int>{arcs.First(), arcs.Last()}, move)) {
    if (map) *map = {};
    return true;
  }
  const HyxArcs otherArcs = HyxRepeatedArcsOf(other, gap);
  const auto accept = [&](const HyxMathTransformation1D& candidate) {
    // The test from the second shape divides by this factor. This also turns away the infinite or
    // undefined factors that a range without length or a null tangent leads to.
    if (!std::isnormal(candidate.a)) return false;
    // A pair also counts as met where either parameter lies beyond the model, since the shapes
    // needn't agree there.
    const auto meet = [&](double t, double there) {
      return gap.Joins(move * PointOn(shape, arcs, t), PointOn(other, otherArcs, there)) ||
             IsBeyondModel(shape, arcs, arcs.InFirstTurn(t), tolerance) ||
             IsBeyondModel(other, otherArcs, otherArcs.InFirstTurn(there), tolerance);
    };
    const auto meetsFromFirst = [&](double t) { return meet(t, candidate.Apply(t)); };
    const auto meetsFromSecond = [&](double there) { return meet((there - candidate.b) / candidate.a, there); };
    // The samples of a shape without end may all lie far out, where rounding hides a small move.
    if (!std::ranges::all_of(std::array{first.limits.low, first.limits.At(0.5), first.limits.high}, meetsFromFirst))
      return false;
    if (!arcs.HoldsOnSamples(shape.RangeToCompare(first.limits), meetsFromFirst)) return false;
    // The way back is needed too: a first shape that covers just a part of the second would pass
    // the test above.
    if (!otherArcs.HoldsOnSamples(other.RangeToCompare(second.limits), meetsFromSecond)) return false;
    if (map) *map = candidate;
    return true;
  };

  const HyxRange& from = arcs.range;
  const HyxRange& to = otherArcs.range;
  // For the ranges 0 to 2 and 5 to 11 the ratio is 3, and the candidates are 3 t + 5 and 11 - 3 t.
  const double ratio = (to.high - to.low) / (from.high - from.low);
  if (accept(MapThrough(from.low, to.low, ratio)) || accept(MapThrough(from.low, to.high, -ratio))) return true;

  const bool areTurns = arcs.isFullTurn && otherArcs.isFullTurn;
  // A shape that ends by itself at both ends can only match end to end, and that has just failed.
  if (!areTurns && (HasAllEnds(shape, arcs, tolerance) || HasAllEnds(other, otherArcs, tolerance))) return false;
  const double near = first.limits.At(0.5);
  const HyxMathPoint target = move * shape.PointAt(near);
  const auto acceptAt = [&](double there) {
    if (areTurns) return accept(MapThrough(near, there, ratio)) || accept(MapThrough(near, there, -ratio));
    const HyxMathVector tangent = TangentAt(other, there);
    // The factor is the ratio of the speeds, negative when the curves run against each other:
    // tangents of 6 and 2 along one line give 12 / 4 = 3.
    return accept(MapThrough(near, there, move * TangentAt(shape, near) * tangent / tangent.SquareNorm()));
  };
  double there = other.FindNearest(target, to, gap.Around(target));
  if (!acceptAt(there)) return false;
  if (other.GetArcs().isFullTurn) return true;   // it comes into the limits by whole turns

  // A level line on a wall along a helix passes the same places again and again. Each round looks for one that is
  // nearer to the limits than the last.
  constexpr double approach = 0.9;   // of the last distance
  for (;;) {
    const double distance = HyxDistanceFromMiddle(second.limits, there);
    if (distance <= 1) return true;
    const HyxRange nearer = HyxAroundMiddle(second.limits, approach * distance).Intersection(to);
    there = other.FindNearest(target, nearer, gap.Around(target));
    // The last accepted map stays in place, because a refused candidate doesn't touch it.
    if (!acceptAt(there)) return true;
  }
}
