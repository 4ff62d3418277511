/*
 * Two hash tables for objects known by their persistent tag. The first adapts typed hash and
 * compare functions to the untyped base table. The second stores an object and a place for each
 * tag: an array serves the tags around the first one inserted, a map the others. PlaceFor chooses
 * between the two on insertion, and Find, which serves Remove and GetIndex, follows the same
 * bounds.
 */
#include "HyxQelObjectHashTable.h"
#include "HyxQelObject.h"

namespace {

HyxQelObject* AsObject(void* item) { return static_cast<HyxQelObject*>(item); }
unsigned TagOf(void* item) { return HashKeyHyxQelObject(AsObject(item)); }

}

unsigned HashKeyHyxQelObject(HyxQelObject* object) { return object ? object->GetPersistentTag() : 0; }
int CompareHyxQelObject(HyxQelObject* a, HyxQelObject* b) { return a != b; }

HyxQelObjectHashTable::HyxQelObjectHashTable(int size) : HyxQelHashTable(TagOf, nullptr, size) {}

HyxQelObjectHashTable::HyxQelObjectHashTable(unsigned (*hash)(HyxQelObject*),
                                             int (*compare)(HyxQelObject*, HyxQelObject*), int size)
    : HyxQelHashTable([hash](void* item) { return hash(AsObject(item)); },
                      [compare](void* a, void* b) { return compare(AsObject(a), AsObject(b)); }, size) {}

HyxQelObjectWithIndexHashTable::HyxQelObjectWithIndexHashTable(unsigned expectedObjects) : _expected(expectedObjects) {
  _near.reserve(expectedObjects);
}

const HyxQelObjectWithIndexHashTable::Entry& HyxQelObjectWithIndexHashTable::Find(unsigned tag) const {
  static constexpr Entry none;
  if (tag >= _firstTag && tag - _firstTag < _near.size()) return _near[tag - _firstTag];
  const auto found = _far.find(tag);
  return found == _far.end() ? none : found->second;
}

// The array takes some memory for each tag in between, so it reaches only so far.
HyxQelObjectWithIndexHashTable::Entry& HyxQelObjectWithIndexHashTable::PlaceFor(unsigned tag) {
  constexpr size_t tagsForEachObject = 4;
  // The first tag fixes where the array starts, leaving room for smaller tags. With 100 expected
  // objects and a first tag of 1000, it starts at 900 and reaches up to tag 1300; 899 and 1301 go
  // to the map.
  if (_near.empty() && _far.empty()) _firstTag = tag - std::min(tag, _expected);
  const size_t index = size_t(tag) - _firstTag;
  if (tag < _firstTag || index > tagsForEachObject * _expected) return _far[tag];
  if (index >= _near.size()) _near.resize(index + 1);
  return _near[index];
}

int HyxQelObjectWithIndexHashTable::Insert(HyxQelObject* object, unsigned long long place) {
  Entry& entry = PlaceFor(object->GetPersistentTag());
  // A tag already in use is refused, even for another object, and the first entry stays.
  if (entry.object) return 0;
  entry = {object, place};
  return 1;
}

int HyxQelObjectWithIndexHashTable::Remove(HyxQelObject* object) {
  Entry& entry = const_cast<Entry&>(Find(object->GetPersistentTag()));
  // Another object under the same tag stays.
  if (entry.object != object) return 0;
  entry = {};
  return 1;
}

unsigned long long HyxQelObjectWithIndexHashTable::GetIndex(HyxQelObject* object) const {
  return Find(object->GetPersistentTag()).place;
}
