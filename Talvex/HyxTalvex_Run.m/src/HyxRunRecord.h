#pragma once
#include "HyxExtGeoOperator.h"
#include "HyxGuards.h"
#include "HyxQelReplayRecord.h"
#include "HyxechSetup.h"

// The record of one run. Making it writes the inputs, if the settings want a record of this run, and End completes it.
// When the run ends in another way, the record is dropped.
class HyxQelOperator::RunRecord {
public:
  // Whether a run may be recorded at all. The extension of its operator may be null.
  static bool IsPossible(const HyxExtGeoOperator* extension) {
    return HyxQelReplayRecord::GetMode() != HyxQelReplayRecord::Inactive ||
           (extension && extension->IsWritingRecordOpen());
  }

  RunRecord(HyxQelOperator&, int level);
  RunRecord(const RunRecord&) = delete;
  ~RunRecord();

  void End(HyxError*);   // null unless the run has raised one

private:
  void Begin(int level);
  bool CountsAmongTheFirst();
  void NoteInFactory();

  // What the runs around this one mean for it when only the first of nested runs are recorded.
  struct Nesting {
    bool isInFirstLevel = false;          // for RecordOnlyFirstLevel
    int geometric = 0, topological = 0;   // how many have counted for QelReplayFirstGeo and QelReplayFirstTopo
  };
  static constinit thread_local Nesting _nesting;
  const HyxScopedValue<Nesting> _nestingHere{_nesting, _nesting};

  HyxQelOperator& _operator;
  HyxExtGeoOperator& _extension;
  const bool _isAskedFor;            // by the operator
  HyxKept<HyxGeoFactory> _notedIn;   // the factory that remembers the run while it lasts; null when none does

  // What the two actions hand on to each other (HyxGeoDebug::BeforeAction).
  HyxQelReplayRecord::Mode _mode = HyxQelReplayRecord::Inactive;
  HyxExtQelReplay* _replay = nullptr;
  HyxQelStream* _stream = nullptr;
  unsigned long long _position = 0;
  unsigned short _headerLevel = 0;
  short _version = 0, _subVersion = 0;
};

// The part of one run in the session that a host records (HyxechSetup). When the run ends without a call of End, the
// session hears that it has failed.
class HyxSessionRun {
public:
  // Whether a session may want to have runs, or only their names.
  static bool IsPossible() {
    return HyxechSetup::IsRecording(HyxechSetup::Operators) || HyxechSetup::HyxQelReplay_WithPushPop;
  }

  // Publishes the inputs, if the session wants to have this run.
  HyxSessionRun(HyxQelOperator&, const char* name);
  HyxSessionRun(const HyxSessionRun&) = delete;
  ~HyxSessionRun();

  void End(HyxError*);   // null unless the run has raised one
  // Whether the session records this run, and no recordable one around it.
  bool IsOutermost() const { return _isOutermost; }

private:
  // The place of the run among those that the session knows to be running.
  struct Place {
    Place(const char* name, bool isRecordable) : isInside(HyxechSetup::HyxQelReplay_Push(name, isRecordable)) {}
    Place(const Place&) = delete;
    ~Place() { HyxechSetup::HyxQelReplay_Pop(); }
    const bool isInside;   // a recordable run
  };

  HyxQelOperator& _operator;
  const bool _isRecordable;
  const Place _place;
  bool _isPublished = false, _isOutermost = false;
};
