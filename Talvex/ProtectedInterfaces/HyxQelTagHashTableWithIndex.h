#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelHashTable.h"

// Maps 32-bit tags, kept as pointers, to a pointer or a number of that width. Tag 0 is never in it.
class HyxQelTagHashTableWithIndex : public HyxQelHashTableWithAssoc {
  HyxDeclareClassPool(HyxQelTagHashTableWithIndex, 10, hyxqelPoolGEOM)

  explicit HyxQelTagHashTableWithIndex(unsigned sizeHint = 0)
      : HyxQelHashTableWithAssoc(HyxQelTagHashTable::HashKeyTag, nullptr, static_cast<int>(sizeHint)) {}
};
