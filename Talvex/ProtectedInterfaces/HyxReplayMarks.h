#pragma once
#include "HyxQelOperator.h"
#include <memory>
#include <utility>

class HyxPrtDRepBehavior;
class HyxQelVoBTool;

// What other libraries leave on a replay for each other. This one only keeps it, and holds no reference on it.
class HyxReplayMarks {
public:
  // The replay owns the data. It may be set once: other data in its place is fatal.
  void SetHyxCellTrackingData(HyxQelVirtual*);
  HyxQelVirtual* GetHyxCellTrackingData() const { return _cellTrackingData.get(); }
  void SetEnableCellTracker(unsigned char on) { _isCellTrackerOn = on; }
  unsigned char GetEnableCellTracker() const { return _isCellTrackerOn; }

  void SetHyxQelVoBTool(HyxQelVoBTool* tool) { _vobTool = tool; }
  HyxQelVoBTool* GetAndNullifyHyxQelVoBTool() { return std::exchange(_vobTool, nullptr); }
  void SetVoBSaved(unsigned char saved) { _isVoBSaved = saved; }
  unsigned char IsVoBSaved() const { return _isVoBSaved; }

  void SetDRepBehaviorPointer(HyxPrtDRepBehavior* behavior) { _dRepBehavior = behavior; }
  HyxPrtDRepBehavior* GetDRepBehaviorPointer() const { return _dRepBehavior; }
  void SetFailsafeMode(unsigned char mode) { _failsafeMode = mode; }
  unsigned char GetFailsafeMode() const { return _failsafeMode; }
  void SetOperatorTransactionMode(unsigned char mode) { _transactionMode = mode; }
  unsigned char GetOperatorTransactionMode() const { return _transactionMode; }
  void SetWarningMode(HyxQelWarning mode) { _warningMode = mode; }
  HyxQelWarning GetWarningMode() const { return _warningMode; }

  void SetQelReplayDoc(HyxBaseUnknown* document) { _document = document; }
  HyxBaseUnknown* GetQelReplayDoc() const { return _document; }

protected:
  HyxReplayMarks() = default;
  HyxReplayMarks(const HyxReplayMarks&) = delete;
  ~HyxReplayMarks() = default;

  // Deletes the cell tracking data, and forgets all other pointers.
  void Clear();

private:
  std::unique_ptr<HyxQelVirtual> _cellTrackingData;
  HyxQelVoBTool* _vobTool = nullptr;
  HyxPrtDRepBehavior* _dRepBehavior = nullptr;
  HyxBaseUnknown* _document = nullptr;
  HyxQelWarning _warningMode = HyxQelWarningOff;
  unsigned char _isCellTrackerOn = 0, _isVoBSaved = 0, _failsafeMode = 0, _transactionMode = 0;
};
