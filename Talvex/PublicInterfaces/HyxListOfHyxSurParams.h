#pragma once
#include "HyxListPtr.h"

class HyxSurParam;

// List of surface parameters; it doesn't own them.
class HyxListPtrHyxSurParam : public HyxListPtr<HyxSurParam> {
public:
  using HyxListPtr::HyxListPtr;
};
