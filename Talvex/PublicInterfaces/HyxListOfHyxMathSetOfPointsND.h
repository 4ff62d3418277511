#pragma once
#include "HyxListPtr.h"

class HyxMathSetOfPointsND;

// A list of point sets, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxMathSetOfPointsND : public HyxListPtr<HyxMathSetOfPointsND> {
public:
  using HyxListPtr::HyxListPtr;
};
