#include "HyxTransfoStrategies.h"
#include "HyxCurve.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxNonLinearTransfoSurface.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"
#include "HyxTalvexError.h"
#include "HyxUsedParts.h"
#include <algorithm>

namespace {

constexpr unsigned pointSetType = 0x2000002;

bool StaysUnbent(const HyxIQelObject& object) {
  if (object.IsATypeOf(pointSetType)) return true;
  return object.IsATypeOf(HyxCurveType) && !object.IsATypeOf(HyxPCurveType) && !object.IsATypeOf(HyxEdgeCurveType);
}

bool IsIdentity(const HyxMathTransformation2D& map) {
  const HyxMathTransformation2D identity;
  return std::ranges::equal(map.c, identity.c,
                            [](double a, double b) { return std::abs(a - b) <= HyxTolerance::UnitEpsilon(); });
}

}

void HyxTransfoDuplicate::Analyse(HyxLinkGraph& graph) {
  if (GetCode() == DuplicateAll || GetCode() == DuplicateAllAcross) return;
  if (GetCode() == ReplaceAcross) CountUses(graph);
  if (!graph.HasLinks()) return;
  NoteUsedParts(graph);
  FindShared(graph);
}

void HyxTransfoDuplicate::MakeImage(HyxAssociation& association) {
  if (!IsShared(association)) CopyAndMove(association);
  else if (IsOfTarget(*association.GetIn())) Share(association);
  else CopyUnmoved(association);
}

void HyxTransfoReplace::Analyse(HyxLinkGraph& graph) {
  CountUses(graph);
  if (!graph.HasLinks()) return;
  NoteUsedParts(graph);
  CheckGivenImages(graph);
  FindShared(graph);
}

void HyxTransfoReplace::MakeImage(HyxAssociation& association) {
  if (IsShared(association)) Share(association);
  else if (CanMoveInPlace(association)) MoveInPlace(association);
  else CopyAndMove(association);
}

// What stays under its image can't be moved.
bool HyxTransfoReplace::CanMoveInPlace(const HyxAssociation& association) const {
  const HyxIQelObject& object = *association.GetIn();
  return IsFree(association) && IsOfTarget(object) && NeedsLinks(object);
}

bool HyxTransfoAffine::CanMoveInPlace(const HyxAssociation& association) const {
  const HyxIQelObject& object = *association.GetIn();
  const bool isImage =
      object.IsATypeOf(HyxLinearTransfoSurfaceType) || object.IsATypeOf(HyxNonLinearTransfoSurfaceType);
  return isImage && IsFree(association) && IsOfTarget(object);
}

void HyxTransfoReplace::CheckGivenImages(const HyxLinkGraph& graph) const {
  for (const int i : graph.SupportsFirst()) {
    const HyxAssociation& association = graph.AssociationOf(i);
    if (association.IsImageGiven() && !HoldsUsedPart(association))
      HyxTalvexInternalError::Raise(HyxTalvexInternalError::InvalidMethodCall, "HyxTransfoManager::CheckBox");
  }
}

// Whether an image from the user holds what the set uses of its source. A source that stays as it is always does.
bool HyxTransfoReplace::HoldsUsedPart(const HyxAssociation& association) const {
  const HyxIQelObject& image = *association.GetOut();
  if (image.IsATypeOf(HyxSurfaceType)) {
    const HyxSurLimits* used;
    const HyxMathTransformation2D* map;
    association.GetBoxUV(used);
    association.GetTransfoUV(map);
    if (&image == association.GetIn() && (!map || IsIdentity(*map))) return true;
    HyxMathTransformation2D turned = map ? *map : HyxMathTransformation2D();
    return HyxHoldsUsedPart(static_cast<const HyxSurface&>(image), used, turned, GetTolerance());
  }
  if (!image.IsATypeOf(HyxCurveType)) return true;
  const HyxCrvLimits* used;
  const HyxMathTransformation1D* map;
  association.GetBoxW(used);
  association.GetTransfoW(map);
  HyxMathTransformation1D turned = map ? *map : HyxMathTransformation1D();
  return HyxHoldsUsedPart(static_cast<const HyxCurve&>(image), used, turned, GetTolerance());
}

bool HyxTransfoNonLinear::NeedsLinks(const HyxIQelObject& object) const {
  return !StaysUnbent(object) && !object.IsATypeOf(HyxSurfaceType);
}

void HyxTransfoNonLinear::MakeImage(HyxAssociation& association) {
  HyxIQelObject& object = *association.GetIn();
  if (object.IsATypeOf(HyxSurfaceType)) TakeImage(association, Bend(association));
  else if (!StaysUnbent(object)) CopyAndMove(association);
  else if (IsOfTarget(object)) Share(association);
  else TakeImage(association, _manager.GetUnmoved(static_cast<HyxGeometry*>(&object)));
}

HyxIQelObject* HyxTransfoNonLinear::Bend(const HyxAssociation& association) const {
  auto* const surface = static_cast<HyxSurface*>(_manager.GetUnmoved(static_cast<HyxGeometry*>(association.GetIn())));
  const HyxSurLimits* used;
  association.GetBoxUV(used);
  HyxSurLimits limits = used ? *used : surface->GetLimits();
  limits.SetReference(surface->GetParamReference());
  const HyxMathNonLinearTransformation* bend;
  _manager.GetMathNonLinearTransformation(bend);
  return HyxGeoFactoryProtected::GetFactoryProtectedInterface(_manager.GetFactory())
      ->CreateNonLinearTransfoSurface(const_cast<HyxMathNonLinearTransformation&>(*bend), surface, limits);
}
