#pragma once
#include "HyxListPtr.h"

class HyxMathSetOfPointsND;

// List of point sets; it doesn't own them.
class HyxListPtrHyxMathSetOfPointsND : public HyxListPtr<HyxMathSetOfPointsND> {
public:
  using HyxListPtr::HyxListPtr;
};
