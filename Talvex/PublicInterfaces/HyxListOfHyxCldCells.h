#pragma once
#include "HyxListPtr.h"

class HyxCldCell;

// List of cloud cells; it doesn't own them.
class HyxListPtrHyxCldCell : public HyxListPtr<HyxCldCell> {
public:
  using HyxListPtr::HyxListPtr;
};
