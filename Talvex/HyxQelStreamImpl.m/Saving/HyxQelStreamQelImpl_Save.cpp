// The ways to save: what is persistent, everything, or chosen objects.
#include "HyxGuards.h"
#include "HyxQelContainer.h"
#include "HyxQelContentsWriter.h"
#include "HyxQelEvents.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelSaveAttempt.h"
#include "HyxQelStreamList.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelTransaction.h"
#include "HyxQelVersionDefinition.h"
#include "HyxQel_STREAM.h"
#include "HyxRootSharedDataQel.h"
#include <optional>

namespace {

// Answers the container that holds the factory's objects. A factory that is null or closed is fatal.
HyxQelContainer& ContainerOf(const HyxRootSharedDataQel* shared) {
  HyxQelContainer& container = HyxRequired(HyxRequired(shared)._Container);
  if (container.IsRemoved()) HyxQelnull();
  return container;
}

// A factory that has never had a clonable attribute doesn't need the version that brought them.
int LeastVersion(int version, const HyxRootSharedDataQel& shared) {
  // Only a request for exactly WithClonableAttributes is lowered, and only while the status bit is
  // missing. Any other version, higher or lower, comes back as it went in.
  const bool needsIt = shared._Status & HyxRootSharedDataQel::HasClonableAttributes;
  return version == HyxQelStreamVersion::WithClonableAttributes && !needsIt ? HyxQelStreamVersion::WithRoots : version;
}

// While only streamed objects count, the list that a load has left stays on the container.
bool KeepsStreamList() { return HyxQelTransaction::TrueSearch(HyxQelTransaction::StreamedObjectsOnly); }
// Takes the list of an earlier load off the container before the factory is written. A container
// without such a list is left alone.
void DropStreamList(HyxQelContainer& container) {
  if (KeepsStreamList()) return;
  if (HyxQelAttribute* const list = container.GetAttribute(HyxQelStreamList::GetId())) container.ReleaseAttribute(list);
}

// For the self-check of increments, the record doesn't count as a save of the factory.
void Write(HyxQelStream& stream, HyxQelContainer& container, int version, const HyxQelStreamControl* control,
           HyxQelContentsWriter::Request request) {
  // Declared outside the block so that it lives until Serialize_Factory() has returned; inside, it
  // would be gone before the first record is written.
  std::optional<HyxUnchangedHistory> history;
  if (stream.GetEngine().IsIncrementalCheckActivated()) {
    history.emplace(*container.GetSharedData());
    // The request came by value, so the caller's copy doesn't see this.
    request.isAside = true;
  }
  HyxQelContentsWriter(stream, container, version, control, request).Serialize_Factory();
}

// Restricts the stream to the chosen objects while it writes them. With `isPartialAlready` the caller has done so.
void WriteChosen(HyxQelStream& stream, int version, const HyxQelStreamControl* control,
                 HyxQelContentsWriter::Request request, bool isPartialAlready = false) {
  // Stands first so that a stream that can't take a model raises before anything is changed. It is
  // also destroyed last, so after an error the stream is discarded when the partial stream has
  // already been reset.
  const HyxQelSaveAttempt attempt(stream.GetEngine());
  std::vector<HyxKept<HyxIQelObject>> kept;   // whoever hears of the save may remove them
  // These lists count from 1. `light` may be null, but `objects` must not be, since it is
  // dereferenced below.
  for (const auto* const list : {request.objects, request.light})
    for (int i = 1; list && i <= list->Size(); ++i) kept.push_back(HyxKeep((*list)[i]));
  // Worked out before Write() can set isAside on its own copy, so an activated increment check
  // doesn't by itself turn this on.
  request.isAnnounced = request.isAside || isPartialAlready;
  const HyxRootSharedDataQel& shared = HyxRootSharedDataQel::GetSharedData(*request.objects);
  HyxQelContainer& container = ContainerOf(&shared);
  // Must come before the test for stream lists below, which has to judge the version that is
  // really written.
  version = LeastVersion(version, shared);
  const auto write = [&] { Write(stream, container, version, control, request); };
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  if (isPartialAlready) {
    // The record is handed over once: the exchange leaves null in the partial stream. That stream
    // belongs to the caller here, so this path returns without setting or resetting it.
    request.closeRecord = std::exchange(HyxRequired(engine.GetPartialStream()).closeRecord, nullptr);
    return write();
  }

  // A list is asked for only if the version knows it, no increment check is running and the list
  // of a load isn't being kept.
  request.hasStreamList =
      version >= HyxQelStreamVersion::WithStreamLists && !engine.IsIncrementalCheckActivated() && !KeepsStreamList();
  engine.SetPartialStream(request.objects, nullptr, /*strict*/ 0);
  // Made after SetPartialStream() has succeeded, and runs also when write() raises, so the
  // restriction never outlives this call.
  const HyxAtScopeEnd end([&] { engine.ResetPartialStream(); });
  write();
}

}

// Writes what is persistent. The version is used as given: it is neither filled in when it is
// NotSet nor lowered, as it is in Serialize_AllContents().
void HyxQelStreamQelImpl::Serialize_QelGeom(HyxQelStream& stream, int version, const HyxRootSharedDataQel* shared,
                                            const HyxQelStreamControl* control) {
  HyxQelContainer& container = ContainerOf(shared);
  DropStreamList(container);
  Write(stream, container, version, control, {SerializePersistent});
}

void HyxQelStreamQelImpl::Serialize_AllContents(HyxQelStream& stream, const HyxRootSharedDataQel* shared, int version,
                                                const HyxQelStreamControl* control) {
  HyxQelContainer& container = ContainerOf(shared);
  DropStreamList(container);
  // Filled in before LeastVersion(), so that the current version can be lowered as well.
  if (version == HyxQelStreamVersion::NotSet)
    version = HyxRequired(HyxQelVersionDefinition::GetCurrent()).GetVersionNumber();
  // `shared` can be dereferenced because ContainerOf() has already refused null.
  version = LeastVersion(version, *shared);
  Write(stream, container, version, control, {SerializeAll});
}

void HyxQelStreamQelImpl::Serialize_Federators(HyxQelStream& stream, const HyxListPtrHyxIQelObject& objects,
                                               int version, const HyxListPtrHyxIQelObject* light,
                                               unsigned char isPartialAlready, const HyxQelStreamControl* control) {
  WriteChosen(stream, version, control, {SerializeFederators, &objects, light}, isPartialAlready);
}

void HyxQelStreamQelImpl::Serialize_Aside(HyxQelStream& stream, const HyxListPtrHyxIQelObject& objects, int version) {
  // Covers the whole of WriteChosen(), so it is still in place while the partial stream is reset.
  // With the increment check active, Write() nests a second one inside it.
  const HyxUnchangedHistory history(HyxRootSharedDataQel::GetSharedData(objects));
  WriteChosen(stream, version, nullptr, {.mode = SerializeFederators, .objects = &objects, .isAside = true});
}

// Without a list of chosen objects, the mark of the current transaction decides. A container is
// judged by that mark even when there is a list.
bool HyxQelStreamQelImpl::IsWriting(HyxQelObject& object) const {
  if (!_heardObjects || object.IsContainer()) return object.IsOfCurrentTransaction(nullptr);
  return _heardObjects->Find(object) != HyxQelChosenObjects::none;
}

// Makes the explicit objects persistent, leaving out removed ones. When both counts agree there is
// nothing left to change, and the walk is spared.
void HyxQelStreamQelImpl::KeepExplicitObjects(HyxQelContainer& container) {
  HyxRootSharedDataQel& shared = HyxRequired(container.GetSharedData());
  if (shared._PersistentCount == static_cast<int>(shared._ObjectCount)) return;   // as in most saves but the first
  const HyxRootSharedDataQel::HeldOpen open(shared);
  const auto keep = [](HyxQelObject& object) {
    if (object.IsExplicit() && !object.IsRemoved()) object.SetPersistent(1);
  };
  // Those who hear that an object has become persistent may remove it.
  const HyxQelIncrementalStreamGlobalData* const changes = shared._IncrementalData.get();
  // After an incremental save, only the objects in the table of persistency changes are looked at
  // instead of the whole container.
  if (changes && changes->HasBeenSavedIncrementally()) {
    const HyxQelObjectHashTable& changed = changes->GetPersistencyChanges();
    // Goes from the end and tests the size again each time, because keep() may shrink the table.
    // With 5 entries, if index 4 leaves only 2 behind, indexes 3 and 2 are skipped and 1 comes
    // next.
    for (int i = changed.Size() - 1; i >= 0; --i)
      if (i < changed.Size()) keep(*changed.Get(i));
    return;
  }
  for (HyxQelContainer::Walk walk(container); HyxQelObject* const object = walk.Next();) keep(*object);
}

// Brackets a write: StepBegins opens the dump comment, starts the measure and tells the
// subscriber; any other step ends the measure and closes the comment.
void HyxQelStreamQelImpl::Serialize_Debug(HyxQelStream& stream, HyxQelStep step, HyxQelContainer* container,
                                          const HyxQelVersionDefinition* version, HyxQelWrite mode,
                                          HyxIQelUnknown*& factoryLifeSubscriber) {
  using Life = HyxQelEventImplicitFactoryLife;
  const HyxRootSharedDataQel& shared = HyxRequired(HyxRequired(container).GetSharedData());
  const auto measure = [&] {
    if (HyxQel_STREAM* const hook = HyxQel_STREAM::IsActive())
      hook->BeginEndWriteFile(step, *container, stream, version, mode);
  };
  if (step == StepBegins) {
    // XML gets its header line and no open comment, which is why the end closes one only for the
    // other format.
    if (stream.IsDumping() && DumpXMLFormat()) DumpComment("<?xml version=\"1.0\" encoding=\"UTF-8\" ?>");
    else if (stream.IsDumping()) DumpCommentBegin("HyxQelContainer::WriteFile");
    measure();
    HyxGeoFactory* const factory = container->GetExplicitFactory();
    HyxIQelUnknown* const session = container->IsExplicit() ? nullptr : HyxQelContainer::GetFactoryLifeObserved();
    // The caller's subscriber is replaced only when a session is observed; otherwise the one
    // passed in is told. The reference also hands the choice back to the caller.
    if (session) factoryLifeSubscriber = session;
    if (factoryLifeSubscriber) Life::Streaming(factoryLifeSubscriber, factory, &stream, Life::Before);
    return;
  }
  measure();
  if (step == StepHasEnded && (shared._Status & HyxRootSharedDataQel::StreamCheckMode))
    container->CheckStream(HyxQelVersionDefinition::GetCurrent());
  if (stream.IsDumping() && !DumpXMLFormat()) DumpCommentEnd();
}
