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

HyxQelObjectWithIndexHashTable::HyxQelObjectWithIndexHashTable(int size)
    : HyxQelHashTableWithAssoc(
          TagOf, [](void* a, void* b) { return TagOf(a) != TagOf(b); }, size) {}

int HyxQelObjectWithIndexHashTable::Insert(HyxQelObject* object, unsigned long long place) {
  return HyxQelHashTableWithAssoc::Insert(object, reinterpret_cast<void*>(std::uintptr_t(place)));
}

HyxQelObject* HyxQelObjectWithIndexHashTable::KeyLocate(unsigned tag) const {
  return tag ? AsObject(HyxQelHashTableWithAssoc::KeyLocate(tag)) : nullptr;
}

unsigned long long HyxQelObjectWithIndexHashTable::GetIndex(HyxQelObject* object) const {
  return reinterpret_cast<std::uintptr_t>(LocateAssoc(object));
}
