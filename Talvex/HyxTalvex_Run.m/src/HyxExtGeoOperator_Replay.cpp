#include "HyxExtGeoOperator.h"
#include "HyxMathStreamError.h"
#include "HyxMultipleRun.h"
#include "HyxQelOutput.h"
#include "HyxQelStream.h"
#include "HyxQelnull.h"
#include <utility>

namespace {

enum SectionVersion : short { WithoutLabel = 2, WithLabel = 3 };

[[noreturn]] void RaiseDamaged(const char* what, const HyxQelStream& stream) {
  HyxMathStreamError::Raise(HyxMathStreamError::Damaged, what, stream.Area().GetReadPosition());
}

}

HyxQelOperator& HyxExtGeoOperator::RequireOperator() const {
  if (!_operator) HyxQelnull();
  return *_operator;
}

HyxExtQelReplay* HyxExtGeoOperator::IsRecordableExt(short& version, short& subVersion) {
  return RequireOperator().IsRecordable(version, subVersion);
}
void HyxExtGeoOperator::DumpExt(HyxQelOutput& output) { RequireOperator().Dump(output); }
void HyxExtGeoOperator::DumpOutputExt(HyxQelStream& reference, HyxQelOutput& output, int mode) {
  RequireOperator().DumpOutput(reference, output, mode);
}
void HyxExtGeoOperator::DumpOutputExt(HyxQelOutput& output) { RequireOperator().DumpOutput(output); }
void HyxExtGeoOperator::WriteInputExt(HyxQelStream& stream) { RequireOperator().WriteInput(stream); }
void HyxExtGeoOperator::WriteTopOutputExt(HyxQelStream& stream) { RequireOperator().WriteTopOutput(stream); }
HyxTopCheckJournal* HyxExtGeoOperator::ReadTopOutputExt(HyxQelStream& stream) {
  return RequireOperator().ReadTopOutput(stream);
}
bool HyxExtGeoOperator::ValidateTopOutputExt(HyxTopCheckJournal* reference, HyxQelOutput& output) {
  return RequireOperator().ValidateTopOutput(reference, output);
}
void HyxExtGeoOperator::DumpTopOutputExt(HyxTopCheckJournal* reference, HyxQelOutput& output) {
  RequireOperator().DumpTopOutput(reference, output);
}
HyxQelOperator::HyxCheckDiagnostic HyxExtGeoOperator::CheckInputExt(HyxQelOutput& output) {
  return RequireOperator().CheckInput(output);
}
HyxQelOperator::HyxCheckDiagnostic HyxExtGeoOperator::CheckOutputExt(HyxQelOutput& output) {
  return RequireOperator().CheckOutput(output);
}
void HyxExtGeoOperator::WriteOutputExt(HyxQelStream& stream) { RequireOperator().WriteOutput(stream); }
bool HyxExtGeoOperator::ValidateOutputExt(HyxQelStream& reference, HyxQelOutput& output, int mode) {
  return RequireOperator().ValidateOutput(reference, output, mode);
}

void HyxExtGeoOperator::WriteInput(HyxQelStream& stream) {
  if (_operator) _operator->WriteInput(stream);
}

void HyxExtGeoOperator::Dump(HyxQelOutput& output) {
  const HyxString* const identifier = GetOperatorId();
  output << " Id = \"" << (identifier ? *identifier : HyxString("Unknown")) << "\" # " << _sessionIdentifier
         << std::endl;
  if (_runCount) output << "Already Run " << _runCount << " many time(s)." << std::endl;
  else output << "Not Yet Run." << std::endl;

  if (_multipleRun) DumpVariations(output);
  if (HasTrigger()) {
    output << " StochasticInterrupt ! Be carefull !   Expected Interrupt (on Replay) with "
           << (_triggerLabel.GetLength() ? _triggerLabel : HyxString("global")) << "  counter = " << _triggerCount
           << std::endl;
  }
  if (_warningMode == HyxQelWarningOn) output << " WarningMode = ON " << std::endl;
  if (_warningMode == HyxQelWarningAdvancedMode) {
    const bool isOver = GetWarningAdvancedMode(HyxQelWarningAny) == HyxQelWarningOverModelSize;
    output << " WarningMode = Advanced " << std::endl;
    output << " WarningAdvancedMode = " << (isOver ? "OverModelSize " : "Undefined ") << std::endl;
  }
}

void HyxExtGeoOperator::WriteStochasticAfterRun(HyxQelStream& stream, HyxError* error) {
  if (error && !_resultError) HyxQelnull();

  HyxQelStream::u64 position;
  unsigned short level;
  stream.OpenWriteStreamHeader(position, level, 1);
  stream.WriteBoolean(error != nullptr);
  if (error) {
    // A topological error of any other operator is written as a plain one, which that operator can read back.
    const bool isTopological = _resultError->IsTopErrorInfo() && _operator && _operator->IsAHyxTopOperator();
    stream.WriteShort(isTopological);
    if (isTopological) WriteTopOpStochasticAfterRun(stream);
    else _resultError->Write(stream);
    _resultError.reset();
  }

  const bool hasLabel = !_interrupt.name.empty();
  stream.WriteShort(WithLabel);
  stream.WriteLong(_interrupt.question);
  stream.WriteLong(_interrupt.questionCount);
  stream.WriteBoolean(hasLabel);
  stream.WriteString(hasLabel ? _interrupt.name.c_str() : nullptr);
  stream.CloseWriteStreamHeader(position, level);
}

void HyxExtGeoOperator::ReadStochasticAfterRun(HyxQelStream& stream) {
  HyxQelStream::u64 end;
  unsigned short level;
  stream.OpenReadStreamHeader(end, level, 1);

  std::unique_ptr<HyxGMErrorInfo> referenceError;
  unsigned char hasError;
  stream.ReadBoolean(hasError);
  if (hasError) {
    short isTopological;
    stream.ReadShort(isTopological);
    if (!isTopological) {
      referenceError = std::make_unique<HyxGMErrorInfo>();
      referenceError->Read(stream);
    } else if (_operator && _operator->IsAHyxTopOperator()) {
      ReadTopOpStochasticAfterRun(stream);
    } else {
      RaiseDamaged("error of a topological operator", stream);
    }
  }

  short version;
  int history, counter;
  unsigned char hasLabel = 0;
  std::string label;
  stream.ReadShort(version);
  if (version != WithoutLabel && version != WithLabel) RaiseDamaged("version of the end of a run", stream);
  stream.ReadLong(history);
  if (history < 0) RaiseDamaged("number of an interrupt", stream);
  stream.ReadLong(counter);
  if (version == WithLabel) stream.ReadBoolean(hasLabel);
  if (hasLabel) stream.ReadString(label);
  stream.CloseReadStreamHeader(end, level);   // passes over a label that is null

  _referenceError = std::move(referenceError);
  if (history) ActivateTrigger(history, label.c_str(), false);
}
