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

void DumpTags(HyxQelOutput& out, const char* title, const HyxQelJournalLinks& links) {
  out << title;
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

HyxQelJournalGraph::HyxQelJournalGraph(const HyxQelJournalList& journal, bool withInternalJournals)
    : _level(GetQelLevel(journal.GetConfiguration(), "QelJournal_Tass_A_Creation_A")),
      _withInternalJournals(withInternalJournals && _level >= HyxQelVersionLevel_InternalJournalList) {
  if (_withInternalJournals && journal.GetInternalJournal()) _internalJournals.Append(journal.GetInternalJournal());
  for (const HyxQelJournal* entry = journal.Next(nullptr); entry; entry = journal.Next(entry)) {
    if (entry->GetActiveMode()) Add(*entry);
  }
}

HyxQelJournalGraph::~HyxQelJournalGraph() = default;

void HyxQelJournalGraph::Add(const HyxQelJournal& entry) {
  HyxForEachJournalEntry(entry, [this](const HyxQelJournal& each) {
    if (const HyxQelJournalItem* const report = each.CastToReportItem()) {
      AddReport(*report);
    } else if (_withInternalJournals) {
      HyxQelJournalList* const internalJournal = each.CastToReportList()->GetInternalJournal();
      if (internalJournal) _internalJournals.Append(internalJournal);
    }
  });
}

void HyxQelJournalGraph::AddReport(const HyxQelJournalItem& report) {
  HyxQelJournalInfo* const info = report.GetAssociatedInfo();
  switch (report.GetType()) {
    case HyxQelJournal::Creation: AddCreation(report); break;
    case HyxQelJournal::Modification:
    case HyxQelJournal::Subdivision:
    case HyxQelJournal::Absorption:
      for (HyxGeometry* result : report.GetLastObjs()) {
        HyxQelJournalNode& node = NodeOf(result);
        if (info) node.SetInfo(info);
        for (HyxGeometry* old : report.GetFirstObjs()) NodeOf(old).AddModifiedInto(node);
      }
      break;
    case HyxQelJournal::Deletion:
      for (HyxGeometry* object : report.GetFirstObjs()) NodeOf(object).isDeleted = true;
      break;
    case HyxQelJournal::Keep:
      if (HyxGeometry* const object = report.GetKeptObject()) {
        HyxQelJournalNode& node = NodeOf(object);
        node.isKept = true;
        if (info) node.SetInfo(info);
      }
      break;
    default: break;
  }
}

void HyxQelJournalGraph::AddCreation(const HyxQelJournalItem& report) {
  HyxGeometry* const object = report.GetConstructedObject();
  if (!object) return;
  HyxQelJournalNode& node = NodeOf(object);
  HyxQelJournalInfo* const info = report.GetAssociatedInfo();
  if (info || !node.GetInfo()) node.SetCreationInfo(info);
  // Earlier levels take an object for created only when it was constructed from another, or its information says so.
  else if (_level >= HyxQelVersionLevel_QelJournal_Tass_KEEP_Creation_A) node.isCreated = true;
  for (HyxGeometry* origin : report.GetFirstObjs()) node.AddConstructedFrom(NodeOf(origin));
}

HyxQelJournalNode* HyxQelJournalGraph::Find(const HyxGeometry* object) const {
  const int i = _order.Find(HashOf(object), [object](auto* node) { return node->GetObject() == object; });
  return i < 0 ? nullptr : _order[i];
}

HyxQelJournalNode& HyxQelJournalGraph::NodeOf(HyxGeometry* object) {
  if (HyxQelJournalNode* const node = Find(object)) return *node;
  if (HyxQelNameBadAddressKb(object)) HyxQelnull();
  HyxQelJournalNode& node = _nodes.emplace_back(object);
  _order.Add(HashOf(object), &node);
  return node;
}

void HyxQelJournalGraph::Dump(HyxQelOutput& out) const {
  const char* const lineEnd = HyxQelJournalManagement::_pHTML_endl;
  out << "##  GRAPH with " << _order.Size() << " nodes" << lineEnd << "\n";
  for (int i = 0; i < _order.Size(); ++i) {
    out << " #   > ";
    DumpNode(out, *_order[i]);
    out << lineEnd << "\n";
  }
  out << "##  END OF GRAPH" << lineEnd << "\n";
}
