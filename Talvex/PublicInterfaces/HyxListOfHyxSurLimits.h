#pragma once
#include "HyxListPtr.h"

class HyxSurLimits;

// List of surface limits; it doesn't own them.
class HyxListPtrHyxSurLimits : public HyxListPtr<HyxSurLimits> {
public:
  using HyxListPtr::HyxListPtr;
};
