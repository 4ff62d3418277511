#pragma once
#include "HyxQelHashTable.h"

class HyxIQelObject;
class HyxIQelUnknown;

// A set of objects that keeps them alive: it holds an internal reference on each, except on factories. Empty it before
// their factory is closed.
class HyxQelSafeHashTable {
public:
  HyxQelSafeHashTable() = default;
  HyxQelSafeHashTable(const HyxQelSafeHashTable&) = delete;
  HyxQelSafeHashTable& operator=(const HyxQelSafeHashTable&) = delete;
  virtual ~HyxQelSafeHashTable();

  // Answers 1 if it has added the object, 0 if the object is there already, and -1 for null.
  int Insert(HyxIQelUnknown*);
  int Locate(HyxIQelUnknown* object) const { return object && _objects.Locate(object); }

  // Answers the object of that tag, and null if there is none.
  HyxIQelObject* KeyLocate(unsigned tag) const { return static_cast<HyxIQelObject*>(_objects.KeyLocate(tag)); }

  // Gives back all references, but removes no object from its factory. It always answers 0.
  int RemoveAll();

  // Answers the tag of the kernel object behind an interface, and 0 if there is no such object.
  static unsigned HashKeyTag(void* interface);

private:
  HyxQelHashTable _objects{HashKeyTag};
};
