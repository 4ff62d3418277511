#include "HyxExtQelReplay.h"
#include "../Records/HyxRecordFrames.h"
#include "HyxGeoFactory.h"
#include "HyxIdentifierOf.h"
#include "HyxQelDb_Common.h"
#include "HyxQelQuerySession.h"
#include "HyxQelReplayRecord.h"
#include "HyxQelSession.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxechSet.h"

namespace {

short HeaderLevelToWrite() {
  const int wanted = HyxSettings::Get().HyxQelReplayStreamHeader;
  return wanted >= 1 && wanted <= HyxRecordHeader::Newest ? wanted : HyxRecordHeader::Newest;
}

}

constinit std::atomic<int> HyxExtQelReplay::_CounterOfOperators = 0;
constinit thread_local HyxExtQelReplay* HyxExtQelReplay::_LastLoadedTopologicalCQelReplay = nullptr;

HyxExtQelReplay::HyxExtQelReplay()
    : HyxReplayBelongings(*this), HyxReplaySteps(*this), _configurationMode(HyxQelReplayRecord::GetOpenConfig()),
      _headerLevel(HeaderLevelToWrite()) {}

// The short name

void HyxExtQelReplay::MakeShortName(HyxQelOperator* op) const {
  if (_hasShortName || !op) return;
  _hasShortName = true;
  _shortName = HyxUnicodeString::Format("#%08X_", ++_CounterOfOperators) +
               HyxUnicodeString(HyxIdentifierOf(op, "NULL_GetOperatorId"));
}

int HyxExtQelReplay::GetShortName(HyxUnicodeString& name) const {
  MakeShortName(_operator.get());
  name = _shortName;
  return _hasShortName ? S_OK : E_FAIL;
}

void HyxExtQelReplay::SetShortName(HyxQelOperator* op) { MakeShortName(op); }

const char* HyxExtQelReplay::GetOperatorString(void* op) { return HyxIdentifierOf(static_cast<HyxQelOperator*>(op)); }

// What stands beside the bytes of a record

HyxechAttribute* HyxExtQelReplay::GetRecording(HyxechSet** set) const {
  HyxUnicodeString name;
  const bool hasName = GetShortName(name) == S_OK;
  if (!_recordingAttribute) {
    if (!hasName) HyxQelnull();
    _recordingAttribute.reset(new HyxechAttribute(name));
  }
  if (!set) return _recordingAttribute.get();
  if (!_recordingSet) {
    _recordingSet.reset(new HyxechSet(hasName ? name : HyxUnicodeString("QelReplay")));
    _recordingSet->AddAttribute(_recordingAttribute.get());
    _ownsRecordingSet = true;
  }
  *set = _recordingSet.get();
  return _recordingAttribute.get();
}

HRESULT HyxExtQelReplay::SetRecording(HyxechAttribute* attribute, HyxechSet* set) {
  _recordingAttribute = HyxKeep(attribute);
  if (set == _recordingSet.get()) return S_OK;
  ReleaseRecordingSet();
  _recordingSet = HyxKeep(set);
  return S_OK;
}

void HyxExtQelReplay::ReleaseRecordingSet() {
  if (std::exchange(_ownsRecordingSet, false)) _recordingSet->Empty();
  _recordingSet.reset();
}

HyxechAttribute* HyxExtQelReplay::GetReplaying(HyxechSet** set) const {
  if (set) *set = _replayingSet.get();
  return _replayingAttribute.get();
}

HRESULT HyxExtQelReplay::SetReplaying(HyxechAttribute* attribute, HyxechSet* set) {
  _replayingAttribute = HyxKeep(attribute);
  _replayingSet = HyxKeep(set);
  return S_OK;
}

void HyxExtQelReplay::LockSet(HyxechSet* set) {
  if (_lockedSet) _lockedSet->UnlockEmpty(this);
  _lockedSet = HyxKeep(set);
  if (_lockedSet) _lockedSet->LockEmpty(this);
}

void HyxExtQelReplay::SetFeedbackSteps(HyxechAttribute* report) { _feedbackSteps = HyxKeep(report); }

// The end

HyxExtQelReplay::~HyxExtQelReplay() {
  _Close();
  // What was added after a close.
  LetGoOfTools();
  LetGoOfFactories();
  LetGoOfTheRest();
}

HRESULT HyxExtQelReplay::Close() {
  const auto self = HyxKeep(this);   // its factories may hold the last references
  const bool isFirst = !_isClosed;
  _Close();
  if (isFirst) InvokeChangeComponentState(HyxComponentAlive, HyxComponentRemoved);
  return S_OK;
}

void HyxExtQelReplay::_Close() {
  if (std::exchange(_isClosed, true)) return;
  HyxQelDb_Common::FeedReporting(_feedbackSteps.get());
  _feedbackSteps.reset();
  HyxIgnoringErrors([this] { TellSessionOfEnd(); });
  if (_LastLoadedTopologicalCQelReplay == this) _LastLoadedTopologicalCQelReplay = nullptr;

  // The tools belong to the operator, and the factories hold what both refer to.
  _operator.reset();
  LetGoOfTools();
  _recorded.topOutput.reset();
  LetGoOfFactories();
  _inputFactory = nullptr;
  _recorded.output.reset();
  LetGoOfTheRest();
  HyxReplayMarks::Clear();
  ForgetTexts();
  _hasShortName = true;

  _replayingAttribute.reset();
  _recordingAttribute.reset();
  _replayingSet.reset();
  ReleaseRecordingSet();
  LockSet(nullptr);
  ForgetFilters();
  _holder.reset();
}

// Lets the session count what has become of the factory.
void HyxExtQelReplay::TellSessionOfEnd() const {
  HyxGeoFactory* const factory = _operator ? _operator->GetFactory() : nullptr;
  HyxRootSharedDataQel* const shared = HyxRootSharedDataQel::GetSharedData(factory);
  HyxIQelSession* const session = shared && shared->_Replay ? HyxQelQuerySession() : nullptr;
  if (!session) return;
  shared->_LastChangeSetState = HyxQelSession::BeforeClose;
  session->ChangeSetEvent_Idle_BeforeClose(nullptr, nullptr, nullptr, factory, 0);
}

void HyxExtQelReplay::ForgetTexts() {
  for (std::string* text : {&_recorded.infLevelLimit, &_recorded.supLevelLimit, &_recorded.levelVers,
                            &_recorded.freeText, &_recorded.errorCatalog, &_recorded.errorId, &_recorded.interruptLabel,
                            &_replayed.errorCatalog, &_replayed.errorId})
    text->clear();
}

// What was made from a record

void HyxExtQelReplay::SetQelOperator(HyxQelOperator* op) {
  if (op != _operator.get()) _operator.reset(op);
  if (op && IsTopological()) _LastLoadedTopologicalCQelReplay = this;
}

HyxTopologicalOperator* HyxExtQelReplay::GetLastTopologicalOperatorLoadedFromReplay() {
  const HyxExtQelReplay* const replay = _LastLoadedTopologicalCQelReplay;
  HyxQelOperator* const op = replay ? replay->GetQelOperator() : nullptr;
  // Topological operators belong to another library, so only their addresses are known here.
  return op && op->IsTopological() ? reinterpret_cast<HyxTopologicalOperator*>(op) : nullptr;
}

HRESULT HyxExtQelReplay::GetReplayDefinition(HyxQelOperator*& op, HyxGeoFactory*& inputs) const {
  op = _operator.get();
  inputs = nullptr;
  if (!op) return E_FAIL;
  inputs = _inputFactory ? _inputFactory : op->GetFactory();
  return S_OK;
}

HRESULT HyxExtQelReplay::GetValidateDefinition(unsigned char& hasOutputs, HyxTopCheckJournal*& topOutput) const {
  hasOutputs = _operator && _recorded.hasOutputs;
  topOutput = _operator ? _recorded.topOutput.get() : nullptr;
  return _operator ? S_OK : E_FAIL;
}

void HyxExtQelReplay::TransferDataToFactory(HyxGeoFactory* factory) const {
  HyxRootSharedDataQel* const shared = HyxRootSharedDataQel::GetSharedData(factory);
  if (!shared) return;
  if (_recorded.mixesInputs) shared->_Status |= HyxRootSharedDataQel::MixesInputs;
  else shared->_Status &= ~HyxRootSharedDataQel::MixesInputs;
}

void HyxReplayMarks::SetHyxCellTrackingData(HyxQelVirtual* data) {
  if (data == _cellTrackingData.get()) return;
  if (data && _cellTrackingData) HyxQelnull();
  _cellTrackingData.reset(data);
}

void HyxReplayMarks::Clear() {
  _cellTrackingData.reset();
  _vobTool = nullptr;
  _dRepBehavior = nullptr;
  _document = nullptr;
}

// What a derived class may override

int HyxExtQelReplay::GetSharedlibOfOperator(const char*, char*& library) {
  library = nullptr;
  return 0;
}

int HyxExtQelReplay::GetAvailableOperators(HyxListValHyxString& names) {
  names.RemoveAll();
  return 0;
}

HRESULT HyxExtQelReplay::Write(void* op, HyxMathStream& stream) {
  return WriteOperator(op, stream, HyxQelStreamVersion::NotSet, WithoutResults);
}

HRESULT HyxExtQelReplay::Read(HyxMathStream& stream, void*& op) { return ReadOperator(stream, op); }

HyxQelOperator::HyxCheckDiagnostic HyxExtQelReplay::CheckInputBeforeRun(HyxQelOperator*, HyxQelOutput&) {
  return HyxQelOperator::CheckOK;
}
HyxQelOperator::HyxCheckDiagnostic HyxExtQelReplay::CheckOutputAfterRun(HyxQelOperator*, HyxQelOutput&) {
  return HyxQelOperator::CheckOK;
}
