// How a run ended, as a record keeps it: its error, and where it was interrupted. In headers from level 6 on, the
// operator's extension writes and reads that. The older ones have a section with less of the error.
#include "HyxExtGeoOperator.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelnull.h"
#include "HyxRunSections.h"

namespace {

typedef HyxExtGeoOperator::Interrupt Interrupt;

enum SectionVersion : short { WithoutName = 2, WithName = 3 };

SectionVersion ReadVersion(HyxQelStream& stream) {
  short version;
  stream.ReadShort(version);
  if (version != WithoutName && version != WithName) HyxRaiseDamaged("version of the end of a run", stream);
  return SectionVersion(version);
}

// `noName` is what the section has in place of an empty name.
void WriteInterrupt(const Interrupt& interrupt, const char* noName, HyxQelStream& stream) {
  const bool hasName = !interrupt.name.empty();
  stream.WriteLong(interrupt.question);
  stream.WriteLong(interrupt.questionCount);
  stream.WriteBoolean(hasName);
  stream.WriteString(hasName ? interrupt.name.c_str() : noName);
}

// Leaves an empty name to the end of the header, which passes over it.
Interrupt ReadInterrupt(SectionVersion version, HyxQelStream& stream) {
  Interrupt interrupt;
  unsigned char hasName = 0;
  stream.ReadLong(interrupt.question);
  if (interrupt.question < 0) HyxRaiseDamaged("number of an interrupt", stream);
  stream.ReadLong(interrupt.questionCount);
  if (version == WithName) stream.ReadBoolean(hasName);
  if (hasName) stream.ReadString(interrupt.name);
  return interrupt;
}

}

// From level 6 on

void HyxExtGeoOperator::WriteStochasticAfterRun(HyxQelStream& stream, HyxError* error) {
  if (error && !_resultError) HyxQelnull();
  HyxWriteInHeader(stream, [&] {
    stream.WriteBoolean(error != nullptr);
    if (error) {
      // A topological error of any other operator is written as a plain one, which that operator can read back.
      const bool isTopological = _resultError->IsTopErrorInfo() && _operator && _operator->IsAHyxTopOperator();
      stream.WriteShort(isTopological);
      if (isTopological) WriteTopOpStochasticAfterRun(stream);
      else _resultError->Write(stream);
      _resultError.reset();
    }
    stream.WriteShort(WithName);
    WriteInterrupt(_interrupt, /*noName*/ nullptr, stream);
  });
}

void HyxExtGeoOperator::ReadStochasticAfterRun(HyxQelStream& stream) {
  std::unique_ptr<HyxGMErrorInfo> referenceError;
  Interrupt interrupt;
  HyxReadInHeader(stream, [&] {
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
        HyxRaiseDamaged("error of a topological operator", stream);
      }
    }
    const SectionVersion version = ReadVersion(stream);
    interrupt = ReadInterrupt(version, stream);
  });
  _referenceError = std::move(referenceError);
  if (interrupt.question) ActivateTrigger(interrupt.question, interrupt.name.c_str(), false);
}

// Below level 6

void HyxRunSections::OldWriteStochasticAfterRun(const HyxError* error) {
  const bool hasInterrupts = _stream.GetVersionNumber() >= HyxQelStreamVersion::WithReplayMarker;
  HyxWriteInHeader(_stream, [&] {
    if (hasInterrupts) {
      _stream.WriteBoolean(1);
      _stream.WriteString("VOID");
      _stream.WriteShort(WithName);
    }
    _stream.WriteBoolean(error != nullptr, "IsError");
    if (error) {
      _stream.WriteString(error->GetMsgCatalog());
      _stream.WriteString(error->GetMsgId());
    }
    if (hasInterrupts) WriteInterrupt(_operator.GetExtensible(true)->GetInterrupt(), /*noName*/ "", _stream);
  });
}

void HyxRunSections::OldReadStochasticAfterRun() {
  HyxReadInHeader(_stream, [this] {
    _recorded.isError = false;
    unsigned char isThere;
    _stream.ReadBoolean(isThere);
    if (!isThere) return;
    std::string first;
    _stream.ReadString(first);
    if (first != "VOID") {   // the section of versions that note only errors
      _recorded.isError = true;
      _recorded.errorCatalog = first;
      _stream.ReadString(_recorded.errorId);
      return;
    }

    const SectionVersion version = ReadVersion(_stream);
    unsigned char isError;
    _stream.ReadBoolean(isError);
    _recorded.isError = isError;
    if (isError) {
      _stream.ReadString(_recorded.errorCatalog);
      _stream.ReadString(_recorded.errorId);
    }
    const Interrupt interrupt = ReadInterrupt(version, _stream);
    _recorded.interruptHistory = interrupt.question;
    _recorded.interruptCounter = interrupt.questionCount;
    _recorded.interruptLabel = interrupt.name;
    if (interrupt.question == 0) return;
    _operator.GetExtensible(true)->ActivateTrigger(interrupt.question, interrupt.name.c_str(), false);
  });
}
