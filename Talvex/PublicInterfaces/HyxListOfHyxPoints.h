#pragma once
#include "HyxListPtr.h"

class HyxPoint;

// A list of points, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxPoint : public HyxListPtr<HyxPoint> {
public:
  using HyxListPtr::HyxListPtr;
};
