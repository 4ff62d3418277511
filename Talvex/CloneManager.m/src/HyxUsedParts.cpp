#include "HyxUsedParts.h"
#include "HyxCrvLimits.h"
#include "HyxEdgeCurve.h"
#include "HyxFilletSurface.h"
#include "HyxPCurve.h"
#include "HyxPointOnEdgeCurve.h"
#include "HyxPointOnSurface.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"
#include <algorithm>
#include <ranges>

namespace {

// The kinds that use no part of a curve or of a surface below them. One that is neither here nor in NotePartOfCurve or
// NotePartOfSurface uses all within the limits.
constexpr HyxGeometricType usingNoCurve[] = {
    HyxSpecSurfaceType,   // asks the surface that it has computed
    HyxTopologyType       // the points at its ends tell what it uses
};
constexpr HyxGeometricType usingNoSurface[] = {
    HyxEdgeCurveType,   // its curves tell what it uses, and so do those around a face
    HyxTopologyType};

template <int count> bool IsAnyOf(const HyxIQelObject& object, const HyxGeometricType (&types)[count]) {
  return std::ranges::any_of(types, [&](HyxGeometricType type) { return object.IsATypeOf(type); });
}

bool IsClosed(const HyxIQelObject& object) {
  if (object.IsATypeOf(HyxCurveType)) return static_cast<const HyxCurve&>(object).IsClosed();
  if (!object.IsATypeOf(HyxSurfaceType)) return false;
  const auto& surface = static_cast<const HyxSurface&>(object);
  return surface.IsClosedU() || surface.IsClosedV();
}

// Tells for each wanted object that others use whether it closes. An edge curve does so with one of its curves, and may
// do so where these are left out.
std::vector<char> FindClosed(const HyxLinkGraph& graph, const std::vector<char>& areWanted) {
  std::vector<char> isUsed(graph.Size(), false), isClosed(graph.Size(), false);
  for (int i = 0; i < graph.Size(); ++i)
    for (const HyxLinkGraph::Link& link : graph.LinksOf(i)) isUsed[link.target] = areWanted[link.target];
  for (const int i : graph.SupportsFirst()) {
    if (!isUsed[i]) continue;
    const HyxIQelObject& object = *graph.AssociationOf(i).GetIn();
    const std::span<const HyxLinkGraph::Link> links = graph.LinksOf(i);
    const auto isOnClosed = [&](const HyxLinkGraph::Link& link) { return isClosed[link.target]; };
    const bool mayClose = links.empty() || std::ranges::any_of(links, isOnClosed);
    isClosed[i] = IsClosed(object) || (object.IsATypeOf(HyxEdgeCurveType) && mayClose);
  }
  return isClosed;
}

// What is used of a user itself: what its own users take, and all within its limits if it is an input or has no users.
template <class Geometry, class Limits>
Limits UsedPartOf(const Geometry& geometry, const Limits* takenByUsers, const HyxAssociation& association) {
  if (!takenByUsers) return geometry.GetLimits();
  Limits used = *takenByUsers;
  if (association.GetInputType() == HyxAssociation::Explicit) used.AddInside(geometry.GetLimits());
  return used;
}
HyxCrvLimits UsedPartOf(const HyxCurve& curve, const HyxAssociation& association) {
  const HyxCrvLimits* box;
  association.GetBoxW(box);
  return UsedPartOf(curve, box, association);
}
HyxSurLimits UsedPartOf(const HyxSurface& surface, const HyxAssociation& association) {
  const HyxSurLimits* box;
  association.GetBoxUV(box);
  return UsedPartOf(surface, box, association);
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
  } else if (user.IsATypeOf(HyxCurveType)) {   // it has the parameters of its support
    HyxCrvLimits used = UsedPartOf(static_cast<const HyxCurve&>(user), userAssociation);
    used.SetReference(support.GetParamReference());
    supportAssociation.AddToBoxW(used);
  } else if (!IsAnyOf(user, usingNoCurve)) {
    supportAssociation.AddToBoxW(support.GetLimits());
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
  } else if (user.IsATypeOf(HyxProcSurfaceType)) {   // its parameters are others
    supportAssociation.AddToBoxUV(support.GetLimits());
  } else if (user.IsATypeOf(HyxSurfaceType)) {
    // A fillet shares the parameters of one of its supports only.
    const bool isFillet = user.IsATypeOf(HyxFilletSurfaceType);
    if (isFillet && static_cast<const HyxFilletSurface&>(user).GetReferenceSurface() != &support) return;
    HyxSurLimits used = UsedPartOf(static_cast<const HyxSurface&>(user), userAssociation);
    used.SetReference(support.GetParamReference());
    supportAssociation.AddToBoxUV(used);
  } else if (!IsAnyOf(user, usingNoSurface)) {
    supportAssociation.AddToBoxUV(support.GetLimits());
  }
}

}

void HyxNoteUsedParts(const HyxLinkGraph& graph, const std::vector<char>& areWanted) {
  const std::vector<char> isClosed = FindClosed(graph, areWanted);
  for (const int i : graph.SupportsFirst() | std::views::reverse) {
    for (const HyxLinkGraph::Link& link : graph.LinksOf(i)) {
      if (!isClosed[link.target]) continue;
      HyxAssociation& support = graph.AssociationOf(link.target);
      if (support.GetIn()->IsATypeOf(HyxCurveType)) NotePartOfCurve(graph.AssociationOf(i), support);
      else NotePartOfSurface(graph.AssociationOf(i), support);
    }
  }
}

bool HyxHoldsUsedPart(const HyxCurve& curve, const HyxCrvLimits* used, HyxMathTransformation1D& map,
                      const HyxTolerance& tolerance) {
  if (!used || (!curve.IsClosed() && !curve.IsATypeOf(HyxEdgeCurveType))) return true;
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
