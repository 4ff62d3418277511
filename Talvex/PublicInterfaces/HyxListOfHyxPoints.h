#pragma once
#include "HyxListPtr.h"

class HyxPoint;

// List of points; it doesn't own them.
class HyxListPtrHyxPoint : public HyxListPtr<HyxPoint> {
public:
  using HyxListPtr::HyxListPtr;
};
