#pragma once
#include "HyxListOfHyxIQelObjects.h"

// What a save in an older stream version met: objects that the version can't hold, and objects that were converted for
// it.
class HyxQelCompatibilityData {
public:
  void AppendIncompatibleObjects(const HyxListPtrHyxIQelObject&);   // but for nulls and groupings
  void AppendConvertedObjects(const HyxListPtrHyxIQelObject& objects) { _converted.Append(objects); }
  void GetIncompatibleObjects(HyxListPtrHyxIQelObject& objects) const { objects = _incompatible; }
  void GetConvertedObjects(HyxListPtrHyxIQelObject& objects) const { objects = _converted; }

  unsigned char IsBackSaveCompatible() const { return _incompatible.Size() == 0; }
  unsigned char HasBeenConverted() const { return _converted.Size() != 0; }

private:
  HyxListPtrHyxIQelObject _incompatible, _converted;
};
