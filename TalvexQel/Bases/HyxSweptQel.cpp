#include "HyxSweptQel.h"
#include "HyxCrvLimits.h"
#include "HyxCurveMatch.h"
#include "HyxInputChecks.h"
#include "HyxShapeAcrossSurface.h"

namespace {

// The arcs of a curve around what a surface takes of it. A closed image may start elsewhere than its source, and then
// that range lies across its seam or in another turn. So these are the arcs over the turn that begins with it.
HyxArcs ArcsAround(const HyxCurve& curve, const HyxRange& range) {
  const HyxTolerance& tolerance = curve.GetToleranceObject();
  const HyxCurveAsShape shape(curve);
  const HyxArcs arcs = shape.GetArcs();
  if (arcs.range.Widened(tolerance.ParametricEpsilon()).Contains(range)) return arcs;
  return HyxRepeatedArcsOf(shape, {tolerance.Resolution()}).TurnOf(range, tolerance.ParametricEpsilon());
}

bool AreEqual(const HyxRange& a, const HyxRange& b, double epsilon) {
  return a.Widened(epsilon).Contains(b) && b.Widened(epsilon).Contains(a);
}

}

// The curve of the points that are nearest to a target, one on each line or circle in v. Its second derivative lacks a
// term along dv. That does no harm to the distance, since the way to the target is perpendicular to dv.
class HyxSweptQel::Feet final : public HyxShapeAcrossSurface {
public:
  Feet(const HyxSweptQel& swept, const HyxMathPoint& target, const HyxRange& v)
      : HyxShapeAcrossSurface(swept, true), _swept(swept), _target(target), _v(v) {}

  void EvalJet(const HyxParamData& u, int order, HyxMathVector* foot) const override {
    const double v = _swept.NearestV(u, _target, _v);
    HyxSurfaceJet jet;
    _swept.EvalJet(u, {v, 1}, 2, jet);
    const HyxMathVector gap = HyxMathPoint(jet(0, 0)) - _target;
    const double convexity = jet(0, 1).SquareNorm() + gap * jet(0, 2);
    const bool slides = _v.low < v && v < _v.high && convexity > 0;
    const double slope = slides ? -(jet(1, 0) * jet(0, 1) + gap * jet(1, 1)) / convexity : 0;   // of v by u
    const HyxMathVector values[] = {jet(0, 0), jet(1, 0) + slope * jet(0, 1),
                                    jet(2, 0) + slope * (2 * jet(1, 1) + slope * jet(0, 2))};
    std::copy_n(values, order + 1, foot);
  }
  bool MayHaveCorners() const override { return true; }   // where the feet reach the low or the high end of v

private:
  const HyxSweptQel& _swept;
  const HyxMathPoint _target;
  const HyxRange _v;
};

HyxUV<double> HyxSweptQel::FindNearest(const HyxMathPoint& point, const HyxUV<HyxRange>& ranges, double reach) const {
  const double u = Feet(*this, point, ranges.v).FindNearest(point, ranges.u, reach);
  return {u, NearestV(PositionAt({u, ranges.v.low}).u, point, ranges.v)};
}

HyxSweptQel::Part HyxSweptQel::PartOf(const HyxCurve& curve, const Part& former) {
  const double epsilon = curve.GetToleranceObject().ParametricEpsilon();
  HyxArcs arcs = ArcsAround(curve, former.maximal);
  if (!arcs.range.Widened(epsilon).Contains(former.limits)) arcs = ArcsAround(curve, former.limits);
  const HyxRange left = arcs.LimitsFrom(former.limits);
  return {left, arcs.isFullTurn ? arcs.range : HyxCurveAsShape(curve).RangeToSweep(left)};
}

HyxRange HyxSweptQel::InFirstTurnOf(const HyxCurve& curve, const HyxRange& range) {
  const HyxArcs arcs = HyxRepeatedArcsOf(HyxCurveAsShape(curve), {curve.GetToleranceObject().Resolution()});
  const double middle = range.At(0.5);
  const double shift = arcs.InFirstTurn(middle) - middle;
  return {range.low + shift, range.high + shift};
}

HyxRange HyxSweptQel::CurveWatch::LimitsOf(const HyxCurve& curve) {
  HyxRange range;
  curve.GetLimits().GetExtremities(range.low, range.high);
  return range;
}

// Where the limits of a trimmed curve grow with its definition, what lay beyond them may come to lie beyond the ends. A
// closed curve goes on there, but the surface must not: it stays across the seam only if that has moved in proportion.
HyxSweptQel::Part HyxSweptQel::CurveWatch::Follow(const HyxCurve& curve, const Part& used, bool isRedefined) const {
  const CurveWatch present(curve);
  if (!isRedefined || present == *this) return PartOf(curve, used);

  const HyxRange& whole = present._maximal;
  const auto inProportion = [&](const HyxRange& range) { return HyxInProportion(range, _limits, present._limits); };
  const double epsilon = curve.GetToleranceObject().ParametricEpsilon();
  const Part part{inProportion(used.limits), inProportion(used.maximal)};
  const bool isLost = part.limits.low == part.limits.high && used.limits.low < used.limits.high;
  if (isLost || part.limits.Widened(epsilon).Contains(whole)) return PartOf(curve, whole);
  if (AreEqual(inProportion(_maximal), whole, epsilon)) return PartOf(curve, part);
  return PartOf(curve, HyxCurveAsShape(curve).GetArcs().LimitsFrom(part.limits));
}

// A circle always reaches once around, so only its limits tell that it was opened into an arc. Thinning may move an end
// by the tolerance of a knot.
bool HyxSweptQel::CurveWatch::IsCutToLimits(const HyxCurve& curve, const HyxRange& used, const HyxRange& left) const {
  const HyxTolerance& tolerance = curve.GetToleranceObject();
  const double epsilon = std::max(
      {tolerance.ParametricEpsilon(), tolerance.KnotEpsilon(_limits.low), tolerance.KnotEpsilon(_limits.high)});
  const CurveWatch present(curve);
  const bool endsAtLimits = AreEqual(present._maximal, _limits, epsilon) && AreEqual(present._limits, _limits, epsilon);
  return endsAtLimits && !left.Widened(epsilon).Contains(used);
}

void HyxSweptQel::CheckExtent(const char* what, const HyxCurveShape& shape, const HyxRange& range, double factor,
                              const HyxMathBox& with) const {
  if (!shape.IsPoint(range, GetResolution() / factor)) return;
  HyxMathBox box = shape.BoxOf(range);
  box.AddInside(with);
  HyxCheckAtLeast(what, factor * box.Low.DistanceTo(box.High), GetResolution());
}

void HyxSweptQel::Follow(Change change) {
  if (change == Change::Trimmed) return;
  const HyxUV<HyxRange> limits = GetRanges();
  InitLimits({FollowCurves(limits.u, change == Change::Redefined), limits.v});
}
