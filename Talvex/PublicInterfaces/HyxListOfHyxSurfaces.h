#pragma once
#include "HyxListPtr.h"

class HyxSurface;

// List of surfaces; it doesn't own them.
class HyxListPtrHyxSurface : public HyxListPtr<HyxSurface> {
public:
  using HyxListPtr::HyxListPtr;
};
