/*
 * Answers questions about the history of an object. Most queries find the node of the object in
 * the journal's graph, then walk back to earlier objects or forward to later ones; the request
 * decides whether creations are followed besides modifications, and which nodes are taken. For an
 * object without a node, the searches for firsts and lasts return the object itself. The searches
 * for reports go over the journal entries instead.
 */
#include "HyxListOfHyxGeometries.h"
#include "HyxListOfHyxQelJournalInfo.h"
#include "HyxListOfHyxQelJournals.h"
#include "HyxQelJournalGraph.h"
#include "HyxQelJournalItem.h"
#include "HyxQelJournalList.h"
#include "HyxQelJournalWalk.h"

namespace {

typedef HyxQelJournalNode Node;

// Calls take(node) for each node that the request asks for, of those from which the start can be reached.
template <class Take>
void SearchFirsts(HyxQelJournalGraph& graph, Node& start, HyxQelJournalRequest request, Take take) {
  // Suppose B was constructed from A and then modified into C, and none is deleted. From C, a
  // request that follows creations ends at A; HyxQelJournalAllObjects aside, the others end at B,
  // where no modification leads further back.
  const bool followsCreations = request == HyxQelJournalEndsOfCreations || request == HyxQelJournalDeletedFirsts;
  const auto next = [=](const Node& node, int i) {
    return HyxLinkAt(i, node.ModifiedFrom(), followsCreations ? &node.ConstructedFrom() : nullptr);
  };
  const auto isWanted = [=](const Node& node) {
    if (request == HyxQelJournalAllObjects) return true;
    const bool isEnd = !next(node, 0);
    // HyxQelJournalDeletedFirsts takes deleted ends along with those that still exist.
    return isEnd && (!node.isDeleted || request == HyxQelJournalDeletedFirsts);
  };
  graph.Walk(start, next, [&](const Node& node) {
    if (isWanted(node)) take(node);
  });
}

// The same for the nodes that can be reached from the start.
template <class Take>
void SearchLasts(HyxQelJournalGraph& graph, Node& start, HyxQelJournalRequest request, Take take) {
  const bool followsCreations = request == HyxQelJournalEndsOfCreations || request == HyxQelJournalLastsOfCreations ||
                                request == HyxQelJournalCreatedObjects;
  const auto next = [=](const Node& node, int i) {
    return HyxLinkAt(i, node.ModifiedInto(), followsCreations ? &node.ConstructedInto() : nullptr);
  };
  const auto isWanted = [=](const Node& node) {
    if (request == HyxQelJournalAllObjects) return true;
    // A deleted object still counts as created while something follows from it.
    if (request == HyxQelJournalCreatedObjects) return node.isCreated && (!node.isDeleted || next(node, 0));
    // Only modifications count here, even when creations are followed: with B constructed from A,
    // and neither modified nor deleted, HyxQelJournalLastsOfCreations takes both when it starts at
    // A.
    return !node.isDeleted && node.ModifiedInto().IsEmpty();
  };
  graph.Walk(start, next, [&](const Node& node) {
    if (isWanted(node)) take(node);
  });
}

// Whether a report is about an object for which isWanted(object) holds.
template <class F> bool IsAbout(const HyxQelJournalItem& report, F isWanted) {
  const auto holdsWanted = [&](const HyxQelJournalItem::Objects& objects) {
    return std::any_of(objects.begin(), objects.end(), isWanted);
  };
  switch (report.GetType()) {
    case HyxQelJournal::Creation:
    case HyxQelJournal::Modification:
    case HyxQelJournal::Subdivision:
    case HyxQelJournal::Absorption: return holdsWanted(report.GetFirstObjs()) || holdsWanted(report.GetLastObjs());
    case HyxQelJournal::Deletion: return holdsWanted(report.GetFirstObjs());
    // The kept object may be null, and the test by type calls a method on it.
    case HyxQelJournal::Keep: return report.GetKeptObject() && isWanted(report.GetKeptObject());
    default: return false;
  }
}

template <class F> void SearchReports(HyxQelJournal& journal, HyxListPtrHyxQelJournal& found, F isWanted) {
  found.RemoveAll();
  HyxForEachJournalEntry(journal, [&](HyxQelJournal& entry) {
    // Entries that are no report items give null here and are passed over.
    const HyxQelJournalItem* const report = entry.CastToReportItem();
    if (report && IsAbout(*report, isWanted)) found.Append(&entry);
  });
}

}

void HyxQelJournalList::FindFirsts(HyxGeometry* object, HyxListPtrHyxGeometry& firsts, HyxQelJournalRequest request) {
  FindFirsts(object, firsts, request, nullptr);
}

void HyxQelJournalList::FindFirsts(HyxGeometry* object, HyxListPtrHyxGeometry& firsts, HyxQelJournalRequest request,
                                   HyxListPtrHyxQelJournalInfo* infos) {
  firsts.RemoveAll();
  HyxQelJournalGraph& graph = GetGraph();
  Node* const start = graph.Find(object);
  if (!start) {
    firsts.Append(object);
    return;
  }
  SearchFirsts(graph, *start, request, [&](const Node& node) { firsts.Append(node.GetObject()); });
  // One entry for the whole query, that of the start and possibly null, however many firsts there
  // are.
  if (infos) infos->Append(start->GetInfo());
}

void HyxQelJournalList::FindLasts(HyxGeometry* object, HyxListPtrHyxGeometry& lasts, HyxQelJournalRequest request) {
  FindLasts(object, lasts, request, nullptr);
}

void HyxQelJournalList::FindLasts(HyxGeometry* object, HyxListPtrHyxGeometry& lasts, HyxQelJournalRequest request,
                                  HyxListPtrHyxQelJournalInfo* infos) {
  lasts.RemoveAll();
  HyxQelJournalGraph& graph = GetGraph();
  Node* const start = graph.Find(object);
  if (!start) {
    lasts.Append(object);
    return;
  }
  SearchLasts(graph, *start, request, [&](const Node& node) {
    lasts.Append(node.GetObject());
    // One entry for each last, null included. The list is not emptied first, so its positions
    // match those of lasts only if it came in empty.
    if (infos) infos->Append(node.GetInfo());
  });
}

unsigned char HyxQelJournalList::IsDeleted(HyxGeometry* object) {
  const Node* const node = GetGraph().Find(object);
  // An object that the graph does not know counts as not deleted.
  return node && node->isDeleted;
}

unsigned char HyxQelJournalList::TrackObjectCreation(HyxGeometry* object) const {
  HyxQelJournalGraph& graph = GetGraph();
  Node* const start = graph.Find(object);
  bool found = false;
  // This request follows modifications and creations, so a later object that was created is
  // enough.
  if (start) SearchLasts(graph, *start, HyxQelJournalCreatedObjects, [&](const Node&) { found = true; });
  return found;
}

const HyxQelJournalInfo* HyxQelJournalList::TrackObjectInfo(HyxGeometry* object) {
  HyxQelJournalGraph& graph = GetGraph();
  Node* const start = graph.Find(object);
  const HyxQelJournalInfo* first = nullptr;
  const auto keepFirst = [&](const Node& node) {
    // The walk goes on after a hit, so later nodes must not replace the first information.
    if (!first) first = node.GetInfo();
  };
  if (start) SearchLasts(graph, *start, HyxQelJournalAllObjects, keepFirst);
  return first;
}

void HyxQelJournalList::SearchReportsAbout(HyxGeometry* object, HyxListPtrHyxQelJournal& reports) {
  // With a null object, reports is not even emptied.
  if (object) SearchReports(*this, reports, [object](const HyxGeometry* other) { return other == object; });
}

void HyxQelJournalList::SearchReportsAbout(unsigned type, HyxListPtrHyxQelJournal& reports) {
  SearchReports(*this, reports, [type](const HyxGeometry* object) { return object->IsATypeOf(type) != 0; });
}
