/*
 * Compares two items by a key and answers -1, 0 or 1, as sorting needs. The typed functions take
 * the key from the object or entry, while the untyped ones read it from words at fixed positions
 * in raw records.
 */
#include "HyxQelCompareFunctions.h"
#include "HyxGeometricTypeEntry.h"
#include "HyxQelObject.h"
#include "HyxQelnull.h"
#include <cstdint>
#include <cstring>
#include <string_view>
#include <utility>

namespace {

template <class T, class Key> int Order(const T* a, const T* b, Key key) {
  if (!a || !b) HyxQelnull();
  // Keys are compared rather than subtracted, so large values can't overflow into the wrong sign:
  // 3 against 5 gives -1.
  const auto order = key(a) <=> key(b);
  return (order > 0) - (order < 0);
}

// Records answer 0 when either is null, before Order can object.
template <class Key> int OrderOfRecords(const void* a, const void* b, Key key) { return a && b ? Order(a, b, key) : 0; }

// Positions count from 1 in units of the word: position 4 is byte 12 for 32-bit words and byte 24
// for 64-bit ones. Copying the bytes avoids a need for alignment.
template <class Word> Word WordOf(const void* record, int position) {
  Word word;
  std::memcpy(&word, static_cast<const char*>(record) + (position - 1) * sizeof word, sizeof word);
  return word;
}

}

int HyxQelObjectTagCompareFunction(const HyxQelObject* a, const HyxQelObject* b) {
  return Order(a, b, [](auto* object) { return object->GetPersistentTag(); });
}

int QelTypeSortByName(const HyxGeometricTypeEntry* a, const HyxGeometricTypeEntry* b) {
  if (a && b && !(a->TypeName() && b->TypeName())) return a == b ? 0 : -1;
  return Order(a, b, [](auto* entry) { return std::string_view(entry->TypeName()); });
}

int QelTypeSortByNumberOfObjects(const HyxGeometricTypeEntry* a, const HyxGeometricTypeEntry* b) {
  return Order(a, b, [](auto* entry) { return entry->_Objects.Size(); });
}

int QelTypeSortByCumulated(const HyxGeometricTypeEntry* a, const HyxGeometricTypeEntry* b) {
  return Order(a, b, [](auto* entry) { return entry->_Cumulated; });
}

int HyxQelOptUDStatCompareFunction(const void* a, const void* b) {
  return OrderOfRecords(a, b, [](auto* record) { return WordOf<uint32_t>(record, 4) + WordOf<uint32_t>(record, 5); });
}

int HyxQelOptUDStatHDCompareFunction(const void* a, const void* b) {
  return OrderOfRecords(a, b, [](auto* record) { return WordOf<uint64_t>(record, 3) + WordOf<uint64_t>(record, 4); });
}

int HyxQelOptUDStatObjCompareFunction(const void* a, const void* b) {
  // Word 5 decides, and the signed word 4 breaks ties: (7, -1) comes before (7, 2).
  return OrderOfRecords(
      a, b, [](auto* record) { return std::pair(WordOf<uint32_t>(record, 5), WordOf<int32_t>(record, 4)); });
}

int HyxQelOptUDStatSPCompareFunction(const void* a, const void* b) {
  return OrderOfRecords(a, b, [](auto* record) { return WordOf<uint32_t>(record, 2); });
}
