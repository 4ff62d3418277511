#pragma once
#include "KeyBucketMap.h"
#include <utility>

// Set of pairs of pointers, which are not owned; a pair with null is never in it. Unless the pairs are ordered, (a, b)
// is (b, a).
class HyxNewHashTable2Entries : public KeyBucketArray<std::pair<void*, void*>> {
public:
  explicit HyxNewHashTable2Entries(int minimumSize = 0, unsigned char ordered = 0)
      : KeyBucketArray(minimumSize), _ordered(ordered) {}

  unsigned char Insert(void* a, void* b);   // 1; 0 when one is null or the pair is there
  unsigned char Remove(void* a, void* b);   // 1; 0 when absent
  unsigned char Locate(void* a, void* b) const;
  void Get(int position, void*& a, void*& b) const;        // from 0; nulls outside
  bool operator==(const HyxNewHashTable2Entries&) const;   // same size, and the other one locates each pair of this one

private:
  int Find(void* a, void* b, HashQuery&) const;

  bool _ordered;
};
