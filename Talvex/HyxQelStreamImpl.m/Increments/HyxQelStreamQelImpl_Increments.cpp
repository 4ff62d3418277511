// What the saves and the loads of a chain share: the header of an increment, and what the engine keeps meanwhile.
//
// The header holds the number of the objects that were deleted since the save before, and their tags; then the same for
// those that an undo has taken out of the model.
#include "HyxListOfHyxQelObjects.h"
#include "HyxListOfHyxQelStreams.h"
#include "HyxQelContainer.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelIncrementalStreamLocalData.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"

namespace {

typedef unsigned long long u64;

constexpr unsigned tagBytes = 4;

// Writes a line only under the setting ActiveIncrementalStreamTrace.
template <class... T> void Trace(const T&... parts) {
  if (HyxSettings::Get().ActiveIncrementalStreamTrace) (HyxQelOutput::GetOut() << ... << parts) << "\n";
}

std::vector<unsigned> ReadTags(HyxQelStreamQelImpl& engine, const char* kind) {
  const bool isVerbose = HyxSettings::Get().HyxIncrementalStreamTrace;
  unsigned count;
  engine.ReadULong(count);
  if (isVerbose) HyxQelOutput::GetOut() << "Read" << kind << "Number " << count << "\n";
  engine.CheckCount(count, tagBytes);
  std::vector<unsigned> tags(count);
  if (count > 0) engine.ReadULong(tags.data(), static_cast<int>(count));
  for (const unsigned tag : tags)
    if (isVerbose) HyxQelOutput::GetOut() << "Read" << kind << " " << tag << "\n";
  return tags;
}

}

void HyxQelStreamQelImpl::WriteIncrementalHeader(HyxQelStream&, const HyxRootSharedDataQel* shared) {
  const HyxQelIncrementalStreamGlobalData& changes = HyxRequired(HyxRequired(shared)._IncrementalData.get());
  const u64 start = GetLength();
  Trace(" QelIncrementalStreamTrace : BEGIN WriteIncrementalHeader ");

  const int deletedCount = changes.GetNumberOfDeletedObjects();
  WriteULong(static_cast<unsigned>(deletedCount), "IncrementalModeDeletedNumber");
  Trace("QelIncrementalStreamTrace : WrittenDeletedTagCount = ", deletedCount);
  for (int i = 1; i <= deletedCount; ++i) {
    WriteULong(changes.GetDeletedTag(i), "IncrementalModeDeletedTags");
    Trace("DeletedTag : ", changes.GetDeletedTag(i));
  }
  const int undoneCount = changes.GetNumberOfUndoLogObjects();
  WriteULong(static_cast<unsigned>(undoneCount), "IncrementalModeUndoLogNumber");
  Trace("QelIncrementalStreamTrace : WrittenUndoLogTagCount = ", undoneCount);
  for (int i = 1; i <= undoneCount; ++i) {
    WriteULong(changes.GetUndoLogTag(i), "IncrementalModeUndoLogTags");
    Trace("UndoLogTag : ", changes.GetUndoLogTag(i));
  }

  Trace(" QelIncrementalStreamTrace : END WriteIncrementalHeader ");
  ContinueChecksum(changes.GetLastChecksum(), start, GetLength());
}

void HyxQelStreamQelImpl::ReadIncrementalHeader(HyxQelStream&, u64 formerChecksum) {
  HyxQelIncrementalStreamLocalData& local = HyxRequired(GetIncrementalLocalData());
  const u64 start = GetReadPosition();
  local.SetDeletedList(ReadTags(*this, "DeletedTag"));
  local.SetUndoLogList(ReadTags(*this, "UndoLogTag"));
  ContinueChecksum(formerChecksum, start, GetReadPosition());
}

HyxQelIncrementalStreamGlobalData* HyxQelStreamQelImpl::GetIncrementalStreamGlobalData() const {
  HyxIQelContainer* const container = GetAssociatedContainer();
  const HyxRootSharedDataQel* const shared =
      container ? HyxRootSharedDataQel::GetSharedData(container->GetImplicitGeoFactory()) : nullptr;
  return shared ? shared->_IncrementalData.get() : nullptr;
}

void HyxQelStreamQelImpl::CreateIncrementalLocalData() {
  if (!_incrementalLocalData) _incrementalLocalData = std::make_shared<HyxQelIncrementalStreamLocalData>();
}

void HyxQelStreamQelImpl::SetIncrementalFederatorsList(const HyxListPtrHyxQelObject& federators) {
  CreateIncrementalLocalData();
  _incrementalLocalData->AppendIncrementalFederatorsList(federators);
}

void HyxQelStreamQelImpl::GetIncrementalFederatorsList(HyxListPtrHyxQelObject& federators) const {
  if (_incrementalLocalData) federators.Append(_incrementalLocalData->GetIncrementalFederatorsList());
}
