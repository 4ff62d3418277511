#include "HyxTransfoUnknown.h"
#include "HyxCrvLimits.h"
#include "HyxCurve.h"
#include "HyxExtCloneManager.h"
#include "HyxQelObject.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"
#include "HyxUsedParts.h"
#include <algorithm>
#include <ranges>

namespace {

// Whether the parameters of an input run the same way on its image, scaled or shifted at most.
bool KeepsDirections(const HyxAssociation& support) {
  const HyxMathTransformation1D* onCurve = nullptr;
  const HyxMathTransformation2D* onSurface = nullptr;
  if (support.GetIn()->IsATypeOf(HyxCurveType)) support.GetTransfoW(onCurve);
  if (support.GetIn()->IsATypeOf(HyxSurfaceType)) support.GetTransfoUV(onSurface);
  if (onCurve) return onCurve->a > 0;
  if (!onSurface) return true;
  const auto& c = onSurface->c;
  return std::hypot(c[1], c[2]) <= HyxTolerance::UnitEpsilon() * std::min(c[0], c[3]);
}

// Whether a support that looks the same after the transformation can stay under an object that moves. Points, curves on
// surfaces and procedural surfaces take another place on it. All other curves and surfaces have its parameters, and
// would be turned over where these run the other way. An orientable shows the support as it is, with its limits.
bool CanStayUnder(const HyxIQelObject& user, const HyxAssociation& support) {
  if (support.HasEqualParameters()) return true;
  if (user.IsATypeOf(HyxOrientableType)) return false;
  const bool isCurveOnCurve = user.IsATypeOf(HyxCurveType) && support.GetIn()->IsATypeOf(HyxCurveType);
  const bool isSurface = user.IsATypeOf(HyxSurfaceType) && !user.IsATypeOf(HyxProcSurfaceType);
  return KeepsDirections(support) || (!isCurveOnCurve && !isSurface);
}

}

void HyxTransfoUnknown::Run(const std::vector<int>& objects) {
  const auto addLinked = [&](HyxIQelObject* object) -> HyxAssociation& {
    return _manager.Enter(object, _manager.Associate(object, /*isLinked=*/true));
  };
  const auto needsLinks = [&](const HyxIQelObject* object) { return NeedsLinks(*object); };
  HyxLinkGraph graph(*_manager._map, objects, addLinked, needsLinks);
  if (graph.HasLostImages()) _manager.ForgetUnmovedCopies();   // the new ones show the objects as they are by now
  _manager.GetCloneExtension().SetHasFormerImages(graph.HasImages());
  Analyse(graph);
  // What no longer is its own image needs a new one, and so may what it is defined on.
  if (!graph.IsComplete()) return Run(objects);
  for (const int i : graph.SupportsFirst()) {
    HyxAssociation& association = graph.AssociationOf(i);
    if (!association.GetIn()->IsNull()) ComputeImage(association);   // a listener may have removed it meanwhile
  }
}

HyxIQelObject* HyxTransfoUnknown::ComputeImage(HyxAssociation& association) {
  if (association.GetOut()) return association.GetOut();
  // Unless the object tells otherwise, a new image has its parameters, whatever an earlier image had.
  if (!IsShared(association)) association.Reset(HyxAssociation::ResetAnswers);
  MakeImage(association);
  _manager.NoteImageOfCurve(association);
  return association.GetOut();
}

bool HyxTransfoUnknown::NeedsLinks(const HyxIQelObject& object) const {
  return !object.IsQelKb()->LeavesSupports(_manager);
}

void HyxTransfoUnknown::Share(HyxAssociation& association) {
  _manager.NoteNewImage(association, association.GetIn());
  association.SetModification(HyxAssociation::No);
}
void HyxTransfoUnknown::CopyUnmoved(HyxAssociation& association) {
  _manager.NoteNewImage(association, association.GetIn()->Clone(_manager));
}
void HyxTransfoUnknown::CopyAndMove(HyxAssociation& association) {
  if (!association.GetIn()->IsATypeOf(HyxGeometryType)) return CopyUnmoved(association);
  auto* const geometry = static_cast<HyxGeometry*>(association.GetIn());
  _manager.NoteNewImage(association, geometry->CloneAndMove3D(_manager));
}
void HyxTransfoUnknown::MoveInPlace(HyxAssociation& association) {
  auto* const geometry = static_cast<HyxGeometry*>(association.GetIn());
  geometry->Move3D(_manager);
  _manager.NoteNewImage(association, geometry);
}

void HyxTransfoUnknown::TakeImage(HyxAssociation& association, HyxIQelObject* image) {
  _manager.NoteNewImage(association, image);
}

// Nothing is shared that stands on moved objects only. Whether such an object closes may take long to find out, so
// nobody asks.
std::vector<char> HyxTransfoUnknown::NoteUsedParts(const HyxLinkGraph& graph) const {
  std::vector<char> areWanted(graph.Size(), false);
  for (const int i : graph.SupportsFirst()) {
    HyxAssociation& association = graph.AssociationOf(i);
    const std::span<const HyxLinkGraph::Link> links = graph.LinksOf(i);
    if (association.GetOut()) areWanted[i] = true;
    else if (!links.empty())
      areWanted[i] = std::ranges::any_of(links, [&](const HyxLinkGraph::Link& link) { return areWanted[link.target]; });
    else areWanted[i] = association.GetInputType() == HyxAssociation::Linked && IsInvariant(association);
  }
  const std::vector<char> mayBeShared = areWanted;
  for (const int i : graph.SupportsFirst() | std::views::reverse)
    for (const HyxLinkGraph::Link& link : graph.LinksOf(i)) areWanted[link.target] |= areWanted[i];
  HyxNoteUsedParts(graph, areWanted);
  return mayBeShared;
}

void HyxTransfoUnknown::FindShared(HyxLinkGraph& graph, const std::vector<char>& mayBeShared) {
  // This run may use more of an object than the one that has shared it.
  for (const int i : graph.SupportsFirst()) {
    HyxAssociation& association = graph.AssociationOf(i);
    if (WasShared(association) && !HoldsUsedPart(association, *association.GetIn())) Unshare(association);
  }
  std::vector<char> isMoved(graph.Size(), false);
  const auto isOnMoved = [&](int i) {
    return std::ranges::any_of(graph.LinksOf(i),
                               [&](const HyxLinkGraph::Link& link) { return !link.isLoose && isMoved[link.target]; });
  };
  for (const int i : graph.SupportsFirst()) {
    HyxAssociation& association = graph.AssociationOf(i);
    if (association.GetOut()) isMoved[i] = association.GetModification() != HyxAssociation::No;
    else if (association.GetInputType() == HyxAssociation::Explicit) isMoved[i] = true;
    else if (association.GetInvariance() == HyxAssociation::No) isMoved[i] = true;   // it was unshared
    else if (!mayBeShared[i]) isMoved[i] = true;
    else if (graph.LinksOf(i).empty()) isMoved[i] = !HoldsUsedPart(association, *association.GetIn());
    else isMoved[i] = isOnMoved(i) || !IsInvariant(association);
  }
  do graph.SpreadNeed(isMoved);
  while (MoveTurnedBases(graph, isMoved));
  if (!graph.IsComplete()) return;   // all is decided anew, with another graph
  for (const int i : graph.SupportsFirst()) {
    HyxAssociation& association = graph.AssociationOf(i);
    if (association.GetOut()) continue;
    if (isMoved[i]) association.Reset(HyxAssociation::ResetAnswers);
    else association.SetInvariance(HyxAssociation::Yes);
  }
}

bool HyxTransfoUnknown::MoveTurnedBases(const HyxLinkGraph& graph, std::vector<char>& isMoved) const {
  bool hasMoved = false;
  for (const int i : graph.SupportsFirst() | std::views::reverse) {
    if (!isMoved[i]) continue;
    const HyxIQelObject& object = *graph.AssociationOf(i).GetIn();
    for (const HyxLinkGraph::Link& link : graph.LinksOf(i)) {
      HyxAssociation& support = graph.AssociationOf(link.target);
      if (CanStayUnder(object, support)) continue;
      if (WasShared(support)) Unshare(support);
      if (isMoved[link.target] || support.GetOut()) continue;
      isMoved[link.target] = hasMoved = true;
    }
  }
  return hasMoved;
}

bool HyxTransfoUnknown::IsShared(const HyxAssociation& association) const {
  return association.GetInputType() == HyxAssociation::Linked && association.GetInvariance() == HyxAssociation::Yes;
}

bool HyxTransfoUnknown::WasShared(const HyxAssociation& association) const {
  return association.GetOut() && IsShared(association);
}

void HyxTransfoUnknown::Unshare(HyxAssociation& unfit) const {
  HyxListPtrHyxIQelObject supports;
  std::vector<HyxAssociation*> waiting{&unfit};
  while (!waiting.empty()) {
    HyxAssociation& association = *waiting.back();
    waiting.pop_back();
    association.GiveImage(nullptr);
    association.SetInvariance(HyxAssociation::No);
    association.GetIn()->GetLinks(supports, HyxQelDirectLinks);
    for (const HyxIQelObject* const support : supports) {
      HyxAssociation* const known = _manager._map->Locate(support);
      if (known && WasShared(*known) && !HoldsWhole(*known)) waiting.push_back(known);
    }
  }
}

bool HyxTransfoUnknown::HoldsWhole(HyxAssociation& association) const {
  const HyxIQelObject& object = *association.GetIn();
  if (!KeepsDirections(association)) return false;
  if (object.IsATypeOf(HyxSurfaceType)) {
    association.AddToBoxUV(static_cast<const HyxSurface&>(object).GetLimits());
  } else if (object.IsATypeOf(HyxCurveType)) {
    association.AddToBoxW(static_cast<const HyxCurve&>(object).GetLimits());
  }
  return HoldsUsedPart(association, object);
}

bool HyxTransfoUnknown::IsInvariant(HyxAssociation& association) const {
  const HyxIQelObject& object = *association.GetIn();
  if (!_manager._checksInvariance) return false;
  if (IsTopology(object)) return _manager.IsIdentity() && IsReplacing() && object.IsModifiable();
  return object.IsQelKb()->StaysInPlace(_manager) && HoldsUsedPart(association, object);
}

// What stays where it is always does.
bool HyxTransfoUnknown::HoldsUsedPart(HyxAssociation& association, const HyxIQelObject& image) const {
  if (&image == association.GetIn() && association.HasEqualParameters()) return true;
  if (image.IsATypeOf(HyxSurfaceType)) {
    const HyxSurLimits* used;
    const HyxMathTransformation2D* map;
    association.GetBoxUV(used);
    association.GetTransfoUV(map);
    HyxMathTransformation2D turned = map ? *map : HyxMathTransformation2D();
    if (!HyxHoldsUsedPart(static_cast<const HyxSurface&>(image), used, turned, GetTolerance())) return false;
    association.SetTransfoUV(turned);
  } else if (image.IsATypeOf(HyxCurveType)) {
    const HyxCrvLimits* used;
    const HyxMathTransformation1D* map;
    association.GetBoxW(used);
    association.GetTransfoW(map);
    HyxMathTransformation1D turned = map ? *map : HyxMathTransformation1D();
    if (!HyxHoldsUsedPart(static_cast<const HyxCurve&>(image), used, turned, GetTolerance())) return false;
    association.SetTransfoW(turned);
  }
  return true;
}

// Users come first, since they must be free for a support to be.
void HyxTransfoUnknown::CountUses(const HyxLinkGraph& graph) {
  for (const int i : graph.SupportsFirst()) {
    HyxAssociation& association = graph.AssociationOf(i);
    if (!association.GetOut()) association.Reset(HyxAssociation::ResetCounts);
  }
  // What serves as an image stays where it is, even if it is to be moved itself.
  for (const int i : graph.SupportsFirst()) {
    const HyxAssociation& association = graph.AssociationOf(i);
    const bool hasOtherImage = association.GetOut() && association.GetOut() != association.GetIn();
    HyxAssociation* const ofImage = hasOtherImage ? _manager._map->Locate(association.GetOut()) : nullptr;
    if (ofImage) ofImage->NoteUseOutside();
  }
  for (const int i : graph.SupportsFirst() | std::views::reverse) {
    const std::span<const HyxLinkGraph::Link> links = graph.LinksOf(i);
    if (links.empty() || !IsFree(graph.AssociationOf(i))) continue;
    for (const HyxLinkGraph::Link& link : links) graph.AssociationOf(link.target).IncreaseCount();
  }
}

bool HyxTransfoUnknown::IsFree(const HyxAssociation& association) const {
  const HyxIQelObject& object = *association.GetIn();
  if (association.GetCount() != association.GetUseCount() || !object.IsModifiable()) return false;
  return association.GetInputType() == HyxAssociation::Explicit || !object.IsExplicit();
}

bool HyxTransfoUnknown::IsOfTarget(const HyxIQelObject& object) const {
  return object.GetContainer(0, HyxQelImplicit) == _manager.GetFactory();
}

bool HyxTransfoUnknown::IsTopology(const HyxIQelObject& object) {
  return object.IsATypeOf(HyxBodyType) || object.IsATypeOf(HyxCellType) || object.IsATypeOf(HyxDomainType);
}

const HyxTolerance& HyxTransfoUnknown::GetTolerance() const { return _manager.GetToleranceObject(); }
