#pragma once
#include "HyxIQelObject.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelClassPool.h"

// The objects of one type, in the statistics of a model.
class HyxGeometricTypeEntry {
  HyxDeclareClassPool(HyxGeometricTypeEntry, 50, hyxqelPoolTEMP)

  explicit HyxGeometricTypeEntry(unsigned type) : _Type(type) {}

  const char* TypeName() const { return _Objects.Size() ? _Objects[1]->IsA() : nullptr; }   // null without objects

  unsigned _Type;
  HyxListPtrHyxIQelObject _Objects;
  unsigned _Cumulated = 0;   // whatever the user of the statistics adds up
};
