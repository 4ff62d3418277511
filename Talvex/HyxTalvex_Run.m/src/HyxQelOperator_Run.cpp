// The steps around the work of every operator. Whatever way a run ends, the guards among them leave the process as it
// was before.
#include "HyxDebuggerHooks.h"
#include "HyxExtGeoOperator.h"
#include "HyxFedEx.h"
#include "HyxGetEnv.h"
#include "HyxGuards.h"
#include "HyxQelObjectToOperator.h"
#include "HyxQelOperator.h"
#include "HyxQelOperatorTimer.h"
#include "HyxQelOutput.h"
#include "HyxQelProgressBar.h"
#include "HyxQelTransaction.h"
#include "HyxRunRecord.h"
#include "HyxSettings.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxString.h"
#include "HyxWobMeasure.h"
#include <algorithm>
#include <atomic>
#include <optional>
#include <string>
#include <utility>

namespace {

// What the runs of a thread share. A run fetches it once, since each time takes a few nanoseconds.
struct Runs {
  // How many operators are running, one inside the other.
  int geometric = 0, topological = 0;
  int ofKernel = 0;                              // topological ones of the kernel itself, not of an application
  HyxQelInterruptProgress* progress = nullptr;   // the _Singleton of the thread, once it was needed

  int Count() const { return geometric + topological; }
  HyxQelInterruptProgress& Progress() {
    if (!progress) progress = HyxQelInterruptProgress::_Singleton;
    return *progress;
  }
};
constinit thread_local Runs runsOfThread;

// While the outermost operator has this name, those that it runs directly are named in its place.
constexpr const char* runnerOfOperators = "GMVarnelRunner";

// Gives an operator's name to code deep below it, as that of the outermost one.
class OutermostIdentifier {
public:
  OutermostIdentifier(int level, const HyxString* identifier)
      : _former(HyxQelGetLevel1OperatorId()), _isChanged(level == 1 || (level == 2 && IsRunner(_former))) {
    if (_isChanged) HyxQelSetLevel1OperatorId(identifier);
  }
  OutermostIdentifier(const OutermostIdentifier&) = delete;
  ~OutermostIdentifier() {
    if (_isChanged) HyxQelSetLevel1OperatorId(_former);
  }

private:
  static bool IsRunner(const HyxString* identifier) { return identifier && *identifier == runnerOfOperators; }

  const HyxString* const _former;
  const bool _isChanged;
};

// Gives the configuration of an outermost operator to code deep below it.
class PostedConfiguration {
public:
  PostedConfiguration(int level, const HyxQelOperator& poster) : _poster(&poster) {
    if (level > 1) return;
    _configuration = HyxKeep(poster.GetSoftwareConfiguration());
    if (_configuration) HyxFedEx::Put(HyxFedEx::ConfigurationCode, _poster, _configuration.get());
  }
  PostedConfiguration(const PostedConfiguration&) = delete;
  ~PostedConfiguration() {
    if (_configuration) HyxFedEx::UnstackUntil(HyxFedEx::ConfigurationCode, _poster);
  }

private:
  const HyxQelOperator* const _poster;
  HyxKept<HyxSoftwareConfiguration> _configuration;
};

// Tells the service that follows which operator creates which objects.
class FollowedRun {
public:
  explicit FollowedRun(HyxQelOperator* running) : _follower(HyxQelObjectToOperator::IsActive()), _running(running) {
    if (_follower) _follower->BeginOperatorRun(_running);
  }
  FollowedRun(const FollowedRun&) = delete;
  ~FollowedRun() {
    if (_follower) HyxIgnoringErrors([&] { _follower->EndOperatorRun(_running); });
  }

private:
  HyxQelObjectToOperator* const _follower;
  HyxQelOperator* const _running;
};

// Counts the questions of progress of one run from its start, whatever was asked and stopped before it.
class QuestionsOfRun {
public:
  explicit QuestionsOfRun(HyxQelInterruptProgress& progress)
      : _progress(progress), _countBefore(_progress._Counter), _countsBefore(_progress._Table),
        _stopBefore(std::exchange(_progress._History, 0)), _nameBefore(std::exchange(_progress._HistoryLabel, {})) {}
  QuestionsOfRun(const QuestionsOfRun&) = delete;
  ~QuestionsOfRun() {
    if (_stopBefore == 0) return;
    _progress._History = _stopBefore;
    _progress._HistoryLabel = _nameBefore;
  }

  HyxExtGeoOperator::Interrupt FindInterrupt() const {
    HyxExtGeoOperator::Interrupt interrupt;
    interrupt.questionCount = _progress._Counter - _countBefore;
    if (_progress._History == 0) return interrupt;
    interrupt.name = _progress._HistoryLabel;
    interrupt.question = _progress._History - CountBefore(interrupt.name);
    return interrupt;
  }

private:
  int CountBefore(const std::string& name) const {
    if (name.empty()) return _countBefore;
    const auto named = _countsBefore.find(name);
    return named == _countsBefore.end() ? 0 : named->second;
  }

  HyxQelInterruptProgress& _progress;
  const int _countBefore;
  const std::map<std::string, int> _countsBefore;   // of the questions of each name
  const int _stopBefore;                            // 0 for none
  const std::string _nameBefore;
};

// Draws a line of 100 characters each time that another percent of the expected runs has begun.
void ShowProgress(long long begunRuns) {
  static constinit std::atomic<int> lastPercentage = -1;
  const int expectedRuns = HyxSettings::Get().HyxQelOperator_ProgressTarget;
  if (expectedRuns == 0) return;
  const int percentage = static_cast<int>(100 * begunRuns / expectedRuns);
  if (lastPercentage.exchange(percentage) == percentage) return;
  const int done = std::clamp(percentage, 0, 100);
  HyxQelOutput::GetOut() << "HyxQelOperator::Run Progress    " << std::string(done, '*') << std::string(100 - done, '-')
                         << "\n";
}

}

// One run of an operator, with what its steps hand on to each other.
class HyxQelOperator::RunInProgress {
public:
  explicit RunInProgress(HyxQelOperator&);

  void Execute();
  int Finish();   // answers the result, or raises the error that was kept

private:
  void AnnounceRun();
  void BeginSession();
  void ResetInterrupts();
  bool MayBeRecorded() const;
  void EndTrigger();
  void CheckInputs();
  void RunAtItsLevel();
  void CountRun();
  void BeginRecord();
  void TraceRun() const;
  void PrintTrace(int detail) const;
  void CallOperator();
  void CallUnlessRefused();
  void CallWithExtension(HyxExtGeoOperator&);

  const char* NameOr(const char* text) const { return _identifier ? _identifier->CastToCharPtr() : text; }
  int& RunsOfItsKind() const { return _isTopological ? _runs.topological : _runs.geometric; }
  const char* MeasuredDomain() const;
  bool MustCheckInputs() const;

  // Keeps an error that the work raises, so that the steps after it come first. Of several errors it keeps the first.
  template <class Work> void KeepErrorOf(Work work) {
    HyxKept<HyxError> raised(HyxErrorRaisedBy(work));
    if (!_error) _error = std::move(raised);
  }

  HyxQelOperator& _operator;
  Runs& _runs = runsOfThread;
  HyxExtGeoOperator* _extension;        // null when the operator has none at the start and isn't recorded
  const HyxString* const _identifier;   // null when the operator has none
  const int _level;                     // 1 for an outermost run
  const bool _isOfKernel, _isTopological;
  const bool _canRefuseInputs;
  unsigned _number = 0;   // among all runs of the process, from 1
  bool _awaitsAfterRun = false;
  int _result = 0;
  HyxKept<HyxError> _error;
  std::optional<RunRecord> _record;           // while the run may be recorded
  std::optional<HyxSessionRun> _session;      // while a host records one
  std::optional<QuestionsOfRun> _questions;   // while the run may be recorded, in whatever way
};

int HyxQelOperator::Run() {
  RunInProgress run(*this);
  run.Execute();
  return run.Finish();
}

bool HyxQelOperator::IsAnyRunning() { return runsOfThread.Count() > 0; }

HyxQelOperator::RunInProgress::RunInProgress(HyxQelOperator& running)
    : _operator(running), _extension(running._extension), _identifier(running.GetOperatorId()),
      _level(_runs.Count() + 1), _isOfKernel(running.IsNotAppli()), _isTopological(running.IsAHyxTopOperator()),
      _canRefuseInputs(_isTopological && _isOfKernel && _extension && !_extension->IsPolyOperator()) {
  if (!_identifier) hyxqelnotyetdefined(&running);
}

void HyxQelOperator::RunInProgress::Execute() {
  const HyxWobMeasureNode measure(MeasuredDomain(), NameOr(""), &_operator);
  const OutermostIdentifier outermost(_level, _identifier);
  AnnounceRun();
  BeginSession();
  ResetInterrupts();
  if (MayBeRecorded()) _questions.emplace(_runs.Progress());
  const HyxAtScopeEnd endTrigger([this] { EndTrigger(); });
  const HyxQelOperatorTimer::Times start = HyxQelOperatorTimer::StartRun(_level);
  CheckInputs();
  RunAtItsLevel();
  HyxQelOperatorTimer::EndRun(_level, start, NameOr("??????"));
  if (_session) _session->End(_error.get());
}

void HyxQelOperator::RunInProgress::RunAtItsLevel() {
  const HyxScopedValue ofItsKind(RunsOfItsKind(), RunsOfItsKind() + 1);
  const HyxScopedValue ofKernel(_runs.ofKernel, _runs.ofKernel + (_isTopological && _isOfKernel));
  CountRun();
  BeginRecord();
  const PostedConfiguration configuration(_level, _operator);
  const FollowedRun followed(&_operator);
  TraceRun();
  CallOperator();
}

int HyxQelOperator::RunInProgress::Finish() {
  if (!_error) return _result;
  if (HyxExtGeoOperator* const extension = _operator._extension; extension && _level == 1)
    extension->___AllocationForRemainingLevel1QelOperator___(HyxExtGeoOperator::Level1Thrown, /*force=*/1);
  _error.release()->Throw();
}

const char* HyxQelOperator::RunInProgress::MeasuredDomain() const {
  if (!HyxWobMeasure::_Monitored) return nullptr;
  if (!_operator.IsTopological()) return HyxWobMeasureOperation_GMOpGeo;
  return _isOfKernel ? HyxWobMeasureOperation_GMOpTopo : HyxWobMeasureOperation_GMOpAppli;
}

void HyxQelOperator::RunInProgress::AnnounceRun() {
  if (!_extension) return;
  if (_canRefuseInputs) _extension->SetRunIsDone(true);
  _awaitsAfterRun = _extension->BeforeRun(_level, _runs.ofKernel + _isOfKernel);
}

void HyxQelOperator::RunInProgress::BeginSession() {
  if (!HyxSessionRun::IsPossible()) return;
  _session.emplace(_operator, NameOr(""));
  _extension = _operator._extension;   // which a recorded session makes
}

// Questions of progress are counted from the start of the outermost run, or of the outermost one that a session
// records. The operator's trigger may answer one of them.
void HyxQelOperator::RunInProgress::ResetInterrupts() {
  if (_level > 1 && !(_session && _session->IsOutermost())) return;
  HyxQelInterruptProgress& progress = _runs.Progress();
  progress._Counter = 0;
  progress._Table.clear();
  progress._History = 0;
  progress._HistoryLabel.clear();
  progress._CurrentOperator = &_operator;
  progress._Trigger = 0;
  progress._TriggerLabel.clear();
  if (!_extension || !_extension->HasTrigger()) return;
  _extension->GetProgressBar();   // makes the bar, since some operators tell their progress only when there is one
  progress._Trigger = _extension->_triggerCount;
  progress._TriggerLabel = _extension->_triggerLabel.CastToCharPtr();
}

bool HyxQelOperator::RunInProgress::MayBeRecorded() const {
  return _session || RunRecord::IsPossible(_extension) || (_extension && _extension->QelReplayIsRecording());
}

void HyxQelOperator::RunInProgress::EndTrigger() {
  if (_level > 1) return;
  HyxQelInterruptProgress& progress = _runs.Progress();
  if (progress._Trigger == 0) return;
  progress._LastTrigger = std::exchange(progress._Trigger, 0);
  progress._LastTriggerHadLabel = !std::exchange(progress._TriggerLabel, {}).empty();
}

void HyxQelOperator::RunInProgress::CheckInputs() {
  if (MustCheckInputs()) KeepErrorOf([this] { _extension->CheckInputDefinitionCompliance(); });
}

bool HyxQelOperator::RunInProgress::MustCheckInputs() const {
  if (!_canRefuseInputs) return false;
  if (!HyxSettings::Get().HyxQelOperator_UnifiedExactPolyAPI_OnlyFirstTopLevel) return true;
  return _level == 1 && !HyxQelTransaction::TrueSearch(HyxQelTransaction::CheckUp);
}

void HyxQelOperator::RunInProgress::CountRun() {
  _number = ++std::atomic_ref(HyxExtGeoOperator::_SessionRun);
  ShowProgress(_number);
}

void HyxQelOperator::RunInProgress::BeginRecord() {
  if (!RunRecord::IsPossible(_extension)) return;
  _record.emplace(_operator, _level);
  _extension = _operator._extension;
}

void HyxQelOperator::RunInProgress::TraceRun() const {
  if (const int detail = HyxSettings::Get().HyxQelOperator_TraceRun) PrintTrace(detail);
  static const bool isInDevelopment = HyxDevelopmentStage();
  if (isInDevelopment) hyxqelrunoperator(&_operator, _level);
}

void HyxQelOperator::RunInProgress::PrintTrace(int detail) const {
  const int levelOfItsKind = RunsOfItsKind();
  HyxQelOutput& output = HyxQelOutput::GetOut();
  output << std::string(_level, '-') << "HyxQelOperator::RunOperator " << (_isTopological ? "TopoLevel=" : "Geolevel =")
         << levelOfItsKind << " " << NameOr("??????");
  static constinit std::atomic<int> outermostRuns = 0;   // inside no other of their kind
  if (levelOfItsKind == 1 && detail >= 2) output << " RunLevel1_" << ++outermostRuns;
  if (detail == 3) output << " Run" << _number;
  output << "\n";
}

void HyxQelOperator::RunInProgress::CallOperator() {
  if (_extension) CallWithExtension(*_extension);
  else CallUnlessRefused();
}

void HyxQelOperator::RunInProgress::CallUnlessRefused() {
  if (!_error) KeepErrorOf([this] { _result = _operator.RunOperator(); });
}

void HyxQelOperator::RunInProgress::CallWithExtension(HyxExtGeoOperator& extension) {
  const HyxScopedValue isRunning(extension._isRunning, true);
  if (_questions) extension._interrupt = {};
  extension._runCount = (extension._runCount + 1) % 32;
  CallUnlessRefused();
  if (_isTopological) extension.SetRunIsDone(true);
  if (_awaitsAfterRun) KeepErrorOf([&] { extension.AfterRun(_error ? 0 : 1, _level, _result); });
  ++extension._sessionIdentifier;
  if (_questions) extension._interrupt = _questions->FindInterrupt();
  if (_record) _record->End(_error.get());
  _record.reset();
}
