// The ways to define an edge curve.
#include "HyxCorrespondence.h"
#include "HyxEdgeCurve.h"
#include "HyxEdgeCurveGapUtil.h"
#include "HyxEdgeCurveQel.h"
#include "HyxInputChecks.h"
#include "HyxLinearMapX.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxPCurve.h"
#include "HyxSetOfPointsMapX.h"
#include "HyxSurface.h"

namespace {

using Input = HyxTalvexInputError;

void CheckCouples(const HyxMathSetOfPointsND& couples) {
  // The points must have exactly two coordinates before the first one is read, since GetPoint
  // below fills an array of two.
  HyxCheckBetween("Dimension of the couples", couples.GetDimension(), 2, 2);
  const int count = HyxCheckCount("Number of couples", couples.GetNumberOfPoints(), 2);
  for (int i = 0; i < count; ++i) {
    double couple[2];
    couples.GetPoint(i, couple);
    HyxCheckFinite("Couple", couple);
  }
}

// The copy of an adjusted mapping would lose its second curve.
void CheckMapping(const HyxMapX& mapping, const HyxCurve* reference) {
  if (mapping.IsAdjustedMapXType() || mapping.GetRefCurve() != reference)
    Input::Raise({Input::InvalidInputCurveDoesNotBelongToEdgeCurve, "GeoObInMappingOfOtherCurve"});
  // The types from SetOfPoints on are taken for tables of couples, so the cast below depends on
  // the order of that enumeration.
  if (mapping.GetType() < HyxMapX::SetOfPoints) return;
  const auto& table = static_cast<const HyxSetOfPointsMapX&>(mapping);
  // The created set belongs to this call and lives until the check returns or raises.
  CheckCouples(*std::unique_ptr<HyxMathSetOfPointsND>(table.CreateMathSetOfPointsND()));
}

// The ends of the range on one of the curves, and what they become on the other, must be parameters.
void CheckRange(const HyxMapX& mapping, const HyxCurve* curve) {
  HyxCrvParam ends[2], equivalent;
  mapping.GetLimits(curve, ends[0], ends[1]);
  for (const HyxCrvParam& end : ends) {
    HyxCheckFinite("Limits of a mapping", end.GetParam());
    mapping.GetEquivalentParam(curve, end, equivalent, /*refine=*/0);
    HyxCheckFinite("Parameter from a mapping", equivalent.GetParam());
  }
}

}

// Works on duplicates, so the mappings of the caller are neither cut nor taken over. All must
// share the reference curve of the first one. At most one of them may lack a second curve.
void HyxEdgeCurveQel::Define(int count, const HyxMapX* const* mappings, double tolerance) {
  HyxCheckCount("Number of mappings", count, 1);
  HyxCheckPointer("Mappings", mappings);
  HyxCheckAtLeast("Tolerance", tolerance, 0);
  const HyxCurve* const reference = HyxCheckPointer("Mapping", mappings[0]).GetRefCurve();

  // Rank 0 is kept for the mapping without a second curve, wherever it comes in the input, and the
  // others are appended. So copies[i] belongs to curves[i], on which the loops below rely. With
  // reference A and mappings to B, to nothing and to C, the curves are A, B, C and the copies are
  // the single one, then those of B and C.
  Mappings copies(1);
  std::vector<const HyxCurve*> curves{reference};
  for (int i = 0; i < count; ++i) {
    CheckMapping(HyxCheckPointer("Mapping", mappings[i]), reference);
    Mapping copy(mappings[i]->Duplicate());
    if (copy->GetCurve()) {
      curves.push_back(copy->GetCurve());
      copies.push_back(std::move(copy));
    } else {
      // A second mapping of this kind would name the reference curve twice.
      if (copies.front()) Input::Raise(Input::InvalidInputCurveSeveralTimesInEdgeCurve);
      copies.front() = std::move(copy);
    }
  }
  CheckCurves(curves);
  for (size_t i = 1; i < copies.size(); ++i) {
    // Both curves are checked before the first cut, so that no cut starts from a parameter that is
    // not finite.
    for (const HyxCurve* curve : {reference, curves[i]}) CheckRange(*copies[i], curve);
    for (const HyxCurve* curve : {reference, curves[i]})
      if (!CutMapping(*copies[i], *curve)) CheckLimits({});
  }
  // The full limits of the reference curve matter only if it stays alone. With further curves,
  // Take uses the range from FindArcs instead.
  Take(CheckedPiece(reference, reference->GetLimits()), std::move(copies), tolerance);
}

// The lists count from 1, and their first entries describe the reference curve. The tolerance is
// kept as given, so the gaps measured here go into the mappings only.
void HyxEdgeCurveQel::Define(const HyxListPtrHyxCurve& curves, const HyxListPtrHyxCrvLimits& limits,
                             const HyxRawCollint& orientations, double tolerance) {
  const int count = HyxCheckCount("Number of curves", curves.Size(), 1);
  HyxCheckBetween("Number of limits", limits.Size(), count, count);
  HyxCheckBetween("Number of orientations", orientations.Size(), count, count);
  HyxCheckAtLeast("Tolerance", tolerance, 0);
  for (int i = 1; i <= count; ++i)
    if (orientations[i] != 1 && orientations[i] != -1) Input::Raise(Input::InvalidInputOrientation);
  CheckCurves({curves.Storage(), size_t(count)});

  const Piece reference = CheckedPiece(curves[1], HyxCheckPointer("Limits", limits[1]));
  Mappings mappings(1);
  for (int i = 2; i <= count; ++i) {
    const Piece piece = CheckedPiece(curves[i], HyxCheckPointer("Limits", limits[i]));
    // The mapping needs the orientation relative to the reference curve. Two curves that are both
    // reversed run alike: -1 * -1 = 1. If just one is reversed, the product is -1.
    mappings.push_back(CreateLinearMapping(reference, piece, orientations[1] * orientations[i]));
    MeasureGap(*mappings.back());
  }
  Take(reference, std::move(mappings), tolerance);
}

// Has no tolerance to go by, so the measured gap becomes that of the edge curve. Without a second
// curve it is the gap of a nested edge curve, or 0.
void HyxEdgeCurveQel::Define(const HyxCurve* first, const HyxCrvLimits& firstLimits, const HyxCurve* second,
                             const HyxCrvLimits& secondLimits) {
  if (!second) return DefineBySingle(first, firstLimits, {});
  CheckCurves(std::array{first, second});
  const Piece reference = CheckedPiece(first, firstLimits);
  Mappings mappings(1);
  mappings.push_back(FindMapping(reference, CheckedPiece(second, secondLimits)));
  const double gap = MeasureGap(*mappings.back());
  Take(reference, std::move(mappings), gap);
}

// Both curves are needed here, as the limits are read from each. A null second one does not stand
// for a single curve, as it does in the overload with limits.
void HyxEdgeCurveQel::Define(const HyxPCurve* first, const HyxPCurve* second) {
  const auto limitsOf = [](const HyxPCurve* curve) { return HyxCheckPointer("Curve", curve).GetLimits(); };
  Define(first, limitsOf(first), second, limitsOf(second));
}

void HyxEdgeCurveQel::Define(const HyxCurve* first, const HyxCrvLimits& firstLimits, const HyxCurve* second,
                             const HyxCrvLimits& secondLimits, const HyxMathSetOfPointsND& couples, double tolerance) {
  HyxCheckAtLeast("Tolerance", tolerance, 0);
  // With a single curve there is nothing to map, so the couples are not even checked.
  if (!second) return DefineBySingle(first, firstLimits, tolerance);
  CheckCouples(couples);
  CheckCurves(std::array{first, second});
  const Piece reference = CheckedPiece(first, firstLimits);
  const Piece other = CheckedPiece(second, secondLimits);
  Mappings mappings(1);
  mappings.push_back(std::make_unique<HyxSetOfPointsMapX>(first, reference.GetLimits(), second, other.GetLimits(),
                                                          /*maxGap=*/0, couples, /*refFirst=*/1));
  MeasureGap(*mappings.back());
  Take(reference, std::move(mappings), tolerance);
}

// The surface becomes a further support next to the edge curve, whose own gap is taken over
// because no tolerance is passed on.
void HyxEdgeCurveQel::Define(const HyxEdgeCurve* edgeCurve, const HyxSurface* surface) {
  CheckSupport("Surface", surface);
  DefineBySingle(edgeCurve, HyxCheckPointer("Edge curve", edgeCurve).GetLimits(), {}, surface);
}

// A given tolerance wins, even 0. Otherwise a nested edge curve with a gap of 0.002 hands on
// 0.002, and another curve gives 0.
void HyxEdgeCurveQel::DefineBySingle(const HyxCurve* curve, const HyxCrvLimits& limits, std::optional<double> tolerance,
                                     const HyxSurface* surface) {
  CheckCurves({&curve, 1});
  const HyxEdgeCurve* const nested = HyxAsEdgeCurve(curve);
  const double gap = nested ? nested->GetMaxGap() : 0;
  Take(CheckedPiece(curve, limits), Mappings(1), tolerance.value_or(gap), surface);
}

// Looks for each curve among those before it only. In A, B, A the third is found at the first
// place, which differs from its own, so this raises.
void HyxEdgeCurveQel::CheckCurves(std::span<const HyxCurve* const> curves) const {
  for (auto curve = curves.begin(); curve != curves.end(); ++curve) {
    CheckSupport("Curve", *curve);
    if (std::find(curves.begin(), curve, *curve) != curve)
      Input::Raise(Input::InvalidInputCurveSeveralTimesInEdgeCurve);
  }
}

// Reads the curve at once, so callers run CheckCurves first. The limits are turned into a range
// over all arcs of the curve and then held against the range of these arcs.
HyxEdgeCurveQel::Piece HyxEdgeCurveQel::CheckedPiece(const HyxCurve* curve, const HyxCrvLimits& limits) const {
  const HyxArcs arcs = HyxCurveAsShape(*curve).GetArcs();
  return {curve, Clamped(RangeOf(limits, arcs), arcs.range, "Limits")};
}

// Every mapping divides by the length of a range.
void HyxEdgeCurveQel::CheckLengths(const Piece& first, const Piece& second) const {
  const double epsilon = GetToleranceObject().ParametricEpsilon();
  for (const HyxRange& range : {first.range, second.range})
    HyxCheckAtLeast("Range of a curve", range.high - range.low, epsilon);
}

// The gap of 0 is provisional: callers have MeasureGap put in the real one. The same holds for
// what FindMapping answers.
HyxEdgeCurveQel::Mapping HyxEdgeCurveQel::CreateLinearMapping(const Piece& reference, const Piece& piece,
                                                              short orientation) const {
  CheckLengths(reference, piece);
  return std::make_unique<HyxLinearMapX>(reference.curve, reference.GetLimits(), piece.curve, piece.GetLimits(),
                                         /*maxGap=*/0, orientation);
}

HyxEdgeCurveQel::Mapping HyxEdgeCurveQel::FindMapping(const Piece& reference, const Piece& piece) const {
  CheckLengths(reference, piece);
  const HyxCurveAsShape shape(*reference.curve), other(*piece.curve);
  const auto couples = HyxFindCorrespondence({shape, reference.range}, {other, piece.range}, GetResolution());
  if (!couples) Input::Raise(Input::InvalidInputMergeIsNotPossible);
  const int count = static_cast<int>(couples->first.size());
  // Two couples determine a straight line, so a linear mapping can replace the table. Three or
  // more keep it.
  if (count == 2) return CreateLinearMapping(reference, piece, couples->GetOrientation());
  // The mapping must copy the parameters, because the vectors end with this call.
  return std::make_unique<HyxSetOfPointsMapX>(reference.curve, reference.GetLimits(), piece.curve, piece.GetLimits(),
                                              /*maxGap=*/0, count, couples->first.data(), couples->second.data(),
                                              /*copy=*/1);
}

// Stores at least the resolution in the mapping but answers the gap as found. With a resolution of
// 0.001, a gap of 0.0002 is stored as 0.001 and answered as 0.0002.
double HyxEdgeCurveQel::MeasureGap(HyxMapX& mapping) const {
  const double gap = HyxEdgeCurveGapUtil::ComputeMaxGap(&mapping, nullptr, /*recursive=*/false);
  mapping.ForceMaxGap(std::max(gap, GetResolution()));
  return gap;
}

// The last step of every definition: it fills in the members and links the supports. The checks of
// the input come before it, in the callers.
void HyxEdgeCurveQel::Take(const Piece& reference, Mappings mappings, double maxGap, const HyxSurface* surface) {
  if (!mappings.front()) mappings.front() = std::make_unique<HyxMapX>(reference.curve);
  std::vector<const HyxGeometry*> supports{reference.curve};
  // Starts at 1 because the mapping at rank 0 has no second curve. The curves are collected here,
  // as the mappings are moved away below.
  for (size_t i = 1; i < mappings.size(); ++i) supports.push_back(mappings[i]->GetCurve());
  std::vector<Link> links(supports.size(), {HyxCurveType, HyxSubscribe});
  if (surface) {
    supports.push_back(surface);
    links.push_back({HyxSurfaceType, HyxSubscribe});
  }

  // FindArcs gets no arguments, so the mappings and the reference shape must be in place before it
  // is called.
  _mappings = std::move(mappings);
  _referenceShape.emplace(*reference.curve);
  _arcs = FindArcs();
  // Written as a negation so that an end which is NaN fails too, not only an empty or reversed
  // range.
  if (!(_arcs.range.low < _arcs.range.high)) CheckLimits({});
  // A curve on its own keeps the limits asked for, say 2 to 5 of a curve that runs from 0 to 10.
  // With several curves the range of the arcs counts.
  InitLimits(_mappings.size() > 1 ? _arcs.range : reference.range);
  _maxGap = maxGap;
  OwnMappings();
  // There is one link for each support, in the same order: the reference curve, the other curves,
  // then the surface if there is one.
  _links = std::move(links);
  SetLinks(supports);
}
