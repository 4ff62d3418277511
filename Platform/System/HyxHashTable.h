#pragma once
#include "HyxRawColl.h"
#include "HyxSysSimpleHashTable.h"

// A position in a hash table or dictionary, counted from 1:
//
//   for (HyxHashCodeIter i = table.CreateIterator(); i <= table.Size(); ++i) Use(table[i]);
//
// The order is that of insertion, but a removal moves the last element into the gap. To remove during a walk, walk from
// the last to the first.
typedef int HyxHashCodeIter;

// A set of pointers; the elements are not owned. Its comparison answers 0 for EQUAL elements.
class HyxHashTable : public HyxCollecRoot, private HyxSysSimpleHashTable {
public:
  HyxHashTable(HyxHashFct hash, HyxCompareFct compare, int buckets = 0)
      : HyxSysSimpleHashTable(std::move(hash), std::move(compare), buckets, true) {}

  using HyxSysSimpleHashTable::Insert;   // answers 1; 0 when it is null or an equal one is there
  using HyxSysSimpleHashTable::Locate;   // the equal element; null when absent
  void* KeyLocate(unsigned key) const;   // the first element with that hash; null when absent
  void* Remove(void* probe);             // the element removed; null when absent
  using HyxSysSimpleHashTable::RemoveAll;
  using HyxSysSimpleHashTable::Size;

  // Both walk through the elements, and answer null at the end. Start with a null element, or with i and j at 0.
  using HyxSysSimpleHashTable::Next;
  void* Next(int& i, int& j) const;
  HyxHashCodeIter CreateIterator() const { return 1; }
  void* operator[](HyxHashCodeIter i) const { return i > 0 && i <= Size() ? _elements[i - 1] : nullptr; }

  friend bool operator==(const HyxHashTable&, const HyxHashTable&);   // same size, and each element has an equal one
};
