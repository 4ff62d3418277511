/*
 * Walks the active reports of a journal list and of the lists nested in it. HyxScanItems switches
 * off those that a predicate picks, and the HyxTest functions have the form of such predicates.
 * IsJournalEmpty uses the same walk but stops at the first report.
 */
#include "HyxJournalScan.h"
#include "HyxGeometry.h"
#include "HyxQelJournalItem.h"
#include "HyxQelJournalList.h"
#include "HyxQelnull.h"

namespace {

// Calls visit(item) for each active report, the oldest first, until it answers false. Lists may be nested deeply, so
// the way back out of them stands in a table.
template <class Visit> void ForEachActiveItem(const HyxQelJournalList& list, Visit visit) {
  struct Place {
    const HyxQelJournalList* list;
    HyxQelJournal* next;
  };
  std::vector<Place> places;
  const auto enter = [&](const HyxQelJournalList& entered) {
    // An inactive list is skipped with all that it holds, even active reports.
    if (entered.GetActiveMode()) places.push_back({&entered, entered.Last(nullptr)});
  };
  enter(list);
  while (!places.empty()) {
    HyxQelJournal* const entry = places.back().next;
    if (!entry) {
      places.pop_back();
      continue;
    }
    // Moves on before the entry is handled, since entering a nested list puts another place on
    // top. For A, [B, C], D, the outer place already points to D while B and C are visited.
    places.back().next = places.back().list->Last(entry);
    if (const HyxQelJournalList* const nested = entry->CastToReportList()) enter(*nested);
    else if (HyxQelJournalItem* const item = entry->GetActiveMode() ? entry->CastToReportItem() : nullptr)
      if (!visit(*item)) return;
  }
}

// The one object that a creation or a modification has led to, or null.
HyxGeometry* ResultOf(const HyxQelJournalItem& item) {
  if (item.GetType() == HyxQelJournal::Creation) return item.GetConstructedObject();
  const bool isModification = item.GetType() == HyxQelJournal::Modification && item.GetLastObjs().Size() == 1;
  // Lists of objects count from 1. A modification with two results has no single one and gives
  // null.
  return isModification ? item.GetLastObjs()[1] : nullptr;
}

}

void HyxScanItems(HyxQelJournalList* list, int mode, int (*predicate)(HyxQelJournalItem*)) {
  if (!list || !predicate) HyxQelnull();
  if (mode == HyxScanTassBefore || mode == HyxScanTassAround) list->Tass();
  ForEachActiveItem(*list, [&](HyxQelJournalItem& item) {
    // Only an answer of exactly 1 switches the report off; other nonzero values leave it active.
    if (predicate(&item) == 1) item.SetActiveMode(0);
    return true;
  });
  if (mode == HyxScanTassAfter || mode == HyxScanTassAround) list->Tass();
}

int HyxTestDeletion(HyxQelJournalItem* item) { return item && item->GetType() == HyxQelJournal::Deletion; }
int HyxTestKeep(HyxQelJournalItem* item) { return item && item->GetType() == HyxQelJournal::Keep; }

int HyxTestVertex(HyxQelJournalItem* item) {
  // ResultOf would also answer for modifications, so the type is tested first.
  const HyxGeometry* const created = item && item->GetType() == HyxQelJournal::Creation ? ResultOf(*item) : nullptr;
  return created && created->IsATypeOf(HyxVertexType);
}

int HyxTestTildaResult(HyxQelJournalItem* item) {
  const HyxGeometry* const result = item ? ResultOf(*item) : nullptr;
  return result && !result->GetContainer(/*throwIfNone*/ 0, HyxQelExplicit);
}

int IsJournalEmpty(HyxQelJournalList* list) {
  if (!list) HyxQelnull();
  int isEmpty = 1;
  // Inactive reports and empty nested lists don't count, so a list holding nothing else is empty.
  ForEachActiveItem(*list, [&](HyxQelJournalItem&) {
    isEmpty = 0;
    return false;
  });
  return isEmpty;
}
