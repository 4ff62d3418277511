#pragma once
#include "HyxListPtr.h"

class HyxQelJournalInfo;

// List of journal information records; it doesn't own them.
class HyxListPtrHyxQelJournalInfo : public HyxListPtr<HyxQelJournalInfo> {
public:
  using HyxListPtr::HyxListPtr;
};
