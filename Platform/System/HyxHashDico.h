#pragma once
#include "HyxHashTable.h"

// Dictionary from text to pointer. Keys are copied and case-sensitive; values are the caller's: pointers, or counts and
// codes stored in the pointer.
class HyxHashDico : public HyxCollecRoot {
public:
  explicit HyxHashDico(int buckets = 10) : _entries(buckets) {}

  int Insert(const HyxUnicodeString& key, void* value);   // 1; 0 when the key is there, whose value stays
  void Set(const HyxUnicodeString& key, void* value);     // inserts or replaces
  void* Locate(const HyxUnicodeString& key) const;        // null when absent
  void* Remove(const HyxUnicodeString& key);              // the value removed; null when absent
  void RemoveAll() { _entries.RemoveAll(); }
  int Size() const { return _entries.Size(); }

  HyxHashCodeIter CreateIterator() const { return 1; }
  void* operator[](HyxHashCodeIter i) const { return Retrieve(i, 0, nullptr); }
  const HyxUnicodeString& ItemName(HyxHashCodeIter i) const;

  friend bool operator==(const HyxHashDico&, const HyxHashDico&);   // the same keys with the same values

  // For the typed dictionaries that forward them. (i, j) is a place, both 0 before the first; name and next receive a
  // key, null allowed.
  void* Next(int& i, int& j, HyxUnicodeString* name) const;                  // the entry behind; null ends
  void* Next(const HyxUnicodeString* from, HyxUnicodeString* next) const;    // the same by key; null gives the first
  void* LocatePosition(const HyxUnicodeString& key, int& i, int& j) const;   // both 0 when absent
  void* Retrieve(int i, int j, HyxUnicodeString* name) const;                // null outside
  void* RemovePosition(int i, int j, HyxUnicodeString* name);                // the value removed; null outside

  // Calls the function with each value behind the key `from` (null: all) until it answers non-zero; last and result
  // tell where and what.
  void ApplyGlobalFunct(int (*function)(void* value), const HyxUnicodeString* from, HyxUnicodeString* last,
                        int* result) const;

private:
  struct Entry {
    HyxUnicodeString key;
    void* value;
  };
  int Find(const HyxUnicodeString& key, unsigned hash) const;   // position in _entries, -1 when absent

  HyxHashedArray<Entry> _entries;
};
