#pragma once
#include "HyxListPtr.h"

class HyxMathFunctionX;

// List of functions of one variable; it doesn't own them.
class HyxListPtrHyxMathFunctionX : public HyxListPtr<HyxMathFunctionX> {
public:
  using HyxListPtr::HyxListPtr;
};
