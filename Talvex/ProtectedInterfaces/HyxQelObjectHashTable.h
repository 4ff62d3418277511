#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelHashTable.h"

class HyxQelObject;

unsigned HashKeyHyxQelObject(HyxQelObject*);             // its tag; 0 for null
int CompareHyxQelObject(HyxQelObject*, HyxQelObject*);   // 0 = the same object

// Set of objects, found by their tag. They are not counted.
class HyxQelObjectHashTable : public HyxQelHashTable {
  HyxDeclareClassPool(HyxQelObjectHashTable, 10, hyxqelPoolGEOM)

  explicit HyxQelObjectHashTable(int size = 128);   // with the two functions above
  HyxQelObjectHashTable(unsigned (*hash)(HyxQelObject*), int (*compare)(HyxQelObject*, HyxQelObject*), int size);

  int Insert(HyxQelObject* object) { return HyxQelHashTable::Insert(object); }
  int Remove(HyxQelObject* object) { return HyxQelHashTable::Remove(object); }
  void* Locate(HyxQelObject* object) const { return HyxQelHashTable::Locate(object); }
  HyxQelObject* KeyLocate(unsigned tag) const { return static_cast<HyxQelObject*>(HyxQelHashTable::KeyLocate(tag)); }
  HyxQelObject* Next(HyxQelObject* object) const { return static_cast<HyxQelObject*>(HyxQelHashTable::Next(object)); }
  HyxQelObject* Get(int i) const { return static_cast<HyxQelObject*>(HyxQelHashTable::Get(i)); }
};

// The objects that a load has made so far, one for each tag, with the number of their record.
class HyxQelObjectWithIndexHashTable : public HyxQelHashTableWithAssoc {
  HyxDeclareClassPool(HyxQelObjectWithIndexHashTable, 10, hyxqelPoolGEOM)

  explicit HyxQelObjectWithIndexHashTable(int size);

  int Insert(HyxQelObject*, unsigned index);
  HyxQelObject* KeyLocate(unsigned tag) const;   // null when absent, and for tag 0
  unsigned GetIndex(HyxQelObject*) const;
};
