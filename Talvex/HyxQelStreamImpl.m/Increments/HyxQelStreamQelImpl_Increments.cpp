// The saves of a chain, and the header of an increment.
//
// The header holds the number of the objects that were deleted since the save before, and their tags; then the same for
// those that an undo has taken out of the model.
#include "../Saving/HyxQelContentsWriter.h"
#include "HyxGuards.h"
#include "HyxListOfHyxQelObjects.h"
#include "HyxListOfHyxQelStreams.h"
#include "HyxQelContainer.h"
#include "HyxQelDebug.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelIncrementalStreamLocalData.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"
#include <optional>

namespace {

typedef unsigned long long u64;

constexpr unsigned tagBytes = 4;

// Writes a line only under the setting ActiveIncrementalStreamTrace.
template <class... T> void Trace(const T&... parts) {
  if (HyxSettings::Get().ActiveIncrementalStreamTrace) (HyxQelOutput::GetOut() << ... << parts) << "\n";
}

// One of the two lists in the header of an increment, with the texts of its labels and traces.
struct TagList {
  // Write and Read must agree on the layout, a count and then the tags, as the two lists follow
  // each other without a mark between them.
  const char *name, *countLabel, *tagsLabel, *heading;

  void Write(HyxQelStreamQelImpl& engine, const std::vector<unsigned>& tags) const {
    engine.WriteULong(static_cast<unsigned>(tags.size()), countLabel);
    Trace("QelIncrementalStreamTrace : Written", name, "Count = ", tags.size());
    // An empty list is the count 0 alone, and Read skips the tags in the same way. The tags 3 and
    // 8 are written as 2, 3, 8.
    if (tags.empty()) return;
    engine.WriteULong(tags.data(), static_cast<int>(tags.size()), tagsLabel);
    if (!HyxSettings::Get().ActiveIncrementalStreamTrace) return;
    HyxQelOutput::GetOut() << "QelIncrementalStreamTrace : " << heading;
    for (const unsigned tag : tags) Trace(name, " : ", tag);
  }

  std::vector<unsigned> Read(HyxQelStreamQelImpl& engine) const {
    const bool isVerbose = HyxSettings::Get().HyxIncrementalStreamTrace;
    unsigned count;
    engine.ReadULong(count);
    if (isVerbose) HyxQelOutput::GetOut() << "Read" << name << "Number " << count << "\n";
    // The count comes from the stream, so it goes through CheckCount, at 4 bytes a tag, before it
    // decides the size of the vector.
    engine.CheckCount(count, tagBytes);
    std::vector<unsigned> tags(count);
    if (count > 0) engine.ReadULong(tags.data(), static_cast<int>(count));
    for (const unsigned tag : tags)
      if (isVerbose) HyxQelOutput::GetOut() << "Read" << name << " " << tag << "\n";
    return tags;
  }
};
constexpr TagList deletedTags = {"DeletedTag", "IncrementalModeDeletedNumber", "IncrementalModeDeletedTags",
                                 "Dump deleted tags"};
constexpr TagList undoneTags = {"UndoLogTag", "IncrementalModeUndoLogNumber", "IncrementalModeUndoLogTags",
                                "Dump UndoLog tags"};

void WriteIncrement(HyxQelStream& stream, HyxQelContainer& container, const HyxQelStreamControl& control) {
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  HyxRootSharedDataQel& shared = *container.GetSharedData();
  const bool isForCheck = engine.IsIncrementalCheckActivated();
  std::optional<HyxUnchangedHistory> history;
  // Only a check needs this guard. It is made before all else and so ends last, after the partial
  // stream has been reset.
  if (isForCheck) history.emplace(shared);
  // The engine is handed the address of this list. It is declared before the guard that calls
  // ResetPartialStream, so it still exists when the engine lets go of it, also after an error.
  const HyxListPtrHyxIQelObject noneGiven;
  engine.SetPartialStream(&noneGiven, nullptr, /*strict*/ 0);
  const HyxAtScopeEnd end([&] { engine.ResetPartialStream(); });
  try {
    Trace(" QelIncrementalStreamTrace : BEGIN Incremental stream Qel container ");
    const HyxQelContentsWriter::Request request = {.mode = SerializeModified, .isAside = isForCheck};
    HyxQelContentsWriter(stream, container, control.version, &control, request).Serialize_Factory();
    Trace(" QelIncrementalStreamTrace : End Incremental stream Qel container ");
  } catch (...) {
    engine.Discard();   // or the header alone would take the place of a good file
    engine.ForgetFormerChecksum();
    throw;
  }
}

// Answers false when a test of a single operator has nothing to save.
bool WriteFirstSave(HyxQelStream& stream, const HyxRootSharedDataQel& shared, const HyxQelStreamControl& control) {
  constexpr int testing = 2;   // an answer of HyxQelDebug::IsIncrementalStreamActivated
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  const HyxQelIncrementalStreamGlobalData& changes = *shared._IncrementalData;
  if (changes.HasBeenSavedIncrementally()) Trace("QelIncrementalStreamTrace : SwitchToFULLmode");
  // Both conditions are needed for a test; otherwise the whole factory is saved in the usual way.
  // A test then goes by its mode: the whole factory for features, all contents for several
  // operators, and only the federators for a single one.
  const bool isTest = changes.IsInCheckMode() && HyxQelDebug::IsIncrementalStreamActivated() == testing;
  if (!isTest) {
    Trace(" QelIncrementalStreamTrace : BEGIN FirstSave Qel container ");
    engine.Serialize_QelGeom(stream, control.version, &shared, &control);
    Trace(" QelIncrementalStreamTrace : END FirstSave Qel container ");
    return true;
  }

  Trace(" QelIncrementalStreamTrace : It is Qel incremental stream test mode !");
  if (changes.IsFeatureTestMode()) {
    engine.Serialize_QelGeom(stream, control.version, &shared, &control);
    return true;
  }
  if (changes.IsMultiOperatorsTestMode()) {
    engine.Serialize_AllContents(stream, &shared, control.version, &control);
    return true;
  }
  HyxListPtrHyxQelObject federators;
  engine.GetIncrementalFederatorsList(federators);
  HyxListPtrHyxIQelObject interfaces;
  for (const HyxQelObject* const federator : federators)
    interfaces.Append(static_cast<HyxIQelObject*>(federator->GetInterface()));
  // The federators are those that SetIncrementalFederatorsList left in this engine. Without them
  // no byte is written, and the caller returns before it counts a save or resets the record.
  if (interfaces.Size() == 0) return false;
  engine.Serialize_Federators(stream, interfaces, control.version, nullptr, /*isPartialAlready*/ 0, &control);
  return true;
}

}

// Writes one save of a chain, either a first save or an increment, and then moves the record of
// changes on. The steps after the writing are reached only if it succeeded, so after an error the
// save is neither counted nor copied.
void HyxQelStreamQelImpl::Serialize_Incremental(HyxQelStream& stream, const HyxRootSharedDataQel* shared, int version,
                                                bool isFull) {
  // Under this setting the call returns with nothing written and no error.
  if (HyxSettings::Get().HyxIncrementalSilentError_Stream) return;
  HyxQelContainer& container = HyxRequired(HyxRequired(shared)._Container);
  if (container.IsRemoved() || !container.GetExplicitFactory()) HyxQelnull();
  if (!container.StartIncrementalStream()) {
    Trace(" QelIncrementalStreamTrace : container->StartIncrementalStream() return FALSE");
    HyxQelnull();
  }
  HyxQelIncrementalStreamGlobalData& changes = *shared->_IncrementalData;
  HyxQelStreamControl control;
  control.InitControlFlag(version == HyxQelStreamVersion::NotSet ? HyxQelStreamVersionOfNQelSaved() : version,
                          HyxQelStreamControl::LoselessCompression_Maximal);

  // Refuses a second save into one stream, and a save of a factory while another is under way. The
  // test must come before the guards below, or the refused call would clear the flag of the save
  // that is still running.
  if (_holdsSaveOfChain || changes._IsBeingSaved) {
    const char* const message = _holdsSaveOfChain ? "GeoObIntSecondSaveInStream" : "GeoObIntSaveUnderWay";
    HyxTalvexInternalError::Raise({HyxTalvexInternalError::InvalidMethodCall, message}, "QelIncrementalSaveContainer");
  }
  const HyxScopedValue isBeingSaved(changes._IsBeingSaved, true);
  // Runs on every way out, errors included. A stream that grew, say from 0 to 5000 bytes, is taken
  // from then on, while one that did not grow can still receive a save.
  const HyxAtScopeEnd noteSave([&, start = GetLength()] { _holdsSaveOfChain = GetLength() > start; });
  const HyxScopedValue active(_isIncremental, true);
  if (!isFull) WriteIncrement(stream, container, control);
  else if (!WriteFirstSave(stream, *shared, control)) return;
  // A check ends here, so the counter and the recorded changes stay as they were for the next real
  // save.
  if (_isIncrementalCheck) return;

  // The counter goes up before ResetAfterSave, which sets the number back in the test of a single
  // operator; the other way round, the number would not stay reset.
  changes.IncrementalSaveCounterUp();
  if (changes.IsInCheckMode()) changes.KeepIncrement(&stream);
  changes.ResetAfterSave();
}

void HyxQelStreamQelImpl::WriteIncrementalHeader(HyxQelStream&, const HyxRootSharedDataQel* shared) {
  const HyxQelIncrementalStreamGlobalData& changes = HyxRequired(HyxRequired(shared)._IncrementalData.get());
  CheckStores();
  // The checksum covers the bytes from here to the end of the header, so the start is noted before
  // the first count is written.
  const u64 start = GetLength();
  Trace(" QelIncrementalStreamTrace : BEGIN WriteIncrementalHeader ");

  std::vector<unsigned> deleted, undone;
  // These lists are numbered from 1, so the last index is the count itself.
  for (int i = 1; i <= changes.GetNumberOfDeletedObjects(); ++i) deleted.push_back(changes.GetDeletedTag(i));
  for (int i = 1; i <= changes.GetNumberOfUndoLogObjects(); ++i) undone.push_back(changes.GetUndoLogTag(i));
  deletedTags.Write(*this, deleted);
  undoneTags.Write(*this, undone);
  Trace(" QelIncrementalStreamTrace : END WriteIncrementalHeader ");
  // Carries the checksum of the former save on over this header, which ties the increment to the
  // save that it follows. ReadIncrementalHeader does the same over the same bytes, starting from
  // the checksum that it is given.
  ContinueChecksum(changes.GetLastChecksum(), start, GetLength());
}

// The local data must exist before this call. The lists are read in the order in which they were
// written, and CreateToUnstreamList needs both to mark the tags as gone.
void HyxQelStreamQelImpl::ReadIncrementalHeader(HyxQelStream&, u64 formerChecksum) {
  HyxQelIncrementalStreamLocalData& local = HyxRequired(GetIncrementalLocalData());
  const u64 start = GetReadPosition();
  local.SetDeletedList(deletedTags.Read(*this));
  local.SetUndoLogList(undoneTags.Read(*this));
  ContinueChecksum(formerChecksum, start, GetReadPosition());
}

// Gives null when the engine has no container or the container no shared data. The result belongs
// to the shared data and must not be deleted.
HyxQelIncrementalStreamGlobalData* HyxQelStreamQelImpl::GetIncrementalStreamGlobalData() const {
  HyxIQelContainer* const container = GetAssociatedContainer();
  const HyxRootSharedDataQel* const shared =
      container ? HyxRootSharedDataQel::GetSharedData(container->GetImplicitGeoFactory()) : nullptr;
  return shared ? shared->_IncrementalData.get() : nullptr;
}

void HyxQelStreamQelImpl::CreateIncrementalLocalData() {
  // Existing data is kept, so a later call does not lose the federators or tag lists that are
  // already there.
  if (!_incrementalLocalData) _incrementalLocalData = std::make_shared<HyxQelIncrementalStreamLocalData>();
}

void HyxQelStreamQelImpl::SetIncrementalFederatorsList(const HyxListPtrHyxQelObject& federators) {
  CreateIncrementalLocalData();
  _incrementalLocalData->AppendIncrementalFederatorsList(federators);
}

// Appends to the list of the caller. Unlike the setter it creates no local data, so without any
// the list stays as it was.
void HyxQelStreamQelImpl::GetIncrementalFederatorsList(HyxListPtrHyxQelObject& federators) const {
  if (_incrementalLocalData) federators.Append(_incrementalLocalData->GetIncrementalFederatorsList());
}
