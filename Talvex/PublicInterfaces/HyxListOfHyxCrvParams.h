#pragma once
#include "HyxListPtr.h"

class HyxCrvParam;

// List of curve parameters; it doesn't own them.
class HyxListPtrHyxCrvParam : public HyxListPtr<HyxCrvParam> {
public:
  using HyxListPtr::HyxListPtr;
};
