/*
 * Counts how often each pointer is added. The first entries, up to Few, are searched one by one,
 * and later ones through a hash index.
 */
#include "HyxPointerTally.h"
#include <cstdint>

namespace {

unsigned Hash(const void* pointer) { return HyxHashOf(reinterpret_cast<uintptr_t>(pointer)); }

}

HyxPointerTally::Entry* HyxPointerTally::Find(const void* pointer) {
  for (int i = 0; i < std::min(Size(), Few); ++i)
    if (_entries[i].pointer == pointer) return &_entries[i];
  const int found = _indexes.Find(Hash(pointer), [&](int i) { return _entries[i].pointer == pointer; });
  return found < 0 ? nullptr : &_entries[_indexes[found]];
}

void HyxPointerTally::Add(const void* pointer) {
  if (Entry* entry = Find(pointer)) {
    ++entry->count;
    return;
  }
  // The size before Append is the position the new entry gets.
  if (Size() >= Few) _indexes.Add(Hash(pointer), Size());
  _entries.Append({pointer, 1});
}
