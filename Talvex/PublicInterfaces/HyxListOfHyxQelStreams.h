#pragma once
#include "HyxListPtr.h"

class HyxQelStream;

// List of streams; it doesn't own them.
class HyxListPtrHyxQelStream : public HyxListPtr<HyxQelStream> {
public:
  using HyxListPtr::HyxListPtr;
};
