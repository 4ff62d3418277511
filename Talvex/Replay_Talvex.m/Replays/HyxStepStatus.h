#pragma once
#include "HyxechAttribute.h"

// How a step of a replay has gone (HyxQelDb_Common.h). The report of the replay keeps it, when there is one, and takes
// it back at the end of the scope. Over several calls the worst is kept.
class HyxStepStatus {
public:
  HyxStepStatus(HyxechAttribute* report, const HyxechMeta& step) : _report(report), _step(step) {
    if (_report) _report->GetInteger(_step, _value);
  }
  HyxStepStatus(const HyxStepStatus&) = delete;
  ~HyxStepStatus() {
    if (_report && _value != NotReported) _report->SetInteger(_step, _value);
  }

  void Pass() {
    if (_value < Passed) _value = Passed;
  }
  // A step that doesn't count for the operator is only noted.
  void Fail(bool counts = true) {
    if (counts) _value = Failed;
    else if (_value < Failed) _value = Tolerated;
  }
  bool HasFailed() const { return _value >= Failed; }

private:
  enum Value { NotReported = -2, Passed = 0, Failed = 1, Tolerated = 2 };

  HyxechAttribute* const _report;
  const HyxechMeta& _step;
  int _value = NotReported;
};
