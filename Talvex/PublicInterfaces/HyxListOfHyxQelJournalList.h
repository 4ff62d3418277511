#pragma once
#include "HyxListPtr.h"

class HyxQelJournalList;

// List of journal lists; it doesn't own them.
class HyxListPtrHyxQelJournalList : public HyxListPtr<HyxQelJournalList> {
public:
  using HyxListPtr::HyxListPtr;
};
