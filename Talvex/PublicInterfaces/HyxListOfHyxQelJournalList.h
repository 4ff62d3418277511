#pragma once
#include "HyxListPtr.h"

class HyxQelJournalList;

// A list of journal lists, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxQelJournalList : public HyxListPtr<HyxQelJournalList> {
public:
  using HyxListPtr::HyxListPtr;
};
