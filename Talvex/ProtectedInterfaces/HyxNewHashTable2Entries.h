#pragma once
#include "KeyBucketMap.h"
#include <utility>

// A set of pairs of pointers, which it doesn't own. A pair with null is never in it. Unless the pairs are ordered, the
// pair (a, b) is the same as (b, a).
class HyxNewHashTable2Entries : public KeyBucketArray<std::pair<void*, void*>> {
public:
  explicit HyxNewHashTable2Entries(int minimumSize = 0, unsigned char ordered = 0)
      : KeyBucketArray(minimumSize), _ordered(ordered) {}

  // Answers 1 if it has added the pair, and 0 if one of the two is null or the pair is there already.
  unsigned char Insert(void* a, void* b);

  // Remove and Locate answer whether they have found the pair.
  unsigned char Remove(void* a, void* b);
  unsigned char Locate(void* a, void* b) const;

  // Positions count from 0. Outside the table both pointers are set to null.
  void Get(int position, void*& a, void*& b) const;

  // Two tables are equal if they have the same size, and the other one finds each pair of this one.
  bool operator==(const HyxNewHashTable2Entries&) const;

private:
  int Find(void* a, void* b, HashQuery&) const;

  bool _ordered;
};
