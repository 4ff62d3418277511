#pragma once
#include "HyxQelMutex.h"
#include "HyxUnicodeString.h"

class HyxError;
class HyxQelStreamQelImpl;
class HyxechAttribute;
class HyxechMeta;
class HyxechSet;

// Keys of the records: name and kind of value.
// clang-format off
#define HYX_RECORD_KEYS(key)           \
  key(Recording_Error, TextKind)       \
  key(ModusOperandi, TextKind)         \
  key(DataVersion, TextKind)           \
  key(DumpInput, TextKind)             \
  key(DumpOutput, TextKind)            \
  key(KestrinType, TextKind)           \
  key(OperatorType, TextKind)          \
  key(ErrorMsgCatalog, TextKind)       \
  key(ErrorMsgId, TextKind)            \
  key(DiskSize, LongKind)              \
  key(InputNeutral, OtherObjectKind)   \
  key(GeoSessionIdOutput, IntKind)     \
  key(CompositeManagement, IntKind)    \
  key(OperatorId, IntKind)             \
  key(MultiRun, IntKind)               \
  key(SoftLevel, IntKind)              \
  key(CreatedEntities, IntKind)        \
  key(ErrorId, IntKind)                \
  key(Recording_NoReplay, IntKind)
// clang-format on

// State of recording and playback. Nothing starts it here: a host or a test sets the fields.
class HyxechSetup {
public:
  // What can be recorded.
  enum Domain : unsigned {
    Operators = 0x1,
    CheckUp = 0x4,
    Factories = 0x8,
    WithoutEnclosingRecord = 0x10,   // record even when no record is open around it
    DebugSaves = 0x20
  };

  static bool _IsPlayBackActivated;
  static unsigned _Domains;   // the sum of those that are recorded
  static bool IsRecording(unsigned domain) { return _IsPlayBackActivated && (_Domains & domain); }

  static bool _IsSynchronous;
  static bool _OutputZipIsDefined;
  static bool _IsAutomaticByEnvironnementVariable;
  static bool _MinimalWithoutOutputs;
  static bool HyxQelReplay_WithPushPop;
  static HyxUnicodeString _OutputZip;
  static unsigned _AvoidSameNameCounter;   // callers add 1, through a std::atomic_ref, before they use it in a name

  static HyxechSet* GetPlackBackForRecording();           // the set that takes the records; null at first
  static void SetPlackBackForRecording(HyxechSet*);       // holds no reference on it
  static constinit HyxQelMutex _SetMutex;                 // held while a thread changes that set or keeps it
  static HyxechAttribute* GetCurrentApplicativeStack();   // the innermost record open on this thread; null when none

  // The stack of the runs on this thread. Push answers whether a recordable one was on it already.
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
  // With the step 0 the record stays open. Any other step closes it, and the records that are open inside it.
  static void PublishOperator(HyxechAttribute*, int step, int);
  // Notes in a record why its data is missing, and tells the test harness (HyxQelOutput::GetYbo) under that headline.
  static void NoteFailure(
      HyxechAttribute&, const HyxError&,
      const HyxUnicodeString& headline = " <* FAILED HyxQelOperator_mayday while Saving HyxQelReplay ");
};

// Functions that a host wants called after a load has attached the attributes.
class HyxWakeUpEnv {
public:
  typedef void (*Hook)(HyxQelStreamQelImpl*);
  static Hook IsEnable(const char* name);   // null until a host enables it; loads ask for "GM"
  static void Enable(const char* name, Hook);
};
