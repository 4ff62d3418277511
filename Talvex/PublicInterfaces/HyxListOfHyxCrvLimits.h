#pragma once
#include "HyxListPtr.h"

class HyxCrvLimits;

// A list of curve limits, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxCrvLimits : public HyxListPtr<HyxCrvLimits> {
public:
  using HyxListPtr::HyxListPtr;
};
