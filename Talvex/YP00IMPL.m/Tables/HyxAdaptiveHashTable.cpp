/*
 * Keeps a set of pointers, hashed and compared by functions of the table. A search fills a
 * HashQuery with the key and the place in the chain, which insertion and removal then use, so
 * nothing may change the table in between.
 */
#include "HyxAdaptiveHashTable.h"

int HyxAdaptiveHashTable::Insert(void* element) {
  unsigned char inserted;
  LocateOrInsertReturnPos(element, &inserted);
  return inserted;
}

int HyxAdaptiveHashTable::LocateOrInsertReturnPos(void* element, unsigned char* inserted) {
  if (inserted) *inserted = 0;
  if (!element) return -1;
  // Growing rebuilds the chains, so it must come before the search whose query is used below.
  MakeSureOneInsertionIsPossible();
  HashQuery query;
  if (const int found = Find(element, query); found >= 0) return found;
  const int position = InsertConnection(query);
  _elements[position] = element;
  if (inserted) *inserted = 1;
  return position;
}

int HyxAdaptiveHashTable::Remove(void* element, void** removed) {
  HashQuery query;
  const int position = Find(element, query);
  if (position < 0) return 0;
  // Read before RemoveConnection, which may give the position to another element.
  if (removed) *removed = _elements[position];
  RemoveConnection(query);
  return 1;
}

int HyxAdaptiveHashTable::LocateReturnPos(void* element) const {
  HashQuery query;
  return Find(element, query);
}

int HyxAdaptiveHashTable::Find(void* element, HashQuery& query) const {
  if (!element) return -1;
  query.Key = _hash(element);
  const auto matches = [&](int position) {
    return AreInternalAndExternalElementEquivalent(_elements[position], element);
  };
  return Search(query, matches);
}
