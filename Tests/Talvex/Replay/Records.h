#pragma once
#include "../../../Talvex/Replay_Talvex.m/Records/HyxRunSections.h"
#include "ErrorOf.h"
#include "HyxExtGeoOperator.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamImpl.h"
#include "HyxechSet.h"
#include <gtest/gtest.h>

// Runs the operator, and writes its record into the stream. The run may raise, which the record notes. The record may
// spread over the set, unless that is null.
struct RecordedRun {
  RecordedRun(HyxQelOperator& op, HyxQelStream& stream, HyxechAttribute* attribute = nullptr,
              HyxechSet* set = nullptr) {
    const HyxKept<HyxExtQelReplay> replay(HyxExtQelReplay::GetHyxExtQelReplay(&op));
    if (set) replay->SetRecording(attribute, set);
    HyxQelStream::u64 position;
    unsigned short level;
    stream.GetQelImpl().BootSingleVersion();
    stream.OpenWriteStreamHeader(position, level);
    isWritten = replay->HyxSaveQelReplay(&op, stream, HyxQelStreamVersion::NotSet, HyxExtQelReplay::WithResults,
                                         /*isHeaderOpen*/ 1, attribute) == S_OK;
    error = Caught([&] { op.Run(); });
    replay->CompositeWriteAfter(stream, stream.GetQelImpl(), &op, error.get(), isKept);
    stream.CloseWriteStreamHeader(position, level);
    replay->Close();
  }

  bool isWritten;
  unsigned char isKept = 0;
  HyxKept<HyxError> error;
};

// The replay of a record, which is loaded from its beginning.
class ReadRecord {
public:
  explicit ReadRecord(HyxQelStream& stream) {
    stream.Reset();
    replay.reset(HyxExtQelReplay::HyxLoadQelReplay(stream));
  }
  ReadRecord(const ReadRecord&) = delete;
  ~ReadRecord() {
    if (replay) replay->Close();
  }

  HyxQelOperator& Operator() { return *replay->GetQelOperator(); }
  const HyxRecordedRun& Run() { return replay->GetRecordedRun(); }

  // Runs the operator, and answers whether its results are those of the record.
  bool IsSameAfterRun() {
    Operator().Run();
    HyxQelStream& output = *Run().output;
    HyxQelStream::u64 end;
    unsigned short level;
    output.Reset();
    output.OpenReadStreamHeader(end, level);
    const bool isSame =
        HyxExtQelReplay::ValidateOutputOperator(&Operator(), output, HyxQelOutput::GetYbo(), Run().version);
    output.CloseReadStreamHeader(end, level);
    return isSame;
  }

  HyxKept<HyxExtQelReplay> replay;
};

// Does all with the record that a user can do.
inline void ReplayAndClose(HyxQelStream& stream) {
  ReadRecord record(stream);
  if (!record.replay) return;
  int result;
  record.replay->Run(HyxQelOutput::GetYbo(), result, nullptr, /*singleRun*/ 0);
  record.replay->ValidateOutput(HyxQelOutput::GetYbo());
}
