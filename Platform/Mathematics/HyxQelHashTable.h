#pragma once
#include "HyxQelVirtual.h"
#include "HyxSysSimpleHashTable.h"
#include <cstdint>

// Sets and maps of pointers, which they don't own. Items stand in the order of their insertion, also while some are
// added during a walk. A removal moves the last item into the gap: to remove during a walk, go from the last index to
// the first.

// What all these tables can do. A table without functions of its own compares and hashes the addresses. A comparison
// answers 0 for EQUAL items.
class HyxQelHashTableBase : public HyxQelVirtual {
public:
  // Answers 1. It answers 0 when an equal item is there already, which stays, and -1 for a null item.
  int Insert(void* item) { return Insert(item, nullptr); }
  int Remove(void* item);                // answers 1; 0 when absent
  void* Locate(void* probe) const;       // the equal item; null when absent
  void* KeyLocate(unsigned key) const;   // the first item with that hash, whatever the comparison says
  void* KeyNext(void* item) const;       // the next one with the same hash; null at the end
  void* Next(void* item) const;          // the first item for null; null at the end
  void* Get(int i) const;                // counts from 0; null outside
  int Size() const { return _entries.Size(); }
  void RemoveAll() { _entries.RemoveAll(); }
  void Rehash();   // to be called after the hashes of its items have changed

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
  // Answers 1. It answers 0 when an equal item is there already and -1 for a null item, and then changes nothing.
  int Insert(void* item, void* assoc) { return HyxQelHashTableBase::Insert(item, assoc); }
  void* LocateAssoc(void* item) const;   // null when absent
  // Answers the item's position, from 0, and gives what comes with it. For an absent item it answers -1 and leaves
  // `assoc` alone.
  int LocateItem(void* item, void*& assoc) const;
  int SetAssoc(void* item, void* assoc);   // answers 1; 0 when the item is absent
  void* GetAssoc(int i) const;             // counts from 0; null outside
};

class HyxMapVoidToVoid : public HyxQelHashTableWithAssoc {
public:
  explicit HyxMapVoidToVoid(int size = 1024) : HyxQelHashTableWithAssoc(size) {}
};

// Counts how often each item was inserted.
class HyxQelCountHashTable : public HyxQelHashTableBase {
public:
  explicit HyxQelCountHashTable(int size) : HyxQelHashTableBase(nullptr, nullptr, size) {}

  int Insert(void* item);      // answers the new count; -1 for null
  int GetCount(int i) const;   // of the item at that position, from 0; 0 outside
};

// Maps any 64-bit number, 0 included, to another.
class HyxQelMapHyxULONGPTR : public HyxQelVirtual {
public:
  explicit HyxQelMapHyxULONGPTR(int size = 0) : _entries(size) {}

  // Answers 1; or 0 when the key is there already, which then keeps its value.
  int Insert(unsigned long long key, unsigned long long value);
  void Set(unsigned long long key, unsigned long long value);   // inserts or replaces
  // Locate and Remove answer 1; or 0, changing nothing, when the key is absent.
  int Locate(unsigned long long key, unsigned long long& value) const;
  int Remove(unsigned long long key);
  int Size() const { return _entries.Size(); }
  void Get(int i, unsigned long long& key, unsigned long long& value) const;   // i counts from 0

private:
  struct Entry {
    unsigned long long key, value;
  };
  int Find(unsigned long long key) const;

  HyxHashedArray<Entry> _entries;
};
