#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelHashTable.h"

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

// The objects that a load has made so far, one for each tag, with the place of their record.
class HyxQelObjectWithIndexHashTable : public HyxQelHashTableWithAssoc {
  HyxDeclareClassPool(HyxQelObjectWithIndexHashTable, 10, hyxqelPoolGEOM)

  explicit HyxQelObjectWithIndexHashTable(int size);

  int Insert(HyxQelObject*, unsigned long long place);
  // Answers null when no object has that tag, and always for the tag 0.
  HyxQelObject* KeyLocate(unsigned tag) const;
  unsigned long long GetIndex(HyxQelObject*) const;
};
