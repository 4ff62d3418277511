#pragma once
#include "HyxQelVirtual.h"
#include "HyxSysSimpleHashTable.h"
#include <cstdint>

// Sets and maps of pointers, which are not owned. Items stand in the order of their insertion, also while some are
// added during a walk. A removal moves the last item into the gap: who removes during a walk goes from the last index
// to the first.

// What all of them can do. Without functions of their own they compare and hash the addresses. A comparison answers 0 =
// EQUAL.
class HyxQelHashTableBase : public HyxQelVirtual {
public:
  // 1; 0 when an equal one is there, which stays; -1 for null
  int Insert(void* item) { return Insert(item, nullptr); }
  int Remove(void* item);                // 1; 0 when absent
  void* Locate(void* probe) const;       // the equal item; null when absent
  void* KeyLocate(unsigned key) const;   // the first item with that hash, whatever the comparison says
  void* KeyNext(void* item) const;       // the next one with the same hash; null ends
  void* Next(void* item) const;          // null gives the first, null ends
  void* Get(int i) const;                // from 0; null outside
  int Size() const { return _entries.Size(); }
  void RemoveAll() { _entries.RemoveAll(); }
  void Rehash();   // after the hashes of its items have changed

  static unsigned HashKeyFunction(void* address);
  static int CompareFunction(void* a, void* b) { return a != b; }
  static int UpToNiceModulo(int n) { return HyxFirstPrimeFrom(n); }

protected:
  struct Entry {
    void* item;
    void* data;   // what a derived class keeps for the item
  };

  HyxQelHashTableBase(HyxHashFct hash, HyxCompareFct compare, int size)
      : _entries(size), _hash(std::move(hash)), _compare(std::move(compare)) {}

  int Insert(void* item, void* data);
  int Find(void* item) const;   // position in _entries, -1 when absent

  HyxHashedArray<Entry> _entries;

private:
  unsigned Hash(void* item) const { return _hash ? _hash(item) : HashKeyFunction(item); }
  int Find(unsigned hash, void* item) const;

  HyxHashFct _hash;
  HyxCompareFct _compare;
};

class HyxQelHashTable : public HyxQelHashTableBase {
public:
  explicit HyxQelHashTable(HyxHashFct hash = nullptr, HyxCompareFct compare = nullptr, int size = 0)
      : HyxQelHashTableBase(std::move(hash), std::move(compare), size) {}
  explicit HyxQelHashTable(int size) : HyxQelHashTable(nullptr, nullptr, size) {}
};

// Set of 32-bit tags kept as pointers. Tag 0 is never in it.
class HyxQelTagHashTable : public HyxQelHashTable {
public:
  explicit HyxQelTagHashTable(int size = 32) : HyxQelHashTable(HashKeyTag, CompareTag, size) {}

  static unsigned HashKeyTag(void* tag) { return static_cast<unsigned>(reinterpret_cast<uintptr_t>(tag)); }
  static int CompareTag(void* a, void* b) { return HashKeyTag(a) != HashKeyTag(b); }
};

// Each item comes with a pointer, or a number of that width.
class HyxQelHashTableWithAssoc : public HyxQelHashTable {
public:
  using HyxQelHashTable::HyxQelHashTable;

  using HyxQelHashTable::Insert;
  // a refused insertion changes nothing
  int Insert(void* item, void* assoc) { return HyxQelHashTableBase::Insert(item, assoc); }
  void* LocateAssoc(void* item) const;              // null when absent
  int LocateItem(void* item, void*& assoc) const;   // from 0; -1 and assoc untouched when absent
  int SetAssoc(void* item, void* assoc);            // replaces it; 0 when absent
  void* GetAssoc(int i) const;                      // from 0; null outside
};

class HyxMapVoidToVoid : public HyxQelHashTableWithAssoc {
public:
  explicit HyxMapVoidToVoid(int size = 1024) : HyxQelHashTableWithAssoc(size) {}
};

// How often each item was inserted.
class HyxQelCountHashTable : public HyxQelHashTableBase {
public:
  explicit HyxQelCountHashTable(int size) : HyxQelHashTableBase(nullptr, nullptr, size) {}

  int Insert(void* item);      // the new count; -1 for null
  int GetCount(int i) const;   // from 0; 0 outside
};

// Any 64-bit number, 0 included, to another.
class HyxQelMapHyxULONGPTR : public HyxQelVirtual {
public:
  explicit HyxQelMapHyxULONGPTR(int size = 0) : _entries(size) {}

  int Insert(unsigned long long key, unsigned long long value);   // 1; 0 when the key is there, whose value stays
  void Set(unsigned long long key, unsigned long long value);     // inserts or replaces
  int Locate(unsigned long long key, unsigned long long& value) const;   // 0 and value untouched when absent
  int Remove(unsigned long long key);                                    // 1; 0 when absent
  int Size() const { return _entries.Size(); }
  void Get(int i, unsigned long long& key, unsigned long long& value) const;   // from 0

private:
  struct Entry {
    unsigned long long key, value;
  };
  int Find(unsigned long long key) const;

  HyxHashedArray<Entry> _entries;
};
