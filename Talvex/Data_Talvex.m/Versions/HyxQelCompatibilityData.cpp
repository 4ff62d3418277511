/*
 * Collects incompatible objects after those already listed, leaving out nulls and objects of the
 * grouping type; repeated objects are not filtered.
 */
#include "HyxQelCompatibilityData.h"
#include "HyxIQelObject.h"

void HyxQelCompatibilityData::AppendIncompatibleObjects(const HyxListPtrHyxIQelObject& objects) {
  constexpr unsigned groupingType = 0x1000002;
  for (HyxIQelObject* object : objects)
    if (object && !object->IsATypeOf(groupingType)) _incompatible.Append(object);
}
