#pragma once
#include "HyxQelJournalList.h"
#include <vector>

// Calls visit(entry) for the entry and for all that is nested in it: a list before its entries, the newest of these
// first. Deep nesting takes no stack.
template <class Entry, class Visit> void HyxForEachJournalEntry(Entry& entry, Visit visit) {
  std::vector<Entry*> path;   // the next entry of each list that is being visited
  const auto enter = [&](Entry& each) {
    visit(each);
    if (const HyxQelJournalList* const list = each.CastToReportList()) path.push_back(list->Next(nullptr));
  };
  enter(entry);
  while (!path.empty()) {
    Entry* const current = path.back();
    if (current) {
      path.back() = current->GetFather()->Next(current);
      enter(*current);
    } else {
      path.pop_back();
    }
  }
}
