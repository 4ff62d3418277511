#pragma once
#include "HyxHashTable.h"

// Dictionary from text to pointer. Keys are copied and case-sensitive; values are the caller's: pointers, or counts and
// codes stored in the pointer.
class HyxHashDico : public HyxCollecRoot {
public:
  explicit HyxHashDico(int buckets = 10) : _entries(buckets) {}

  // Answers 1; or 0 when the key is there already, which then keeps its value.
  int Insert(const HyxUnicodeString& key, void* value);
  void Set(const HyxUnicodeString& key, void* value);   // inserts or replaces
  void* Locate(const HyxUnicodeString& key) const;      // null when absent
  void* Remove(const HyxUnicodeString& key);            // answers the value removed; null when absent
  void RemoveAll() { _entries.RemoveAll(); }
  int Size() const { return _entries.Size(); }

  HyxHashCodeIter CreateIterator() const { return 1; }
  void* operator[](HyxHashCodeIter i) const { return Retrieve(i, 0, nullptr); }
  const HyxUnicodeString& ItemName(HyxHashCodeIter i) const;

  friend bool operator==(const HyxHashDico&, const HyxHashDico&);   // the same keys with the same values

  // The operations from here on are for the typed dictionaries that forward them. (i, j) is the place of an entry; both
  // are 0 before the first one. `name`, `next` and `last` receive the key of an entry, and may be null.

  // Both answer the value of the entry behind a place or a key, and null at the end. A null `from` gives the first.
  void* Next(int& i, int& j, HyxUnicodeString* name) const;
  void* Next(const HyxUnicodeString* from, HyxUnicodeString* next) const;
  // Answers the value of the key and gives its place; null and (0, 0) when the key is absent.
  void* LocatePosition(const HyxUnicodeString& key, int& i, int& j) const;
  // Retrieve and RemovePosition answer the value at a place; null when there is no such place.
  void* Retrieve(int i, int j, HyxUnicodeString* name) const;
  void* RemovePosition(int i, int j, HyxUnicodeString* name);

  // Calls the function with each value behind the key `from`, or with all values when that is null, until it answers
  // something other than 0. `result` receives that answer, and `last` the key at which it stopped.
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
