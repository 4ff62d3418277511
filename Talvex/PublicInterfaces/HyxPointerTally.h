#pragma once
#include "HyxHashedArray.h"
#include "HyxInlineArray.h"

// Counts how often each pointer occurs in a list, null included. Its entries stand in the order in which the pointers
// first occur. Up to ten different pointers need no heap memory.
class HyxPointerTally {
public:
  struct Entry {
    const void* pointer;
    int count;
  };

  template <class List> explicit HyxPointerTally(const List& list) {
    for (const void* pointer : list) Add(pointer);
  }

  // Answers null if the pointer doesn't occur.
  Entry* Find(const void* pointer);
  int Size() const { return _entries.Size(); }
  const Entry* begin() const { return _entries.begin(); }
  const Entry* end() const { return _entries.end(); }

private:
  static constexpr int Few = 10;

  void Add(const void* pointer);

  HyxInlineArray<Entry, Few> _entries;
  // Finds the entries behind the first Few. Those first ones are searched one by one.
  HyxHashedArray<int> _indexes;
};
