#pragma once
#include "HyxKept.h"
#include "HyxQelContainer.h"
#include "HyxQelHashTable.h"

// The objects of an index, in the order of their numbers. An object whose number is n stands at the position n - 1.
class HyxQelIndexTable {
public:
  struct Entry {
    HyxShared<HyxQelContainer> factory;   // its implicit container
    HyxShared<HyxQelObject> object;       // null when a load has not found it
    unsigned tag;                         // 0 for a container
  };

  int Size() const { return _entries.Size(); }
  const Entry& operator[](int position) const { return _entries[position]; }
  // Answers -1 when the object isn't there.
  int Find(HyxQelObject* object) const {
    return _entries.Find(Hash(object), [object](const Entry& entry) { return entry.object.Get() == object; });
  }
  // `object` lies in that factory, or is null.
  void Add(HyxQelContainer& factory, HyxQelObject* object, unsigned tag) {
    _entries.Add(Hash(object), {HyxShared(&factory), HyxShared(object), tag});
  }

private:
  static unsigned Hash(HyxQelObject* object) { return HyxQelHashTableBase::HashKeyFunction(object); }

  HyxHashedArray<Entry> _entries;
};
