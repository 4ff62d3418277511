#include "HyxCurveMatch.h"

namespace {

HyxMathPoint PointOn(const HyxCurveShape& shape, const HyxArcs& arcs, double t) {
  const HyxRange& range = arcs.range;
  if (arcs.isFullTurn) t -= (range.high - range.low) * std::floor(range.RatioOf(t));
  return shape.PointAt(shape.IsUnbounded() ? arcs.ToLocal(t) : arcs.ToLocalWithin(t, range));
}

HyxMathVector TangentAt(const HyxCurveShape& shape, double t) {
  HyxCurveJet jet;
  shape.EvalJet(shape.GetArcs().ToLocal(t), 1, jet);
  return jet[1];
}

HyxMathTransformation1D MapThrough(double from, double to, double factor) { return {factor, to - factor * from}; }

}

bool HyxMatchCurves(const HyxCurveShape& shape, const HyxMathTransformation& move, const HyxCurveShape& other, double near, double resolution,
                    HyxMathTransformation1D* map) {
  const HyxArcs arcs = shape.GetArcs(), otherArcs = other.GetArcs();
  const auto accept = [&](const HyxMathTransformation1D& candidate) {
    if (!std::isnormal(candidate.a)) return false;
    const auto meet = [&](double t, double there) { return (move * PointOn(shape, arcs, t)).DistanceTo(PointOn(other, otherArcs, there)) <= resolution; };
    if (!arcs.HoldsOnSamples(arcs.range, [&](double t) { return meet(t, candidate.Apply(t)); })) return false;
    if (!otherArcs.HoldsOnSamples(otherArcs.range, [&](double there) { return meet((there - candidate.b) / candidate.a, there); })) return false;
    if (map) *map = candidate;
    return true;
  };

  const HyxRange &from = arcs.range, &to = otherArcs.range;
  const double ratio = (to.high - to.low) / (from.high - from.low);
  if (accept(MapThrough(from.low, to.low, ratio)) || accept(MapThrough(from.low, to.high, -ratio))) return true;

  const bool areTurns = arcs.isFullTurn && otherArcs.isFullTurn;
  if (!areTurns && !(shape.IsUnbounded() && other.IsUnbounded())) return false;
  const double there = other.FindNearest(move * shape.PointAt(near), to, resolution);
  if (areTurns) return accept(MapThrough(near, there, ratio)) || accept(MapThrough(near, there, -ratio));
  const HyxMathVector tangent = TangentAt(other, there);
  return accept(MapThrough(near, there, move * TangentAt(shape, near) * tangent / tangent.SquareNorm()));
}
