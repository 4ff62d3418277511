/*
 * Decides how each kind of transformation gets its images: by sharing an object, moving it in
 * place, copying it or bending it. The base class calls Analyse on the graph of links and then has
 * MakeImage called, supports first, for objects that still lack an image. What Analyse leaves in
 * the associations, such as invariance and counts of uses, is what MakeImage goes by. An Analyse
 * that returns early therefore also settles that nothing new is shared.
 */
#include "HyxTransfoStrategies.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxNonLinearTransfoSurface.h"
#include "HyxRefusal.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"

namespace {

constexpr unsigned pointSetType = 0x2000002;

bool StaysUnbent(const HyxIQelObject& object) {
  if (object.IsATypeOf(pointSetType)) return true;
  // Curves that lie on surfaces or edges are left out, since they have to follow the bent
  // surfaces.
  return object.IsATypeOf(HyxCurveType) && !object.IsATypeOf(HyxPCurveType) && !object.IsATypeOf(HyxEdgeCurveType);
}

// Such a surface can follow any move, by its own transformation.
bool IsTransformedSurface(const HyxIQelObject& object) {
  return object.IsATypeOf(HyxLinearTransfoSurfaceType) || object.IsATypeOf(HyxNonLinearTransfoSurfaceType);
}

}

void HyxTransfoDuplicate::Analyse(HyxLinkGraph& graph) {
  if (GetCode() == DuplicateAll || GetCode() == DuplicateAllAcross) return;
  if (!graph.HasLinks()) return;
  FindShared(graph, NoteUsedParts(graph));
}

// What an unmoved geometry is defined on may not be in the set, so the manager copies both.
void HyxTransfoDuplicate::MakeImage(HyxAssociation& association) {
  HyxIQelObject& object = *association.GetIn();
  // A shared object of another factory can't serve as its own image, so topology is cloned and
  // geometry comes from the unmoved copies.
  if (!IsShared(association)) CopyAndMove(association);
  else if (IsOfTarget(object)) Share(association);
  else if (IsTopology(object)) CopyUnmoved(association);
  else TakeImage(association, _manager.GetUnmoved(static_cast<HyxGeometry*>(&object)));
}

void HyxTransfoReplace::Analyse(HyxLinkGraph& graph) {
  // The counts are needed even without links, because IsFree compares them before anything is
  // moved in place.
  CountUses(graph);
  if (!graph.HasLinks()) return;
  // This notes which parts are used, and both steps below measure images against those.
  const std::vector<char> mayBeShared = NoteUsedParts(graph);
  CheckGivenImages(graph);
  FindShared(graph, mayBeShared);
}

void HyxTransfoReplace::MakeImage(HyxAssociation& association) {
  // Sharing is asked first, since a shared object can be free as well and would then be moved.
  if (IsShared(association)) Share(association);
  else if (CanMoveInPlace(association)) MoveInPlace(association);
  else CopyAndMove(association);
}

// What stays under its image can't be moved.
bool HyxTransfoReplace::CanMoveInPlace(const HyxAssociation& association) const {
  const HyxIQelObject& object = *association.GetIn();
  return IsFree(association) && IsOfTarget(object) && (NeedsLinks(object) || IsTransformedSurface(object));
}

bool HyxTransfoAffine::CanMoveInPlace(const HyxAssociation& association) const {
  const HyxIQelObject& object = *association.GetIn();
  return IsTransformedSurface(object) && IsFree(association) && IsOfTarget(object);
}

void HyxTransfoReplace::CheckGivenImages(const HyxLinkGraph& graph) const {
  for (const int i : graph.SupportsFirst()) {
    HyxAssociation& association = graph.AssociationOf(i);
    // If a curve is used from 0 to 10 and its image, with the same parameters, ends at 8, the run
    // is refused.
    if (association.IsImageGiven() && !HoldsUsedPart(association, *association.GetOut()))
      HyxRefuse("GeoObIntShortImage", "HyxTransfoManager::CheckBox", association.GetIn(), association.GetOut());
  }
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
  // Only the part noted as used is bent, or the whole surface if none was noted.
  HyxSurLimits limits = used ? *used : surface->GetLimits();
  // The surface may be a copy, so the limits must refer to its parameters and not to those of the
  // input.
  limits.SetReference(surface->GetParamReference());
  const HyxMathNonLinearTransformation* bend;
  _manager.GetMathNonLinearTransformation(bend);
  return HyxGeoFactoryProtected::GetFactoryProtectedInterface(_manager.GetFactory())
      ->CreateNonLinearTransfoSurface(const_cast<HyxMathNonLinearTransformation&>(*bend), surface, limits);
}
