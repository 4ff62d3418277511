#pragma once
#include "HyxListPtr.h"

class HyxSurface;

// A list of surfaces, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxSurface : public HyxListPtr<HyxSurface> {
public:
  using HyxListPtr::HyxListPtr;
};
