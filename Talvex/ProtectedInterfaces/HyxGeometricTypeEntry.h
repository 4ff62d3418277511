#pragma once
#include "HyxHashTab.h"
#include "HyxIQelObject.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelClassPool.h"
#include <memory>

typedef HyxListPtr<HyxGeometricTypeEntry> HyxListPtrHyxGeometricTypeEntry;

// The objects of one type, in the statistics of a model.
class HyxGeometricTypeEntry {
  HyxDeclareClassPool(HyxGeometricTypeEntry, 50, hyxqelPoolTEMP)

  explicit HyxGeometricTypeEntry(unsigned type) : _Type(type) {}

  // Sorts objects by their types: the object itself, and what it stands for. Those are all objects of a factory. While
  // the factory keeps track of its changes for incremental saves, they are only the ones that such a save would write.
  // For a geometry they are `objects`, or all that it depends on when that is null.
  //
  // The table finds an entry by its type (KeyLocate), and the list holds the same entries. The caller frees them with
  // the table's ApplyDelete. A null object is fatal, and so are a closed factory and a null in `objects`.
  static void GetVision(HyxIQelObject*, std::unique_ptr<HyxHashTabHyxGeometricTypeEntry>& table,
                        std::unique_ptr<HyxListPtrHyxGeometricTypeEntry>& entries,
                        const HyxListPtrHyxIQelObject* objects = nullptr);

  // These two ask the first object. Without objects they answer 0 and null.
  int IsATypeOf(unsigned type) const { return _Objects.Size() && _Objects[1]->IsATypeOf(type); }
  const char* TypeName() const { return _Objects.Size() ? _Objects[1]->IsA() : nullptr; }

  unsigned _Type;
  HyxListPtrHyxIQelObject _Objects;
  unsigned _Cumulated = 0;   // whatever the user of the statistics adds up
};

// The hash and the comparison for a table of entries, in which all entries of one type are equal. Null is fatal.
unsigned HashKeyHyxGeometricTypeEntry(HyxGeometricTypeEntry*);
int CompareHyxGeometricTypeEntry(HyxGeometricTypeEntry*, HyxGeometricTypeEntry*);
