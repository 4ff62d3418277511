#pragma once
#include "HyxUnicodeString.h"

class HyxQelStreamQelImpl;
class HyxechAttribute;
class HyxechMeta;
class HyxechSet;

// Keys of the records: name and kind of value.
// clang-format off
#define HYX_RECORD_KEYS(key)                                                                             \
  key(Recording_Error, 5) key(ModusOperandi, 5) key(DataVersion, 5) key(DumpInput, 5) key(DumpOutput, 5) \
  key(KestrinType, 5) key(OperatorType, 5) key(ErrorMsgCatalog, 5) key(ErrorMsgId, 5) key(DiskSize, 2)   \
  key(InputNeutral, 16) key(GeoSessionIdOutput, 1) key(CompositeManagement, 1) key(OperatorId, 1)        \
  key(MultiRun, 1) key(SoftLevel, 1) key(CreatedEntities, 1) key(ErrorId, 1) key(Recording_NoReplay, 1)
// clang-format on

// State of recording and playback. Nothing starts it here: a host or a test sets the fields.
class HyxechSetup {
public:
  static bool _IsPlayBackActivated;
  // 0x1 operators, 0x4 checkup, 0x8 factories, 0x10 also without enclosing record, 0x20 debug saves
  static unsigned _Domains;
  static bool IsRecording(unsigned domain) { return _IsPlayBackActivated && (_Domains & domain); }

  static bool _IsSynchronous, _OutputZipIsDefined, _IsAutomaticByEnvironnementVariable, _MinimalWithoutOutputs,
      HyxQelReplay_WithPushPop;
  static HyxUnicodeString _OutputZip;
  static unsigned _AvoidSameNameCounter;   // callers add 1 before they use it in a name

  static HyxechSet* GetPlackBackForRecording();           // the set that takes the records; null at first
  static void SetPlackBackForRecording(HyxechSet*);       // not counted
  static HyxechAttribute* GetCurrentApplicativeStack();   // the innermost record open on this thread; null when none

  // Runs on this thread. Push answers whether a recordable one is pushed already.
  static bool HyxQelReplay_Push(const char* name, bool recordable);
  static void HyxQelReplay_Pop();

  static void Recording_Error(const HyxUnicodeString& run, int);   // one line on HyxQelOutput::GetErr

#define HYX_DECLARE_KEY(name, kind) static const HyxechMeta& name();
  HYX_RECORD_KEYS(HYX_DECLARE_KEY)
#undef HYX_DECLARE_KEY
};

// What operators, loads and saves record of themselves.
class HyxGMayday {
public:
  // Opens a record in the set that takes them; null when the domain is not recorded or there is no set.
  static HyxechAttribute* BeforePublishOperator(int domain, const HyxUnicodeString& name);
  // Step 0: it stays open; else it is closed, with what is open inside.
  static void PublishOperator(HyxechAttribute*, int step, int);
};

// Functions that a host wants called after a load has attached the attributes.
class HyxWakeUpEnv {
public:
  typedef void (*Hook)(HyxQelStreamQelImpl*);
  static Hook IsEnable(const char* name);   // null until a host enables it; loads ask for "GM"
  static void Enable(const char* name, Hook);
};
