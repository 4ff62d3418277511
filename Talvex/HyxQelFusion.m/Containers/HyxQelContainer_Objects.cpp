#include "HyxDebuggerHooks.h"
#include "HyxGeoDebug.h"
#include "HyxGeometry.h"
#include "HyxGuards.h"
#include "HyxMemoryReserve.h"
#include "HyxQelContainer.h"
#include "HyxQelDebug.h"
#include "HyxQelFactories.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelName.h"
#include "HyxQelObjectToOperator.h"
#include "HyxQelOutput.h"
#include "HyxQelTopo.h"
#include "HyxQelWeakLink.h"
#include "HyxQel_STREAM.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"

namespace {

// An object that goes may take its supports along, and those theirs. Beyond this depth they wait in a list, so that the
// stack lasts.
constexpr int deepestRemoval = 500;

// Switches topology's check of upward links off while one of its objects is taken apart.
class UpwardLinksUnchecked {
public:
  explicit UpwardLinksUnchecked(const HyxQelObject& object) {
    if (object.CastToHyxVdTopology()) _former = HyxQelDebug::CheckUpwardLinksTemporaryChange(0);
  }
  UpwardLinksUnchecked(const UpwardLinksUnchecked&) = delete;
  ~UpwardLinksUnchecked() {
    if (_former) HyxQelDebug::CheckUpwardLinksTemporaryChange(*_former);
  }

private:
  std::optional<int> _former;
};

void FollowInsertion(const HyxQelObject& object, unsigned uses) {
  if (!HyxGeoDebug::IsAvailable()) return;
  hyxvdusetag(&HyxGeoDebug::HyxQelFollowTag_Tag, object.GetPersistentTag());
  if (HyxGeoDebug::HyxQelFollowTag_Tag != HyxGeoDebug::HyxQelFollowTag_Inactive)
    HyxGeoDebug::HyxQelFollowTag_AddRef(&object, uses, uses, /*isInternal*/ 1);
}

// An object leaves even when it fails to let go of what it holds. The end of an attribute may close the factory, which
// then clears the object.
void ClearOrReport(HyxQelObject& object) {
  try {
    if (object.RetrieveDynObject()) object.FreeAllAttributes();
    if (!object.Previous()) return;
    object.Clear();
    object.HyxQelObject::Clear();
  } catch (HyxError* error) {
    HyxError::Flush(error);
    const char* const text = "<** HyxQelContainer::RemovingObject() Error when Clearing ";
    if (HyxQelOutput& harness = HyxQelOutput::GetYbo(); harness.IsActive()) HyxVdName(&object, harness << text) << "\n";
    else HyxQelOutput::GetOut() << text << "tag #" << object.GetPersistentTag() << "\n";
  }
}

}

// Stands around each change of the chain. It holds the factory's lock when there are several threads, and a use of the
// container, since whoever hears of the change may close the factory.
class HyxQelContainer::Change {
public:
  explicit Change(HyxQelContainer& container) : _container(container), _isLocked(HyxQelThreadManager::GetMode()) {
    if (_isLocked) container._mutex.Lock();
    ++container._RefCount;
  }
  Change(const Change&) = delete;
  ~Change() {
    const bool isLastUse = _container._RefCount == 1;
    if (!isLastUse) --_container._RefCount;
    if (_isLocked) _container._mutex.Unlock();
    if (isLastUse) _container.Release();
  }

private:
  HyxQelContainer& _container;
  const bool _isLocked;
};

constinit thread_local int HyxQelContainer::_removingStatus = 0;

void HyxQelContainer::Add(HyxQelObject* object, int newTag) {
  if (!object) return;
  if (!_shared) HyxQelnull();
  if ((object->_Container && object->_Container != this) || object->IsChained()) return;
  const Change change(*this);
  ContainerChainInsert(object, newTag);
  if (_shared && _shared->_IncrementalData) _shared->_IncrementalData->AppendNewObject(object);
}

int HyxQelContainer::RemovingObject(HyxIQelObject* interface) {
  if (!_shared || _isAbandoning || HyxQelNameBadAddressKb(interface)) return 0;
  const Change change(*this);
  HyxQelObject* const object = interface->IsQelKb();
  if (!object || object->_Container != this || !object->IsChained() || object->IsRemoved() || !object->GetInterface())
    return 0;

  if (_removalDepth >= deepestRemoval && !object->HasFlag(ReferenceBits)) {
    _postponedRemovals.push_back(HyxKeep(object));
    return 1;
  }
  const HyxScopedValue depth(_removalDepth, _removalDepth + 1);
  int hasLeft = 0;
  const auto finishOutermost = [&] {
    if (_removalDepth == 1 && !_postponedRemovals.empty()) RemovePostponed();
  };
  HyxDoThenAlways([&] { hasLeft = RemoveOrMark(*object); }, finishOutermost);
  return hasLeft;
}

void HyxQelContainer::RemoveAllContents(unsigned char) {
  Trace("HyxQelContainer::RemoveAllContents Start this = ", this);
  Trace("HyxQelContainer::RemoveAllContents _SHARED = ", _shared);
  if (_hasLeftOpenRing) return;
  if (GetTopologyCount() > 0 && !HyxQelTopo::IsOutsideAnySubdSession()) HyxQelnull();
  HyxDoThenAlways(
      [&] {
        LeaveRing();
        Empty();
        using Life = HyxQelEventImplicitFactoryLife;
        HyxIQelUnknown* const session = IsExplicit() ? nullptr : GetFactoryLifeObserved();
        if (session) Life::Closing(session, static_cast<HyxGeoFactory*>(_interface), Life::After);
      },
      [&] {
        AbandonObjects(Walk(*this));
        LeaveSharedData();
      });
  Trace("HyxQelContainer::RemoveAllContents End this = ", this);
}

int HyxQelContainer::RemovingStatus() { return _removingStatus; }

HyxGeometry* HyxQelContainer::GetNextChild(HyxGeometry* current, unsigned type, unsigned char all) {
  HyxQelObject* object = _chain.First();
  if (current) {
    object = GetSecureImpl(current);
    if (object->_Container != this) qelier(Misuse, this, "***CurrentObject is not in this container***");
    object = _chain.After(object);
  }
  for (; object; object = _chain.After(object)) {
    if (object->IsRemoved() || (all != 1 && !object->IsExplicit())) continue;
    if (object->GetImplementQel(type) && !object->IsATypeOf(HyxNonGeometryType))
      return static_cast<HyxGeometry*>(object->GetEmbeddedInterface());
  }
  return nullptr;
}

void HyxQelContainer::InsertPersistentObject(HyxQelObject* object, int) {
  if (!object) HyxQelnull();
  if (!_shared) return;
  const auto [place, isNew] = _persistentEntries.try_emplace(object, PersistentEntry{object});
  if (!isNew) return;
  _persistent.Append(&place->second);
  ++_shared->_PersistentListCount;
}

void HyxQelContainer::RemovePersistentObject(HyxQelObject* object, int keepPersistent) {
  if (!object) HyxQelnull();
  const auto place = _persistentEntries.find(object);
  if (place == _persistentEntries.end() || (keepPersistent == 1 && object->IsPersistent())) return;
  _persistent.Remove(&place->second);
  _persistentEntries.erase(place);
  if (_shared) --_shared->_PersistentListCount;
}

void HyxQelContainer::RemoveAllPersistentObjects() {
  while (const PersistentEntry* const first = _persistent.First())
    RemovePersistentObject(first->object, /*keepPersistent*/ 0);
}

HyxRingLinks<HyxQelObject> HyxQelContainer::GetPersistentLinks(const HyxQelFusion& object) const {
  const auto place = _persistentEntries.find(&object);
  if (place == _persistentEntries.end()) return {};
  const HyxRingLinks<PersistentEntry>& links = place->second.links;
  return {links.previous->object, links.next->object};
}

void HyxQelContainer::ContainerChainInsert(HyxQelObject* object, int newTag) {
  if (!object) HyxQelnull();
  if (!_shared || object->IsChained()) return;
  const bool isLoading = IsStartedUnstreamed();
  if (newTag == 1) object->_Tag = GetNextTag();
  object->_Container = this;
  ++object->_RefCount;
  _chain.Append(object);
  ++_shared->_ObjectCount;
  if (object->CastToHyxVdTopology()) ++_shared->_TopologyCount;
  SetOptimalLastModificationTime();

  // The tables may find no memory. By now the object stands in the chain, so it can be removed again.
  if (newTag && _shared->_QuickTags && !_shared->_LoadTagMap) {   // where lookups by tag go
    if (_shared->_IsBeingLoaded) _shared->_QuickTags->Insert(object, /*place*/ 0);
    else if (!isLoading) _shared->_QuickTags.reset();
  }
  if (_shared->_TagTable) _shared->_TagTable->Insert(object);

  if (auto* const tracker = newTag == 1 ? HyxQelObjectToOperator::IsActive() : nullptr)
    tracker->ObjectCreated(object->GetType());
  FollowInsertion(*object, object->_RefCount);
  if (!isLoading) HyxQelFactories::Add(this, object);
}

// The object leaves even when somebody who is told of it raises an error.
void HyxQelContainer::ContainerChainRemove(HyxQelObject* object) {
  if (!object) HyxQelnull();
  if (!_shared || object->_Container != this || !object->IsChained()) return;
  const bool isTopology = object->CastToHyxVdTopology();
  HyxDoThenAlways(
      [&] {
        if (object->IsPersistent()) object->SetPersistent(0);
        if (!IsClosedAlready()) HyxQelFactories::Remove(this, object);
        if (isTopology && _shared->_WeakLink && object->IsWeaklyReferenced())
          _shared->_WeakLink->ObjectLeaves(object, 0);
      },
      [&] {
        ForgetInTables(*object);   // only now: a lookup by one of those who were told may have made a table
        for (Walk* walk = _innermostWalk; walk; walk = walk->_outer) walk->StepBackFrom(object);
        _chain.Remove(object);
        if (object->IsPersistent()) --_shared->_PersistentCount;   // somebody has raised an error before it was counted
        --object->_RefCount;
        object->_Container = nullptr;
        --_shared->_ObjectCount;
        _shared->_TopologyCount -= isTopology;
        SetOptimalLastModificationTime();
      });
}

// A subscriber that hears of the removal may bring it about itself, or prevent it by taking a reference.
int HyxQelContainer::RemoveOrMark(HyxQelObject& object) {
  const auto kept = object.KeepWhileTelling();
  AnnounceRemoval(object);
  if (object.IsRemoved()) return 1;
  if (!object.HasFlag(ReferenceBits)) {
    const UpwardLinksUnchecked unchecked(object);
    if (IsListenedTo(HyxQelEvent_Remove)) HyxQelEventRemoveComponent::ComponentLife(_interface, object.GetInterface());
    if (object.IsRemoved()) return 1;
    if (!object.HasFlag(ReferenceBits)) {
      Discard(object);
      return 1;
    }
  }
  object.SetRemovable(1);
  return 0;
}

// The holders of the postponed objects were told that these have left, so all must go, also after an error.
void HyxQelContainer::RemovePostponed() {
  const auto removeLast = [&] {
    const HyxKept<HyxQelObject> postponed = std::move(_postponedRemovals.back());
    _postponedRemovals.pop_back();
    RemovingObject(postponed->GetEmbeddedInterface());
  };
  HyxRepeatDespiteErrors([&] { return !_postponedRemovals.empty(); }, removeLast);
}

void HyxQelContainer::AnnounceRemoval(HyxQelObject& object) {
  const bool wasExplicit = object.IsExplicit();
  object.SetMode(HyxQelImplicit);
  if (IsListenedTo(HyxQelEvent_Callback) && !object.IsRemoved() &&
      (wasExplicit || object.IsNQelVisible() || HyxQelDebug::EventsOnImplicit))
    Callback(object.GetInterface(), HyxQelEventCallback::Deleted);
}

// What the object holds, and whoever hears that it goes, may close the factory. Then it has left already.
void HyxQelContainer::Discard(HyxQelObject& object) {
  bool isLeaving = false;
  const auto takeOut = [&] {
    const BriefUse use(object);
    object.InvokeChangeComponentState(HyxComponentAlive, HyxComponentRemoved);
    if (!object.IsChained()) return;
    object.SetRemoved(1);
    const auto clear = [&] {
      NoteRemovalForNextSave(object);
      ClearOrReport(object);
    };
    HyxDoThenAlways(clear, [&] {
      isLeaving = object.IsChained();
      ContainerChainRemove(&object);
    });
  };
  HyxDoThenAlways(takeOut, [&] {
    if (isLeaving) object.QelRelease(1);
  });
}

void HyxQelContainer::NoteRemovalForNextSave(HyxQelObject& object) {
  if (_shared->_RemovedTags && object.IsDifferentialSaved())
    HyxMemoryReserve::Finish([&] { _shared->_RemovedTags->Append(object._Tag); });
  if (!_shared->_IncrementalData) return;
  _shared->_IncrementalData->RemoveFromAll(&object);
  if (object.WasIncrementallySaved()) _shared->_IncrementalData->AppendDeletedTag(object._Tag);
}

void HyxQelContainer::ForgetInTables(HyxQelObject& object) {
  const auto tables = {_shared->_TagTable.get(), _shared->_LyingOn.get(), _shared->_CorruptedAllowed.get()};
  for (HyxQelObjectHashTable* table : tables)
    if (table) table->Remove(&object);
  if (_shared->_QuickTags) QuickTagRemove(&object);
  for (const auto& [collector, touched] : _shared->_TouchedCollectors)
    if (touched) touched->Remove(&object);
  RemovePersistentObject(&object, /*keepPersistent*/ 0);
}

void HyxQelContainer::Empty() {
  const HyxScopedValue status(_removingStatus, 1);
  std::optional<HyxWobMeasureNode> measure;
  if (!IsExplicit()) measure.emplace(HyxWobMeasureDomain_GeoFactory, HyxWobMeasureOperation_GMClose);
  const auto tellMeasure = [&](HyxQelStep step) {
    HyxQel_STREAM* const hook = HyxQel_STREAM::IsActive();
    if (hook && _shared && !IsExplicit()) hook->AfterBeforeClose(step, *this);
  };
  tellMeasure(StepBegins);
  try {
    if (_chain.First()) RemoveEveryObject();
    tellMeasure(StepHasEnded);
  } catch (HyxError* error) {
    HyxQelOutput::GetErr() << "<*** HyxQelContainer::RemoveAll() *** ERROR on Factory #" << GetSessionIdNumber()
                           << "\n";
    AbandonObjects(Walk(*this));
    tellMeasure(StepHasFailed);
    if (HyxSettings::Get().HyxQelChkPure) throw;
    error->PrintHistory();
    HyxError::Flush(error);
  }
}

// An object that others refer to is passed over: it goes with the last of them. What is left after that is held for
// good, unless its removal is what has led to closing the factory.
void HyxQelContainer::RemoveEveryObject() {
  _shared->_TagTable.reset();
  _shared->RemoveDatum();
  hyxvdlistmembers(_chain.First(), _shared->_ObjectCount);
  const HyxScopedValue depth(_removalDepth, 0);
  bool hasLastLeft = true;
  for (Walk walk(*this); HyxQelObject* const next = walk.Next();) {
    if (next->IsRemoved()) continue;
    const auto object = HyxKeep(next);
    object->SetFlag(ClosedFlag, true);
    object->SetFlag(PersistentFlag, false);
    if (!RemovingObject(object->GetEmbeddedInterface())) object->FreeAllAttributes();
    hasLastLeft = walk.HasLeft();
  }
  for (const HyxQelObject* object : _chain) {
    if (!object->IsRemoved())
      qelier(InconsistentContainer, this,
             hasLastLeft ? "*** HyxQelContainer::RemoveAll *** DEAD LOCK ** FirstChild"
                         : "*** HyxQelContainer::RemoveAll *** DEAD LOCK ** NextChild");
  }
}

// All objects that the walk has yet to come to first let go of each other, and then leave. An object that is held from
// outside lives on as a removed one.
void HyxQelContainer::AbandonObjects(const Walk& start) {
  const HyxScopedValue othersStay(_isAbandoning, true);
  for (Walk walk(start); HyxQelObject* const object = walk.Next();) {
    if (_shared) {
      _shared->_PersistentCount -= object->IsPersistent();
      // All must go, also when memory has run out.
      HyxIgnoringErrors([&] { NoteRemovalForNextSave(*object); });
    }
    object->_Flags = (object->_Flags | RemovedFlag) & ~PersistentFlag;
  }
  for (Walk walk(start); HyxQelObject* const object = walk.Next();) HyxIgnoringErrors([&] { ClearOrReport(*object); });
  while (HyxQelObject* const object = Walk(start).Next()) {
    HyxIgnoringErrors([&] { ContainerChainRemove(object); });
    HyxIgnoringErrors([&] { object->QelRelease(1); });
  }
}

HyxQelContainer::Walk::Walk(HyxQelContainer& container, HyxQelObject* after)
    : _container(container), _last(after), _outer(std::exchange(container._innermostWalk, this)) {}

HyxQelObject* HyxQelContainer::Walk::Next() {
  HyxQelObject* const next = _last ? _container._chain.After(_last) : _container._chain.First();
  if (next) _last = next;
  _hasLeft = false;
  return next;
}

void HyxQelContainer::Walk::StepBackFrom(const HyxQelObject* leaving) {
  if (_last != leaving) return;
  _last = _container._chain.Before(leaving);
  _hasLeft = true;
}
