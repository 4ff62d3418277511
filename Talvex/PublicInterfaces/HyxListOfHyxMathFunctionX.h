#pragma once
#include "HyxListPtr.h"

class HyxMathFunctionX;

// A list of functions of one variable, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxMathFunctionX : public HyxListPtr<HyxMathFunctionX> {
public:
  using HyxListPtr::HyxListPtr;
};
