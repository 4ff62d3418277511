// Which runs are recorded, and when.
#include "../../HyxTalvex.m/Playback/HyxQelOperator_mayday.h"
#include "HyxExtQelReplay.h"
#include "HyxGeoDebug.h"
#include "HyxGetFunctionAddress.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include "HyxRunRecord.h"
#include "HyxSettings.h"

using Record = HyxQelReplayRecord;

namespace {

// An error that the operator raises when it is asked stands for no.
bool CanBeRecorded(HyxQelOperator& op) {
  // Asks for a replay only to see whether there is one. It is closed at once, and an error leaves
  // the pointer null, which gives false.
  HyxKept<HyxExtQelReplay> replay;
  HyxIgnoringErrors([&] { replay.reset(HyxExtQelReplay::GetHyxExtQelReplay(&op)); });
  if (replay) replay->Close();
  return replay != nullptr;
}

// The user may have a library that keeps single runs from being recorded.
bool IsRefusedByUser(HyxQelOperator* op) {
  typedef int (*Refuses)(HyxQelOperator*);
  // Looked up once, at the first call. When the library or its function isn't found the pointer
  // stays null, and no operator is refused.
  static const auto refuses =
      reinterpret_cast<Refuses>(HyxGetFunctionAddress("HyxQelReplayExit", "hyxqelreplay_before_save"));
  return refuses && refuses(op);
}

}

bool HyxQelOperator::BeforeAction(HyxExtQelReplay*& replay, HyxQelStream*& stream, unsigned long long& position,
                                  unsigned short& level, short& version, short& subVersion, short mode) {
  // Cleared before the early return, so that a refused run leaves no stale replay to the steps
  // that follow.
  replay = nullptr;
  // Only operators of applications can be left out by this setting; those of the kernel pass
  // whatever it says.
  const bool isLeftOut = !IsNotAppli() && HyxSettings::Get().HyxQelNoOperatorModeler;
  if (IsRefusedByUser(this) || isLeftOut) return false;
  replay = HyxExtQelReplay::IsRecordableOperator(this, version, subVersion);
  return HyxGeoDebug::BeforeAction(this, replay, stream, position, level, version, subVersion, mode);
}

void HyxQelOperator::AfterAction(HyxExtQelReplay*& replay, HyxQelStream*& stream, unsigned long long& position,
                                 unsigned short& level, short& version, short& subVersion, short mode,
                                 HyxError* error) {
  HyxGeoDebug::AfterAction(this, replay, stream, position, level, version, subVersion, mode, error);
}

void HyxQelOperator::AfterAction(HyxExtQelReplay*& replay, HyxQelStream*& stream, unsigned long long& position,
                                 unsigned short& level, short& version, short& subVersion, short mode) {
  AfterAction(replay, stream, position, level, version, subVersion, mode, nullptr);
  if (!HyxSettings::Get().HyxQelReplay_EmptyJournal) return;
  constexpr const char* line = " ========================================================== ";
  HyxQelOutput::GetOut() << line << "\n HyxQelReplay_EmptyJournal Actif : OutputJournal is invalid \n"
                         << line << std::endl;
  HyxQelnull();
}

// Each thread nests its own runs, so a run on one thread never counts as lying inside a run on
// another.
constinit thread_local HyxQelOperator::RunRecord::Nesting HyxQelOperator::RunRecord::_nesting;

// The mark is read before Begin, so that the destructor can put back what the operator itself had
// asked for. The nesting was already saved by _nestingHere, which is declared first and therefore
// restores it last.
HyxQelOperator::RunRecord::RunRecord(HyxQelOperator& running, int level)
    : _operator(running), _extension(*running.RequireExtensible()), _isAskedFor(_extension.IsWritingRecordOpen()) {
  // Recording never changes a run, whatever the operator raises when it is asked.
  try {
    HyxIgnoringErrors([&] { Begin(level); });
  } catch (...) {}
}

HyxQelOperator::RunRecord::~RunRecord() {
  HyxGeoDebug::DropRecord(&_operator, _replay, _stream, _position, _headerLevel);
  _extension.SetWritingRecordOpen(_isAskedFor);
  HyxRootSharedDataQel* const shared = HyxRootSharedDataQel::GetSharedData(_notedIn.get());
  if (shared) shared->EndOperation(&_operator);
}

void HyxQelOperator::RunRecord::Begin(int level) {
  // The mode is asked for before this run changes the nesting, so it depends only on the runs
  // around it. If A is the first level and runs B, A is judged with false and B with true.
  _mode = Record::IsRecording(&_operator, nullptr, nullptr, _nesting.isInFirstLevel);
  const bool isOfFirstLevel =
      Record::RecordOnlyFirstLevel() && !_nesting.isInFirstLevel && _operator.IsAHyxTopOperator();
  // An operator that can't be recorded leaves the flag false, so that one inside it can still
  // become the first level.
  if (isOfFirstLevel) _nesting.isInFirstLevel = CanBeRecorded(_operator);
  // The mode is tested first, so an inactive run isn't counted for the first geometric or
  // topological ones.
  if (_mode == Record::Inactive || !CountsAmongTheFirst()) return;
  const bool isRecorded =
      _operator.BeforeAction(_replay, _stream, _position, _headerLevel, _version, _subVersion, _mode);
  if (isRecorded && isOfFirstLevel && level == 1) NoteInFactory();
}

// An operator that has taken back the mark on its extension during the run gets no record.
void HyxQelOperator::RunRecord::End(HyxError* error) {
  if (!_extension.IsWritingRecordOpen()) return;
  _operator.AfterAction(_replay, _stream, _position, _headerLevel, _version, _subVersion, _mode, error);
}

// Counts the run for the settings QelReplayFirstGeo and QelReplayFirstTopo, which concern operators of the kernel.
bool HyxQelOperator::RunRecord::CountsAmongTheFirst() {
  // Operators of applications pass without being counted, since both flags are false for them.
  const bool onlyGeometric = _operator.IsNotAppli() && Record::QelReplayFirstGeo();
  const bool onlyTopological = _operator.IsNotAppli() && Record::QelReplayFirstTopo();
  if (!onlyGeometric && !onlyTopological) return true;
  if (onlyGeometric && onlyTopological) Record::SetCategory(Record::AllOperators);
  else Record::SetCategory(onlyGeometric ? Record::GeoOperators : Record::TopoOperators);
  // The counts tell depth, not order in time, because they are restored when the record goes. With
  // QelReplayFirstGeo alone, a geometric run gets 1 and passes, another inside it gets 2 and is
  // turned down, and a later one beside the first gets 1 again.
  if (_operator.IsAHyxTopOperator()) _nesting.topological += onlyTopological;
  else _nesting.geometric += onlyGeometric;
  return _nesting.geometric == 1 || _nesting.topological == 1;
}

void HyxQelOperator::RunRecord::NoteInFactory() {
  HyxRootSharedDataQel* const shared = HyxRootSharedDataQel::GetSharedData(_operator.GetFactory());
  if (!shared) return;
  shared->StartOperation(&_operator);
  // Set only after StartOperation has returned, so an error there leaves it null. The destructor
  // reaches the factory through this pointer, not through the operator, whose factory may have
  // changed by then.
  _notedIn = HyxKeep(_operator.GetFactory());
}

HyxSessionRun::HyxSessionRun(HyxQelOperator& running, const char* name)
    : _operator(running), _isRecordable(CanBeRecorded(running)), _place(name, _isRecordable) {
  // The place was pushed before this test, recordable or not, so each push has its pop when the
  // run ends.
  if (!_isRecordable || !HyxechSetup::IsRecording(HyxechSetup::Operators)) return;
  _isOutermost = !_place.isInside;
  if (_place.isInside && !HyxechSetup::IsRecording(HyxechSetup::WithoutEnclosingRecord)) return;
  HyxQelOperator_mayday(HyxBeforeRun, &_operator, nullptr);
  // Set only once the session has heard of the start. If that call raises, the constructor is
  // left, and the place is popped but no end is published.
  _isPublished = true;
}

void HyxSessionRun::End(HyxError* error) {
  // The flag is cleared before the call, so that neither a second End nor the destructor publishes
  // another end, even if this call raises.
  if (std::exchange(_isPublished, false))
    HyxQelOperator_mayday(error ? HyxAfterFailedRun : HyxAfterRun, &_operator, error);
}

HyxSessionRun::~HyxSessionRun() {
  // Another exception than a HyxError is on its way then, and must not meet a second one.
  try {
    if (_isPublished) HyxQelOperator_mayday(HyxAfterFailedRun, &_operator, nullptr);
  } catch (...) {}
}
