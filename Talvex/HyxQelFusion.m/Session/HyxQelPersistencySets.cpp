/*
 * Turns one model event into one CSV line and appends it to as many as two files shared by the
 * whole process. Note works under a lock: PrepareFiles settles on early calls which files exist, a
 * freshly opened model gets its initial selection, and Line then builds the text from the shared
 * data of the model. That order matters, because StateColumns reads the initial selection that
 * Note may just have stored. Later events are measured against that selection or against the one
 * of the last save.
 */
#include "HyxQelPersistencySets.h"
#include "HyxDebuggerHooks.h"
#include "HyxGetEnv.h"
#include "HyxGuards.h"
#include "HyxMathDebug.h"
#include "HyxOGMCoreSet.h"
#include "HyxQelStatisticsFile.h"
#include "HyxRootSharedDataQel.h"
#include "HyxWobMeasure.h"

namespace {

using State = HyxQelSession::ChangeSetState;
using enum HyxQelSession::ChangeSetState;

// The files

constexpr const char* heading =
    "#, Framework, YboName, IdSession, Event, CurrentState, ChangeState, Bytes, # LiveObjects, InitURL, ... \n";

class StatisticsFile : public HyxQelStatisticsFile {
public:
  // Answers true only the first time: the caller then decides whether the file is written.
  bool Decide() { return !std::exchange(_isDecided, true); }

private:
  // Set by the first call of Decide whatever comes of it, so a file that couldn't be prepared
  // isn't tried again.
  bool _isDecided = false;
};

struct Files {
  StatisticsFile harness, measure;
  // Common to both files, so an event bears the same number in each. It starts again from 1 in a
  // new process, even where the harness file already holds lines.
  unsigned lineCount = 0;
};

// The folder is a copy because Enter lengthens it at each level. Without a framework that level is
// skipped, and when a folder can't be entered Begin isn't reached.
void BeginHarnessFile(StatisticsFile& file, std::string folder) {
  const char* const framework = HyxQelIsUnderYbo::GetFwName();
  if (file.Enter(folder, "HyxQelSession") && (!framework || file.Enter(folder, framework)))
    file.Begin(folder, "GMPersistencySets.csv", heading);
}

void BeginMeasureFile(StatisticsFile& file, std::string folder) {
  std::string name = "GMPersistencySets_";
  if (const char* const framework = HyxQelIsUnderYbo::GetFwName()) name += framework;
  if (const char* const testCase = HyxQelIsUnderYbo::GetYboName()) name += std::string("_") + testCase;
  name += HyxTime::GetCurrentLocalTime().ConvertToString("_%Hh%Mmn%Ss.").CastToCharPtr();
  name += ".csv";
  if (file.Enter(folder, "HyxQelSession")) file.Begin(folder, name.c_str(), heading);
}

// Answers null when neither file is written.
Files* PrepareFiles() {
  // Never destroyed, so an event noted while the process is ending still finds it.
  static Files& files = *new Files;
  // Decide stands first, so the first call uses up the decision even when a variable is missing.
  // Defining the variables later has no effect.
  if (files.harness.Decide() && HyxGetEnv("GMPersistencySets") && HyxGetEnv("MonSite")) {
    const char* const logFolder = HyxQelIsUnderYbo::GetHyxMathYboLOG();
    if (!logFolder) return nullptr;
    BeginHarnessFile(files.harness, logFolder);
  }
  // Settled the first time control gets here, so a measure that starts later has no file.
  if (files.measure.Decide() && HyxOGM_STREAM::IsActive())
    if (const char* const home = HyxWobMeasure::HasHomeDirectory()) BeginMeasureFile(files.measure, home);
  // Asked again at each call: once neither file is on, Note returns before it builds anything.
  return files.harness.IsOn() || files.measure.IsOn() ? &files : nullptr;
}

// The selections

typedef HyxOGMCoreKept<HyxOGMCoreSet> Selection;

Selection Select(const HyxQelContainer& container, bool (*isWanted)(const HyxQelObject&)) {
  Selection selection(HyxOGMCoreSet::Create());
  for (HyxQelObject* const object : container.Objects()) {
    // Removed objects are dropped first, so the test function never sees one.
    if (object->IsRemoved() || !isWanted(*object)) continue;
    selection->Insert(HyxOGMCoreKept<HyxOGMCoreAtom>(HyxRootSharedDataQel::CreateAtom(object)));
  }
  return selection;
}

bool IsPersistent(const HyxQelObject& object) { return object.IsPersistent(); }
// A loaded object that isn't persistent counts only when nothing uses it: with a true use count of
// 0 it is kept, with 2 it is left out as a part of something else.
bool IsLoadedForItself(const HyxQelObject& object) {
  return object.HasBeenLoaded() && (object.IsPersistent() || object.GetTrueUseCount() == 0);
}

// A model qualifies only while it has no initial selection, so a second opening event doesn't
// replace the first reference. The test of the container also lets Note dereference it.
bool WasJustOpened(const HyxRootSharedDataQel& shared) {
  const bool isWhollyLoaded =
      (shared._Status & HyxRootSharedDataQel::Unstreamed) && !(shared._Status & HyxRootSharedDataQel::PartlyLoaded);
  return isWhollyLoaded && shared._LastChangeSetState == InitOpen && !shared._InitialSelection && shared._Container;
}

// The line

const char* NameOf(State state) {
  switch (state) {
    case InitSave: return "Init_FromSave";
    case InitOpen: return "Init_FromOpen";
    case BeforeSave: return "Before_Save";
    case BeforeUnload: return "Unloading";
    case BeforeClose: return "Closing";
    // UserExplicit has no case of its own and ends up here.
    default: return "UnknownState";
  }
}

std::string UnlessZero(unsigned long long number) { return number ? std::to_string(number) : ""; }

// Fills two cells: the size of the later set, then the change between the sets. With 6 atoms now,
// 2 created, 4 remaining and 1 deleted, the text is "6,[ C=2  R=4 U=0 D=1 ]". The bracket holds no
// comma, so it stays one cell.
std::string SizeAndChange(const HyxOGMCoreSet& before, const HyxOGMCoreSet& now) {
  int total, remaining, created, updated, deleted;
  Selection(before.CreateDifferential(&now))->GetStatistics(total, remaining, created, updated, deleted);
  return HyxUnicodeString::Format("%d,[ C=%d  R=%d U=%d D=%d ]", now.Size(), created, remaining, updated, deleted)
      .CastToCharPtr();
}

// The two columns CurrentState and ChangeState.
std::string StateColumns(State state, const HyxRootSharedDataQel& shared) {
  // Each return below holds exactly one comma. A path with more or fewer would shift the columns
  // that follow.
  const HyxOGMCoreSet* const initial = shared._InitialSelection;
  const HyxOGMCoreSet* const saved = shared._LastSaveSelection;
  if (!initial) return ",";
  if (state == InitSave || state == InitOpen) return UnlessZero(initial->Size()) + ",";
  // Compares the selection of the last save with the initial one; the container isn't read for
  // this state.
  if (state == BeforeSave && saved) return SizeAndChange(*initial, *saved);
  // The end of a model is compared with its last save, or with its opening if it has none. The
  // container must still be there, since its persistent objects are counted afresh.
  if ((state == BeforeUnload || state == BeforeClose) && shared._Document && shared._Container)
    return SizeAndChange(saved ? *saved : *initial, *Select(*shared._Container, IsPersistent));
  return ",";
}

// HarnessColumns ends each of its two cells with a comma, so none is added after it. Event number
// 3 of factory 7 at closing, with no harness names, begins "3,,,7,Closing,".
std::string Line(unsigned number, State state, const HyxRootSharedDataQel& shared) {
  std::string line = std::to_string(number) + "," + HyxQelStatisticsFile::HarnessColumns();
  line += std::to_string(shared._FactoryNumber) + "," + NameOf(state) + "," + StateColumns(state, shared) + ",";
  // Without a stream size the column Bytes is left out, with its comma.
  if (shared._LastStreamSize) line += std::to_string(shared._LastStreamSize) + ",";
  return line + UnlessZero(shared._ObjectCount) + "," + shared._InitURL.CastToCharPtr() + ",\n";
}

}

void HyxQelPersistencySets::Note(State state, HyxRootSharedDataQel& shared) {
  static constinit HyxQelMutex mutex;   // the files are those of all threads
  const HyxThreadLock lock(mutex);
  Files* const files = PrepareFiles();
  if (!files) return;
  if (state == InitOpen && WasJustOpened(shared)) {
    if (shared._ObjectCount) hyxvdlistmembers(shared._Container, shared._ObjectCount);
    // release() hands the set over to the shared data, which would otherwise be left with a set
    // that the temporary lets go of.
    shared.SetInitialSelection(Select(*shared._Container, IsLoadedForItself).release());
  }
  ++files->lineCount;
  const std::string line = Line(files->lineCount, state, shared);
  // Append does nothing for a file that isn't on, so neither call needs a test.
  files->harness.Append(line);
  files->measure.Append(line);
}
