#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelHashTable.h"
#include <memory>
#include <unordered_map>
#include <vector>

class HyxQelObject;

// Answers the object's tag, and 0 for null.
unsigned HashKeyHyxQelObject(HyxQelObject*);
// Answers 0 when both are the same object, and 1 otherwise.
int CompareHyxQelObject(HyxQelObject*, HyxQelObject*);

// A set of objects, which are found by their tags. It holds no references on them.
class HyxQelObjectHashTable : public HyxQelHashTable {
  HyxDeclareClassPool(HyxQelObjectHashTable, 10, hyxqelPoolGEOM)

  // Hashes as HashKeyHyxQelObject does, and compares as CompareHyxQelObject does.
  explicit HyxQelObjectHashTable(int size = 128);
  HyxQelObjectHashTable(unsigned (*hash)(HyxQelObject*), int (*compare)(HyxQelObject*, HyxQelObject*), int size);

  int Insert(HyxQelObject* object) { return HyxQelHashTable::Insert(object); }
  int Remove(HyxQelObject* object) { return HyxQelHashTable::Remove(object); }
  void* Locate(HyxQelObject* object) const { return HyxQelHashTable::Locate(object); }
  HyxQelObject* KeyLocate(unsigned tag) const { return static_cast<HyxQelObject*>(HyxQelHashTable::KeyLocate(tag)); }
  HyxQelObject* Next(HyxQelObject* object) const { return static_cast<HyxQelObject*>(HyxQelHashTable::Next(object)); }
  HyxQelObject* Get(int i) const { return static_cast<HyxQelObject*>(HyxQelHashTable::Get(i)); }
};

// The objects that a load has made so far, one for each tag, with the place of their record. Most tags in a model
// follow each other closely, so nearly all objects stand in an array by their tags.
class HyxQelObjectWithIndexHashTable {
  HyxDeclareClassPool(HyxQelObjectWithIndexHashTable, 10, hyxqelPoolGEOM)

  explicit HyxQelObjectWithIndexHashTable(unsigned expectedObjects);

  // Answers 1, or 0 when there is an object with that tag already, which stays.
  int Insert(HyxQelObject*, unsigned long long place);
  int Remove(HyxQelObject*);   // answers 1, or 0 when the object isn't there
  // Answers null when no object has that tag, and always for the tag 0.
  HyxQelObject* KeyLocate(unsigned tag) const { return Find(tag).object; }
  // The object must be there.
  unsigned long long GetIndex(HyxQelObject*) const;

  // The table of the load that the one of this table runs in; mostly null.
  std::unique_ptr<HyxQelObjectWithIndexHashTable> outer;

private:
  struct Entry {
    HyxQelObject* object = nullptr;
    unsigned long long place = 0;
  };
  const Entry& Find(unsigned tag) const;
  Entry& PlaceFor(unsigned tag);

  const unsigned _expected;
  unsigned _firstTag = 0;   // of the array
  std::vector<Entry> _near;
  std::unordered_map<unsigned, Entry> _far;   // the others, by their tags
};
