/*
 * Measures how far apart the curves are that an edge curve holds together. One way goes through
 * the mappings that start from the reference curve: each is sampled according to its type, and the
 * gaps inside nested edge curves are added. The other way, ComputeMaxGap2, first collects the
 * simple curves below the edge curve and then compares them pair by pair. Both evaluate points at
 * corresponding parameters, so the result is a measured gap and not a proven bound. Input that
 * joins no two curves gives 0.
 */
#include "HyxEdgeCurveGapUtil.h"
#include "HyxCrvLimits.h"
#include "HyxEdgeCurve.h"
#include "HyxGeoFactory.h"
#include "HyxListOfHyxCurves.h"
#include "HyxMappingGap.h"
#include "HyxSetOfPointsMapX.h"

namespace {

// A range is sampled at the ratios 0, 0.1, ..., 1.
constexpr int StepsOfRange = 10;

// A table of couples that has fewer is sampled between them too.
constexpr int EnoughCouples = 11;

// Leaves out the points of unlimited curves that lie far outside the model. For a curve without a factory that is every
// point.
class ModelReach {
public:
  explicit ModelReach(const HyxCurve& curve) {
    const HyxGeoFactory* const factory = curve.GetContainer(0, HyxQelImplicit);
    const double size = factory ? factory->GetModelSize() : 0;
    _square = size * size * HyxSQRT2;
  }

  // Strictly less, so a reach of 0 does not even hold the origin.
  bool Holds(const HyxMathPoint& point) const { return point.SquareDistanceTo(HyxMathO) < _square; }
  double Radius() const { return std::sqrt(_square); }

private:
  double _square;
};

bool JoinsTwoCurves(const HyxMapX* mapping) { return mapping && mapping->GetRefCurve() && mapping->GetCurve(); }

// The gap that a curve has within itself, because it is an edge curve.
double GapWithin(const HyxCurve* curve, bool recursive) {
  const HyxEdgeCurve* const edgeCurve = HyxAsEdgeCurve(curve);
  if (!edgeCurve) return 0;
  // The recursive way measures the nested curve again, and the other takes the gap that it has
  // stored.
  return recursive ? HyxEdgeCurveGapUtil::ComputeMaxGap(edgeCurve, recursive) : edgeCurve->GetMaxGap();
}

double GapWithinCurves(const HyxMapX& mapping, bool recursive) {
  // The gaps are added, since a nested curve can be off on its own side while the mapping is off
  // between them.
  return GapWithin(mapping.GetRefCurve(), recursive) + GapWithin(mapping.GetCurve(), recursive);
}

// The gap between the two curves of a mapping, as it is found on each of their arcs.
double GapOnArcs(const HyxMapX& mapping, double reach) {
  HyxCrvLimits range;
  mapping.GetLimits(mapping.GetRefCurve(), range);
  // A negative result, or one that is not a number, counts as no gap.
  return std::fmax(0, HyxFindGap(mapping, {range.GetLowParam(), range.GetHighParam()}, reach));
}

// The gap between the two curves of a mapping, at samples of its range and on their arcs.
double SampledGap(const HyxMapX& mapping) {
  const HyxCurve& refCurve = *mapping.GetRefCurve();
  const HyxCurve& curve = *mapping.GetCurve();
  const ModelReach reach(curve);
  HyxCrvLimits range;
  mapping.GetLimits(&refCurve, range);

  double squareGap = 0;
  for (int step = 0; step <= StepsOfRange; ++step) {
    const HyxCrvParam onRefCurve(double(step) / StepsOfRange, range);
    const HyxMathPoint refPoint = refCurve.EvalPoint(onRefCurve);
    // A point out of reach on either curve drops the sample, so that the far parts of an unlimited
    // curve do not decide the gap.
    if (!reach.Holds(refPoint)) continue;
    HyxCrvParam onCurve;
    mapping.GetEquivalentParam(&refCurve, onRefCurve, onCurve);
    const HyxMathPoint point = curve.EvalPoint(onCurve);
    if (reach.Holds(point)) squareGap = std::max(squareGap, refPoint.SquareDistanceTo(point));
  }
  // The samples can miss a peak between them, so the search on the arcs has its say too.
  return std::max(std::sqrt(squareGap), GapOnArcs(mapping, reach.Radius()));
}

// The gap at the couples of a mapping.
double TableGap(const HyxSetOfPointsMapX& table) {
  const HyxCurve& refCurve = *table.GetRefCurve();
  const HyxCurve& curve = *table.GetCurve();
  double gap = 0;
  const auto measure = [&](const HyxCrvParam& onRefCurve, const HyxCrvParam& onCurve) {
    gap = std::max(gap, refCurve.EvalPoint(onRefCurve).DistanceTo(curve.EvalPoint(onCurve)));
  };

  const int count = table.GetNbPoints();
  // Three couples give 1 + 9 / 2 = 5 steps, so 4 samples in each of 2 gaps and 11 points in all.
  // From 11 couples on the division gives 0 and only the couples count. Two couples are left to
  // SampledGap, which the caller then uses.
  const int stepsBetween = count > 2 ? 1 + (EnoughCouples - 2) / (count - 1) : 1;
  double previous = 0;
  for (int i = 0; i < count; ++i) {
    double refParam, param;
    table.GetCouple(i, refParam, param);
    for (int step = 1; i > 0 && step < stepsBetween; ++step) {
      // Halfway places are interpolated on the reference curve, and the table itself tells the
      // matching parameter on the other curve.
      const HyxCrvParam onRefCurve = refCurve.CreateParam(previous + (refParam - previous) * step / stepsBetween);
      HyxCrvParam onCurve;
      table.GetEquivalentParam(&refCurve, onRefCurve, onCurve);
      measure(onRefCurve, onCurve);
    }
    measure(refCurve.CreateParam(refParam), curve.CreateParam(param));
    previous = refParam;
  }
  return gap;
}

double MeasuredGap(const HyxMapX* mapping, bool recursive) {
  return JoinsTwoCurves(mapping) ? SampledGap(*mapping) + GapWithinCurves(*mapping, recursive) : 0;
}

}

double HyxEdgeCurveGapUtil::ComputeMaxGap(const HyxEdgeCurve* edgeCurve, bool recursive) {
  const HyxCurve* const refCurve = edgeCurve ? edgeCurve->GetRefCurve() : nullptr;
  if (!refCurve) return 0;

  double gap = 0;
  HyxRawCollPV measured;
  for (const HyxCurve* curve = edgeCurve->Next(nullptr); curve; curve = edgeCurve->Next(curve)) {
    HyxMapX* const mapping = edgeCurve->GetMapping(curve);
    const bool isFromRefCurve = JoinsTwoCurves(mapping) && mapping->GetRefCurve() == refCurve;
    // Several curves can share one mapping, which is measured once. This also keeps the size of
    // the list right for the doubling at the end.
    if (!isFromRefCurve || mapping->GetCurve() == refCurve || measured.Locate(mapping)) continue;
    measured.Append(mapping);
    gap = std::max(gap, ComputeMaxGap(mapping, edgeCurve, recursive));
  }
  // Two curves may lie on opposite sides of the reference curve, each at the largest gap from it.
  // Gaps of 0.01 and 0.03 therefore give 0.06.
  return measured.Size() > 1 ? 2 * gap : gap;
}

double HyxEdgeCurveGapUtil::ComputeMaxGap(const HyxMapX* mapping, const HyxEdgeCurve* edgeCurve, bool recursive) {
  if (!mapping || mapping->IsProjection()) return 0;
  if (mapping->GetType() < HyxMapX::SetOfPoints) return MeasuredGap(mapping, recursive);
  // The cast is not checked: it relies on types from SetOfPoints upwards being tables of couples.
  return ComputeMaxGap(static_cast<const HyxSetOfPointsMapX*>(mapping), edgeCurve, recursive);
}

double HyxEdgeCurveGapUtil::ComputeMaxGap(const HyxSetOfPointsMapX* mapping, const HyxEdgeCurve*, bool recursive) {
  if (!JoinsTwoCurves(mapping)) return 0;
  // TableGap does not look between two couples, so the range is sampled here. Longer tables add
  // the search on the arcs, without a limit of reach.
  const double between = mapping->GetNbPoints() == 2 ? SampledGap(*mapping) : GapOnArcs(*mapping, HyxMathInfinite);
  return std::max(TableGap(*mapping), between) + GapWithinCurves(*mapping, recursive);
}

double HyxEdgeCurveGapUtil::ComputeMaxGap(const HyxTrivialMapX* mapping, const HyxEdgeCurve*, bool recursive) {
  return MeasuredGap(mapping, recursive);
}

double HyxEdgeCurveGapUtil::ComputeMaxGap2(const HyxEdgeCurve* edgeCurve) {
  HyxListPtrHyxCurve curves;
  GetCompCurves(edgeCurve, curves);
  return ComputeMaxGapBasic(edgeCurve, curves);
}

// The list counts from 1. Each curve is sampled over the limits of the edge curve and compared
// with those behind it, so three curves give the pairs 1-2, 1-3 and 2-3. Fewer than two curves, or
// a null among them, give 0.
double HyxEdgeCurveGapUtil::ComputeMaxGapBasic(const HyxEdgeCurve* edgeCurve, const HyxListPtrHyxCurve& curves) {
  if (!edgeCurve || curves.Size() < 2 || curves.Locate(nullptr)) return 0;
  const ModelReach reach(*edgeCurve);
  const HyxCrvLimits limits = edgeCurve->GetMaxLimits();

  double gap = 0;
  for (int i = 1; i < curves.Size(); ++i) {
    HyxCrvParam start, end;
    edgeCurve->GetEquivalentParam(limits.GetStartParam(), edgeCurve, curves[i], start);
    edgeCurve->GetEquivalentParam(limits.GetEndParam(), edgeCurve, curves[i], end);
    for (int step = 0; step <= StepsOfRange; ++step) {
      const HyxCrvParam position(double(step) / StepsOfRange, start, end);
      const HyxMathPoint point = curves[i]->EvalPoint(position);
      // Only the sampled point is tested for reach, not the opposite one.
      if (!reach.Holds(point)) continue;
      for (int j = i + 1; j <= curves.Size(); ++j) {
        HyxCrvParam opposite;
        edgeCurve->GetEquivalentParam(position, curves[i], curves[j], opposite);
        gap = std::max(gap, point.DistanceTo(curves[j]->EvalPoint(opposite)));
      }
    }
  }
  return gap;
}

// Goes down through nested edge curves and appends the curves that are not edge curves themselves,
// each once. The list is not emptied first, which lets the recursion share it. The return value is
// 0 in every case.
int HyxEdgeCurveGapUtil::GetCompCurves(const HyxEdgeCurve* edgeCurve, HyxListPtrHyxCurve& curves) {
  if (!edgeCurve) return 0;
  for (HyxCurve* curve = edgeCurve->Next(nullptr); curve; curve = edgeCurve->Next(curve)) {
    if (const HyxEdgeCurve* const nested = HyxAsEdgeCurve(curve)) GetCompCurves(nested, curves);
    else if (!curves.Locate(curve)) curves.Append(curve);
  }
  return 0;
}
