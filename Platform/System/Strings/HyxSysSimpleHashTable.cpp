/*
 * Keeps a set of pointers: the hashed array stores them in order, and the functions given at
 * construction decide which are equal. Insert computes the hash once, for the search and for the
 * new entry.
 */
#include "HyxSysSimpleHashTable.h"

HyxSysSimpleHashTable::HyxSysSimpleHashTable(HyxHashFct hash, HyxCompareFct compare, int buckets)
    : HyxSysSimpleHashTable(std::move(hash), std::move(compare), buckets, false) {}

HyxSysSimpleHashTable::HyxSysSimpleHashTable(HyxHashFct hash, HyxCompareFct compare, int buckets, bool equalIsZero)
    : _elements(buckets), _hash(std::move(hash)), _compare(std::move(compare)), _equalIsZero(equalIsZero) {}

int HyxSysSimpleHashTable::Insert(void* element) {
  if (!element) return 0;
  const unsigned hash = _hash(element);
  if (Find(hash, element) >= 0) return 0;
  _elements.Add(hash, element);
  return 1;
}

void* HyxSysSimpleHashTable::Locate(void* probe) const {
  const int i = Find(probe);
  return i < 0 ? nullptr : _elements[i];
}

// Looks `current` up again at each step and goes on by position. A `current` that is not in the
// set ends the walk.
void* HyxSysSimpleHashTable::Next(void* current) const {
  const int i = current ? Find(current) : -1;
  if (current && i < 0) return nullptr;
  return i + 1 < Size() ? _elements[i + 1] : nullptr;
}

int HyxSysSimpleHashTable::Find(void* probe) const { return probe && Size() ? Find(_hash(probe), probe) : -1; }

int HyxSysSimpleHashTable::Find(unsigned hash, void* probe) const {
  return _elements.Find(hash, [&](void* stored) {
    if (!_compare) return stored == probe;
    // With _equalIsZero, 0 means equal; without it, every other result does.
    return (_compare(stored, probe) == 0) == _equalIsZero;
  });
}
