#pragma once
#include "HyxListPtr.h"

class HyxQelStream;

// A list of streams, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxQelStream : public HyxListPtr<HyxQelStream> {
public:
  using HyxListPtr::HyxListPtr;
};
