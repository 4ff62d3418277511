#pragma once
#include "HyxListPtr.h"

class HyxSurParam;

// A list of surface parameters, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxSurParam : public HyxListPtr<HyxSurParam> {
public:
  using HyxListPtr::HyxListPtr;
};
