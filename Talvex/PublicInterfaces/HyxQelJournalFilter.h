#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelHashTable.h"

// The objects that the reports of a journal are restricted to (HyxQelJournalList::SetFilter). Insert adds one. It holds
// no uses on them.
class HyxQelJournalFilter : public HyxQelHashTable {
  HyxDeclareClassPool(HyxQelJournalFilter, 5, hyxqelPoolTEMP)

  explicit HyxQelJournalFilter(int size = 0) : HyxQelHashTable(size) {}
};
