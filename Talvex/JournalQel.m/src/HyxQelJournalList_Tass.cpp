/*
 * Compacts a journal: a graph is built from it and its internal journals, simplified, and written
 * out as new entries, either in place of the old ones or into another journal. Two flags record
 * what is done, one for the journal's own level and one for the internal one, so that repeated
 * calls can end early. Extraction compacts a copy, switches off the reports that do not fit the
 * wanted results, and calls for compaction again.
 */
#include "HyxGuards.h"
#include "HyxJournalTrace.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxQelHashTable.h"
#include "HyxQelJournalGraph.h"
#include "HyxQelJournalItem.h"
#include "HyxQelJournalList.h"
#include "HyxQelJournalManagement.h"
#include "HyxQelJournalWalk.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"

namespace {

// Writes the steps of a compaction, and the journal before and after it, on the standard trace output when that is
// asked for.
class Trace {
public:
  explicit Trace(HyxQelJournalList& journal) : _journal(journal) {
    if (!_isOn) return;
    _out << DoubleLine << "\n";
    DumpJournal("BEFORE", journal);
    _out << "\n";
  }

  void Begin(const char* step) {
    // Needs both switches, so _HyxQelJournalTassTraceOn alone gives the dumps before and after,
    // but no step titles.
    if (!HyxAreJournalsTraced() || !HyxTraces::HyxQelJGraph.active) return;
    _out << HyxJournalDashLine << "\n" << step << "\n" << HyxJournalDashLine << "\n";
  }

  void End(HyxQelJournalList& result) {
    if (!_isOn) return;
    _out << HyxJournalDashLine << "\n";
    DumpJournal("AFTER", result);
    _out << DoubleLine << "\n\n";
  }

private:
  static constexpr char DoubleLine[] = "===========================================================";

  void DumpJournal(const char* when, HyxQelJournalList& entries) {
    _out << "               JOURNAL TASSING - " << when << " : ID = " << _journal.GetDebugIdentifier() << "\n";
    _out << HyxJournalDashLine << "\n";
    entries.Dump(_out, 0);
  }

  const HyxQelJournalList& _journal;
  HyxQelOutput& _out = HyxQelOutput::GetOut();
  const bool _isOn = HyxQelJournalManagement::_HyxQelJournalTassTraceOn || HyxAreJournalsTraced();
};

}

// A journal that is compacted already may still have an internal journal that is not.
void HyxQelJournalList::Tass() {
  HyxQelJournalList* journal = this;
  // If this journal is compacted but its internal one is not, the loop marks the internal level as
  // done here and stops at the internal journal, which is then compacted below.
  while (journal && journal->_isTassed) {
    if (journal->IsTassed()) return;
    journal->_isInternalTassed = true;
    journal = journal->_internalJournal;
  }
  if (!journal) return;
  journal->_graph.reset();   // compaction makes one of its own, and can have the memory
  journal->CompactInto(*journal);
}

void HyxQelJournalList::TassIn(HyxQelJournalList* target) {
  if (target && !IsTassed()) CompactInto(*target);
}

void HyxQelJournalList::CompactInto(HyxQelJournalList& target) {
  Trace trace(*this);
  trace.Begin(" GRAPH CREATION : ");
  HyxQelJournalGraph graph(*this, /*withInternalJournals*/ true);
  trace.Begin(" GRAPH SIMPLIFICATION : ");
  graph.Simplify();
  trace.Begin(" JOURNAL CLEARING : ");
  if (&target == this) ReplaceEntries(graph);
  else graph.WriteInto(target);
  target.MarkTassed();
  trace.End(target);
}

void HyxQelJournalList::ReplaceEntries(const HyxQelJournalGraph& graph) {
  const HyxScopedValue tassing(_isTassing, true);
  // Read before writing, so that ClearFrom starts at the old entries and not at the new ones. It
  // is null for an empty journal, which has nothing to clear.
  HyxQelJournal* const former = _newest;
  graph.WriteInto(*this);
  if (former) ClearFrom(former);
}

void HyxQelJournalList::TassInternalJournal() {
  _isInternalTassed = true;
  if (_internalJournal) _internalJournal->Tass();
}

bool HyxQelJournalList::IsTassed() const { return _isTassed && (_isInternalTassed || !HasInternalLevel()); }

HyxQelJournalList* HyxQelExtractJournal(HyxQelJournalList* journal, const HyxListPtrHyxGeometry& results) {
  if (!journal) HyxQelnull();
  HyxQelHashTable wanted(results.Size());
  for (HyxGeometry* result : results) wanted.Insert(result);
  const auto isWanted = [&](HyxGeometry* object) { return wanted.Locate(object) != nullptr; };

  // Compaction and the switching off below work on this copy, not on the given journal.
  HyxKeptJournal<HyxQelJournalList> copy(journal->Duplicate(nullptr, 1)->CastToReportList());
  copy->Tass();
  HyxForEachJournalEntry<HyxQelJournal>(*copy, [&](HyxQelJournal& entry) {
    const HyxQelJournalItem* const report = entry.CastToReportItem();
    if (!report) return;
    const HyxQelJournalItem::Objects& lasts = report->GetLastObjs();
    // With A and B wanted, a report whose last objects are A and B stays active; one with A and C,
    // or with none, is switched off.
    if (lasts.Size() == 0 || !std::all_of(lasts.begin(), lasts.end(), isWanted)) entry.SetActiveMode(0);
  });
  copy->Tass();
  // The holder gives up the copy, which passes to the caller.
  return copy.release();
}
