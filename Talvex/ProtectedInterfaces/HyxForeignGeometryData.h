#pragma once
#include "HyxQelStreamAttribute.h"

// The class under which the data of foreign geometry is registered. A load reads such attributes before all others, and
// an object carries at most one.
class HyxForeignGeometryData : public HyxQelStreamAttribute {
  HyxDeclareAttribute(HyxForeignGeometryData)
};
