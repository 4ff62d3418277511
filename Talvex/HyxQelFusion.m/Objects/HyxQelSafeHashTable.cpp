/*
 * Keeps a hash table of objects and holds a use count on each one, taken by Insert for a new entry
 * and given back by RemoveAll or the destructor. Geometry factories are stored without being
 * counted.
 */
#include "HyxQelSafeHashTable.h"
#include "HyxError.h"
#include "HyxGuards.h"
#include "HyxQelObject.h"
#include "HyxQelObjectHashTable.h"

namespace {

bool IsCounted(HyxIQelUnknown* object) { return !object->IsATypeOf(HyxGeoFactoryType); }

}

HyxQelSafeHashTable::~HyxQelSafeHashTable() {
  HyxIgnoringErrors([&] { RemoveAll(); });
}

int HyxQelSafeHashTable::Insert(HyxIQelUnknown* object) {
  const int answer = _objects.Insert(object);
  if (answer != 1 || !IsCounted(object)) return answer;
  try {
    unsigned count;
    HyxQelSpecialAccess::IncUseCount(static_cast<HyxIQelObject*>(object), count);
  } catch (...) {   // such as the error of a removed object
    // Without its use count the entry must not stay, or RemoveAll would give back a count never
    // taken.
    _objects.Remove(object);
    throw;
  }
  return answer;
}

int HyxQelSafeHashTable::RemoveAll() {
  // The table is emptied even if giving back a count throws.
  const HyxAtScopeEnd forget([this] { _objects.RemoveAll(); });
  for (int i = _objects.Size() - 1; i >= 0; --i) {
    auto* const object = static_cast<HyxIQelObject*>(_objects.Get(i));
    unsigned count;
    if (IsCounted(object)) HyxQelSpecialAccess::DecUseCount(object, count, 0, nullptr);
  }
  return 0;
}

unsigned HyxQelSafeHashTable::HashKeyTag(void* interface) {
  return HashKeyHyxQelObject(HyxQelObject::GetImpl(static_cast<HyxIQelUnknown*>(interface)));
}
