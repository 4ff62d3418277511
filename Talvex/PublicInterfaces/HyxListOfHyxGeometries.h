#pragma once
#include "HyxListPtr.h"

class HyxGeometry;

// A list of geometries, which it doesn't own. Positions count from 1; HyxListPtr.h has the operations.
class HyxListPtrHyxGeometry : public HyxListPtr<HyxGeometry> {
public:
  using HyxListPtr::HyxListPtr;
};
