#include "HyxQelJournalList.h"
#include "HyxJournalTrace.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxPointerTally.h"
#include "HyxQelJournalFilter.h"
#include "HyxQelJournalGraph.h"
#include "HyxQelJournalItem.h"
#include "HyxQelJournalWalk.h"
#include "HyxQelOutput.h"
#include "HyxTalvexError.h"
#include <vector>

namespace {

// The system has these keys for journals, whatever their names say.
constexpr HyxTalvexInternalError::Key MissingConfiguration = HyxTalvexInternalError::InvalidStreamUnstreamOrder;
constexpr HyxTalvexInputError::Key AlreadyInserted = HyxTalvexInputError::InvalidInputValueLargerThanR;

void RequireConfiguration(const HyxSoftwareConfiguration* configuration) {
  if (!configuration) HyxTalvexInternalError::Raise({MissingConfiguration, "GeoObIntJournalConfiguration"});
}

HyxKept<HyxSoftwareConfiguration> DefaultConfiguration() {
  const int level = std::min(GetNuvQelLevel(), HyxQelVersionLevel_JournalList_DefaultConfiguration);
  return HyxKept<HyxSoftwareConfiguration>(GetQelSoftwareConfiguration(level));
}

HyxKept<HyxSoftwareConfiguration> NewestConfiguration() {
  return HyxKept<HyxSoftwareConfiguration>(HyxCreateSoftwareConfiguration(HyxNewestRules));
}

}

unsigned HyxQelJournalList::_SessionBorn = 0;
HyxQelJournalList* HyxQelJournalList::_pTheUniqueJournal = nullptr;
constinit std::atomic<unsigned long> HyxQelJournalList::_renewals = 1;

HyxQelJournalList::HyxQelJournalList() : _isInternalTassed(true), _configuration(DefaultConfiguration()) {}

HyxQelJournalList::HyxQelJournalList(HyxQelJournalList* father)
    : HyxQelJournalList(father ? nullptr : NewestConfiguration().get(), father) {}

HyxQelJournalList::HyxQelJournalList(HyxSoftwareConfiguration* configuration, HyxQelJournalList* father)
    : _isTassed(!father), _configuration(HyxKeep(father ? father->GetConfiguration() : configuration)) {
  RequireConfiguration(GetConfiguration());
  Join(father);
}

HyxQelJournalList::~HyxQelJournalList() {
  if (_pTheUniqueJournal == this) {
    HyxQelOutput::GetErr() << "ERROR: global journal deleted outside of HyxQelJournalList::CloseJournal!" << std::endl;
    _pTheUniqueJournal = nullptr;
  }
  ReleaseEntries(HandOverEntries(nullptr));
  if (_owner) _owner->_internalJournal = nullptr;
}

// Reports.

void HyxQelJournalList::Report(Type type, const HyxListPtrHyxGeometry& firsts, const HyxListPtrHyxGeometry& lasts,
                               HyxQelJournalInfo* info) {
  ReportPrivate(type, firsts, lasts, info);
}

HyxQelJournalItem* HyxQelJournalList::ReportPrivate(Type type, const HyxListPtrHyxGeometry& firsts,
                                                    const HyxListPtrHyxGeometry& lasts, HyxQelJournalInfo* info) {
  if (!_filter) return Take(new HyxQelJournalItem(this, type, firsts, lasts, info));
  HyxListPtrHyxGeometry kept;
  for (HyxGeometry* object : firsts)
    if (_filter->Locate(object)) kept.Append(object);
  return kept.Size() > 0 ? Take(new HyxQelJournalItem(this, type, kept, lasts, info)) : nullptr;
}

void HyxQelJournalList::ReportCreation(const HyxListPtrHyxGeometry& firsts, HyxGeometry* created,
                                       HyxQelJournalInfo* info) {
  ReportPrivate(Creation, firsts, HyxListPtrHyxGeometry(&created, 1), info);
}

void HyxQelJournalList::ReportDeletion(const HyxListPtrHyxGeometry& objects, HyxQelJournalInfo* info) {
  ReportPrivate(Deletion, objects, HyxListPtrHyxGeometry(), info);
}

void HyxQelJournalList::ReportUnspecModify(const HyxListPtrHyxGeometry& firsts, const HyxListPtrHyxGeometry& lasts,
                                           HyxQelJournalInfo* info) {
  ReportPrivate(UnspecModif, firsts, lasts, info);
}

void HyxQelJournalList::ReportKeeping(HyxGeometry* object) { Take(new HyxQelJournalItem(this, Keep, object)); }

HRESULT HyxQelJournalList::ReportInternal(Type type, const HyxListPtrHyxGeometry& firsts,
                                          const HyxListPtrHyxGeometry& lasts, HyxQelJournalInfo* info) {
  const bool isFirst = !_internalJournal;
  const HyxQelJournalItem* const report = CreateInternalJournal()->ReportPrivate(type, firsts, lasts, info);
  _isInternalTassed = isFirst;   // a single report needs no compaction
  return report && report->GetActiveMode() ? S_OK : E_FAIL;
}

HyxQelJournalItem* HyxQelJournalList::Take(HyxQelJournalItem* report) {
  HyxTellJournalFollower(*report);
  NoteReport(*report);
  return report;
}

// At newer levels the next query brings the graph up to date. Older ones add the report, and then take the graph as it
// is, whatever else has changed before.
void HyxQelJournalList::NoteReport(HyxQelJournalItem& report) {
  if (_graph && GetGraphLevel() < HyxQelVersionLevel_QelJournal_FindFirstLast && report.GetActiveMode()) {
    _graph->Add(report);
    _newestInGraph = _newest;
    _isGraphOld = false;
    ++_renewals;
  }
  if (!HyxAreJournalsTraced()) return;
  HyxQelOutput& out = HyxQelOutput::GetOut();
  out << HyxJournalDashLine << "\nJOURNAL REPORTING : ITEM : ";
  report.Dump(out, 0);
  out << "\n";
}

// Entries.

void HyxQelJournalList::InsertItem(HyxQelJournalItem* report, unsigned char order) {
  if (!report) return;
  if (report->GetFather()) RefuseInsertion();
  RequireConfiguration(GetConfiguration());
  Link(*report, order);
  NoteReport(*report);
}

void HyxQelJournalList::InsertJournal(HyxQelJournalList* journal) { Insert(journal, /*order*/ 1); }
void HyxQelJournalList::InsertJournalAtLast(HyxQelJournalList* journal) { Insert(journal, /*order*/ 0); }

void HyxQelJournalList::Insert(HyxQelJournalList* journal, unsigned char order) {
  if (!journal) return;
  if (journal->IsEmbedded() || IsInside(*journal)) RefuseInsertion();
  RequireConfiguration(GetConfiguration());
  RequireConfiguration(journal->GetConfiguration());
  if (journal->_owner) journal->_owner->SetInternalJournal(nullptr);
  Adopt(*journal, order);
}

void HyxQelJournalList::Adopt(HyxQelJournalList& journal, unsigned char order) {
  journal.SetConfiguration(GetConfiguration());
  journal._isTassed = false;
  Link(journal, order);
}

void HyxQelJournalList::RefuseInsertion() {
  HyxQelOutput::GetOut() << "ERROR in HyxQelJournalList::InsertJournal : journal already inserted\n";
  HyxTalvexInputError::Raise({AlreadyInserted, "GeoObInJournalTwice"}, "InsertJournal", "HyxQelJournalList");
}

// Whether this list is the other one or lies anywhere in it.
bool HyxQelJournalList::IsInside(const HyxQelJournalList& other) const {
  if (!other._newest && !other._internalJournal) return this == &other;
  const HyxQelJournalList* list = this;
  while (list && list != &other) list = list->GetFather() ? list->GetFather() : list->_owner;
  return list;
}

void HyxQelJournalList::Link(HyxQelJournal& entry, unsigned char order) {
  const bool isNewest = order == 1;
  entry._father = this;
  entry._newer = isNewest ? nullptr : _oldest;
  entry._older = isNewest ? _newest : nullptr;
  (entry._newer ? entry._newer->_older : _newest) = &entry;
  (entry._older ? entry._older->_newer : _oldest) = &entry;
  // The next query adds newer entries to the graph that stands. At earlier levels, whether an object counts as created
  // depends on the order in which the reports are read.
  if (isNewest && _graph && GetGraphLevel() >= HyxQelVersionLevel_QelJournal_Tass_KEEP_Creation_A) TellAround();
  else ReportChanged();
}

// The entry keeps its links to its neighbours.
void HyxQelJournalList::Unlink(HyxQelJournal& entry) {
  (entry._newer ? entry._newer->_older : _newest) = entry._older;
  (entry._older ? entry._older->_newer : _oldest) = entry._newer;
  entry._father = nullptr;
  EntriesRemoved();
}

void HyxQelJournalList::EntriesRemoved() {
  ReportChanged();
  _graph.reset();
  _isGraphOld = false;
}

void HyxQelJournalList::ReportChanged() {
  _isGraphOld = _graph != nullptr;
  TellAround();
}

// A list that has told the lists around it need not do so again until one of them may have become current.
void HyxQelJournalList::TellAround() {
  for (HyxQelJournalList* list = this; list && !list->_isTassing && list->_toldAt != _renewals; list = list->_father) {
    list->_isTassed = false;
    list->_toldAt = _renewals;
    if (list->_father) list->_father->_isGraphOld = list->_father->_graph != nullptr;
  }
}

void HyxQelJournalList::RemoveReport(HyxQelJournal* entry, int trace, int /*fromLast*/, int unlink) {
  if (!entry) return;
  HyxQelOutput& out = HyxQelOutput::GetOut();
  if (trace) {
    out << "\nHyxQelJournalList::RemoveReport(...) of ";
    entry->Dump(out, 0);
    out << " from :\n";
    Dump(out, 0);
    out << "\n";
  }
  if (entry->_father == this) {
    Unlink(*entry);
    if (unlink) entry->ForgetNeighbours();
  } else {
    EntriesRemoved();
  }
  if (trace) {
    out << "Modified journal :\n";
    Dump(out, 0);
    out << "\n\n";
  }
}

void HyxQelJournalList::ClearFrom(HyxQelJournal* entry) {
  HyxQelJournal* const first = entry ? entry : _newest;
  if (first && first->_father == this) {
    _oldest = first->_newer;
    (_oldest ? _oldest->_older : _newest) = nullptr;
    ReleaseEntries(first);
  }
  EntriesRemoved();
}

// Gives back the lists' references on a chain of entries, from the newest to the oldest. A list that ends with it hands
// its own entries over to the chain first, so that deep nesting takes no stack.
void HyxQelJournalList::ReleaseEntries(HyxQelJournal* entry) {
  while (entry) {
    HyxQelJournal* next = entry->_older;
    HyxQelJournalList* const list = entry->CastToReportList();
    if (list && list->_referenceCount == 1) next = list->HandOverEntries(next);
    entry->_father = nullptr;
    entry->ForgetNeighbours();
    entry->Release();
    entry = next;
  }
}

// Puts the entries of this list and its internal journal before the chain, and answers the new start of that.
HyxQelJournal* HyxQelJournalList::HandOverEntries(HyxQelJournal* chain) {
  if (HyxQelJournalList* const internal = _internalJournal) {
    SetInternalJournal(nullptr);
    internal->_older = chain;
    chain = internal;
  }
  if (!_newest) return chain;
  _oldest->_older = chain;
  _oldest = nullptr;
  return std::exchange(_newest, nullptr);
}

HyxQelJournal* HyxQelJournalList::Next(const HyxQelJournal* entry) const { return entry ? entry->_older : _newest; }
HyxQelJournal* HyxQelJournalList::Last(const HyxQelJournal* entry) const { return entry ? entry->_newer : _oldest; }

HyxQelJournalGraph& HyxQelJournalList::GetGraph() const {
  if (_isGraphOld) _graph.reset();
  if (!_graph) {
    _graph = std::make_unique<HyxQelJournalGraph>(*this, /*withInternalJournals*/ false);
    _isGraphOld = false;
    ++_renewals;
  } else {
    while (_newestInGraph != _newest) {
      const HyxQelJournal* const newer = Last(_newestInGraph);
      if (newer->GetActiveMode()) _graph->AddNewest(*newer);
      _newestInGraph = newer;
    }
  }
  _newestInGraph = _newest;
  return *_graph;
}

int HyxQelJournalList::GetGraphLevel() const { return GetQelLevel(GetConfiguration(), "QelJournal_FindFirstLast"); }

void HyxQelJournalList::MarkTassed() {
  for (HyxQelJournalList* const list : {this, _internalJournal}) {
    if (!list) continue;
    list->_isTassed = true;
    list->_isInternalTassed = true;
  }
  ++_renewals;
}

// The internal journal.

HyxQelJournalList* HyxQelJournalList::CreateInternalJournal() {
  if (!_internalJournal) SetInternalJournal(new HyxQelJournalList(GetConfiguration(), nullptr));
  return _internalJournal;
}

void HyxQelJournalList::SetInternalJournal(HyxQelJournalList* journal) {
  if (journal == _internalJournal) return;
  if (journal && (journal->IsEmbedded() || IsInside(*journal))) RefuseInsertion();
  if (_internalJournal) _internalJournal->_owner = nullptr;
  _internalJournal = journal;
  if (!journal) return;
  if (journal->_owner) journal->_owner->_internalJournal = nullptr;
  journal->_owner = this;
}

HRESULT HyxQelJournalList::CopyInternalJournals(HyxQelJournalList*& copy, unsigned char) const {
  if (copy) return E_FAIL;
  if (_internalJournal) copy = _internalJournal->Duplicate(nullptr, 1)->CastToReportList();
  return S_OK;
}

bool HyxQelJournalList::HasInternalLevel() const {
  return GetQelLevel(GetConfiguration(), "InternalJournalList") >= HyxQelVersionLevel_InternalJournalList;
}

void HyxQelJournalList::SetConfiguration(HyxSoftwareConfiguration* configuration) {
  _configuration = HyxKeep(configuration);
}

// The current journal.

HyxQelJournalList* HyxQelJournalList::OpenJournal() {
  if (!_pTheUniqueJournal) _pTheUniqueJournal = new HyxQelJournalList(NewestConfiguration().get(), nullptr);
  return _pTheUniqueJournal;
}

void HyxQelJournalList::CloseJournal() {
  if (HyxQelJournalList* const journal = std::exchange(_pTheUniqueJournal, nullptr)) journal->Release();
}

// All entries.

// A copy in the making.
struct HyxQelJournalList::Copying {
  const HyxQelJournalList* source;
  HyxKeptJournal<HyxQelJournalList> copy;
  const HyxQelJournal* next;   // the entry of the source to be copied next
  bool isInternal;             // the copy becomes an internal journal
};

HyxQelJournal* HyxQelJournalList::Duplicate(HyxQelJournalList* target, int /*withOlder*/) const {
  if (target) RequireConfiguration(target->GetConfiguration());
  HyxKeptJournal<HyxQelJournalList> copy = CopyAlone();
  if (target) target->Adopt(*copy, /*order*/ 1);
  return copy.release();
}

// Each copy joins the one around it when it is complete. The unfinished ones stand in a path, so that deep nesting
// takes no stack.
HyxKeptJournal<HyxQelJournalList> HyxQelJournalList::CopyAlone() const {
  std::vector<Copying> path;
  const auto start = [&](const HyxQelJournalList* source) {
    for (bool isInternal = false; source; isInternal = true) {
      HyxKeptJournal<HyxQelJournalList> copy(new HyxQelJournalList(source->GetConfiguration(), nullptr));
      path.push_back({source, std::move(copy), source->_oldest, isInternal});
      source = source->HasInternalLevel() ? source->_internalJournal : nullptr;
    }
  };
  start(this);
  while (true) {
    Copying& current = path.back();
    if (const HyxQelJournal* const entry = current.next) {
      current.next = entry->_newer;
      if (const HyxQelJournalList* const list = entry->CastToReportList()) start(list);
      else entry->Duplicate(current.copy.get(), 0);
      continue;
    }
    Copying complete = std::move(current);
    path.pop_back();
    complete.copy->CopyState(*complete.source);
    if (path.empty()) return std::move(complete.copy);
    HyxQelJournalList& around = *path.back().copy;
    if (complete.isInternal) around.SetInternalJournal(complete.copy.get());
    else around.Adopt(*complete.copy, /*order*/ 1);
    complete.copy.release();
  }
}

void HyxQelJournalList::CopyState(const HyxQelJournalList& source) {
  _isActive = source._isActive;
  _isTassed = source._isTassed;
  ++_renewals;
  _isInternalTassed = source._isInternalTassed && HasInternalLevel();
}

void HyxQelJournalList::MakeAttributesFollow(const HyxQelAttrId* attribute) {
  HyxForEachJournalEntry<HyxQelJournal>(*this, [=](HyxQelJournal& entry) {
    if (HyxQelJournalItem* const report = entry.CastToReportItem()) report->MakeAttributesFollow(attribute);
  });
}

int HyxQelJournalList::ForgetObjects(const HyxListPtrHyxGeometry& objects) {
  HyxPointerTally unwanted(objects);
  bool isNothingLeft = true;
  HyxForEachJournalEntry<HyxQelJournal>(*this, [&](HyxQelJournal& entry) {
    HyxQelJournalItem* const report = entry.CastToReportItem();
    const bool isSpent = report ? report->Forget(unwanted) : entry.CastToReportList()->_newest != nullptr;
    if (!isSpent) isNothingLeft = false;
  });
  return isNothingLeft;
}

HyxQelJournalList* HyxQelCreateDefaultJournalList() {
  return new HyxQelJournalList(DefaultConfiguration().get(), nullptr);
}
