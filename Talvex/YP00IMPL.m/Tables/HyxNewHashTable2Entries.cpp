#include "HyxNewHashTable2Entries.h"
#include "HyxQelHashTable.h"
#include <tuple>

unsigned char HyxNewHashTable2Entries::Insert(void* a, void* b) {
  if (!a || !b) return 0;
  MakeSureOneInsertionIsPossible();
  HashQuery query;
  if (Find(a, b, query) >= 0) return 0;
  _elements[InsertConnection(query)] = {a, b};
  return 1;
}

unsigned char HyxNewHashTable2Entries::Remove(void* a, void* b) {
  HashQuery query;
  if (Find(a, b, query) < 0) return 0;
  RemoveConnection(query);
  return 1;
}

unsigned char HyxNewHashTable2Entries::Locate(void* a, void* b) const {
  HashQuery query;
  return Find(a, b, query) >= 0;
}

void HyxNewHashTable2Entries::Get(int position, void*& a, void*& b) const { std::tie(a, b) = At(position); }

bool HyxNewHashTable2Entries::operator==(const HyxNewHashTable2Entries& other) const {
  return Size() == other.Size() && std::all_of(_elements.begin(), _elements.begin() + Size(),
                                               [&](const auto& pair) { return other.Locate(pair.first, pair.second); });
}

int HyxNewHashTable2Entries::Find(void* a, void* b, HashQuery& query) const {
  // The same both ways round, but no plain sum: among neighbours in memory many pairs have the same.
  const unsigned first = HyxQelHashTableBase::HashKeyFunction(a), second = HyxQelHashTableBase::HashKeyFunction(b);
  query.Key = std::min(first, second) * 0x9E3779B1u + std::max(first, second);
  return Search(query, [&](int position) {
    return _elements[position] == std::pair(a, b) || (!_ordered && _elements[position] == std::pair(b, a));
  });
}
