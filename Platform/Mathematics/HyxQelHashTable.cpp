/*
 * Implements the pointer sets and maps over one hashed array that keeps entries by position and by
 * hash. The operations on items first turn the item into a position through Find, where -1 means
 * absent, and then read or change the entry there. The derived tables differ in what they keep in
 * the entry's `data`: an associated pointer or a count. The map of 64-bit numbers follows the same
 * pattern with entries of its own.
 */
#include "HyxQelHashTable.h"

int HyxQelHashTableBase::Insert(void* item, void* data) {
  if (!item) return -1;
  const unsigned hash = Hash(item);
  if (Find(hash, item) >= 0) return 0;
  _entries.Add(hash, {item, data});
  return 1;
}

int HyxQelHashTableBase::Remove(void* item) {
  const int i = Find(item);
  if (i < 0) return 0;
  _entries.Remove(i);
  return 1;
}

void* HyxQelHashTableBase::Locate(void* probe) const { return Get(Find(probe)); }

void* HyxQelHashTableBase::KeyLocate(unsigned key) const {
  // The test accepts every entry, so the hash alone decides.
  return Get(_entries.Find(key, [](const Entry&) { return true; }));
}

void* HyxQelHashTableBase::KeyNext(void* item) const {
  const int i = Find(item);
  return i < 0 ? nullptr : Get(_entries.NextOfSameHash(i));
}

void* HyxQelHashTableBase::Next(void* item) const {
  if (!item) return Get(0);
  const int i = Find(item);
  // After the last item, i + 1 equals Size() and Get answers null. Each step looks the item up
  // again, so a walk by index is cheaper.
  return i < 0 ? nullptr : Get(i + 1);
}

void* HyxQelHashTableBase::Get(int i) const { return i >= 0 && i < Size() ? _entries[i].item : nullptr; }

// The array files each entry under the hash given at Add, so an item whose hash has changed is no
// longer found by Find. Adding all entries again in index order keeps their positions.
void HyxQelHashTableBase::Rehash() {
  HyxHashedArray<Entry> entries(Size());
  for (int i = 0; i < Size(); ++i) entries.Add(Hash(_entries[i].item), _entries[i]);
  _entries = std::move(entries);
}

// Objects lie 16 bytes apart or more: without the low bits, neighbours in memory are neighbours in the table. Those
// bits go on top, for small numbers that are kept as pointers.
unsigned HyxQelHashTableBase::HashKeyFunction(void* address) {
  const auto bits = reinterpret_cast<uintptr_t>(address);
  // Address 0x1230 gives 0x123 and its neighbour 0x1240 gives 0x124. The small number 3 gives
  // 0x30000000, where the first shift alone would give 0.
  return static_cast<unsigned>(bits >> 4 ^ bits << 28);
}

int HyxQelHashTableBase::Find(void* item) const { return item && Size() > 0 ? Find(Hash(item), item) : -1; }

int HyxQelHashTableBase::Find(unsigned hash, void* item) const {
  if (!_compare) return _entries.Find(hash, [item](const Entry& entry) { return entry.item == item; });
  // The stored item is the first argument of the comparison and the probe the second.
  return _entries.Find(hash, [this, item](const Entry& entry) { return _compare(entry.item, item) == 0; });
}

void* HyxQelHashTableWithAssoc::LocateAssoc(void* item) const { return GetAssoc(Find(item)); }

int HyxQelHashTableWithAssoc::LocateItem(void* item, void*& assoc) const {
  const int i = Find(item);
  if (i >= 0) assoc = _entries[i].data;
  return i;
}

int HyxQelHashTableWithAssoc::SetAssoc(void* item, void* assoc) {
  const int i = Find(item);
  if (i < 0) return 0;
  _entries[i].data = assoc;
  return 1;
}

void* HyxQelHashTableWithAssoc::GetAssoc(int i) const { return i >= 0 && i < Size() ? _entries[i].data : nullptr; }

int HyxQelCountHashTable::Insert(void* item) {
  const int i = Find(item);
  // The count is kept in the `data` pointer itself, so three insertions of an item answer 1, 2 and
  // 3. A null item is never found, and comes here to get its -1.
  if (i < 0) return HyxQelHashTableBase::Insert(item, reinterpret_cast<void*>(1));
  const int count = GetCount(i) + 1;
  _entries[i].data = reinterpret_cast<void*>(static_cast<intptr_t>(count));
  return count;
}

int HyxQelCountHashTable::GetCount(int i) const {
  return i >= 0 && i < Size() ? static_cast<int>(reinterpret_cast<intptr_t>(_entries[i].data)) : 0;
}

int HyxQelMapHyxULONGPTR::Insert(unsigned long long key, unsigned long long value) {
  if (Find(key) >= 0) return 0;
  _entries.Add(HyxHashOf(key), {key, value});
  return 1;
}

void HyxQelMapHyxULONGPTR::Set(unsigned long long key, unsigned long long value) {
  const int i = Find(key);
  if (i < 0) _entries.Add(HyxHashOf(key), {key, value});
  else _entries[i].value = value;
}

int HyxQelMapHyxULONGPTR::Locate(unsigned long long key, unsigned long long& value) const {
  const int i = Find(key);
  if (i < 0) return 0;
  value = _entries[i].value;
  return 1;
}

int HyxQelMapHyxULONGPTR::Remove(unsigned long long key) {
  const int i = Find(key);
  if (i < 0) return 0;
  _entries.Remove(i);
  return 1;
}

void HyxQelMapHyxULONGPTR::Get(int i, unsigned long long& key, unsigned long long& value) const {
  // The caller keeps `i` from 0 to Size() - 1; it is not checked here.
  key = _entries[i].key;
  value = _entries[i].value;
}

int HyxQelMapHyxULONGPTR::Find(unsigned long long key) const {
  return _entries.Find(HyxHashOf(key), [key](const Entry& entry) { return entry.key == key; });
}
