#pragma once
#include "HyxHashedArray.h"
#include <functional>

typedef std::function<unsigned(void* element)> HyxHashFct;   // a typed function is wrapped in a lambda, never cast
typedef std::function<int(void* stored, void* probe)> HyxCompareFct;

// Set of pointers; the elements are not owned.
class HyxSysSimpleHashTable {
public:
  // `compare` answers 1 for EQUAL elements and 0 for different ones; HyxHashTable has it the other way round. Without
  // it, elements are equal when their addresses are.
  explicit HyxSysSimpleHashTable(HyxHashFct hash, HyxCompareFct compare = nullptr, int buckets = 0);

  int Insert(void* element);         // answers 1; 0 when it is null or an equal one is there
  void* Locate(void* probe) const;   // the equal stored element, or null; the probe may be a temporary
  // The element that was inserted after `current`, or the first one for null. Answers null at the end.
  void* Next(void* current) const;
  int Size() const { return _elements.Size(); }
  void RemoveAll() { _elements.RemoveAll(); }

protected:
  HyxSysSimpleHashTable(HyxHashFct hash, HyxCompareFct compare, int buckets, bool equalIsZero);
  int Find(void* probe) const;   // position in _elements, -1 when absent

  HyxHashedArray<void*> _elements;

private:
  int Find(unsigned hash, void* probe) const;

  HyxHashFct _hash;
  HyxCompareFct _compare;
  bool _equalIsZero = false;
};
