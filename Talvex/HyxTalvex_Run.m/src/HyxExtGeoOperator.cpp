#include "HyxExtGeoOperator.h"
#include "HyxExtQelReplay.h"
#include "HyxMultipleRun.h"
#include "HyxQelReplayRecord.h"
#include "HyxQelnull.h"
#include <atomic>

unsigned HyxExtGeoOperator::_SessionBorn = 0;
unsigned HyxExtGeoOperator::_SessionRun = 0;

HyxExtGeoOperator::HyxExtGeoOperator(HyxQelOperator* attached)
    : _operator(attached), _sessionIdentifier(++std::atomic_ref(_SessionBorn)) {}

HyxExtGeoOperator::~HyxExtGeoOperator() { StopFollowing(); }

void HyxExtGeoOperator::SetOperator(HyxQelOperator* attached) {
  if (attached && _operator && attached != _operator) HyxQelnull();
  _operator = attached;
}

void HyxExtGeoOperator::Clear(HyxExtGeoOperator* extension) {
  HyxQelOperator* const attached = extension ? extension->_operator : nullptr;
  if (!attached || attached->_extension != extension) return;
  attached->_extension = nullptr;
  extension->_operator = nullptr;
  extension->Release(attached);   // the operator's own reference
  extension->Release(attached);   // the creator's reference
}

void HyxExtGeoOperator::HyxQelReplay_GetAsynchronous(HyxListValHyxUnicodeString& steps) {
  steps.Append("CheckInput.Factory");
  steps.Append("Run.Throw");
}

void HyxExtGeoOperator::SetInputFactory(HyxGeoFactory* factory) {
  if (!_inputFactory) _inputFactory = factory;
}

void HyxExtGeoOperator::SetDataForScaleManager(HyxGeoYboScaleManager* manager, HyxGeoFactory* factory) {
  _scaleManager = manager;
  _scaleManagerFactory = factory;
}

void HyxExtGeoOperator::SetOperatorId(const HyxString& identifier) { _operatorId = identifier; }

const HyxString* HyxExtGeoOperator::_GetOperatorId() const { return _operatorId ? &*_operatorId : GetOperatorId(); }

void HyxExtGeoOperator::GetResultStatus(short& first, short& second) const {
  first = _isFirstStatusOk;
  second = _isSecondStatusOk;
}

void HyxExtGeoOperator::SetResultStatus(short first, short second) {
  _isFirstStatusOk = first != 0;
  _isSecondStatusOk = second != 0;
}

bool HyxExtGeoOperator::QelReplayIsPlaying(HyxQelReplayLiveAttrInitMode* mode) const {
  if (mode) *mode = _liveAttrMode;
  return _isPlaying;
}

void HyxExtGeoOperator::SetQelReplayIsPlaying(bool isPlaying, HyxQelReplayLiveAttrInitMode mode) {
  _isPlaying = isPlaying;
  _liveAttrMode = isPlaying ? mode : LiveAttrNo;
}

bool HyxExtGeoOperator::IsDenyingCompositeManagement() {
  return _deniesCompositeManagement || HyxQelReplayRecord::IsNoZipFile() || IsMultipleRun();
}

void HyxExtGeoOperator::SetUnderControlOfLoadedReplay(HyxExtQelReplay* replay) {
  if (!replay) HyxQelnull();
  _loadedReplay = HyxKeep(replay);
}

void HyxExtGeoOperator::CreateErrorInfo(HyxError* error, bool removeObjects) {
  if (error) _resultError = std::make_unique<HyxGMErrorInfo>(error, removeObjects);
}

void HyxExtGeoOperator::CopyGeoExtDataPreRunFrom(HyxExtGeoOperator* other) {
  CopyGeoExtDataPostRunFrom(other);
  HyxQelProgressBar* const parent = other->GetProgressBar();
  if (!parent) return;
  const auto function = _progressBar ? _progressBar->GetInterruptFunction() : nullptr;
  _progressBar.reset(new HyxQelProgressBar(parent, 0, 100));
  _progressBar->SetInterruptFunction(function);
}

void HyxExtGeoOperator::CopyGeoExtDataPostRunFrom(HyxExtGeoOperator* other) {
  if (!other) HyxQelnull();
  _warningMode = other->_warningMode;
  _isOverModelSize = other->_isOverModelSize;
}
