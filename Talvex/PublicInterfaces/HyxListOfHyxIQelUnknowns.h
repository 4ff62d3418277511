#pragma once
#include "HyxListPtr.h"

class HyxIQelUnknown;

// List of interfaces; it doesn't own them.
class HyxListPtrHyxIQelUnknown : public HyxListPtr<HyxIQelUnknown> {
public:
  using HyxListPtr::HyxListPtr;
};
