#pragma once
#include "HyxListPtr.h"

class HyxPCurve;

// List of curves on surfaces; it doesn't own them.
class HyxListPtrHyxPCurve : public HyxListPtr<HyxPCurve> {
public:
  using HyxListPtr::HyxListPtr;
};
