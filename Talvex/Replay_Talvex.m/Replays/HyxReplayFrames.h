#pragma once
#include "HyxExtGeoOperator.h"
#include "HyxExtQelReplay.h"
#include "HyxGuards.h"
#include "HyxQelErrorLog.h"
#include "HyxQelOutput.h"
#include "HyxQelTransaction.h"

// What all operations share that ask the operator of a replay to describe or to judge itself.

// Lets code of the operator work as in a run, and answers whether it has succeeded. Its error is described on the
// output, and goes no further.
template <class Work>
bool HyxWithOperatorAtWork(const HyxExtQelReplay& replay, const char* label, HyxQelOutput& output, Work work) {
  HyxQelErrorLog::Open();
  const HyxAtScopeEnd closeLog(HyxQelErrorLog::Close);
  HyxError* error = HyxErrorRaisedBy([&] {
    const HyxQelTransaction transaction(HyxQelTransaction::CheckUp);
    const HyxConfigMail mail(replay);
    work();
  });
  if (!error) return true;
  HyxQelErrorLog::Get()->Print(HyxQelOutput::GetYbo());
  HyxExtQelReplay::DumpError(label, error, output);
  HyxError::Flush(error);
  return false;
}

// Answers null when the recorded run has raised no error, and for records of an older header.
inline HyxGMErrorInfo* HyxRecordedErrorOf(const HyxExtQelReplay& replay) {
  const HyxTopCheckJournal* const topOutput = replay.GetRecordedRun().topOutput.get();
  HyxQelOperator* const op = replay.GetQelOperator();
  const HyxExtGeoOperator* extension = nullptr;
  if (topOutput) extension = topOutput->GetExtension();
  else if (op) extension = op->GetExtensible(false);
  return extension ? extension->GetRefErrorInfo() : nullptr;
}
