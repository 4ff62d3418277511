#pragma once
#include "HyxExtQelReplay.h"
#include "HyxRecordFrames.h"

// The sections of a record around the run of its operator. In front of it stands how the operator warns. Behind it
// follow the output of a topological operator, how the run ended, how the operator warned, and its output. After an
// error there is nothing behind that.
//
// They are laid out as the level of the replay's header says (HyxExtQelReplay::GetStreamHeaderLevel), and are read by
// that of the record (GetUnStreamHeaderLevel). Damaged data raises HyxMathStreamError.
class HyxRunSections {
public:
  HyxRunSections(HyxExtQelReplay& replay, HyxQelOperator& op, HyxQelStream& stream)
      : _replay(replay), _operator(op), _stream(stream), _recorded(replay.GetRecordedRun()) {}

  // The first header levels don't say whether there are sections beside the inputs and outputs. Readers go by the
  // build of the operator's factory, so an operator without one has none.
  bool AreWritten() const {
    return _replay.GetStreamHeaderLevel() >= HyxRecordHeader::WithLevel || _operator.GetFactory();
  }

  void WriteBeforeRun();
  // Gives the operator the recorded warning mode. The build is that of its factory.
  void ReadBeforeRun(unsigned build);

  void WriteAfter(HyxError*);
  // Takes the results into the recorded run of the replay. What fails is reported and raised, unless the setting
  // HyxQelReplayAllowBadRefence lets the replay go on without results. The two flags tell whether there are the
  // sections on the end of the run, and on how the operator warned.
  void ReadAfterRun(bool hasEnd, bool hasReference);

private:
  void WriteWarningMode();
  void OldWriteStochasticAfterRun(const HyxError*);   // how the run ended, in headers below level 6
  void WriteReferenceAfterRun();
  void WriteOutput();

  void OldReadStochasticAfterRun();
  void ReadResults(bool hasReference);
  void ReadTopOutput();
  void ReadReferenceAfterRun();
  void ReadOutput();
  void CheckWarningMode(HyxQelWarning mode, int advanced) const;

  HyxExtQelReplay& _replay;
  HyxQelOperator& _operator;
  HyxQelStream& _stream;
  HyxRecordedRun& _recorded;
};
