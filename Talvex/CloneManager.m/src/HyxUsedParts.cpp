#include "HyxUsedParts.h"
#include "HyxCrvLimits.h"
#include "HyxEdgeCurve.h"
#include "HyxEdgeCurveIterator.h"
#include "HyxFilletSurface.h"
#include "HyxPCurve.h"
#include "HyxPointOnEdgeCurve.h"
#include "HyxPointOnSurface.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"
#include <ranges>

namespace {

bool IsClosed(const HyxCurve& curve) {
  if (curve.IsClosed()) return true;
  HyxEdgeCurveIterator curves(HyxAsEdgeCurve(&curve));
  while (const HyxCurve* const each = curves.Next())
    if (each->IsClosed()) return true;
  return false;
}

bool IsClosed(const HyxIQelObject& object) {
  if (object.IsATypeOf(HyxCurveType)) return IsClosed(static_cast<const HyxCurve&>(object));
  if (!object.IsATypeOf(HyxSurfaceType)) return false;
  const auto& surface = static_cast<const HyxSurface&>(object);
  return surface.IsClosedU() || surface.IsClosedV();
}

// What is used of a user itself: all within its limits, unless its own users take less.
HyxCrvLimits UsedPartOf(const HyxCurve& curve, const HyxAssociation& association) {
  const HyxCrvLimits* box;
  association.GetBoxW(box);
  return box ? *box : curve.GetLimits();
}
HyxSurLimits UsedPartOf(const HyxSurface& surface, const HyxAssociation& association) {
  const HyxSurLimits* box;
  association.GetBoxUV(box);
  return box ? *box : surface.GetLimits();
}

void NotePartOfCurve(const HyxAssociation& userAssociation, HyxAssociation& supportAssociation) {
  const HyxIQelObject& user = *userAssociation.GetIn();
  const auto& support = static_cast<const HyxCurve&>(*supportAssociation.GetIn());
  if (user.IsATypeOf(HyxPointOnCurveType)) {
    HyxCrvParam position;
    if (user.IsATypeOf(HyxPointOnEdgeCurveType))
      static_cast<const HyxPointOnEdgeCurve&>(user).GetParam(&support, position);
    else static_cast<const HyxPointOnCurve&>(user).GetParam(position);
    supportAssociation.AddToBoxW(position);
  } else if (const HyxEdgeCurve* const edge =
                 user.IsATypeOf(HyxEdgeCurveType) ? static_cast<const HyxEdgeCurve*>(&user) : nullptr) {
    const HyxCrvLimits used = UsedPartOf(*edge, userAssociation);
    if (used.IsEmpty()) return;
    for (const HyxCrvParam& end : {used.GetStartParam(), used.GetEndParam()}) {
      HyxCrvParam position;
      edge->GetEquivalentParam(end, edge, &support, position);
      supportAssociation.AddToBoxW(position);
    }
  } else if (user.IsATypeOf(HyxRevolutionSurfaceType) || user.IsATypeOf(HyxTabulatedCylinderType)) {
    double lowU, lowV, highU, highV;
    static_cast<const HyxSurface&>(user).GetLimits().GetExtremities(lowU, lowV, highU, highV);
    supportAssociation.AddToBoxW(HyxCrvLimits(lowU, highU, support.GetParamReference()));
  }
}

void NotePartOfSurface(const HyxAssociation& userAssociation, HyxAssociation& supportAssociation) {
  const HyxIQelObject& user = *userAssociation.GetIn();
  const auto& support = static_cast<const HyxSurface&>(*supportAssociation.GetIn());
  if (user.IsATypeOf(HyxPointOnSurfaceType)) {
    HyxSurParam position;
    static_cast<const HyxPointOnSurface&>(user).GetParam(position);
    supportAssociation.AddToBoxUV(position);
  } else if (user.IsATypeOf(HyxPCurveType)) {
    const auto& curve = static_cast<const HyxPCurve&>(user);
    HyxSurLimits covered;
    curve.GetBoundingBoxUV(curve.GetLimits(), covered);
    if (!covered.IsEmpty()) supportAssociation.AddToBoxUV(covered);
  } else if (user.IsATypeOf(HyxSurfaceType)) {
    // A fillet shares the parameters of one of its supports only.
    const bool isFillet = user.IsATypeOf(HyxFilletSurfaceType);
    if (isFillet && static_cast<const HyxFilletSurface&>(user).GetReferenceSurface() != &support) return;
    HyxSurLimits used = UsedPartOf(static_cast<const HyxSurface&>(user), userAssociation);
    used.SetReference(support.GetParamReference());
    supportAssociation.AddToBoxUV(used);
  }
}

}

void HyxNoteUsedParts(const HyxLinkGraph& graph) {
  enum Closure : char { NotAsked, Open, Closed };
  std::vector<Closure> closures;   // by position in the map, since many objects may use one support
  for (const int i : graph.SupportsFirst() | std::views::reverse) {
    const std::span<const HyxLinkGraph::Link> links = graph.LinksOf(i);
    if (!links.empty() && closures.empty()) closures.resize(graph.Size(), NotAsked);
    for (const HyxLinkGraph::Link& link : links) {
      HyxAssociation& support = graph.AssociationOf(link.target);
      Closure& closure = closures[link.target];
      if (closure == NotAsked) closure = IsClosed(*support.GetIn()) ? Closed : Open;
      if (closure == Open) continue;
      if (support.GetIn()->IsATypeOf(HyxCurveType)) NotePartOfCurve(graph.AssociationOf(i), support);
      else NotePartOfSurface(graph.AssociationOf(i), support);
    }
  }
}

bool HyxHoldsUsedPart(const HyxCurve& curve, const HyxCrvLimits* used, HyxMathTransformation1D& map,
                      const HyxTolerance& tolerance) {
  if (!used || !IsClosed(curve)) return true;
  const HyxCrvLimits whole = curve.GetMaxLimits();
  const double period = whole.GetHighParam() - whole.GetLowParam();
  return curve.GetLimits().IsContaining(*used, map, period, tolerance.ParametricEpsilon());
}

bool HyxHoldsUsedPart(const HyxSurface& surface, const HyxSurLimits* used, HyxMathTransformation2D& map,
                      const HyxTolerance& tolerance) {
  const bool isClosedU = surface.IsClosedU(), isClosedV = surface.IsClosedV();
  if (!used || (!isClosedU && !isClosedV)) return true;
  double lowU, lowV, highU, highV;
  surface.GetMaxLimits().GetExtremities(lowU, lowV, highU, highV);
  const double periodU = isClosedU ? highU - lowU : 0, periodV = isClosedV ? highV - lowV : 0;
  // In a direction that doesn't close, the middle stands for the whole part.
  double middleU, middleV;
  used->GetExtremities(lowU, lowV, highU, highV);
  used->GetMiddle(middleU, middleV);
  const HyxMathPoint2D low(isClosedU ? lowU : middleU, isClosedV ? lowV : middleV);
  const HyxMathPoint2D high(isClosedU ? highU : middleU, isClosedV ? highV : middleV);
  const HyxSurLimits tested(low, high, used->GetReference(), HyxVerificationOff);
  return surface.GetLimits().IsContaining(tested, map, periodU, periodV, tolerance.ParametricEpsilon());
}
