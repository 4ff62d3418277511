/*
 * Manages the bucket chains of a hash table whose elements fill positions 0 to size - 1 without
 * gaps. The link at each position stores the key and the next position, with -1 for an empty
 * bucket.
 */
#include "KeyBucketMap.h"
#include "HyxError.h"
#include "HyxHashedArray.h"
#include "HyxQelHashTable.h"

namespace {

constexpr int FirstCapacity = 31, Growth = 10;
constexpr size_t LargestCapacity = 1 << 30;

}

void KeyBucketMap::Reallocate() { Grow(); }

void KeyBucketMap::CreateEmptyTables() {
  _size = 0;
  Grow();
}

void KeyBucketMap::ResetTables() {
  std::fill(_heads.begin(), _heads.end(), -1);
  _size = 0;
}

void KeyBucketMap::ReplaceByLastElement(int position) { _links[position] = _links[_size - 1]; }

void KeyBucketMap::MakeSureOneInsertionIsPossible() {
  if (_links.empty()) {
    _capacity = std::clamp(_minimumSize, FirstCapacity, HyxMaxReservedAhead);
    CreateEmptyTables();
  } else if (_size == static_cast<int>(_links.size())) {
    // Capacity grows from 31 to 310 and 3100, up to the limit. At the limit it no longer grows,
    // and the checked access in InsertConnection throws.
    _capacity = static_cast<int>(std::min(Growth * _links.size(), LargestCapacity));
    Reallocate();
  }
}

int KeyBucketMap::InsertConnection(const HashQuery& query) {
  if (query.BucketIndex < 0) HyxFatalError::Stop("AssertionFailed:iQuery.BucketIndex > -1");
  const int position = _size;
  _links.at(position) = {query.Key, LinkAt(query)};
  LinkAt(query) = position;
  ++_size;
  return position;
}

// Fills the gap with the last entry. Removing position 2 of 5 unlinks it, leads the link to
// position 4 to 2 instead, and copies entry 4 there. The size drops last, because
// ReplaceByLastElement still needs it.
void KeyBucketMap::RemoveConnection(const HashQuery& query) {
  const int position = LinkAt(query);
  const int last = _size - 1;
  LinkAt(query) = _links[position].next;
  if (position != last) {
    HashQuery moved{_links[last].key};
    Search(moved, [&](int candidate) { return candidate == last; });
    LinkAt(moved) = position;
  }
  ReplaceByLastElement(position);
  --_size;
}

// Takes arrays of the capacity, and chains the positions anew in increasing order.
void KeyBucketMap::Grow() {
  std::vector<int> heads(HyxQelHashTableBase::UpToNiceModulo(_capacity + _capacity / 2), -1);
  _links.resize(_capacity);
  _heads = std::move(heads);
  for (int position = _size - 1; position >= 0; --position) {
    // The stored key is enough, so no element is hashed again.
    int& head = _heads[ComputeBucketIndex(_links[position].key)];
    _links[position].next = head;
    head = position;
  }
}
