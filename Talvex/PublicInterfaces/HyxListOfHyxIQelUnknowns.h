#pragma once
#include "HyxListPtr.h"

class HyxIQelUnknown;

// A list of interfaces, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxIQelUnknown : public HyxListPtr<HyxIQelUnknown> {
public:
  using HyxListPtr::HyxListPtr;
};
