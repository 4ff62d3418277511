/*
 * Counts who uses an object and finds out what the object uses. References between objects have a
 * count of their own beside the plain reference count, and when it falls to 0 an implicit object
 * may leave its container. Strong and weak topological links are counted apart, in the dynamic
 * object. The links to other objects come from GetLinksQel, which is followed step by step to
 * collect all dependencies or to fill a graph. Small counts live in the object's flags, and the
 * dynamic object is freed once it has become useless.
 */
#include "HyxGeometry.h"
#include "HyxGuards.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelContainer.h"
#include "HyxQelDebug.h"
#include "HyxQelDynObject.h"
#include "HyxQelGraph.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelName.h"
#include "HyxQelObject.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include "HyxTalvexError.h"
#include <deque>
#include <unordered_set>

namespace {

// Each thread has its own mode. SetReleaseReference answers the former one, so that a caller can
// put it back afterwards.
constinit thread_local HyxQelWhenRemoved whenRemoved = HyxQelRemoveRemovable;

constexpr short frozenNode = 2;          // an answer of HyxQelGraph::IsNode
constexpr int incrementalTestMode = 2;   // an answer of HyxQelDebug::IsIncrementalStreamActivated

HyxQelObject& RequireObject(const HyxIQelObject* interface) {
  HyxQelObject* const object = HyxQelObject::GetImpl(interface);
  if (!object) HyxQelnull();
  return *object;
}

HyxIQelObject& RequireInterface(const HyxQelObject* object) {
  if (!object || !object->GetInterface()) HyxQelnull();
  return *static_cast<HyxIQelObject*>(object->GetInterface());
}

// The test of incremental saves on a single operator counts an explicit object as deleted once nothing refers to it.
void NoteUnusedForTest(const HyxQelObject& object, HyxQelIncrementalStreamGlobalData* incremental) {
  if (!incremental || !incremental->IsSingleOperatorTestMode()) return;
  if (HyxQelDebug::IsIncrementalStreamActivated() != incrementalTestMode) return;
  incremental->AppendDeletedTag(object.GetPersistentTag());
  HyxQelOutput::GetOut() << "SingleOpExplicitObjectUseCount0\n";
}

[[noreturn]] void RaiseNoSharpness(const char* operation) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::InvalidMethodCall, operation);
}

}

// One of the two kinds of topological links.
struct HyxQelObject::TopoLinks {
  static constexpr unsigned short sticky = 0xFFFF;    // a count that has reached this never changes again
  static constexpr unsigned countless = 0xFFFFFFFF;   // what is answered for such a count
  static const TopoLinks strong, weak;

  // The topology serves only for this check. It is not stored, so a link has to be deleted as
  // often as it was added.
  static HyxQelObject& Check(const HyxIQelObject* interface, const void* topology) {
    if (HyxQelNameBadAddressKb(interface) || !topology) HyxQelnull();
    return RequireObject(interface);
  }

  void Add(HyxQelObject& object) const {
    unsigned short& links = object.RequireDynObject().*count;
    // A count of 65534 still goes up to 65535; from then on neither Add nor Delete changes it.
    if (links != sticky) ++links;
    object.SetFlag(flag, true);
  }

  void Delete(HyxQelObject& object) const {
    // A removed object may have lost its dynamic object already, and with it the counts, so late
    // deletions are accepted. For any other object a deletion without a counted link ends in
    // HyxQelnull.
    if (object.IsRemoved() && !object._DynObject) return;
    if (!object._DynObject || object._DynObject->*count == 0) HyxQelnull();
    unsigned short& links = object._DynObject->*count;
    if (links == sticky) return;
    --links;
    if (links > 0) return;
    // The flag is set exactly while links are counted. The dynamic object may go in the next call,
    // so `links` must not be used after it.
    object.SetFlag(flag, false);
    object.FreeIfUselessDynObject();
  }

  unsigned Count(const HyxIQelObject* interface) const {
    if (HyxQelNameBadAddressKb(interface)) HyxQelnull();
    const HyxQelObject* const object = interface->IsQelKb();
    // No object, a removed one and one without a dynamic object all answer 0.
    if (!object || object->IsRemoved() || !object->_DynObject) return 0;
    return object->_DynObject->*count == sticky ? countless : object->_DynObject->*count;
  }

  Flag flag;
  // Chooses the counter in the dynamic object, so that the same code serves both kinds of links.
  unsigned short HyxQelDynObject::*count;
};
constinit const HyxQelObject::TopoLinks HyxQelObject::TopoLinks::strong{StrongTopoLinksFlag,
                                                                        &HyxQelDynObject::_StrongTopoLinks};
constinit const HyxQelObject::TopoLinks HyxQelObject::TopoLinks::weak{WeakTopoLinksFlag,
                                                                      &HyxQelDynObject::_WeakTopoLinks};

unsigned long HyxQelObject::HyxAddRefFrom(void* holder, unsigned char lock) {
  if (!holder) HyxQelnull();
  auto kept = HyxKeep(this);   // given back when it can't be locked
  if (lock == 1) LockEquation(holder);
  // Passes the reference on to the caller, who gives it back with HyxReleaseFrom.
  return kept.release()->_RefCount;
}

unsigned long HyxQelObject::HyxReleaseFrom(void* holder, unsigned char unlock) {
  if (!holder) HyxQelnull();
  // Unlocked first, as Release may end the object.
  if (unlock == 1) UnLockEquation(holder);
  return Release();
}

unsigned HyxQelObject::AddReference(HyxIQelObject* holder) {
  if (!GetInterface() || IsRemoved()) HyxQelnull();
  GetImplQel(holder);   // raises for a holder of another factory
  const unsigned references = GetTrueUseCount() + 1;
  SetReferences(references);
  // Each reference also counts in the plain reference count, which keeps the object alive;
  // ReleaseReference takes back both.
  QelAddRef(1);
  return references;
}

// Answers the references left. When the last one goes, a chained explicit object stays, while an
// implicit one leaves its container if the caller allows it and it is either removable or, in the
// mode HyxQelRemoveUnused, not kept by the purge.
unsigned HyxQelObject::ReleaseReference(HyxIQelObject*, unsigned char removeIfUnused, unsigned char* removed) {
  if (!HasFlag(ReferenceBits) || !GetInterface()) HyxQelnull();
  // Set early, so that the caller finds 0 on every path that removes nothing.
  if (removed) *removed = 0;
  const unsigned references = GetTrueUseCount() - 1;
  CheckUsesLeft(_RefCount - 1, references);
  SetReferences(references);
  const bool isChained = IsChained();   // asked now: the release may end an object that is not
  QelRelease(1);
  // An object that is not chained may be gone by now, so no member may be touched after this test
  // has answered for it.
  if (references > 0 || !isChained) return references;

  if (IsExplicit()) NoteUnusedForTest(*this, GetIncrementalData());
  else if (removeIfUnused &&
           (IsRemovable() || (whenRemoved == HyxQelRemoveUnused && !HyxQelContainer::IsKeptByPurge(*this)))) {
    const int hasLeft = _Container->RemovingObject(GetEmbeddedInterface());
    if (removed) *removed = hasLeft;
  }
  return 0;
}

unsigned HyxQelObject::RemoveReference(HyxIQelObject* holder) {
  // Marked before the last reference goes, so that ReleaseReference finds it removable whatever
  // the mode of the thread. With 2 references left, the mark is not set.
  if (GetTrueUseCount() == 1) SetRemovable(1);
  return ReleaseReference(holder, /*removeIfUnused*/ 1, nullptr);
}

HyxQelWhenRemoved HyxQelObject::SetReleaseReference(HyxQelWhenRemoved mode) { return std::exchange(whenRemoved, mode); }

// The lowest bits of the flags hold the count while it is below ReferenceBits; with all of them
// set, the count is in the dynamic object. Were ReferenceBits 7, a count of 6 would stand in the
// flags, and 7 or 9 in the dynamic object.
unsigned HyxQelObject::GetTrueUseCount() const {
  if (const unsigned references = _Flags & ReferenceBits; references < ReferenceBits) return references;
  if (!_DynObject) HyxQelnull();
  return _DynObject->_References;
}

void HyxQelObject::AddStrongTopoLink(const HyxIQelObject* interface, HyxVdTopology* topology) {
  HyxQelObject& object = TopoLinks::Check(interface, topology);
  if (object.IsRemoved()) HyxQelnull();
  TopoLinks::strong.Add(object);
}

// Unlike a strong link, a weak one to a removed object is ignored without an error.
void HyxQelObject::AddWeakTopoLink(const HyxIQelObject* interface, HyxSubdOccurence* occurrence) {
  if (HyxQelObject& object = TopoLinks::Check(interface, occurrence); !object.IsRemoved()) TopoLinks::weak.Add(object);
}

void HyxQelObject::DelStrongTopoLink(const HyxIQelObject* object, HyxVdTopology* topology) {
  TopoLinks::strong.Delete(TopoLinks::Check(object, topology));
}
void HyxQelObject::DelWeakTopoLink(const HyxIQelObject* object, HyxSubdOccurence* occurrence) {
  TopoLinks::weak.Delete(TopoLinks::Check(object, occurrence));
}
unsigned HyxQelObject::GetCountOfStrongTopoLink(const HyxIQelObject* object) { return TopoLinks::strong.Count(object); }
unsigned HyxQelObject::GetCountOfWeakTopoLink(const HyxIQelObject* object) { return TopoLinks::weak.Count(object); }

unsigned HyxQelObject::GetCountOfAllTopoLinks(const HyxIQelObject* object) {
  const unsigned strong = GetCountOfStrongTopoLink(object);
  const unsigned weak = GetCountOfWeakTopoLink(object);
  // A sum would hide a countless part: 0xFFFFFFFF + 1 wraps to 0. Ordinary counts such as 3 and 4
  // give 7.
  return std::max(strong, weak) == TopoLinks::countless ? TopoLinks::countless : strong + weak;
}

// For all links, `flags` and `names` come back empty; only the other link types pass them to the
// GetLinksQel of the object.
void HyxQelObject::GetLinks(HyxListPtrHyxIQelObject& links, HyxQelLinkType type, HyxRawCollint* flags,
                            HyxListValHyxString* names) {
  if (type != HyxQelAllLinks) return GetLinksQel(links, type, flags, names);
  // The class is named on purpose: only the emptying is wanted here, as AppendDependencies asks
  // this object for its links itself.
  HyxQelObject::GetLinksQel(links, type, flags, names);   // empties the three lists
  AppendDependencies(links, this);
}

void HyxQelObject::GetLinksQel(HyxListPtrHyxIQelObject& links, HyxQelLinkType, HyxRawCollint* flags,
                               HyxListValHyxString* names) {
  links.RemoveAll();
  if (flags) flags->RemoveAll();
  if (names) names->RemoveAll();
}

void HyxQelObject::GetAllLinks(HyxListPtrHyxGeometry& geometries) {
  geometries.RemoveAll();
  HyxListPtrHyxIQelObject links;
  GetLinks(links, HyxQelAllLinks);
  for (HyxIQelObject* link : links)
    if (link->IsATypeOf(HyxGeometryType)) geometries.Append(static_cast<HyxGeometry*>(link));
}

// Walks depth first along the links, with its own stack instead of recursion, so that long chains
// don't use up the call stack. A node is frozen once everything it links to has been handled. If A
// links to B and C, and B to C, the arcs come as A-B, B-C, A-C and the nodes freeze as C, B, A.
void HyxQelObject::FillGraphWithDependancies(HyxQelGraph& graph) {
  struct Step {
    HyxIQelObject* object;
    HyxListPtrHyxIQelObject links;
    int done = 0;
  };
  // A deque, because appending a step leaves references to the earlier ones valid.
  std::deque<Step> path;
  std::unordered_set<HyxIQelObject*> onPath;
  const auto enter = [&](HyxQelObject& object) {
    HyxIQelObject* const interface = object.GetEmbeddedInterface();
    if (!interface) HyxQelnull();
    // Frozen objects are finished, and those on the path are being handled further down. Skipping
    // the latter ends the walk on a cycle; the arc that closes it has been added by then.
    if (graph.IsNode(interface) == frozenNode || !onPath.insert(interface).second) return;
    HyxListPtrHyxIQelObject& links = path.emplace_back(Step{interface, {}}).links;
    object.GetLinksQel(links, HyxQelDirectLinks, nullptr, nullptr);
    links.RemoveNulls();
    // Two links to the same object give two arcs only if the graph allows it.
    if (!graph.IsMultipleSameArc()) links.RemoveDuplicates();
    graph.EstimateDirectArcs(interface, links.Size());
  };

  enter(*this);
  while (!path.empty()) {
    Step& step = path.back();
    if (step.done < step.links.Size()) {
      // Counted up first, since list positions start at 1, and before `enter`, which puts another
      // step on top.
      ++step.done;
      HyxIQelObject* const link = step.links[step.done];
      graph.AddArc(step.object, link, /*orientation*/ 0);
      enter(RequireObject(link));
    } else {
      graph.FreezeNode(step.object);
      // Off the path only after freezing, so that a later link to it is stopped by the frozen
      // state.
      onPath.erase(step.object);
      path.pop_back();
    }
  }
}

// This class has no sharpness data, so this and the three methods below raise an error that names
// the operation.
void HyxQelObject::LinkSharpnessDataAsMain(HyxQelSharpnessData*) {
  RaiseNoSharpness("HyxQelObject::LinkSharpnessDataAsMain");
}
void HyxQelObject::UnlinkSharpnessDataAsMain(HyxQelSharpnessData*) {
  RaiseNoSharpness("HyxQelObject::UnlinkSharpnessDataAsMain");
}
void HyxQelObject::LinkSharpnessDataAsBounded(HyxQelSharpnessData*) {
  RaiseNoSharpness("HyxQelObject::LinkSharpnessDataAsBounded");
}
void HyxQelObject::UnlinkSharpnessDataAsBounded(HyxQelSharpnessData*) {
  RaiseNoSharpness("HyxQelObject::UnlinkSharpnessDataAsBounded");
}

void HyxQelObject::SetReferences(unsigned count) {
  const bool wereTooMany = (_Flags & ReferenceBits) == ReferenceBits;
  // The large count is stored before the flags say that it is there. If the dynamic object can't
  // be made, the flags still hold the former count.
  if (count >= ReferenceBits) RequireDynObject()._References = count;
  _Flags = (_Flags & ~ReferenceBits) | std::min<unsigned>(count, ReferenceBits);
  // Back below the limit, the count fits into the flags again, and the dynamic object may have
  // lost its last use.
  if (wereTooMany && count < ReferenceBits) FreeIfUselessDynObject();
}

// Appends, breadth first, what `start` (null allowed) and the objects of the list link to. Those in the list carry a
// mark meanwhile.
void HyxQelObject::AppendDependencies(HyxListPtrHyxIQelObject& objects, HyxQelObject* start) {
  // The number of objects, from the front of the list, that carry the mark. The scope guard takes
  // off exactly these, also when a call in between raises.
  int marked = 0;
  const HyxAtScopeEnd unmark([&] {
    for (; marked > 0; --marked) objects[marked]->IsQelKb()->ResetExclusiveTemporary();
  });
  for (; marked < objects.Size(); ++marked) RequireObject(objects[marked + 1]).SetExclusiveTemporary();

  HyxListPtrHyxIQelObject links;
  const auto appendLinksOf = [&](HyxQelObject& object) {
    links.RemoveAll();
    object.GetLinksQel(links, HyxQelDirectLinks, nullptr, nullptr);
    for (HyxIQelObject* link : links) {
      // `start` gets no mark of its own, so a cycle that leads back to it puts it into the list,
      // once.
      if (!link || RequireObject(link).IsExclusiveTemporary()) continue;
      // Append answers the new position, which is also the new count of marked objects.
      marked = objects.Append(link);
      link->IsQelKb()->SetExclusiveTemporary();
    }
  };
  if (start) appendLinksOf(*start);
  // The size is read anew each time, so the loop also reaches what it appends. If `start` links to
  // B and C, and B to D, the list becomes B, C, D.
  for (int pos = 1; pos <= objects.Size(); ++pos) appendLinksOf(*objects[pos]->IsQelKb());
}

// A holder is passed on to the interface without locking; without one, a plain reference is
// counted. HyxQelEquationRelease must get the same kind of holder, null or not, to undo it the
// same way.
void HyxQelEquationAddRef(const HyxQelObject* object, const void* holder, int, unsigned) {
  HyxIQelObject& interface = RequireInterface(object);
  if (holder) interface.HyxAddRefFrom(const_cast<void*>(holder), /*lock*/ 0);
  else object->IsQelKb()->QelAddRef(1);
}

void HyxQelEquationRelease(const HyxQelObject* object, const void* holder, int, unsigned) {
  HyxIQelObject& interface = RequireInterface(object);
  if (holder) interface.HyxReleaseFrom(const_cast<void*>(holder), /*unlock*/ 0);
  else object->IsQelKb()->QelRelease(1);
}

void HyxVdEquationError(const HyxQelObject*, const char*, const char* file, int line) {
  HyxGeoObIntError::Raise({16, "GeoObInOpenEquation", file, line});
}

// Both directions go through one function, which is told by `up` whether to count up or down.
// Counting up never asks for a removal.
void HyxQelSpecialAccess::IncUseCount(HyxIQelObject* object, unsigned& count) {
  HyxQelDebug::IncDecUseCount(object, /*up*/ 1, count, /*removeIfUnused*/ 0, nullptr);
}

void HyxQelSpecialAccess::DecUseCount(HyxIQelObject* object, unsigned& count, unsigned char removeIfUnused,
                                      unsigned char* removed) {
  HyxQelDebug::IncDecUseCount(object, /*up*/ 0, count, removeIfUnused, removed);
}
