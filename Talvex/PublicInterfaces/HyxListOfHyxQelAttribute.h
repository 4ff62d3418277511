#pragma once
#include "HyxListPtr.h"

class HyxQelAttribute;

// List of attributes; it doesn't own them.
class HyxListPtrHyxQelAttribute : public HyxListPtr<HyxQelAttribute> {
public:
  using HyxListPtr::HyxListPtr;
};
