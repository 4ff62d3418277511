// Removes what nothing reaches any more from the factories of documents, and reports it to the test harness.
#include "HyxGeoFactory.h"
#include "HyxGuards.h"
#include "HyxMathDebug.h"
#include "HyxOGMCoreSet.h"
#include "HyxQelContainer.h"
#include "HyxQelDebug.h"
#include "HyxQelExtensionsForPart.h"
#include "HyxQelName.h"
#include "HyxQelStatisticsFile.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include "HyxWobMEM_AtExit.h"
#include "HyxWobMeasure.h"
#include <vector>

namespace {

typedef HyxOGMCoreKept<HyxOGMCoreSet> Selection;
typedef HyxQelExtensionsForPart Part;

// The columns must keep the order in which Row and the format in HyxIfWePurgeNonPersistent write
// them.
constexpr const char* heading = " Framework, YboName, Scenario, Leaked Names, # federators leaks, # effective Leaks, "
                                "# computed leaks, Operation, Depth, DataDomain, #Step, \n";

// Answers what must be kept, with all that it depends on.
Selection FindReached(HyxOGMCoreIContent& content, bool wideClosure) {
  // The wide closure adds its flag to the usual ones and so can only extend the request.
  constexpr int usual = HyxOGMCoreObjective::AddDependencies | HyxOGMCoreObjective::AttachData;
  HyxOGMCoreObjective objective(wideClosure ? usual | HyxOGMCoreObjective::WideClosure : usual,
                                HyxQelDebug::DefaultVersion);
  HyxOGMCoreSet* federators = nullptr;
  Selection reached;
  HRESULT result = E_FAIL;
  // The set is taken over even when the call throws, because it would otherwise leak. The result
  // starts as a failure and is judged only afterwards.
  HyxDoThenAlways([&] { result = content.GetFederators(federators, &objective, nullptr); },
                  [&] { reached.reset(federators); });   // may be there after an error too
  if (result < 0) HyxQelnull();
  return reached;
}

// Only collects, and removes nothing, so the container's list does not change while it is being
// walked. Each object is held because removing one may take others with it.
std::vector<HyxKept<HyxQelObject>> FindUnreached(const HyxQelContainer& container, HyxOGMCoreIContent& content,
                                                 const HyxOGMCoreSet& reached) {
  std::vector<HyxKept<HyxQelObject>> unreached;
  for (HyxQelObject* const object : container.Objects()) {
    const HyxOGMCoreKept<HyxOGMCoreAtom> atom(
        content.CreateAtom(HyxOGMCoreHead::ObjectKind, object, HyxOGMCoreHead::ToCreate));
    // Stopping here leaves the remaining objects out of the list, so they are not removed.
    if (!atom) break;
    if (!reached.Locate(atom->Head)) unreached.push_back(HyxKeep(object));
  }
  return unreached;
}

// An object that others still refer to stays, and goes with the last of them.
void Remove(HyxGeoFactory& factory, HyxQelObject& object, HyxListValHyxUnicodeString& names) {
  constexpr short nameFormat = HyxQelNameForReport | HyxQelNameAbbreviate | HyxQelNameFactory;
  HyxUnicodeString name;
  // The name is taken first, while the object still has its attributes and its place in the
  // factory.
  HyxVdName(&object, name, nameFormat);
  object.DeleteAllAttribute();   // may free what held the object, which then goes with it
  if (!object.IsRemoved()) {
    // Made implicit before the removal, which also tells callback listeners that the explicit
    // object is gone.
    object.SetMode(HyxQelImplicit);
    factory.Remove(static_cast<HyxIQelObject*>(object.GetInterface()), HyxGeoFactory::HyxRemoveDependancies);
  }
  // An object that still has an explicit container has not really gone, so its name is not
  // reported.
  if (object.GetContainer(/*throwIfNone*/ 0, HyxQelExplicit)) return;
  names.Append(name);
  HyxWobMeasureGlobal* const measure = HyxWobMeasure::GetGlobalSession();
  if (measure && measure->ListPurgeHelpers) measure->IFWePurgeHelpers.push_back(name);
}

// Answers the explicit containers of documents that have changed since their last purge.
std::vector<HyxKept<HyxQelContainer>> FindChanged() {
  std::vector<HyxKept<HyxQelContainer>> changed;
  // The lock covers only the scan. The containers are held in the answer, so the purge can run
  // after the lock is released.
  const HyxThreadLock lock = HyxQelContainer::LockOpenFactories();
  for (HyxQelContainer* each = HyxQelContainer::Scan(nullptr); each; each = HyxQelContainer::Scan(each)) {
    const HyxRootSharedDataQel* const shared = each->GetSharedData();
    if (each->IsExplicit() && shared && shared->_PersistentCount && shared->_Document && shared->IsDirtyForMeasure())
      changed.push_back(HyxKeep(each));
  }
  return changed;
}

// The names share one column, separated by spaces; the list is indexed from 1.
std::string Row(const HyxListValHyxUnicodeString& names, const HyxUnicodeString& figures) {
  std::string row = HyxQelStatisticsFile::HarnessColumns();
  row += HyxMathYbo::GetScenarioOr("") + std::string(",");
  for (int i = 1; i <= names.Size(); ++i) row += std::string(names[i].CastToCharPtr()) + " ";
  return row + "," + figures.CastToCharPtr() + "\n";
}

void Log(const std::string& row) {
  const char* const logFolder = HyxQelIsUnderYbo::GetHyxMathYboLOG();
  // Without a log folder nothing is written, and the purge itself has already been done.
  if (!logFolder) return;
  std::string folder = logFolder;
  if (!HyxQelStatisticsFile::Enter(folder, "Model")) return;
  HyxQelStatisticsFile file;
  file.Begin(folder, "HyxIfWePurgeNonPersistent.csv", heading);
  file.Append(row);
}

}

// Removes the persistent objects that nothing to be kept depends on, and answers how many went. It
// compares the persistent count with the size of the reached set, removes the unreached objects if
// the two differ, then counts again. The names and counters are cleared first, so an early return
// leaves them empty and zero.
int Part::IfWePurgeNonPersistent(HyxGeoFactory* factory, unsigned char wideClosure, HyxListValHyxUnicodeString& names,
                                 long long (&counters)[3]) {
  names.RemoveAll();
  std::fill(std::begin(counters), std::end(counters), 0);
  const size_t workingSet = HyxWobGetCurrentWorkingSet();
  const auto keptFactory = HyxKeep(factory);   // a listener may close it
  const auto container = HyxKeep(HyxQelContainer::GetContainer(factory, HyxQelImplicit));
  const int persistentCount = HyxRequired(HyxRequired(container.get()).GetSharedData())._PersistentCount;
  const HyxKept<HyxOGMCoreIContent> content(HyxQuery<HyxOGMCoreIContent>(factory));
  const Selection reached = FindReached(HyxRequired(content.get()), wideClosure);
  // An empty set must not be read as "keep nothing", which would remove the whole content.
  if (!reached || reached->Size() == 0) return 0;   // nobody has told what must be kept

  const int reachedCount = reached->Size() - 1;   // the container is among them
  // With 120 persistent objects and 111 atoms reached, 110 of them are objects and 10 are found to
  // purge.
  counters[PurgeFound] = persistentCount - reachedCount;
  if (counters[PurgeFound]) {
    // Removing one object can take its dependencies along, so each is checked again just before
    // its turn.
    for (const HyxKept<HyxQelObject>& object : FindUnreached(*container, *content, *reached))
      if (!object->IsRemoved()) Remove(*factory, *object, names);
  }

  // Read again, because a listener may have closed the container during the removals; its
  // persistent count is then taken as 0.
  const HyxRootSharedDataQel* const shared = container->GetSharedData();
  // Measured from the counts, not from the names, so objects that went along as dependencies are
  // included.
  counters[PurgeRemoved] = persistentCount - (shared ? shared->_PersistentCount : 0);
  counters[PurgeMemoryGrowth] = static_cast<long long>(HyxWobGetCurrentWorkingSet() - workingSet);
  return static_cast<int>(counters[PurgeRemoved]);
}

// Runs only at the end of an operation in the "Feat" domain. It purges each changed container,
// adds up the figures, and passes the totals to the measuring session and the log.
void Part::HyxIfWePurgeNonPersistent(int event, const char* operation, const char* domain) {
  constexpr int endOfOperation = -1;
  if (event != endOfOperation || !domain || std::string_view(domain) != "Feat") return;
  static int step = 0;
  // Counts each matching call, even one that finds nothing and writes no row, so step numbers in
  // the log can have gaps.
  ++step;

  HyxWobMeasureGlobal* const measure = HyxWobMeasure::GetGlobalSession();
  HyxListValHyxUnicodeString allNames;
  long long found = 0, removed = 0;
  for (const HyxKept<HyxQelContainer>& container : FindChanged()) {
    // The container is held but its shared data may be gone by now, for instance through a
    // listener during an earlier purge.
    if (!container->GetSharedData()) continue;
    container->ResetTransientDirtyForMeasure();
    HyxListValHyxUnicodeString names;
    long long counters[3];
    IfWePurgeNonPersistent(container->GetExplicitFactory(), measure && measure->WideClosure, names, counters);
    allNames.Append(names);
    found += counters[PurgeFound];
    removed += counters[PurgeRemoved];
  }
  // No row is written when there was nothing to purge.
  if (!found) return;
  if (measure && !measure->Muted) measure->GMObjectLeanPurge = {found, removed};
  // The figures follow the heading from "# federators leaks" on: number of names, removed, found,
  // operation, depth, domain and step.
  Log(Row(allNames, HyxUnicodeString::Format(" %d,  %lld,  %lld,  %s,  %d,  %s,  %d, ", allNames.Size(), removed, found,
                                             operation ? operation : "", measure ? measure->Level : 0, domain, step)));
}

void HyxIfWePurgeNonPersistent(int event, const char* operation, const char* domain) {
  Part::HyxIfWePurgeNonPersistent(event, operation, domain);
}
