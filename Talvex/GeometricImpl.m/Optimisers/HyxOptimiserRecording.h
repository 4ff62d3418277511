#pragma once

class HyxOptimiseContinuityRoot;

// The way from the optimisers to the recording of runs. The optimisers belong to the floor, which can't call that, so
// the start of the library fills in these functions. As long as they are missing, nothing is recorded.
class HyxOptimiserRecording {
public:
  // Added to a mode of HyxFrFNurbsMultiForm::OptimiseContinuities, it keeps the run from being recorded.
  static constexpr int unrecorded = 10;

  // Answers what HyxQelReplayRecord::GetKeepName does: the name of the operators that are recorded, or null when none
  // is set. The runs of optimisers are recorded only under their own names (HyxOptimiseContinuityRoot::GetReplayName).
  static const char* GetKeepName() { return _getKeepName ? _getKeepName() : nullptr; }
  // Runs the optimiser as an operator, which is recorded like others, and answers what its own run answers. Only called
  // when there is a name to keep.
  static int Run(HyxOptimiseContinuityRoot& optimiser) { return _run(optimiser); }

  static void Install(const char* (*getKeepName)(), int (*run)(HyxOptimiseContinuityRoot&)) {
    _getKeepName = getKeepName;
    _run = run;
  }

private:
  static inline const char* (*_getKeepName)() = nullptr;
  static inline int (*_run)(HyxOptimiseContinuityRoot&) = nullptr;
};
