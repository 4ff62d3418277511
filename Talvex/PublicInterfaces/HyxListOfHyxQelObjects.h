#pragma once
#include "HyxListPtr.h"

class HyxQelObject;

// A list of objects, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxQelObject : public HyxListPtr<HyxQelObject> {
public:
  using HyxListPtr::HyxListPtr;
};
