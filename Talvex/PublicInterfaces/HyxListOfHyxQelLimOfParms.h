#pragma once
#include "HyxListPtr.h"

class HyxQelLimOfParm;

// List of limits of parameters; it doesn't own them.
class HyxListPtrHyxQelLimOfParm : public HyxListPtr<HyxQelLimOfParm> {
public:
  using HyxListPtr::HyxListPtr;
};
