#pragma once
#include "HyxListPtr.h"

class HyxQelObject;

// List of objects; it doesn't own them.
class HyxListPtrHyxQelObject : public HyxListPtr<HyxQelObject> {
public:
  using HyxListPtr::HyxListPtr;
};
