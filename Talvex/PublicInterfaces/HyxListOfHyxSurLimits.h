#pragma once
#include "HyxListPtr.h"

class HyxSurLimits;

// A list of surface limits, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxSurLimits : public HyxListPtr<HyxSurLimits> {
public:
  using HyxListPtr::HyxListPtr;
};
