#pragma once
#include "HyxListPtr.h"

class HyxCurve;

// A list of curves, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxCurve : public HyxListPtr<HyxCurve> {
public:
  using HyxListPtr::HyxListPtr;
};
