#include "HyxJournalTrace.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxQelJournalGraph.h"
#include "HyxQelJournalItem.h"
#include "HyxQelJournalList.h"

namespace {

typedef HyxQelJournalNode Node;

HyxListPtrHyxGeometry ObjectOf(const Node& node) {
  HyxListPtrHyxGeometry objects;
  objects.Append(node.GetObject());
  return objects;
}

template <class Nodes> HyxListPtrHyxGeometry ObjectsOf(const Nodes& nodes) {
  HyxListPtrHyxGeometry objects;
  for (const Node* node : nodes) objects.Append(node->GetObject());
  return objects;
}

// A subdivision has one information for all its results.
bool HaveSameInfo(const std::vector<const Node*>& nodes) {
  const HyxQelJournalInfo* const info = nodes.front()->GetInfo();
  return std::all_of(nodes.begin(), nodes.end(), [info](const Node* node) {
    const HyxQelJournalInfo* const other = node->GetInfo();
    return info && other ? info->GetNumber() == other->GetNumber() : info == other;
  });
}

// Writes what a simplified graph says of a node into a journal.
class Writer {
public:
  explicit Writer(HyxQelJournalList& journal) : _journal(journal) {}

  void Write(const Node& node) {
    _lastReport = nullptr;
    const HyxListPtrHyxGeometry object = ObjectOf(node);
    if (node.isCreated) Report(HyxQelJournal::Creation, ObjectsOf(node.ConstructedFrom()), object, node.GetInfo());
    if (node.isDeleted) {
      Report(HyxQelJournal::Deletion, object, {});
    } else {
      if (!node.ModifiedInto().IsEmpty()) WriteResults(node, object);
      if (node.ModifiedFrom().Size() > 1) WriteAbsorption(node, object);
      if (node.isKept && !node.isCreated && node.ModifiedFrom().IsEmpty() && node.ModifiedInto().IsEmpty())
        Report(HyxQelJournal::Keep, object, {}, node.GetInfo());
    }
    if (_lastReport) HyxTellJournalFollower(*_lastReport, HyxReportTassed);
  }

private:
  // A result that other objects were absorbed into as well has a report of its own, and so has one that was constructed
  // from this object. When there are only such constructions, the object itself is gone.
  void WriteResults(const Node& node, const HyxListPtrHyxGeometry& object) {
    std::vector<const Node*> results;
    bool isGone = true;
    for (const Node* result : node.ModifiedInto()) {
      if (result->ConstructedFrom().Contains(&node)) continue;
      isGone = false;
      if (result->ModifiedFrom().Size() == 1) results.push_back(result);
    }
    if (isGone) Report(HyxQelJournal::Deletion, object, {});
    if (results.size() > 1 && HaveSameInfo(results)) {
      Report(HyxQelJournal::Subdivision, object, ObjectsOf(results), results.front()->GetInfo());
      return;
    }
    for (const Node* result : results)
      Report(HyxQelJournal::Modification, object, ObjectOf(*result), result->GetInfo());
  }

  void WriteAbsorption(const Node& node, const HyxListPtrHyxGeometry& object) {
    HyxListPtrHyxGeometry formers;
    for (const Node* former : node.ModifiedFrom()) {
      if (!node.ConstructedFrom().Contains(former)) formers.Append(former->GetObject());
    }
    // The journal makes a modification of it when one is left.
    if (formers.Size() > 0) Report(HyxQelJournal::Absorption, formers, object, node.GetInfo());
  }

  void Report(HyxQelJournal::Type type, const HyxListPtrHyxGeometry& firsts, const HyxListPtrHyxGeometry& lasts,
              HyxQelJournalInfo* info = nullptr) {
    _lastReport = new HyxQelJournalItem(&_journal, type, firsts, lasts, info);
  }

  HyxQelJournalList& _journal;
  HyxQelJournalItem* _lastReport = nullptr;
};

}

// When memory runs out, or who follows the journal raises an error, the reports that it has got so far go again.
void HyxQelJournalGraph::WriteInto(HyxQelJournalList& journal) const {
  const HyxQelJournal* const newest = journal.Next(nullptr);
  try {
    Writer writer(journal);
    for (int i = 0; i < _order.Size(); ++i) writer.Write(*_order[i]);
    if (!_internalGraph) return;
    HyxQelJournalList& internalJournal = *journal.CreateInternalJournal();
    HyxQelJournal* const former = internalJournal.Next(nullptr);
    _internalGraph->WriteInto(internalJournal);
    if (former) internalJournal.ClearFrom(former);
  } catch (...) {
    while (HyxQelJournal* const added = journal.Next(nullptr)) {
      if (added == newest) break;
      journal.RemoveReport(added);
      added->Release();
    }
    throw;
  }
}
