#include "HyxSweptQel.h"
#include "HyxCrvLimits.h"
#include "HyxFormulaShape.h"
#include "HyxInputChecks.h"

HyxUV<double> HyxSweptQel::FindNearest(const HyxMathPoint& point, const HyxUV<HyxRange>& ranges, double reach) const {
  const HyxUV<HyxRange> limits = GetRanges();
  const bool staysWithin = limits.u.Contains(ranges.u) && limits.v.Contains(ranges.v);
  if (staysWithin || !limits.u.Meets(ranges.u) || !limits.v.Meets(ranges.v)) return FindNearestAlongU(point, ranges, reach);

  const HyxUV<double> within = FindNearestAlongU(point, {ranges.u.Intersection(limits.u), ranges.v.Intersection(limits.v)}, reach);
  const double toBeat = PointAt(within).DistanceTo(point) - GetToleranceObject().AbsoluteEpsilon();
  if (toBeat <= 0) return within;
  const HyxUV<double> anywhere = FindNearestAlongU(point, ranges, std::min(reach, toBeat));
  return PointAt(anywhere).DistanceTo(point) < toBeat ? anywhere : within;
}

HyxRange HyxSweptQel::CurveWatch::LimitsOf(const HyxCurve& curve) {
  HyxRange range;
  curve.GetLimits().GetExtremities(range.low, range.high);
  return range;
}

HyxRange HyxSweptQel::CurveWatch::Follow(const HyxCurve& curve, const HyxRange& used, bool isRedefined) {
  const HyxRange before = std::exchange(_seen, LimitsOf(curve));
  const HyxRange wanted = isRedefined ? HyxInProportion(used, before, _seen) : used;
  const HyxArcs arcs = HyxCurveAsShape(curve).GetArcs();
  const HyxRange left = arcs.LimitsFrom(wanted);
  return left.low < left.high || used.low == used.high ? left : arcs.range;
}

void HyxSweptQel::CheckExtent(const char* what, const HyxMathBox& box) const { HyxCheckAtLeast(what, box.Low.DistanceTo(box.High), GetResolution()); }

void HyxSweptQel::Follow(Change change) {
  if (change == Change::Trimmed) return;
  const HyxUV<HyxRange> limits = GetRanges();
  InitLimits({FollowCurves(limits.u, change == Change::Redefined), limits.v});
}

// The nearest points of all the lines or circles form a curve, on which the nearest one is sought. Its second derivative lacks a term along dv,
// to which the way to the point is perpendicular.
HyxUV<double> HyxSweptQel::FindNearestAlongU(const HyxMathPoint& point, const HyxUV<HyxRange>& ranges, double reach) const {
  const HyxArcs arcs = GetPatches().u;
  const HyxFormulaShape feet(arcs, [&](const HyxParamData& u, int order, HyxMathVector* foot) {
    const double v = NearestV(u, point, ranges.v);
    HyxSurfaceJet jet;
    EvalJet(u, {v, 1}, 2, jet);
    const HyxMathVector gap = HyxMathPoint(jet(0, 0)) - point;
    const double convexity = jet(0, 1).SquareNorm() + gap * jet(0, 2);
    const bool slides = ranges.v.low < v && v < ranges.v.high && convexity > 0;
    const double slope = slides ? -(jet(1, 0) * jet(0, 1) + gap * jet(1, 1)) / convexity : 0;   // of v by u
    const HyxCurveJet values = {jet(0, 0), jet(1, 0) + slope * jet(0, 1), jet(2, 0) + slope * (2 * jet(1, 1) + slope * jet(0, 2))};
    std::copy_n(values, order + 1, foot);
  });
  const double u = feet.FindNearest(point, ranges.u, reach);
  return {u, NearestV(PositionAt({u, ranges.v.low}).u, point, ranges.v)};
}
