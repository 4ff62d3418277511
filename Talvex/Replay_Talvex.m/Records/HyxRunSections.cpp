/*
 * Writes and reads what a record holds around the run of an operator: how it warns, how its run
 * ended and its output. Readers must take the fields in the order in which the writers put them,
 * so a change on one side needs the same change on the other. Writers choose the layout by the
 * header level of the replay and the version of the stream, readers by the level in _recorded,
 * which must be set before they run. What is read goes to the operator or into _recorded, which
 * the replay shares. Nested headers let a reader stop early and still find what stands behind.
 */
#include "HyxRunSections.h"
#include "HyxExtGeoOperator.h"
#include "HyxQelOutput.h"
#include "HyxQelReplayRecord.h"
#include "HyxQelStreamVersion.h"
#include "HyxRecordFrames.h"
#include "HyxSettings.h"

namespace {

// How much a section says of warnings.
enum WarningVersion : short { WithoutMode = 0, WithMode = 1, WithAdvancedMode = 2 };

// HyxQelWarningOn is thus written as 1, whatever its value in the enumeration.
constexpr short firstMode = HyxQelWarningOn - 1;   // a mode is written as what it lies above this

short CodeOf(HyxQelWarning mode) { return static_cast<short>(mode - firstMode); }
// A code that belongs to neither of the two warning modes reads as off and raises nothing.
HyxQelWarning ModeOf(short code) {
  const bool warns = code == CodeOf(HyxQelWarningOn) || code == CodeOf(HyxQelWarningAdvancedMode);
  return warns ? HyxQelWarning(code + firstMode) : HyxQelWarningOff;
}

// An operator without an extension counts as having no advanced mode.
int AdvancedModeOf(HyxQelOperator& op) {
  const HyxExtGeoOperator* const extension = op.GetExtensible(false);
  return extension ? extension->GetWarningAdvancedMode(HyxQelWarningAny) : HyxQelWarningNothing;
}

// The defaults are what a section means when it leaves a field out, so WriteWarningMode relies on
// them too.
struct Warnings {
  short version = WithoutMode;
  HyxQelWarning mode = HyxQelWarningOff;
  int advanced = HyxQelWarningOverModelSize;
};

// Version 0 is one short. Version 1 adds the mode, and version 2 adds the advanced mode, which is
// read only if the mode is the advanced one.
Warnings ReadWarnings(HyxQelStream& stream) {
  Warnings warnings;
  stream.ReadShort(warnings.version);
  if (warnings.version < WithoutMode || warnings.version > WithAdvancedMode)
    HyxRaiseDamaged("version of a section on warnings", stream);
  // Version 0 has no code, so this one makes ModeOf answer off.
  short code = CodeOf(HyxQelWarningOff);
  if (warnings.version >= WithMode) stream.ReadShort(code, "WarningMode");
  warnings.mode = ModeOf(code);
  // The stream reads a short, while the field is an int, hence the detour. The default stays for
  // version 1.
  short advanced = HyxQelWarningOverModelSize;
  if (warnings.version >= WithAdvancedMode && warnings.mode == HyxQelWarningAdvancedMode)
    stream.ReadShort(advanced, "AdvancedWarningMode");
  warnings.advanced = advanced;
  return warnings;
}

}

// Before the run

void HyxRunSections::WriteWarningMode() {
  const HyxQelWarning mode = _operator.GetWarningMode();
  const int advanced = AdvancedModeOf(_operator);
  // The default needs no version 2: an advanced mode with HyxQelWarningOverModelSize is written as
  // version 1, and ReadWarnings fills the value in again.
  const bool tellsMore = mode == HyxQelWarningAdvancedMode && advanced != HyxQelWarningOverModelSize;
  short version = tellsMore ? WithAdvancedMode : WithMode;
  // Older streams get the version alone, a single 0, and their readers leave the operator's mode
  // as it is.
  if (_stream.GetVersionNumber() < HyxQelStreamVersion::WithReplayMarker) version = WithoutMode;
  _stream.WriteShort(version);
  if (version >= WithMode) _stream.WriteShort(CodeOf(mode), "WarningMode");
  if (version >= WithAdvancedMode) _stream.WriteShort(static_cast<short>(advanced), "AdvancedWarningMode");
}

void HyxRunSections::WriteBeforeRun() {
  HyxWriteInHeader(_stream, [this] {
    _stream.WriteBoolean(1, "IsThere");
    HyxWriteInHeader(_stream, [this] { WriteWarningMode(); });
    // From this level on the three texts stand in the head of the operator, where ReadRestOfHead
    // takes them.
    if (_replay.GetStreamHeaderLevel() >= HyxRecordHeader::WithTexts) return;
    _stream.WriteString(HyxQelReplayRecord::GetInfLevelLimit(), "InfLevelLimit");
    _stream.WriteString(HyxQelReplayRecord::GetSupLevelLimit(), "SupLevelLimit");
    _stream.WriteString(HyxQelReplayRecord::GetFreeText(), "FreeText");
  });
}

// The build counts only for headers below WithLevel, to find out which of the texts were written.
void HyxRunSections::ReadBeforeRun(unsigned build) {
  HyxReadInHeader(_stream, [&] {
    unsigned char isThere;
    _stream.ReadBoolean(isThere);
    if (isThere) {
      HyxReadInHeader(_stream, [this] {
        const Warnings warnings = ReadWarnings(_stream);
        // Leaves only the inner header, so the texts behind it are still read.
        if (warnings.version == WithoutMode) return;
        HyxExtGeoOperator& extension = *_operator.GetExtensible(true);
        extension.SetWarningMode(warnings.mode);
        extension.AddWarningAdvancedMode(warnings.advanced);
      });
    }
    if (_recorded.headerLevel >= HyxRecordHeader::WithTexts) return;

    const std::string none = "0";
    const bool hasAll = _recorded.headerLevel >= HyxRecordHeader::WithLevel;
    // The rows stand in the order of the stream, not of the builds. Build 20 wrote the first and
    // the third text, so the second becomes "0" and nothing is read for it. Build 18 wrote none of
    // them.
    const struct {
      std::string& text;
      unsigned firstBuild;
    } texts[] = {{_recorded.infLevelLimit, 19}, {_recorded.supLevelLimit, 21}, {_recorded.freeText, 20}};
    for (const auto& [text, firstBuild] : texts) {
      if (hasAll || build >= firstBuild) _stream.ReadString(text);
      else text = none;
    }
  });
}

// After the run

void HyxRunSections::WriteAfter(HyxError* error) {
  // With error info the topological output comes first and the end of the run behind it. In older
  // headers the end of the run comes first, and an error leaves out the topological output.
  // ReadAfterRun and ReadResults follow both orders.
  HyxExtGeoOperator& extension = *_operator.GetExtensible(true);
  const bool isFull = _replay.GetStreamHeaderLevel() >= HyxRecordHeader::WithErrorInfo;
  // Behind variations a reader always expects all sections.
  const bool hasAll = AreWritten() || _stream.GetQelImpl().HasMark(HyxMathStreamImpl::ManyVariations);
  // This has to come before WriteStochasticAfterRun, which insists on a result error when it is
  // given an error.
  if (isFull) extension.CreateErrorInfo(error, false);
  else if (hasAll) OldWriteStochasticAfterRun(error);

  if (!error || isFull) {
    if (_operator.IsTopological()) HyxExtQelReplay::WriteTopOutputOperator(&_operator, _stream);
    if (isFull) extension.WriteStochasticAfterRun(_stream, error);
  }
  if (error) {
    const HyxQelStreamImpl& record = _stream.GetQelImpl();
    // A failure to note the error in the set must not hide the error of the run itself.
    HyxIgnoringErrors([&] {
      HyxExtQelReplay::CompositeError(&_operator, error, record.GetCompositeSet(), record.GetCompositeAttribute());
    });
    return;
  }
  if (hasAll) WriteReferenceAfterRun();
  HyxWriteInHeader(_stream, [this] { WriteOutput(); });
}

// Where WriteWarningMode writes version 0, the flag is left out as well. Both depend on the same
// stream version, and the reader stops at version 0 before it looks for the flag.
void HyxRunSections::WriteReferenceAfterRun() {
  HyxWriteInHeader(_stream, [this] {
    _stream.WriteBoolean(1, "IsThere");
    HyxWriteInHeader(_stream, [this] {
      WriteWarningMode();
      if (_stream.GetVersionNumber() >= HyxQelStreamVersion::WithReplayMarker) _stream.WriteBoolean(0, "HasWarning");
    });
  });
}

// The output is read from a stream of its own. That has the single control of the record, or else none.
void HyxRunSections::WriteOutput() {
  HyxQelStreamImpl& stream = _stream.GetQelImpl();
  const HyxQelStreamControl control = stream.GetStrControl();
  // Puts the control back even if writing the output raises an error.
  const HyxAtScopeEnd putBack([&] { stream.SetStrControl(control); });
  if (!stream.IsSingleStreamControl()) stream.SetStrControl({});
  HyxExtQelReplay::WriteOutputOperator(&_operator, _stream);
}

// In older headers the end of the run is read outside the guarded part, so its errors are raised
// whatever the setting says.
void HyxRunSections::ReadAfterRun(bool hasEnd, bool hasReference) {
  _recorded.hasOutputs = true;
  if (_recorded.headerLevel < HyxRecordHeader::WithErrorInfo) {
    if (hasEnd) OldReadStochasticAfterRun();
    // WriteAfter puts nothing behind an error in these headers.
    if (_recorded.isError) return;
  }
  // The error is held instead of passing through, so that it can be reported before the setting
  // decides whether it is raised or dropped.
  HyxError* error = HyxErrorRaisedBy([&] { ReadResults(hasReference); });
  if (!error) return;
  HyxQelOutput& output = HyxQelOutput::GetErr();
  output << "<** HyxExtQelReplay::Read() REFERENCE failed due to : " << error->GetNLSMessage() << std::endl;
  output << "<** YOU MAY TEMPORARY set/export HyxQelReplayAllowBadRefence to limit ANOMALIE " << std::endl;
  if (!HyxSettings::Get().HyxQelReplayAllowBadRefence) error->Throw();
  HyxError::Flush(error);
  // BeginReport counts one step fewer because of this.
  _recorded.hasOutputs = false;
}

void HyxRunSections::ReadResults(bool hasReference) {
  if (_operator.IsTopological()) ReadTopOutput();
  if (_recorded.headerLevel >= HyxRecordHeader::WithErrorInfo) {
    // The end of the run belongs to the output of a topological operator if there is one,
    // otherwise to the operator itself.
    HyxExtGeoOperator* const extension =
        _recorded.topOutput ? _recorded.topOutput->GetExtension() : _operator.GetExtensible(true);
    if (!extension) return;
    extension->ReadStochasticAfterRun(_stream);
    // Behind a recorded error there is neither a reference nor an output to read.
    if (extension->GetRefErrorInfo()) return;
  }
  if (hasReference) ReadReferenceAfterRun();
  ReadOutput();
}

void HyxRunSections::ReadTopOutput() {
  _recorded.topOutput.reset(HyxExtQelReplay::ReadTopOutputOperator(&_operator, _stream));
  if (_recorded.topOutput) return;
  HyxQelOutput::GetErr() << "<** HyxExtQelReplay::Read() No HyxTopCheckJournal : " << std::endl;
  HyxRaiseDamaged("output of a topological operator", _stream);
}

void HyxRunSections::ReadReferenceAfterRun() {
  HyxReadInHeader(_stream, [this] {
    unsigned char isThere;
    _stream.ReadBoolean(isThere);
    if (!isThere) return;
    HyxReadInHeader(_stream, [this] {
      const Warnings warnings = ReadWarnings(_stream);
      // This version has no flag behind it.
      if (warnings.version == WithoutMode) return;
      unsigned char hasWarning;
      _stream.ReadBoolean(hasWarning);
      _recorded.hasWarning = hasWarning;
      CheckWarningMode(warnings.mode, warnings.advanced);
    });
  });
}

// An operator that warns in another way after its run than before would have other results when it is replayed.
void HyxRunSections::CheckWarningMode(HyxQelWarning mode, int advanced) const {
  constexpr auto notForced = HyxQelWarning(0);
  const HyxQelWarning own = _operator.GetWarningMode();
  // A mode that is forced on the operator says nothing about the record, so it isn't compared.
  if (GetHyxQelWarningForceMode(notForced) == own) return;
  HyxQelOutput& output = HyxQelOutput::GetOut();
  // The advanced modes are compared only if both sides have the advanced mode. Without a
  // difference the last branch returns, so the lines below it are reached only with one.
  if (own != mode) output << " An invalid HyxQelOperator::SetWarningMode has been done " << std::endl;
  else if (mode == HyxQelWarningAdvancedMode && AdvancedModeOf(_operator) != advanced)
    output << " An invalid HyxExtGeoOperator::AddWarningAdvancedMode has been done " << std::endl;
  else return;
  output << "   after HyxExtQelReplay::BeforeRun " << std::endl;
  output << "      inside HyxQelOperator::RunOperator " << std::endl;
  output << "           before HyxExtQelReplay::AfterRunReference" << std::endl;
  HyxRaiseDamaged("warning mode", _stream);
}

void HyxRunSections::ReadOutput() {
  // The recorded run takes the copy only once it is complete. If copying fails, it keeps what it
  // had.
  auto output = std::make_unique<HyxQelStream>(0, HyxQelStreamMemory);
  HyxCopyRecord(_stream.GetQelImpl(), output->GetQelImpl(), &_replay);
  _recorded.output = std::move(output);
}
