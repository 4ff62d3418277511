/*
 * Forwards the steps of recording, checking and replaying from the extension to its operator, and
 * describes the extension itself. The methods whose names end in Ext reach the operator through
 * RequireOperator and so need one to be attached. WriteInput, in contrast, writes nothing when
 * there is none. Dump prints the state that the extension holds, including its variations and its
 * trigger.
 */
#include "HyxExtGeoOperator.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"

// The one place where a missing operator is caught, so the forwarding methods don't test for it.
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

// HyxQelOperator::Dump calls this method, so it mustn't call the operator's Dump in turn: the two
// would call each other without end. DumpExt is the way to the operator's own description.
void HyxExtGeoOperator::Dump(HyxQelOutput& output) {
  const HyxString* const identifier = GetOperatorId();
  output << " Id = \"" << (identifier ? *identifier : HyxString("Unknown")) << "\" # " << _sessionIdentifier
         << std::endl;
  if (_runCount) output << "Already Run " << _runCount << " many time(s)." << std::endl;
  else output << "Not Yet Run." << std::endl;

  // DumpVariations uses _multipleRun untested, so the test has to be made here.
  if (_multipleRun) DumpVariations(output);
  if (HasTrigger()) {
    output << " StochasticInterrupt ! Be carefull !   Expected Interrupt (on Replay) with "
           << (_triggerLabel.GetLength() ? _triggerLabel : HyxString("global")) << "  counter = " << _triggerCount
           << std::endl;
  }
  // Nothing is printed when the mode is off, so a missing line means off.
  if (_warningMode == HyxQelWarningOn) output << " WarningMode = ON " << std::endl;
  if (_warningMode == HyxQelWarningAdvancedMode) {
    // Any advanced mode other than HyxQelWarningOverModelSize is shown as "Undefined".
    const bool isOver = GetWarningAdvancedMode(HyxQelWarningAny) == HyxQelWarningOverModelSize;
    output << " WarningMode = Advanced " << std::endl;
    output << " WarningAdvancedMode = " << (isOver ? "OverModelSize " : "Undefined ") << std::endl;
  }
}
