#include "HyxNewHashTable2Entries.h"
#include "HyxQelHashTable.h"
#include <tuple>

unsigned char HyxNewHashTable2Entries::Insert(void* a, void* b) {
  if (!a || !b) return 0;
  MakeSureOneInsertionIsPossible();
  HashQuery query;
  if (Find(a, b, query) >= 0) return 0;
  const int position = InsertConnection(query);
  _elements[position] = {a, b};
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
  const auto isInOther = [&](const auto& pair) { return other.Locate(pair.first, pair.second); };
  return Size() == other.Size() && std::all_of(_elements.begin(), _elements.begin() + Size(), isInOther);
}

int HyxNewHashTable2Entries::Find(void* a, void* b, HashQuery& query) const {
  // The key must be the same for (a, b) and (b, a). A plain sum would be, but among neighbours in memory many pairs
  // have the same sum. So the smaller hash is spread first, by a prime close to 2^32 divided by the golden ratio.
  constexpr unsigned spread = 0x9E3779B1u;
  const unsigned first = HyxQelHashTableBase::HashKeyFunction(a);
  const unsigned second = HyxQelHashTableBase::HashKeyFunction(b);
  query.Key = std::min(first, second) * spread + std::max(first, second);
  return Search(query, [&](int position) {
    return _elements[position] == std::pair(a, b) || (!_ordered && _elements[position] == std::pair(b, a));
  });
}
