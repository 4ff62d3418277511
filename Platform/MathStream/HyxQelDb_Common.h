#pragma once

class HyxechAttribute;
class HyxechMeta;

// The steps in which a replayed run is checked. The report of a replay holds an integer for each, under the key of the
// step. A key is named like its function, with a '.' for the first '_': "CheckInput.Factory".
// clang-format off
#define HYX_COMMON_REPLAY_STEPS(step)      \
  step(CheckInput_Factory)                 \
  step(CheckInput_Global)                  \
  step(CheckOutput_Journal)                \
  step(CheckOutput_Factory)                \
  step(CheckOutput_Extension)              \
  step(CheckOutput_Persistency)            \
  step(CheckOutput_Global)                 \
  step(RunOkay)                            \
  step(ValidateOutput_Global)              \
  step(ValidateOutput_ValidateTopOutput)   \
  step(ValidateOutput_ValidateOutput)      \
  step(ValidateOutput_ErrorReferential)    \
  step(ValidateOutput_BodiesMapping)       \
  step(ValidateOutput_JournalMapping)      \
  step(ValidateOutput_RecyclingRate)
#define HYX_EXTENDED_REPLAY_STEPS(step)    \
  step(CheckOutput_LiveBody)               \
  step(CheckOutput_CellTrackerData)        \
  step(ValidateOutput_CheckFastUpdate)     \
  step(ValidateOutput_CheckVoB)            \
  step(ValidateOutput_CellTrackerData)
// What else the report of a replay says: name and kind of value.
#define HYX_REPLAY_REPORT_KEYS(key)        \
  key(Protocol, TextKind)                  \
  key(OperatorName, TextKind)              \
  key(FileName, TextKind)                  \
  key(Framework, TextKind)                 \
  key(TestName, TextKind)                  \
  key(Scenario, TextKind)                  \
  key(LoadMarker, IntKind)                 \
  key(SoftLevel, IntKind)                  \
  key(NumberOfSteps, IntKind)
// clang-format on

#define HYX_DECLARE_STEP(name) static const HyxechMeta& name();
#define HYX_DECLARE_KEY(name, kind) static const HyxechMeta& name();

class HyxQelDb_Common {
public:
  HYX_COMMON_REPLAY_STEPS(HYX_DECLARE_STEP)
  HYX_REPLAY_REPORT_KEYS(HYX_DECLARE_KEY)

  // Whether there is a set that takes reports (HyxechSetup::GetPlackBackForRecording).
  static bool WithFeedReporting();
  // Adds the report to that set. Does nothing without one, or for a null report.
  static void FeedReporting(HyxechAttribute* report);
};

class HyxQelDb_QelReplayExtended {
public:
  HYX_EXTENDED_REPLAY_STEPS(HYX_DECLARE_STEP)
};

#undef HYX_DECLARE_STEP
#undef HYX_DECLARE_KEY
