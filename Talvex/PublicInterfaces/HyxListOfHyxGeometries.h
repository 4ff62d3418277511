#pragma once
#include "HyxListPtr.h"

class HyxGeometry;

// List of geometries; it doesn't own them.
class HyxListPtrHyxGeometry : public HyxListPtr<HyxGeometry> {
public:
  using HyxListPtr::HyxListPtr;
};
