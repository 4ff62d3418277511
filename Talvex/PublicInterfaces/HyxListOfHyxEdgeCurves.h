#pragma once
#include "HyxListPtr.h"

class HyxEdgeCurve;

// A list of edge curves, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxEdgeCurve : public HyxListPtr<HyxEdgeCurve> {
public:
  using HyxListPtr::HyxListPtr;
};
