#pragma once
#include "HyxQelHashTable.h"

class HyxIQelObject;
class HyxIQelUnknown;

// Set of objects that keeps them alive: it holds an internal reference on each, containers apart. Empty it before their
// factory is closed.
class HyxQelSafeHashTable {
public:
  HyxQelSafeHashTable() = default;
  HyxQelSafeHashTable(const HyxQelSafeHashTable&) = delete;
  HyxQelSafeHashTable& operator=(const HyxQelSafeHashTable&) = delete;
  virtual ~HyxQelSafeHashTable();

  int Insert(HyxIQelUnknown*);   // 1; 0 when it is there; -1 for null
  int Locate(HyxIQelUnknown* object) const { return object && _objects.Locate(object); }
  // null when absent
  HyxIQelObject* KeyLocate(unsigned tag) const { return static_cast<HyxIQelObject*>(_objects.KeyLocate(tag)); }
  int RemoveAll();   // 0

  static unsigned HashKeyTag(void* interface);   // the tag of the object behind; 0 when there is none

private:
  HyxQelHashTable _objects{HashKeyTag};
};
