#include "HyxFillDictionary.h"
#include <cstring>
#include <mutex>
#include <unordered_map>
#include <vector>

namespace {

struct Entry {
  const HyxMetaClass* interface;
  HyxTieCreator creator;
};

struct ClassEntries {
  std::vector<Entry> entries;

  HyxTieCreator Find(const GUID& interfaceId) const {
    for (const Entry& entry : entries)
      if (entry.interface->GetClassId() == interfaceId) return entry.creator;
    for (const Entry& entry : entries)
      if (entry.interface->IsAKindOf(interfaceId)) return entry.creator;
    return nullptr;
  }
};

struct HashId {
  size_t operator()(const GUID& id) const { return id.Data1; }
};

struct Dictionary {
  std::mutex mutex;
  std::unordered_map<GUID, ClassEntries, HashId> classes;   // late types too: a class has the id of its name
};

Dictionary& GetDictionary() {
  static auto* const dictionary = new Dictionary;   // outlives every static object
  return *dictionary;
}

}

HyxFillDictionary::HyxFillDictionary(HyxMetaClass* implementationOrExtension, HyxMetaClass* interface, HyxTieCreator creator) {
  const char* const extended = implementationOrExtension->GetExtendedName();
  const GUID classId = std::strcmp(extended, "HyxNull") == 0 ? implementationOrExtension->GetClassId() : HyxNameToGuid(extended);

  Dictionary& dictionary = GetDictionary();
  const std::lock_guard lock(dictionary.mutex);
  dictionary.classes[classId].entries.push_back({interface, creator});
}

HyxTieCreator HyxFillDictionary::Find(const GUID& classId, const GUID& interfaceId) {
  Dictionary& dictionary = GetDictionary();
  const std::lock_guard lock(dictionary.mutex);
  const auto found = dictionary.classes.find(classId);
  return found == dictionary.classes.end() ? nullptr : found->second.Find(interfaceId);
}
