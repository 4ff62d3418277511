/*
 * Keeps, for one curve or surface, the limits its users need, and compares them with the maximal
 * limits that the geometry offers. ChangeLimits gathers the ranges, and the comparisons then tell
 * whether the geometry reaches farther than needed. Both kinds of limits are first turned into
 * spans, one per direction, so that the same templates serve curves and surfaces. Apart from the
 * records, the two ExtendToArcLimits functions widen given limits to whole arcs or patches and
 * return which ends moved.
 */
#include "HyxQelLimOfParm.h"
#include "HyxEdgeCurve.h"
#include "HyxKnotPositions.h"
#include "HyxQelQueryManager.h"
#include "HyxTolerance.h"
#include <array>

namespace {

// On an edge curve, two ends count as one when they lie within this many times its gap.
constexpr double gapsBetweenSameEnds = 1.1;

// Distances are measured on the global parameter, while the arc number decides which arcs are
// reached, so both are kept together.
struct End {
  double param;   // global
  int arc;        // or patch
};

// What limits hold along one direction.
struct Span {
  End low, high;

  // Both end arcs count, so a span from arc 2 to arc 4 has 3.
  int Count() const { return high.arc - low.arc + 1; }
  bool Reaches(int arc) const { return low.arc <= arc && arc <= high.arc; }
  // The margin grows with the size of both ends. The scale is added so that it does not depend on
  // the ends alone when they are near zero.
  double Rounding(const HyxTolerance& tolerance) const {
    return (std::abs(low.param) + tolerance.Scale() + std::abs(high.param)) * tolerance.RelativeEpsilon();
  }
};

// Limits may hold an end on a knot as a position on either of its arcs. Here it belongs to the arc inside.
HyxParamRange<HyxParamData> PositionsOf(double low, double high, const HyxCrvParamReference& reference) {
  HyxParamRange<HyxParamData> positions;
  // Both ends go in one call, which lets the reference see on which side of a knot the range lies.
  // A range between two neighbouring knots then counts one arc, not the arcs around it as well.
  reference.ComputeLocalPositions(low, positions.low, high, positions.high);
  return positions;
}

std::array<Span, 1> SpansOf(const HyxCrvLimits& limits) {
  double low, high;
  limits.GetExtremities(low, high);
  const auto positions = PositionsOf(low, high, *limits.GetReference());
  return {{{{low, positions.low.index}, {high, positions.high.index}}}};
}

// The limits must not be empty and must have a reference, because both getters below raise or fail
// otherwise.
std::array<Span, 2> SpansOf(const HyxSurLimits& limits) {
  Span u, v;
  limits.GetExtremities(u.low.param, v.low.param, u.high.param, v.high.param);
  // Receives all four local parameters in turn and is then dropped, as only the patch numbers are
  // wanted from this call.
  double local;
  limits.GetLocalExtremities(local, local, local, local, u.low.arc, v.low.arc, u.high.arc, v.high.arc);
  return {u, v};
}

// An entry is null for a direction without knots, so callers test it before use.
std::array<const HyxKnotVector*, 1> KnotVectorsOf(const HyxCurve& curve) { return {curve.GetKnotVector()}; }
std::array<const HyxKnotVector*, 2> KnotVectorsOf(const HyxSurface& surface) {
  return {surface.GetKnotVectorU(), surface.GetKnotVectorV()};
}

// The number of arcs or patches that limits reach.
template <class Limits> int WeightOf(const Limits& limits) {
  // Spans cannot be taken from empty limits, so this test comes first. A surface range of 2 by 3
  // patches weighs 6.
  if (limits.IsEmpty()) return 0;
  int weight = 1;
  for (const Span& span : SpansOf(limits)) weight *= span.Count();
  return weight;
}

// What the maximal limits have to spare beyond an end of the optimal limits.
enum class Spare { Missing, Nothing, PartOfArc, WholeArcs };

// `inwards` is 1 for low ends, and -1 for high ends.
Spare SpareBeyond(const End& optimal, const End& maximal, int inwards, const HyxTolerance& tolerance) {
  const double rounding = (std::abs(maximal.param) + tolerance.Scale()) * tolerance.RelativeEpsilon();
  // The sign makes a positive length mean room outside the optimal end on either side. For low
  // ends 5 and 2 it is 3, and for high ends 8 and 10 it is -1 * (8 - 10) = 2.
  const double length = inwards * (optimal.param - maximal.param);
  // The negated test also sends a NaN length to Missing, where a plain "less than" would let it
  // through.
  if (!(length >= -rounding)) return Spare::Missing;
  if (length <= rounding) return Spare::Nothing;
  return optimal.arc == maximal.arc ? Spare::PartOfArc : Spare::WholeArcs;
}

// The query is asked only about edge curves. For other curves, spare room counts only when it
// reaches into another arc.
bool MayBeCutWithinArc(const HyxCurve& curve, HyxQelQueryManager& query) {
  return HyxAsEdgeCurve(&curve) && !query.IsCutBetweenArcsOnly(&curve);
}
bool MayBeCutWithinArc(const HyxSurface&, HyxQelQueryManager&) { return false; }

// Compares points in space rather than parameters, because the gap is a length. With a gap of
// 0.01, ends closer than 0.011 are the same; with a gap of zero the strict test accepts none.
bool IsSameEnd(const HyxCurve& curve, const End& a, const End& b) {
  const HyxEdgeCurve* const edgeCurve = HyxAsEdgeCurve(&curve);
  if (!edgeCurve) return false;
  const HyxMathPoint pointA = curve.EvalPoint(curve.CreateParam(a.param));
  const HyxMathPoint pointB = curve.EvalPoint(curve.CreateParam(b.param));
  return pointA.DistanceTo(pointB) < gapsBetweenSameEnds * edgeCurve->GetMaxGap();
}
bool IsSameEnd(const HyxSurface&, const End&, const End&) { return false; }

// The global ends of the arcs that a span touches, as far as the maximal limits go.
HyxParamRange<double> WholeArcs(const Span& span, const Span& maximal, const HyxKnotVector& knots,
                                const HyxTolerance& tolerance) {
  const auto arcWithin = [&](int arc) { return std::clamp(arc, maximal.low.arc, maximal.high.arc); };
  // The maximal limits may begin inside their first arc, so its start is cut off at their low end.
  const auto startOf = [&](int arc) { return std::max(HyxGlobalParam(&knots, {0, arc}), maximal.low.param); };
  // The last arc ends at the maximal high end, so no knot beyond the maximal arcs is looked up.
  const auto endOf = [&](int arc) { return arc < maximal.high.arc ? startOf(arc + 1) : maximal.high.param; };

  int first = arcWithin(span.low.arc);
  int last = arcWithin(span.high.arc);
  const double low = span.low.param;
  const double high = span.high.param;
  const double rounding = span.Rounding(tolerance);
  // With knots at 0, 10 and 20, the position 10 becomes the range 0 to 20, whichever of the two
  // arcs it was given to.
  if (high - low < rounding) {   // a single position on a knot touches the arcs on both sides
    const bool isAtStart = std::abs(low - startOf(first)) < rounding;
    const bool isAtEnd = std::abs(high - endOf(last)) < rounding;
    // The flag subtracts 1 or 0. Clamping again keeps a position at the outermost knot from
    // stepping to an arc that the maximal limits lack.
    first = arcWithin(first - isAtStart);
    last = arcWithin(last + isAtEnd);
  }
  return {startOf(first), endOf(last)};
}

struct MovedEnds {
  bool low, high;
};

// Which ends of a span lie farther out in `extended`. The end of an arc may differ from the knot by rounding.
MovedEnds FindMovedEnds(const Span& span, const HyxParamRange<double>& extended, const HyxTolerance& tolerance) {
  // The differences are signed, so an end that lies farther in does not count as moved.
  const double rounding = span.Rounding(tolerance);
  return {span.low.param - extended.low > rounding, extended.high - span.high.param > rounding};
}

}

HyxQelLimOfParm::HyxQelLimOfParm(HyxIQelObject* object) : HyxQelLimOfParm(object, OtherType, false) {}

// The query must be given but is not kept, and the object's type is not examined here.
HyxQelLimOfParm::HyxQelLimOfParm(HyxIQelObject* object, const HyxQelQueryManager* query) : _object(object) {
  Initialise();
  HyxRequired(query);
}

HyxQelLimOfParm::HyxQelLimOfParm(HyxIQelObject* object, Type type, bool isExtended)
    : _isExtended(isExtended), _object(object), _type(type) {
  Initialise();
  const bool isCurve = HyxRequired(object).IsATypeOf(HyxCurveType);
  const bool isSurface = object->IsATypeOf(HyxSurfaceType);
  // The type must agree with the object in both respects. OtherType therefore accepts only an
  // object that is neither a curve nor a surface.
  if (isCurve != (type == CurveType) || isSurface != (type == SurfaceType)) HyxQelnull();
}

HyxQelLimOfParm::Checkup HyxQelLimOfParm::Check(HyxQelQueryManager& query) const {
  if (!OptimalLimits_IsAvailable()) return NotChecked;
  const int comparison = OptimalLimits_ComparedWith_MaxLimits(query);
  // The comparison gives -1, 0 or 1. The last two are taken as Checkup values directly, so the
  // enumerators must keep matching them.
  return comparison < 0 ? NotChecked : Checkup(comparison);
}

template <class Geometry, class Limits>
HyxQelLimOfParmOfGeometry<Geometry, Limits>::HyxQelLimOfParmOfGeometry(Geometry* geometry, const Limits& limits,
                                                                       Type type, short isExtended)
    : HyxQelLimOfParm(geometry, type, isExtended != 0), _limits(limits) {}

template <class Geometry, class Limits>
void HyxQelLimOfParmOfGeometry<Geometry, Limits>::ChangeLimits(const HyxIQelObject* user, const Limits& range,
                                                               short isExtended) {
  Limits changed = _limits;
  // Dummy limits are replaced even by an empty range. Afterwards an empty range is skipped, since
  // AddInside on surface limits would still take over its reference.
  if (_hasDummyLimits) changed = range;
  else if (!range.IsEmpty()) changed.AddInside(range);
  // The report must come before the assignments below, because it reads _hasDummyLimits and needs
  // the former limits.
  if (HyxQelLimTag(GetObject())) HyxQelLimTag_ChangeLimits(user, _limits, changed);
  _limits = changed;
  _hasDummyLimits = false;
  _isExtended = isExtended != 0;
}

// The limits must share the very reference object of the geometry, as their parameters would
// otherwise mean other positions.
template <class Geometry, class Limits>
unsigned char HyxQelLimOfParmOfGeometry<Geometry, Limits>::OptimalLimits_IsAvailable() const {
  const Geometry& geometry = GetGeometry();
  return IsInUse() && IsOnGeometry(_limits) && !geometry.IsNull() &&
         _limits.GetReference() == geometry.GetParamReference();
}

template <class Geometry, class Limits>
unsigned char HyxQelLimOfParmOfGeometry<Geometry, Limits>::IsKnot_NegativeOffset(unsigned char onMaxLimits) const {
  bool isBehindArc1 = false;
  // If an error cuts the loop short, the answer is what was found until then, which is false at
  // the start.
  HyxIgnoringErrors([&] {
    const auto knotVectors = KnotVectorsOf(GetGeometry());
    for (size_t i = 0; i < knotVectors.size(); ++i) {
      if (!knotVectors[i]) continue;
      // For the maximal limits the knot vector's index offset decides. For the optimal limits it
      // is a start beyond arc 1 in some direction, and empty limits count as such.
      if (onMaxLimits) isBehindArc1 |= knotVectors[i]->GetIndexOffset() < 0;
      else isBehindArc1 |= _limits.IsEmpty() || SpansOf(_limits)[i].low.arc > 1;
    }
  });
  return isBehindArc1;
}

// Returns 1 when the geometry could be reduced, 0 when it could not, and -1 when the two limits
// cannot be compared or the maximal limits fall short of the optimal ones.
template <class Geometry, class Limits>
int HyxQelLimOfParmOfGeometry<Geometry, Limits>::OptimalLimits_ComparedWith_MaxLimits(HyxQelQueryManager& query) const {
  const Limits maxLimits = GetMaxLimits();
  if (!IsInUse() || !IsOnGeometry(_limits) || !IsOnGeometry(maxLimits)) return -1;

  const Geometry& geometry = GetGeometry();
  const bool mayBeCutWithinArc = MayBeCutWithinArc(geometry, query);
  bool isReducible = false;
  bool isLeft = false;
  const auto compare = [&](const End& optimal, const End& maximal, int inwards) {
    const Spare spare = SpareBeyond(optimal, maximal, inwards, geometry.GetToleranceObject());
    // Spare room within one arc counts only where a cut inside an arc is possible. With maximal
    // patches 1 to 5 and optimal patches 2 to 5, the low end has whole patches to spare.
    isReducible |= spare == Spare::WholeArcs || (spare == Spare::PartOfArc && mayBeCutWithinArc);
    isLeft |= spare == Spare::Missing && !IsSameEnd(geometry, optimal, maximal);
  };
  const auto optimal = SpansOf(_limits);
  const auto maximal = SpansOf(maxLimits);
  for (size_t i = 0; i < optimal.size(); ++i) {
    compare(optimal[i].low, maximal[i].low, 1);
    compare(optimal[i].high, maximal[i].high, -1);
  }
  // One end that falls short outweighs any room found at the others.
  if (isLeft) return -1;
  return isReducible && !IsMaxLimits();
}

template <class Geometry, class Limits>
unsigned char HyxQelLimOfParmOfGeometry<Geometry, Limits>::CurrentLimits_Inside_OptimalLimits() const {
  if (!IsInUse() || !IsOnGeometry(_limits)) return NothingToCompare;
  const Limits current = GetGeometry().GetLimits();
  // The tolerance is zero, so limits that stick out by rounding alone are not excused by this
  // call.
  return IsOnGeometry(current) ? _limits.IsContaining(current, 0) : NothingToCompare;
}

template <class Geometry, class Limits>
void HyxQelLimOfParmOfGeometry<Geometry, Limits>::GetWeight(int& useful, int& maximal) const {
  useful = IsOnGeometry(_limits) ? WeightOf(_limits) : 0;
  maximal = GetMaxLimitsWeight();
}

template <class Geometry, class Limits> int HyxQelLimOfParmOfGeometry<Geometry, Limits>::GetMaxLimitsWeight() const {
  return WeightOf(GetMaxLimits());
}

// A null geometry yields default limits, which callers filter with IsOnGeometry or IsEmpty before
// they read any bounds.
template <class Geometry, class Limits> Limits HyxQelLimOfParmOfGeometry<Geometry, Limits>::GetMaxLimits() const {
  return GetGeometry().IsNull() ? Limits() : GetGeometry().GetMaxLimits();
}

template class HyxQelLimOfParmOfGeometry<HyxCurve, HyxCrvLimits>;
template class HyxQelLimOfParmOfGeometry<HyxSurface, HyxSurLimits>;

// The tens digit of the result tells that the low end moved, the units digit that the high end
// did. Limits 12 to 17 on an arc from 10 to 20 become 10 to 20 and give 11.
short HyxQelLimOfParmCurve::ExtendToArcLimits(const HyxCurve* curve, HyxCrvLimits& limits) {
  const HyxKnotVector* const knots = HyxRequired(curve).GetKnotVector();
  if (!knots || limits.IsEmpty()) return 0;
  if (limits.GetReference() != curve->GetParamReference()) HyxQelnull();

  const Span span = SpansOf(limits)[0];
  const HyxTolerance& tolerance = curve->GetToleranceObject();
  const auto arcs = WholeArcs(span, SpansOf(curve->GetMaxLimits())[0], *knots, tolerance);
  // WholeArcs stops at the maximal limits. The union keeps an end that already lay beyond them, so
  // the limits do not shrink.
  const auto extended = arcs.Union({span.low.param, span.high.param});
  const auto [low, high] = PositionsOf(extended.low, extended.high, *limits.GetReference());
  limits.SetExtremities(low, high, limits.GetReference());
  const MovedEnds moved = FindMovedEnds(span, extended, tolerance);
  return 10 * moved.low + moved.high;
}

// The two lists run in parallel, and entries at the same place name one patch. They are appended
// to, not cleared, and stay untouched unless the result is 1.
unsigned char HyxQelLimOfParmSurface::UselessPatches_ComparedWith_MaxLimitsPatches(HyxRawCollint& patchesU,
                                                                                   HyxRawCollint& patchesV) const {
  if (!IsInUse() || !IsOnGeometry(_limits)) return 0;
  const HyxSurLimits maxLimits = GetMaxLimits();
  if (!IsOnGeometry(maxLimits)) return NothingToCompare;

  const auto [usefulU, usefulV] = SpansOf(_limits);
  const auto [maximalU, maximalV] = SpansOf(maxLimits);
  const bool isInside = maximalU.Reaches(usefulU.low.arc) && maximalU.Reaches(usefulU.high.arc) &&
                        maximalV.Reaches(usefulV.low.arc) && maximalV.Reaches(usefulV.high.arc);
  if (!isInside) return 0;

  for (int u = maximalU.low.arc; u <= maximalU.high.arc; ++u) {
    for (int v = maximalV.low.arc; v <= maximalV.high.arc; ++v) {
      // With maximal patches 1 to 3 by 1 to 2 and useful patches 2 by 1 to 2, this leaves (1,1),
      // (1,2), (3,1) and (3,2).
      if (usefulU.Reaches(u) && usefulV.Reaches(v)) continue;
      patchesU.Append(u);
      patchesV.Append(v);
    }
  }
  return 1;
}

// The digits of the result stand for low U, low V, high U and high V, from thousands to units.
// Moving both U ends alone gives 1010.
short HyxQelLimOfParmSurface::ExtendToArcLimits(const HyxSurface* surface, HyxSurLimits& limits) {
  const auto [knotsU, knotsV] = KnotVectorsOf(HyxRequired(surface));
  if (limits.IsEmpty() || !(knotsU || knotsV)) return 0;
  if (limits.GetReference() != surface->GetParamReference()) HyxQelnull();

  const auto [spanU, spanV] = SpansOf(limits);
  const auto [maximalU, maximalV] = SpansOf(surface->GetMaxLimits());
  const HyxTolerance& tolerance = surface->GetToleranceObject();
  const auto extended = [&](const Span& span, const Span& maximal, const HyxKnotVector* knots) {
    // A direction without knots keeps its ends, so its digits stay 0.
    return knots ? WholeArcs(span, maximal, *knots, tolerance) : HyxParamRange<double>{span.low.param, span.high.param};
  };
  const HyxParamRange<double> u = extended(spanU, maximalU, knotsU);
  const HyxParamRange<double> v = extended(spanV, maximalV, knotsV);
  limits.SetExtremities(u.low, v.low, u.high, v.high, limits.GetReference());
  const MovedEnds movedU = FindMovedEnds(spanU, u, tolerance);
  const MovedEnds movedV = FindMovedEnds(spanV, v, tolerance);
  return 1000 * movedU.low + 100 * movedV.low + 10 * movedU.high + movedV.high;
}
