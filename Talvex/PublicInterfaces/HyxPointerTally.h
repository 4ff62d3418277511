#pragma once
#include "HyxHashedArray.h"
#include "HyxInlineArray.h"

// How often each pointer of a list occurs, null included, in the order of first occurrences. Up to ten different ones
// need no heap.
class HyxPointerTally {
public:
  struct Entry {
    const void* pointer;
    int count;
  };

  template <class List> explicit HyxPointerTally(const List& list) {
    for (const void* pointer : list) Add(pointer);
  }

  Entry* Find(const void* pointer);   // null when it doesn't occur
  int Size() const { return _entries.Size(); }
  const Entry* begin() const { return _entries.begin(); }
  const Entry* end() const { return _entries.end(); }

private:
  static constexpr int Few = 10;

  void Add(const void* pointer);

  HyxInlineArray<Entry, Few> _entries;
  HyxHashedArray<int> _indexes;   // of the entries behind the first few, which are simply walked
};
