/*
 * Builds the graph of objects from the reports of a journal and searches it by object. Reports are
 * read from the newest to the oldest, and each adds nodes, links, marks and information for the
 * objects it names. Older reports add their links at the last end and newer ones at the first end,
 * so that links come out in the same order either way. Nodes are made on first mention, and that
 * order is kept for the dump.
 */
#include "HyxQelJournalGraph.h"
#include "HyxQelJournalItem.h"
#include "HyxQelJournalList.h"
#include "HyxQelJournalManagement.h"
#include "HyxQelJournalWalk.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include "HyxSoftwareConfiguration.h"

namespace {

unsigned HashOf(const HyxGeometry* object) {
  return HyxQelHashTableBase::HashKeyFunction(const_cast<HyxGeometry*>(object));
}

// Calls visit for each object, in the order in which links that are added at that end come to stand as the objects do.
template <class F> void ForEach(const HyxQelJournalItem::Objects& objects, HyxQelJournalEnd end, F visit) {
  // Links added at the front end up reversed, so the objects are visited backwards there. Objects
  // 1, 2, 3 are visited as 3, 2, 1, and each put in front gives 1, 2, 3 again.
  if (end == HyxQelJournalLast) std::for_each(objects.begin(), objects.end(), visit);
  else std::for_each(std::reverse_iterator(objects.end()), std::reverse_iterator(objects.begin()), visit);
}

// A node has the information of the oldest report that gives it one.
void TakeInfo(HyxQelJournalNode& node, const HyxQelJournalItem& report, HyxQelJournalEnd end) {
  HyxQelJournalInfo* const info = report.GetAssociatedInfo();
  // At the last end each further report is older, so it may replace the information. At the first
  // end it is newer, so it only fills a gap.
  if (info && (end == HyxQelJournalLast || !node.GetInfo())) node.SetInfo(info);
}

void DumpTags(HyxQelOutput& out, const char* title, const HyxQelJournalLinks& links) {
  out << title;
  // The opening bracket is part of the title; the closing one is written here.
  for (int i = 0; i < links.Size(); ++i) out << (i ? " " : "") << links[i]->GetObject()->GetPersistentTag();
  out << "]";
}

void DumpNode(HyxQelOutput& out, const HyxQelJournalNode& node) {
  out << "Node <" << node.GetObject()->GetPersistentTag() << ">";
  if (node.isDeleted) out << " Deleted";
  if (node.isCreated) DumpTags(out, " Constructed from [", node.ConstructedFrom());
  if (!node.ModifiedInto().IsEmpty()) DumpTags(out, " Modified into [", node.ModifiedInto());
  if (!node.ConstructedInto().IsEmpty()) DumpTags(out, " Constructed into [", node.ConstructedInto());
  if (node.GetInfo()) out << " Info=" << node.GetInfo()->GetNumber();
}

}

// Internal journals are taken only if the caller asks for them and the level of the journal's
// configuration has them.
HyxQelJournalGraph::HyxQelJournalGraph(const HyxQelJournalList& journal, bool withInternalJournals)
    : _level(GetQelLevel(journal.GetConfiguration(), "QelJournal_Tass_A_Creation_A")),
      _withInternalJournals(withInternalJournals && _level >= HyxQelVersionLevel_InternalJournalList) {
  if (_withInternalJournals && journal.GetInternalJournal()) _internalJournals.Append(journal.GetInternalJournal());
  for (const HyxQelJournal* entry = journal.Next(nullptr); entry; entry = journal.Next(entry)) {
    // An inactive direct entry is left out entirely, with whatever is nested in it.
    if (entry->GetActiveMode()) Add(*entry);
  }
}

HyxQelJournalGraph::~HyxQelJournalGraph() = default;

void HyxQelJournalGraph::Add(const HyxQelJournal& entry) {
  HyxForEachJournalEntry(entry, [this](const HyxQelJournal& each) {
    if (const HyxQelJournalItem* const report = each.CastToReportItem()) {
      AddReport(*report, HyxQelJournalLast);
    } else if (_withInternalJournals) {
      HyxQelJournalList* const internalJournal = each.CastToReportList()->GetInternalJournal();
      if (internalJournal) _internalJournals.Append(internalJournal);
    }
  });
}

// The reports are gathered first and then added from the back, the oldest first. As each goes to
// the front, the newest ends up foremost. Internal journals aren't gathered here.
void HyxQelJournalGraph::AddNewest(const HyxQelJournal& entry) {
  std::vector<const HyxQelJournalItem*> reports;
  HyxForEachJournalEntry(entry, [&](const HyxQelJournal& each) {
    if (const HyxQelJournalItem* const report = each.CastToReportItem()) reports.push_back(report);
  });
  for (; !reports.empty(); reports.pop_back()) AddReport(*reports.back(), HyxQelJournalFirst);
}

void HyxQelJournalGraph::AddReport(const HyxQelJournalItem& report, HyxQelJournalEnd end) {
  switch (report.GetType()) {
    case HyxQelJournal::Creation: AddCreation(report, end); break;
    case HyxQelJournal::Modification:
    case HyxQelJournal::Subdivision:
    case HyxQelJournal::Absorption:
      // Each old object gets a link to each result. For 12 modified into 34 and 35, added at the
      // last end, node 12 leads to 34 and 35, and new nodes are made in the order 34, 12, 35.
      // Swapping the loops would change that order.
      ForEach(report.GetLastObjs(), end, [&](HyxGeometry* result) {
        HyxQelJournalNode& node = NodeOf(result);
        TakeInfo(node, report, end);
        ForEach(report.GetFirstObjs(), end, [&](HyxGeometry* old) { NodeOf(old).AddModifiedInto(node, end); });
      });
      break;
    case HyxQelJournal::Deletion:
      // Only sets a mark, so it doesn't matter at which end the report is added.
      for (HyxGeometry* object : report.GetFirstObjs()) NodeOf(object).isDeleted = true;
      break;
    case HyxQelJournal::Keep:
      if (HyxGeometry* const object = report.GetKeptObject()) {
        HyxQelJournalNode& node = NodeOf(object);
        node.isKept = true;
        TakeInfo(node, report, end);
      }
      break;
    default: break;
  }
}

void HyxQelJournalGraph::AddCreation(const HyxQelJournalItem& report, HyxQelJournalEnd end) {
  HyxGeometry* const object = report.GetConstructedObject();
  if (!object) return;
  HyxQelJournalNode& node = NodeOf(object);
  TakeInfo(node, report, end);
  // Earlier levels take an object for created only when it was constructed from another, or its information says so.
  if (report.GetAssociatedInfo() || !node.GetInfo() || _level >= HyxQelVersionLevel_QelJournal_Tass_KEEP_Creation_A)
    node.isCreated = true;
  // The links to the origins are added even when the object wasn't marked as created above.
  ForEach(report.GetFirstObjs(), end, [&](HyxGeometry* origin) { node.AddConstructedFrom(NodeOf(origin), end); });
}

HyxQelJournalNode* HyxQelJournalGraph::Find(const HyxGeometry* object) const {
  const int i = _order.Find(HashOf(object), [object](auto* node) { return node->GetObject() == object; });
  return i < 0 ? nullptr : _order[i];
}

// Answers the node of the object and makes it when there is none yet. References to nodes stay
// valid while others are added, because a deque doesn't move its elements when it grows at the
// end; AddReport relies on this.
HyxQelJournalNode& HyxQelJournalGraph::NodeOf(HyxGeometry* object) {
  if (HyxQelJournalNode* const node = Find(object)) return *node;
  if (HyxQelNameBadAddressKb(object)) HyxQelnull();
  HyxQelJournalNode& node = _nodes.emplace_back(object);
  // The hash must be the one that Find uses. The place in this array is that of the first mention.
  _order.Add(HashOf(object), &node);
  return node;
}

void HyxQelJournalGraph::Dump(HyxQelOutput& out) const {
  const char* const lineEnd = HyxQelJournalManagement::_pHTML_endl;
  out << "##  GRAPH with " << _order.Size() << " nodes" << lineEnd << "\n";
  // Goes through the ordered array and not the deque, so nodes that were removed from the order
  // don't appear.
  for (int i = 0; i < _order.Size(); ++i) {
    out << " #   > ";
    DumpNode(out, *_order[i]);
    out << lineEnd << "\n";
  }
  out << "##  END OF GRAPH" << lineEnd << "\n";
}
