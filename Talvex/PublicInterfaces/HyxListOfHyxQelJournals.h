#pragma once
#include "HyxListPtr.h"

class HyxQelJournal;

// List of journals; it doesn't own them.
class HyxListPtrHyxQelJournal : public HyxListPtr<HyxQelJournal> {
public:
  using HyxListPtr::HyxListPtr;
};
