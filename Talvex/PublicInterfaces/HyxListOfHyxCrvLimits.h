#pragma once
#include "HyxListPtr.h"

class HyxCrvLimits;

// List of curve limits; it doesn't own them.
class HyxListPtrHyxCrvLimits : public HyxListPtr<HyxCrvLimits> {
public:
  using HyxListPtr::HyxListPtr;
};
