#pragma once
#include "HyxListOfHyxIQelObjects.h"

// The report of a save in an older stream version: the objects that this version can't hold, and those that were
// converted for it. It holds no references on them. Another library may leave one with a factory before a save.
class HyxQelCompatibilityData {
public:
  // Skips null entries and groupings such as cell manifolds, which never make a save incompatible.
  void AppendIncompatibleObjects(const HyxListPtrHyxIQelObject&);
  void AppendConvertedObjects(const HyxListPtrHyxIQelObject& objects) { _converted.Append(objects); }
  void GetIncompatibleObjects(HyxListPtrHyxIQelObject& objects) const { objects = _incompatible; }
  void GetConvertedObjects(HyxListPtrHyxIQelObject& objects) const { objects = _converted; }

  // Whether the older version can hold every object.
  unsigned char IsBackSaveCompatible() const { return _incompatible.Size() == 0; }
  unsigned char HasBeenConverted() const { return _converted.Size() != 0; }

private:
  HyxListPtrHyxIQelObject _incompatible, _converted;
};
