#pragma once
#include "HyxListPtr.h"

class HyxQelJournal;

// A list of journals, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxQelJournal : public HyxListPtr<HyxQelJournal> {
public:
  using HyxListPtr::HyxListPtr;
};
