#pragma once
#include "HyxListPtr.h"

class HyxPCurve;

// A list of curves on surfaces, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxPCurve : public HyxListPtr<HyxPCurve> {
public:
  using HyxListPtr::HyxListPtr;
};
