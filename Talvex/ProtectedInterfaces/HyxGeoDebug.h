#pragma once
#include "HyxBridge.h"

class HyxError;
class HyxExtQelReplay;
class HyxQelFusion;
class HyxQelJournalItem;
class HyxQelOperator;
class HyxQelOutput;
class HyxQelStream;

// What a debugging library is asked and told. HyxBridge.h tells how to read a row. No such library comes
// with this one. Unless the program has one, every hook does nothing and no object is followed.
// clang-format off
#define HYX_DEBUG_HOOKS(operation, byHand)                                                                          \
  byHand   (unsigned, HyxQelFollowTag_init, (), HyxGeoDebug::HyxQelFollowTag_Inactive)                              \
  operation(void,     HyxQelFollowTag_AddRef, (const HyxQelFusion*, unsigned useCount, int delta, short internal))  \
  operation(void,     HyxQelFollowTag_Release, (const HyxQelFusion*, unsigned useCount, int delta, short internal)) \
  operation(void,     HyxQelFollowTag_Touch, (const HyxQelFusion*))                                                 \
  operation(void,     FollowTouch, (const HyxQelFusion*))                                                           \
  byHand   (unsigned, HyxQelJournalFollowTag_init, (), HyxGeoDebug::HyxQelFollowTag_Inactive)                       \
  operation(void,     HyxQelJournalFollowTag_Report, (HyxQelJournalItem*, short* code))                             \
  operation(void,     PrintCallStack, (const char* title, HyxQelOutput&))
// clang-format on

// The bridge to a library that follows the life of one object (HyxQelDynamic::DebugGeo). It is looked for only while
// debugging is available. The two actions that record the run of an operator need no such library.
class HyxGeoDebug {
public:
  static constexpr unsigned HyxQelFollowTag_Inactive = 0xFFFFFFFE;   // no object is followed
  static constexpr unsigned HyxQelFollowTag_Unset = 0xFFFFFFFF;      // the library was not asked yet

  // The tag of the object that is followed in containers, and of the one that is followed in journals.
  static unsigned HyxQelFollowTag_Tag;
  static unsigned HyxQelJournalFollowTag_Tag;

  // Each of these two asks the library which tag to follow, and sets the variable of its name.
  static void HyxQelFollowTag_init();
  static void HyxQelJournalFollowTag_init();

  HYX_DEBUG_HOOKS(HYX_BRIDGE_FORWARDER, HYX_BRIDGE_NOTHING)
  static int IsAvailable() { return GetQelImplement() != nullptr; }

  // Writes the record of a run up to its inputs, and answers whether the run has a record. The caller gives the replay
  // object of the operator with its versions (HyxExtQelReplay::IsRecordableOperator), and the mode of the recording
  // (HyxQelReplayRecord::Mode). It keeps all variables until AfterAction, which completes the record.
  //
  // Either action sets the replay and the stream to null once the record is closed or dropped. Nothing that goes wrong
  // with a record reaches the caller: the record is dropped, and the trace tells of an error.
  static bool BeforeAction(HyxQelOperator*, HyxExtQelReplay*& replay, HyxQelStream*&, unsigned long long& position,
                           unsigned short& level, short& version, short& subVersion, short mode);
  // Writes the results or the error, which may be null, if the mode wants them. Then it keeps or drops the record.
  static void AfterAction(HyxQelOperator*, HyxExtQelReplay*& replay, HyxQelStream*&, unsigned long long& position,
                          unsigned short& level, short& version, short& subVersion, short mode, HyxError*);
  // Drops a record whose run has come to no end that could be written. Does nothing without a replay.
  static void DropRecord(HyxQelOperator*, HyxExtQelReplay*& replay, HyxQelStream*&, unsigned long long position,
                         unsigned short level);

protected:
  // The hooks install themselves when they are made, in place of any earlier ones.
  HyxGeoDebug();
  virtual ~HyxGeoDebug();
  HYX_DEBUG_HOOKS(HYX_BRIDGE_VIRTUAL, HYX_BRIDGE_VIRTUAL)

private:
  static HyxGeoDebug* GetQelImplement() { return _Debug.Get(); }
  static HyxBridge<HyxGeoDebug> _Debug;
};
