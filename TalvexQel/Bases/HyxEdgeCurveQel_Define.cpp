// The ways to define an edge curve.
#include "HyxEdgeCurve.h"
#include "HyxEdgeCurveGapUtil.h"
#include "HyxEdgeCurveQel.h"
#include "HyxInputChecks.h"
#include "HyxLinearMapX.h"
#include "HyxSetOfPointsMapX.h"

namespace {

using Input = HyxTalvexInputError;

[[noreturn]] void RaiseCurveTwice() { Input::Raise(Input::InvalidInputCurveSeveralTimesInEdgeCurve); }

// The copy of an adjusted mapping would lose its second curve.
void CheckMapping(const HyxMapX& mapping, const HyxCurve* reference) {
  if (mapping.IsAdjustedMapXType() || mapping.GetRefCurve() != reference)
    Input::Raise(Input::InvalidInputCurveDoesNotBelongToEdgeCurve);
  if (mapping.GetType() >= HyxMapX::SetOfPoints)
    HyxCheckCount("Number of couples", static_cast<const HyxSetOfPointsMapX&>(mapping).GetNbPoints(), 2);
}

}

void HyxEdgeCurveQel::Define(int count, const HyxMapX* const* mappings, double tolerance) {
  HyxCheckCount("Number of mappings", count, 1);
  HyxCheckPointer("Mappings", mappings);
  HyxCheckAtLeast("Tolerance", tolerance, 0);
  const HyxCurve* const reference = HyxCheckPointer("Mapping", mappings[0]).GetRefCurve();

  std::vector<Mapping> copies(1);   // the first is for the mapping of the reference curve
  std::vector<const HyxCurve*> curves{reference};
  for (int i = 0; i < count; ++i) {
    CheckMapping(HyxCheckPointer("Mapping", mappings[i]), reference);
    Mapping copy(mappings[i]->Duplicate());
    if (copy->GetCurve()) {
      curves.push_back(copy->GetCurve());
      copies.push_back(std::move(copy));
    } else {
      if (copies.front()) RaiseCurveTwice();
      copies.front() = std::move(copy);
    }
  }
  if (!copies.front()) copies.front() = std::make_unique<HyxMapX>(reference);
  CheckCurves(curves);
  Take(std::move(copies), tolerance, CheckedPiece(reference, reference->GetLimits()).range);
}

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
  std::vector<Mapping> mappings;
  mappings.push_back(std::make_unique<HyxMapX>(reference.curve));
  for (int i = 2; i <= count; ++i) {
    const Piece piece = CheckedPiece(curves[i], HyxCheckPointer("Limits", limits[i]));
    const short orientation = orientations[1] * orientations[i];
    mappings.push_back(CreateLinearMapping(reference, piece, orientation));
    MeasureGap(*mappings.back());
  }
  Take(std::move(mappings), tolerance, reference.range);
}

void HyxEdgeCurveQel::CheckCurves(std::span<const HyxCurve* const> curves) const {
  for (auto curve = curves.begin(); curve != curves.end(); ++curve) {
    CheckSupport("Curve", *curve);
    if (std::find(curves.begin(), curve, *curve) != curve) RaiseCurveTwice();
  }
}

HyxEdgeCurveQel::Piece HyxEdgeCurveQel::CheckedPiece(const HyxCurve* curve, const HyxCrvLimits& limits) const {
  const HyxArcs arcs = HyxCurveAsShape(*curve).GetArcs();
  return {curve, Clamped(RangeOf(limits, arcs), arcs.range, "Limits")};
}

HyxEdgeCurveQel::Mapping HyxEdgeCurveQel::CreateLinearMapping(const Piece& reference, const Piece& piece,
                                                              short orientation) const {
  const double epsilon = GetToleranceObject().ParametricEpsilon();
  for (const Piece& joined : {reference, piece})
    HyxCheckAtLeast("Range of a curve", joined.range.high - joined.range.low, epsilon);
  return std::make_unique<HyxLinearMapX>(reference.curve, reference.GetLimits(), piece.curve, piece.GetLimits(),
                                         /*maxGap=*/0, orientation);
}

double HyxEdgeCurveQel::MeasureGap(HyxMapX& mapping) const {
  const double gap = HyxEdgeCurveGapUtil::ComputeMaxGap(&mapping, nullptr, /*recursive=*/false);
  mapping.ForceMaxGap(std::max(gap, GetResolution()));
  return gap;
}

void HyxEdgeCurveQel::Take(std::vector<Mapping> mappings, double maxGap, const HyxRange& onReference) {
  const HyxCurve* const reference = mappings.front()->GetRefCurve();
  std::vector<const HyxGeometry*> supports;
  for (const Mapping& mapping : mappings) supports.push_back(mapping->GetCurve() ? mapping->GetCurve() : reference);
  _mappings = std::move(mappings);
  _referenceShape.emplace(*reference);
  _covered = FindCoveredRange();
  if (!(_covered.low < _covered.high)) CheckLimits({});
  InitLimits(_mappings.size() > 1 ? _covered : onReference);
  _maxGap = maxGap;

  for (const Mapping& mapping : _mappings) mapping->SetEdgeCurve(static_cast<HyxEdgeCurve*>(GetEmbeddedInterface()));
  _links.assign(supports.size(), {HyxCurveType, HyxSubscribe});
  SetLinks(supports);
}
