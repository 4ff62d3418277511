/*
 * Adds lookup by hash, removal, walking by position and comparison to a set of pointers.
 */
#include "HyxHashTable.h"

void* HyxHashTable::KeyLocate(unsigned key) const {
  // The test accepts any element, so the hash alone decides.
  const int i = _elements.Find(key, [](void*) { return true; });
  return i < 0 ? nullptr : _elements[i];
}

void* HyxHashTable::Remove(void* probe) {
  const int i = Find(probe);
  if (i < 0) return nullptr;
  void* element = _elements[i];
  _elements.Remove(i);
  return element;
}

void* HyxHashTable::Next(int& i, int&) const {
  if (i < 0 || i >= Size()) return nullptr;
  // `i` ends up as the place of the element answered, counted from 1.
  ++i;
  return _elements[i - 1];
}

bool operator==(const HyxHashTable& a, const HyxHashTable& b) {
  if (a.Size() != b.Size()) return false;
  for (int i = 0; i < a.Size(); ++i)
    if (!b.Locate(a._elements[i])) return false;
  return true;
}
