/*
 * Holds the state of recording and playback for the process and, for each thread, a stack of open
 * records and a count of runs. Opening a record adds it to the recording set and pushes it on the
 * thread's stack; closing it pops it with whatever is still open inside. Failures are written into
 * a record as text, and hooks of the host lie in a table with a mutex of its own.
 */
#include "HyxechSetup.h"
#include "HyxError.h"
#include "HyxKept.h"
#include "HyxNeverDestroyed.h"
#include "HyxQelOutput.h"
#include "HyxechSet.h"
#include <map>
#include <mutex>
#include <string>

namespace {
HyxechSet* recordingSet = nullptr;

// These variables have no destructors, so objects that end after the thread's own variables can still read them.
struct OpenRecord {
  // Counted, so an open record outlives the emptying of its set.
  HyxKept<HyxechAttribute> record;
  OpenRecord* outer;
};
constinit thread_local OpenRecord* innermostRecord = nullptr;
constinit thread_local int pushedRuns = 0;
constinit thread_local int firstRecordableRun = 0;   // place of the outermost recordable one, from 1; 0 when none

// Needs an open record. The stack moves outward before the record is released at the end of the
// function.
void CloseInnermostRecord() {
  const std::unique_ptr<OpenRecord> record(innermostRecord);
  innermostRecord = record->outer;
}

struct Hooks {
  std::mutex mutex;
  std::map<std::string, HyxWakeUpEnv::Hook> byName;
};
// Made at the first call, so static initialisers elsewhere can already enable hooks.
Hooks& GetHooks() {
  static HyxNeverDestroyed<Hooks> hooks;
  return *hooks;
}
}

bool HyxechSetup::_IsPlayBackActivated = false;
unsigned HyxechSetup::_Domains = 0;
bool HyxechSetup::_IsSynchronous = false;
bool HyxechSetup::_OutputZipIsDefined = false;
bool HyxechSetup::_IsAutomaticByEnvironnementVariable = false;
bool HyxechSetup::_MinimalWithoutOutputs = false;
bool HyxechSetup::HyxQelReplay_WithPushPop = false;
HyxUnicodeString HyxechSetup::_OutputZip;
unsigned HyxechSetup::_AvoidSameNameCounter = 0;
// Being constinit, it is ready before any dynamic initialiser runs.
constinit HyxQelMutex HyxechSetup::_SetMutex;

HyxechSet* HyxechSetup::GetPlackBackForRecording() { return recordingSet; }
void HyxechSetup::SetPlackBackForRecording(HyxechSet* set) { recordingSet = set; }
HyxechAttribute* HyxechSetup::GetCurrentApplicativeStack() {
  return innermostRecord ? innermostRecord->record.get() : nullptr;
}

bool HyxechSetup::HyxQelReplay_Push(const char*, bool recordable) {
  const bool isInside = firstRecordableRun != 0;
  ++pushedRuns;
  // Only the outermost recordable run is noted. Pushing a non-recordable run and then two
  // recordable ones sets this to 2, and the answers are false, false and true.
  if (recordable && !isInside) firstRecordableRun = pushedRuns;
  return isInside;
}

void HyxechSetup::HyxQelReplay_Pop() {
  // Compared before the count drops, while pushedRuns is still the place of the run that ends. On
  // an empty stack both are 0, and the call changes nothing.
  if (firstRecordableRun == pushedRuns) firstRecordableRun = 0;
  if (pushedRuns) --pushedRuns;
}

void HyxechSetup::Recording_Error(const HyxUnicodeString& run, int) {
  HyxQelOutput::GetErr() << "Nothing was recorded of " << run << std::endl;
}

// The method's own name becomes the key's name. The key is never deleted, so destructors that run
// at program end can still use it.
#define HYX_DEFINE_KEY(name, kind)                                                                                     \
  const HyxechMeta& HyxechSetup::name() {                                                                              \
    static const HyxechMeta& key = *new HyxechMeta(#name, HyxechMeta::kind);                                           \
    return key;                                                                                                        \
  }
// The key Recording_Error() and the reporting function Recording_Error(run, int) are overloads,
// told apart by their arguments alone.
HYX_RECORD_KEYS(HYX_DEFINE_KEY)

HyxechAttribute* HyxGMayday::BeforePublishOperator(int domain, const HyxUnicodeString& name) {
  if (!HyxechSetup::IsRecording(domain) || !recordingSet) return nullptr;
  HyxKept<HyxechAttribute> record(new HyxechAttribute(name));
  // Guards the set, which threads share. The stack of open records belongs to this thread and
  // needs no lock.
  const std::lock_guard lock(HyxechSetup::_SetMutex);
  recordingSet->AddAttribute(record.get());
  // The set has taken its own reference, so the creation reference moves to the stack.
  innermostRecord = new OpenRecord{std::move(record), innermostRecord};
  return innermostRecord->record.get();
}

void HyxGMayday::PublishOperator(HyxechAttribute* record, int step, int) {
  if (step == 0) return;
  // The record is searched for before anything is closed. One that isn't open on this thread, or
  // null from a domain that isn't recorded, therefore closes nothing.
  const OpenRecord* open = innermostRecord;
  while (open && open->record.get() != record) open = open->outer;
  if (!open) return;
  // Remembered now, because the loop deletes the entry that open points to. With three nested
  // records, publishing the middle one closes the innermost, then the middle one, and leaves the
  // outermost.
  const OpenRecord* outer = open->outer;
  while (innermostRecord != outer) CloseInnermostRecord();
}

void HyxGMayday::NoteFailure(HyxechAttribute& record, const HyxError& error, const HyxUnicodeString& headline) {
  const HyxUnicodeString request = error.GetMessageText(HyxError::RequestText);
  const HyxUnicodeString diagnostic = error.GetMessageText(HyxError::DiagnosticText);
  const HyxUnicodeString both = request + diagnostic;
  // The key counts one value, so the address of a single string serves as the array.
  record.SetValue(HyxechSetup::Recording_Error(), &both);
  HyxQelOutput& out = HyxQelOutput::GetYbo();
  out << headline << "\n";
  if (request.GetLengthInChar()) out << " <*  MSG0 " << request << "\n";
  if (diagnostic.GetLengthInChar()) out << " <*  MSG1 " << diagnostic << "\n";
}

HyxWakeUpEnv::Hook HyxWakeUpEnv::IsEnable(const char* name) {
  const std::lock_guard lock(GetHooks().mutex);
  // Null gets the same substitute here as in Enable, because a std::string must not be built from
  // a null pointer.
  const auto found = GetHooks().byName.find(name ? name : "");
  // The pointer is copied out under the lock, and the caller runs the hook after it is released,
  // so a hook may call Enable itself.
  return found == GetHooks().byName.end() ? nullptr : found->second;
}

void HyxWakeUpEnv::Enable(const char* name, Hook hook) {
  const std::lock_guard lock(GetHooks().mutex);
  // The last call for a name wins, and a null hook disables it again.
  GetHooks().byName[name ? name : ""] = hook;
}
