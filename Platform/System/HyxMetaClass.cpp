/*
 * Keeps the process-wide table of class descriptions by name and answers questions about ancestry
 * from it. Lookups and creation share one mutex, while the ancestry tests follow the base pointers
 * from the class itself up to the root without locking.
 */
#include "HyxMetaClass.h"
#include <mutex>
#include <unordered_map>

namespace {

struct Registry {
  std::mutex mutex;
  std::unordered_map<std::string, HyxMetaClass*> classes;
};

Registry& GetRegistry() {
  static auto* const registry = new Registry;   // outlives every static object
  return *registry;
}

}

int HyxMetaClass::IsAKindOf(const char* name) const {
  if (!name) return 0;
  for (const auto* meta = this; meta; meta = meta->_base)
    if (meta->_name == name) return 1;
  return 0;
}

int HyxMetaClass::IsAKindOf(const GUID& id) const {
  for (const auto* meta = this; meta; meta = meta->_base)
    if (meta->_id == id) return 1;
  return 0;
}

// Comparing addresses is enough, because the registry holds one description for each name.
int HyxMetaClass::IsAKindOf(const HyxMetaClass* other) const {
  for (const auto* meta = this; meta; meta = meta->_base)
    if (meta == other) return 1;
  return 0;
}

HyxMetaClass* fct_RetrieveMetaObject(const char* className, HyxMetaClass* base, const char* extendedName,
                                     const GUID* id) {
  Registry& registry = GetRegistry();
  const std::lock_guard lock(registry.mutex);
  // The reference is to the map's own slot, so the assignment below registers the class. For a
  // known name the other arguments are ignored: the first registration counts. If making it
  // throws, the slot stays null and the next call fills it.
  HyxMetaClass*& meta = registry.classes[className];
  if (!meta) meta = new HyxMetaClass(className, base, extendedName, id ? *id : HyxNameToGuid(className));
  return meta;
}

HyxMetaClass* fct_FindMetaObject(const char* className) {
  if (!className) return nullptr;
  Registry& registry = GetRegistry();
  const std::lock_guard lock(registry.mutex);
  const auto found = registry.classes.find(className);
  return found == registry.classes.end() ? nullptr : found->second;
}

GUID HyxClassIdOf(const char* name) {
  if (!name) name = "";
  const HyxMetaClass* const meta = fct_FindMetaObject(name);
  return meta ? meta->GetClassId() : HyxNameToGuid(name);
}
