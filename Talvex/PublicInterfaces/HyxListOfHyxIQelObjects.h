#pragma once
#include "HyxListPtr.h"

class HyxIQelObject;

// A list of object interfaces, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxIQelObject : public HyxListPtr<HyxIQelObject> {
public:
  using HyxListPtr::HyxListPtr;
};
