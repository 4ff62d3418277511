#pragma once
#include "HyxListPtr.h"

class HyxQelAttribute;

// A list of attributes, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxQelAttribute : public HyxListPtr<HyxQelAttribute> {
public:
  using HyxListPtr::HyxListPtr;
};
