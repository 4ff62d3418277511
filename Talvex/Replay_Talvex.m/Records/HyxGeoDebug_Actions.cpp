// How the run of an operator is recorded: what is done before it, and what after it.
#include "HyxExtGeoOperator.h"
#include "HyxExtQelReplay.h"
#include "HyxGeoDebug.h"
#include "HyxIdentifierOf.h"
#include "HyxQelReplayRecord.h"
#include "HyxRecordFrames.h"

using Record = HyxQelReplayRecord;

namespace {

// Does a step of the recording. What it raises goes no further, an exception that is no HyxError included, since the
// operator's own writers and checks take part.
template <class Step> void Attempt(const char* complaint, HyxQelOperator& op, Step step) {
  const auto complain = [&](const char* reason) { HyxTellFailedStep(complaint, HyxIdentifierOf(&op, "???"), reason); };
  try {
    // The caller isn't told of a failure. It learns of it from what the step has not done, so a
    // step must set its flags only after the work they stand for.
    const HyxKept<HyxError> error(HyxErrorRaisedBy(step));
    if (error) complain(error->GetNLSMessage().CastToCharPtr());
  } catch (const std::exception& exception) { complain(exception.what()); } catch (...) {
    complain("");
  }
}

// Answers whether all was written.
bool WriteInputs(HyxExtQelReplay& replay, HyxQelOperator& op, HyxQelStream& stream, short mode) {
  stream.GetQelImpl().SetAssociatedQelReplay(&replay);
  stream.GetQelImpl().SetDedicatedToReplay(&replay);
  // The flag goes into the head before the operator runs, so the mode alone decides it, not how
  // the run ends.
  const short flag = mode == Record::SaveIfOk ? HyxExtQelReplay::WithResults : HyxExtQelReplay::WithoutResults;
  // Stays E_FAIL when the save raises an error, so one test covers that and a refusal without an
  // error, whose reason is empty.
  HRESULT status = E_FAIL;
  const HyxKept<HyxError> error(HyxErrorRaisedBy([&] {
    // The header was opened with the record and must stay open behind the inputs, as the results
    // may follow in it.
    status = replay.HyxSaveQelReplay(&op, stream, HyxQelStreamVersion::NotSet, flag, /*isHeaderOpen*/ 1, nullptr);
  }));
  if (status != S_OK)
    HyxTellFailedStep(" <* FactoryOperator->HyxSaveQelReplay ", HyxIdentifierOf(&op, "???"),
                      error ? error->GetNLSMessage().CastToCharPtr() : "");
  return status == S_OK;
}

}

bool HyxGeoDebug::BeforeAction(HyxQelOperator* op, HyxExtQelReplay*& replay, HyxQelStream*& stream,
                               unsigned long long& position, unsigned short& level, short&, short&, short mode) {
  // Cleared before anything can fail, so that DropRecord does not take an old value for an open
  // record.
  stream = nullptr;
  position = 0;
  level = 0;
  if (!op || !replay) return false;
  bool isRecorded = false, isComplete = false;
  Attempt(" <* Flush HyxGeoDebug::BeforeAction of operator ", *op, [&] {
    if (Record::OpenWritingRecord(replay, op, stream, position, level) != S_OK) return;
    if (!WriteInputs(*replay, *op, *stream, mode)) return;
    // In these two cases the record needs nothing from the run: SaveAnyway, and SaveIfKo when the
    // check of the inputs already reports an error. It is closed before the operator runs, so it
    // doesn't depend on the run coming to an end.
    isComplete = mode == Record::SaveAnyway ||
                 (mode == Record::SaveIfKo &&
                  HyxExtQelReplay::CheckInputOperator(op, HyxQelOutput::GetOut()) == HyxQelOperator::CheckError);
    if (isComplete) Record::CloseWritingRecord(op, stream, position, level);
    isRecorded = true;
  });
  // A complete record is dropped here as well, which sets the replay to null. The answer is still
  // true, but AfterAction then returns at once.
  if (isComplete || !isRecorded) DropRecord(op, replay, stream, position, level);
  return isRecorded;
}

void HyxGeoDebug::AfterAction(HyxQelOperator* op, HyxExtQelReplay*& replay, HyxQelStream*& stream,
                              unsigned long long& position, unsigned short& level, short&, short&, short mode,
                              HyxError* error) {
  if (!op || !replay || !stream) return;
  Attempt(" <* Flush HyxGeoDebug::AfterAction of operator ", *op, [&] {
    if (mode == Record::SaveIfSelected) {
      Record::CloseWritingRecordIfSelected(op, stream, position, level);
      return;
    }
    // With SaveIfKo an error in the check of the outputs keeps the record. In the modes left it is
    // kept when its results could be written. If one of these calls raises, the closing is not
    // reached.
    unsigned char isKept = 0;
    if (mode == Record::SaveIfKo)
      isKept = HyxExtQelReplay::CheckOutputOperator(op, HyxQelOutput::GetOut()) == HyxQelOperator::CheckError;
    else replay->CompositeWriteAfter(*stream, stream->GetQelImpl(), op, error, isKept);
    if (isKept) Record::CloseWritingRecord(op, stream, position, level);
  });
  // Needed after a record that was kept too, since this is what closes and releases the replay.
  DropRecord(op, replay, stream, position, level);
}

void HyxGeoDebug::DropRecord(HyxQelOperator* op, HyxExtQelReplay*& replay, HyxQelStream*& stream,
                             unsigned long long position, unsigned short level) {
  // The replay is null after the first call, so a second one does nothing.
  if (!op || !replay) return;
  if (stream) Record::DeleteWritingRecord(op, stream, position, level);
  replay->Close();
  replay->Release();
  replay = nullptr;
  HyxExtGeoOperator& extension = *op->GetExtensible(true);
  // Takes back the mark that HyxSaveQelReplay has set. Otherwise the operator would still count as
  // being recorded.
  extension.SetQelReplayIsRecording(false);
  extension.SetWritingRecordOpen(false);
}
