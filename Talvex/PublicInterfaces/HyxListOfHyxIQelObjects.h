#pragma once
#include "HyxListPtr.h"

class HyxIQelObject;

// List of object interfaces; it doesn't own them.
class HyxListPtrHyxIQelObject : public HyxListPtr<HyxIQelObject> {
public:
  using HyxListPtr::HyxListPtr;
};
