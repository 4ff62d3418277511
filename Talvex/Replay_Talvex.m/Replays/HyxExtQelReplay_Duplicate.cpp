// Copies an operator by way of a record in memory.
#include "HyxExtGeoOperator.h"
#include "HyxExtQelReplay.h"
#include "HyxGuards.h"
#include "HyxQelReplayRecord.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelnull.h"

using Record = HyxQelReplayRecord;

namespace {

// Lets an operator be written as it is now, even if a record of several runs is being made of it, and leaves no trace
// of that on the operator.
class PlainRecord {
public:
  explicit PlainRecord(HyxQelOperator& op)
      : _extension(*op.GetExtensible(true)), _isRecording(_extension.QelReplayIsRecording()),
        _hasSeveralRuns(_extension.IsUnderMultipleRunRecord()), _isDisabled(Record::RecordDisableMultipleRecording()) {
    Record::SetRecordDisableMultipleRecording(1);
  }
  PlainRecord(const PlainRecord&) = delete;
  ~PlainRecord() {
    Record::SetRecordDisableMultipleRecording(_isDisabled);
    _extension.SetMultipleRunRecorded(_hasSeveralRuns);
    _extension.SetQelReplayIsRecording(_isRecording);
  }

private:
  HyxExtGeoOperator& _extension;
  const bool _isRecording, _hasSeveralRuns;
  const unsigned char _isDisabled;
};

}

void HyxExtQelReplay::WriteAsItIs(HyxQelOperator& op, HyxQelStream& record) {
  const HyxKept<HyxExtQelReplay> replay(GetHyxExtQelReplay(&op));
  if (!replay) return;
  const auto write = [&] {
    const PlainRecord plain(op);
    replay->SetOpenConfig(Record::ClosedConfig);   // the copy has the level of the original
    replay->HyxSaveQelReplay(&op, record, HyxQelStreamVersion::NotSet, WithoutResults, /*isHeaderOpen*/ 0, nullptr);
  };
  HyxDoThenAlways(write, [&] { replay->Close(); });
}

HyxExtQelReplay* HyxExtQelReplay::DuplicateQelOperator(HyxQelOperator* op) {
  HyxQelStream record;
  record.GetQelImpl().SetMark(HyxMathStreamImpl::InMemoryDuplication);
  if (op) WriteAsItIs(*op, record);
  record.Reset();
  HyxExtQelReplay* copy = nullptr;
  HyxError* error = HyxErrorRaisedBy([&] { copy = HyxLoadQelReplay(record); });
  HyxError::Flush(error);
  return &HyxRequired(copy);
}
