#pragma once
#include "HyxRawColl.h"
#include "HyxSysSimpleHashTable.h"

// Position in a hash table or dictionary: for (HyxHashCodeIter i = t.CreateIterator(); i <= t.Size(); ++i) t[i]
// The order is that of insertion, but a removal moves the last element into the gap: who removes during a walk walks
// from last to first.
typedef int HyxHashCodeIter;

// Set of pointers; the elements are not owned. Its comparison answers 0 = EQUAL.
class HyxHashTable : public HyxCollecRoot, private HyxSysSimpleHashTable {
public:
  HyxHashTable(HyxHashFct hash, HyxCompareFct compare, int buckets = 0)
      : HyxSysSimpleHashTable(std::move(hash), std::move(compare), buckets, true) {}

  using HyxSysSimpleHashTable::Insert;   // 1; 0 when it is null or an equal one is there
  using HyxSysSimpleHashTable::Locate;   // the equal element; null when absent
  void* KeyLocate(unsigned key) const;   // the first element with that hash; null when absent
  void* Remove(void* probe);             // the element removed; null when absent
  using HyxSysSimpleHashTable::RemoveAll;
  using HyxSysSimpleHashTable::Size;

  using HyxSysSimpleHashTable::Next;   // null gives the first, null ends
  void* Next(int& i, int& j) const;    // both 0 to start; null ends
  HyxHashCodeIter CreateIterator() const { return 1; }
  void* operator[](HyxHashCodeIter i) const { return i > 0 && i <= Size() ? _elements[i - 1] : nullptr; }

  friend bool operator==(const HyxHashTable&, const HyxHashTable&);   // same size, and each element has an equal one
};
