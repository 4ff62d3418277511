#include "HyxTransfoUnknown.h"
#include "HyxCurve.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxPCurve.h"
#include "HyxQelnull.h"
#include "HyxSurface.h"
#include <ranges>

void HyxTransfoUnknown::Run(const std::vector<int>& inputs) {
  HyxLinkGraph graph(*_manager._map);
  const auto addLinked = [&](HyxIQelObject* object) {
    _manager.Enter(object, _manager.Associate(object, nullptr, /*isLinked=*/true));
  };
  for (const int i : inputs) graph.Add(i, addLinked);
  FindShared(graph);
  CountUses(graph);
  for (const int i : graph.SupportsFirst()) ComputeImage(graph.AssociationOf(i));
}

void HyxTransfoUnknown::FindShared(const HyxLinkGraph& graph) {
  std::vector<char> isMoved(_manager._map->Size(), false);
  for (const int i : graph.SupportsFirst()) {
    HyxAssociation& association = graph.AssociationOf(i);
    const bool isOnMoved =
        std::ranges::any_of(graph.LinksOf(i), [&](const auto& link) { return isMoved[link.target]; });
    isMoved[i] = association.GetOut()                                     ? association.GetOut() != association.GetIn()
                 : association.GetInputType() == HyxAssociation::Explicit ? true
                                                                          : isOnMoved || !IsInvariant(association);
  }
  graph.SpreadNeed(isMoved);
  for (const int i : graph.SupportsFirst()) graph.AssociationOf(i).SetInvariance(!isMoved[i]);
}

bool HyxTransfoUnknown::IsInvariant(HyxAssociation& association) const {
  if (!_checksInvariance || !_manager._transformation) return false;
  const HyxMathTransformation& transformation = *_manager._transformation;
  HyxIQelObject* const object = association.GetIn();
  if (object->IsATypeOf(HyxSurfaceType)) {
    HyxMathTransformation2D map;
    if (!static_cast<HyxSurface*>(object)->IsInvariant(transformation, &map)) return false;
    association.SetTransfoUV(map);
    return true;
  }
  if (object->IsATypeOf(HyxPCurveType)) {
    auto* const curve = static_cast<HyxPCurve*>(object);
    const HyxMathTransformation2D* onSurface = nullptr;
    _manager._map->Locate(curve->GetSurface())->GetTransfoUV(onSurface);
    HyxMathTransformation1D map;
    if (!onSurface || !curve->IsInvariant(*onSurface, &map)) return false;
    association.SetTransfoW(map);
    return true;
  }
  if (object->IsATypeOf(HyxCurveType)) {
    HyxMathTransformation1D map;
    if (!static_cast<HyxCurve*>(object)->IsInvariant(transformation, &map)) return false;
    association.SetTransfoW(map);
    return true;
  }
  return _manager.IsIdentity() && object->IsATypeOf(HyxPointType);
}

// A support may be moved in place when all its users are. These come first here.
void HyxTransfoUnknown::CountUses(const HyxLinkGraph& graph) {
  if (_strategy != ReplaceSimilar && _strategy != ReplaceAffine) return;
  for (const int i : graph.SupportsFirst() | std::views::reverse)
    if (CanMoveInPlace(graph.AssociationOf(i)))
      for (const HyxLinkGraph::Link& link : graph.LinksOf(i)) graph.AssociationOf(link.target).IncreaseCount();
}

bool HyxTransfoUnknown::CanMoveInPlace(const HyxAssociation& association) const {
  const HyxIQelObject& object = *association.GetIn();
  if (association.GetOut() || IsShared(association) || association.GetCount() != association.GetUseCount())
    return false;
  if (association.GetInputType() == HyxAssociation::Linked && object.IsExplicit()) return false;
  if (_strategy == ReplaceAffine && !object.IsATypeOf(HyxLinearTransfoSurfaceType) &&
      !object.IsATypeOf(HyxNonLinearTransfoSurfaceType))
    return false;
  return object.IsModifiable();
}

bool HyxTransfoUnknown::IsShared(const HyxAssociation& association) const {
  return association.GetInputType() == HyxAssociation::Linked && association.GetInvariance() == HyxAssociation::Yes;
}

HyxIQelObject* HyxTransfoUnknown::ComputeImage(HyxAssociation& association) {
  if (association.GetOut()) return association.GetOut();
  auto* const object = static_cast<HyxGeometry*>(association.GetIn());
  const bool isReplacing = _strategy == ReplaceSimilar || _strategy == ReplaceAffine;
  if (IsShared(association) && (isReplacing || _strategy == Duplicate)) {
    association.SetOut(object);
    association.SetModification(HyxAssociation::No);
  } else if (IsShared(association)) {
    _manager.NoteNewImage(association, object->Clone(_manager));
  } else if (isReplacing && CanMoveInPlace(association)) {
    object->Move3D(_manager);
    association.SetOut(object);
  } else {
    _manager.NoteNewImage(association, object->CloneAndMove3D(_manager));
  }
  return association.GetOut();
}
