#pragma once
#include "HyxListPtr.h"

class HyxCrvParam;

// A list of curve parameters, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxCrvParam : public HyxListPtr<HyxCrvParam> {
public:
  using HyxListPtr::HyxListPtr;
};
