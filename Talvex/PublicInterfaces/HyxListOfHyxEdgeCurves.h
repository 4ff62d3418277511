#pragma once
#include "HyxListPtr.h"

class HyxEdgeCurve;

// List of edge curves; it doesn't own them.
class HyxListPtrHyxEdgeCurve : public HyxListPtr<HyxEdgeCurve> {
public:
  using HyxListPtr::HyxListPtr;
};
