#pragma once
#include "HyxListPtr.h"

class HyxQelJournalInfo;

// A list of journal information records, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxQelJournalInfo : public HyxListPtr<HyxQelJournalInfo> {
public:
  using HyxListPtr::HyxListPtr;
};
