#pragma once
#include "HyxListPtr.h"

class HyxBody;

// A list of bodies, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxBody : public HyxListPtr<HyxBody> {
public:
  using HyxListPtr::HyxListPtr;
};
