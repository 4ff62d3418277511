#pragma once
#include "HyxListPtr.h"

class HyxCldCell;

// A list of cloud cells, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxCldCell : public HyxListPtr<HyxCldCell> {
public:
  using HyxListPtr::HyxListPtr;
};
