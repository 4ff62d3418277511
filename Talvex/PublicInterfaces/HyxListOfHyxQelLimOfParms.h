#pragma once
#include "HyxListPtr.h"

class HyxQelLimOfParm;

// A list of limits of parameters, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxQelLimOfParm : public HyxListPtr<HyxQelLimOfParm> {
public:
  using HyxListPtr::HyxListPtr;
};
