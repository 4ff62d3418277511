#pragma once
#include "HyxListPtr.h"

class HyxCurve;

// List of curves; it doesn't own them.
class HyxListPtrHyxCurve : public HyxListPtr<HyxCurve> {
public:
  using HyxListPtr::HyxListPtr;
};
