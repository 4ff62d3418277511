// What a replay tells of its record and of its run.
#include "../Records/HyxRecordFrames.h"
#include "../Replays/HyxReplayFrames.h"
#include "HyxExtQelReplay.h"
#include "HyxQelErrorLog.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include "HyxReadableText.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxTextBesideRecord.h"

void HyxExtQelReplay::Dump(HyxQelOutput& output) {
  HyxWithOperatorAtWork(*this, "Dump()", output, [&] {
    const std::string low = HyxReadableText(_recorded.infLevelLimit), high = HyxReadableText(_recorded.supLevelLimit);
    if (!low.empty()) output << "With Inf Level Limit=" << low << "\n";
    if (!high.empty()) output << "With Sup Level Limit=" << high << "\n";
    if (_operator) {
      if (!IsTopological()) {
        const int level = GetQelLevel(_operator->GetSoftwareConfiguration(), "HyxExtQelReplay");
        output << " QelLevel of the operator = " << level << "\n";
      }
      DumpOperator(_operator.get(), output);
      DumpDefinition(_operator.get(), output);
    } else {
      output << "<** Dump()  failed due to undefined operator.\n";
    }
    const std::string freeText = HyxReadableLines(_recorded.freeText);
    if (!freeText.empty()) output << "With free text:\n----------\n" << freeText << "\n---\n";
  });
}

void HyxExtQelReplay::DumpReference(HyxQelOutput& output) {
  HyxWithOperatorAtWork(*this, "DumpReference()", output, [&] {
    const bool isOld = _recorded.headerLevel < HyxRecordHeader::WithErrorInfo;
    HyxGMErrorInfo* const error = isOld ? nullptr : HyxRecordedErrorOf(*this);
    if (isOld && _recorded.isError) {
      output << "Reference = Error \n"
             << " MsgCatalog = \"" << HyxReadableText(_recorded.errorCatalog) << "\"\n"
             << " MsgId = \"" << HyxReadableText(_recorded.errorId) << "\"\n";
    } else {
      if (_recorded.topOutput) DumpTopOutputOperator(&HyxRequired(_operator.get()), _recorded.topOutput.get(), output);
      else if (error) {
        output << " Reference Error :\n --------------- \n";
        error->Dump(output);
      }
      if (!error) DumpRecordedOutput(output);
    }
    if (_recorded.hasWarning) output << " Expecting WarningResult \n";
  });
}

void HyxExtQelReplay::DumpRecordedOutput(HyxQelOutput& output) {
  DumpReference(_operator.get(), output);
  HyxQelStream copy;
  if (GetCopyOfOuput(copy) != S_OK) HyxQelnull();
  HyxQelStream::u64 end;
  unsigned short level;
  copy.OpenReadStreamHeader(end, level);
  DumpOutputOperator(_operator.get(), copy, output, _recorded.version);
  copy.CloseReadStreamHeader(end, level);
}

void HyxExtQelReplay::DumpResult(HyxQelOutput& output) {
  HyxWithOperatorAtWork(*this, "DumpOutput()", output, [&] {
    const std::string label = HyxReadableText(_recorded.interruptLabel);
    if (_recorded.interruptHistory != 0) {
      output << " StochasticInterrupt ! Be carefull !   Expected Interrupt (on Replay) with "
             << (label.empty() ? "global" : label) << "  counter = " << _recorded.interruptHistory << "\n";
    }
    if (_recorded.interruptCounter != 0) {
      output << " FYI StochasticInterrupt, Available number of Interrupt after First Run is "
             << _recorded.interruptCounter << "\n";
    }
    if (!_operator) {
      output << "<** DumpOutput()  failed due to undefined operator.\n";
      return;
    }
    DumpOutputOperator(_operator.get(), output);
    DumpResultAfterRun(_operator.get(), output);
  });
}

void HyxExtQelReplay::DumpError(const char* label, const HyxError* error, HyxQelOutput& output) {
  output << "<** " << label << " failed due to : \n";
  if (!error) return;
  if (const char* const file = error->GetSourceFileName())
    output << "    Fichier : " << file << "\n    Ligne   : " << error->GetSourceLineNumber() << "\n\n";
  output << "    Message : \n--------------------------\n" << error->GetNLSMessage() << "\n";
}

HRESULT HyxExtQelReplay::GetCopyOfOuput(HyxQelStream& copy) {
  if (!_recorded.output) return E_FAIL;
  HyxQelErrorLog::Open();
  const HyxAtScopeEnd closeLog(HyxQelErrorLog::Close);
  HyxError* error = HyxErrorRaisedBy([&] {
    HyxQelStreamImpl& source = _recorded.output->GetQelImpl();
    source.Reset();
    HyxCopyRecord(source, copy.GetQelImpl(), this);
    source.SetAssociatedQelReplay(this);
    source.SetDedicatedToReplay(this);
  });
  if (!error) return S_OK;
  HyxQelOutput& harness = HyxQelOutput::GetYbo();
  HyxQelErrorLog::Get()->Print(harness);
  harness << "<** HyxExtQelReplay::GetCopyOfOuput() failed due to : " << error->GetMessageText(HyxError::DiagnosticText)
          << "\n";
  error->PrintHistory();
  HyxError::Flush(error);
  return E_FAIL;
}

void HyxExtQelReplay::CompositeError(HyxQelOperator* op, HyxError* error, HyxechSet* set, HyxechAttribute* record) {
  if (!op || !error || !set || !record) return;
  const int number = HyxTextBesideRecord::NextNumber(*record, "ErrorCounter");
  const auto orEmpty = [](const char* text) { return text ? text : ""; };
  const HyxUnicodeString start = number == 1 ? "_HyxError_" : HyxUnicodeString::Format("_%d_HyxError_", number);
  const HyxUnicodeString name = record->GetName() + start + orEmpty(error->GetMsgId());
  constexpr const char* lineEnd = "\r\n";
  std::string text = orEmpty(error->GetMsgId());
  text.append(lineEnd).append(orEmpty(error->GetMsgCatalog())).append(lineEnd);
  const std::string message = error->GetNLSMessage().CastToCharPtr();
  if (!message.empty()) text.append(message).append(lineEnd);
  if (const char* const file = error->GetSourceFileName()) text.append(file).append(lineEnd);
  HyxTextBesideRecord::Add(*set, *record, name, text);
}
