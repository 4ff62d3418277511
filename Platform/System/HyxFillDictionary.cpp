/*
 * Keeps, for each class id, the creators entered by static objects and the libraries declared to
 * bring further ones. A query looks among the entered creators first; only when that yields
 * nothing does it load the declared libraries, whose static objects then enter their creators
 * here, and look again. One mutex guards the whole table, and it must be free while a library
 * loads.
 */
#include "HyxFillDictionary.h"
#include "HyxGetFunctionAddress.h"
#include "HyxRawColl.h"
#include <cstring>
#include <mutex>
#include <unordered_map>
#include <vector>

namespace {

struct Entry {
  const HyxMetaClass* interface;
  HyxTieCreator creator;
};

struct Declaration {
  std::string interfaceName, library;
};

struct ClassEntries {
  std::string className;
  std::vector<Entry> entries;
  std::vector<Declaration> declarations;

  // An exact match wins over a derived interface, whatever the order of entry. If B derives from A
  // and B was entered first, a query for A still gets A's own creator when there is one, and B's
  // otherwise.
  HyxTieCreator Find(const GUID& interfaceId) const {
    for (const Entry& entry : entries)
      if (entry.interface->GetClassId() == interfaceId) return entry.creator;
    for (const Entry& entry : entries)
      if (entry.interface->IsAKindOf(interfaceId)) return entry.creator;
    return nullptr;
  }

  // Declarations count by their exact name only, since the bases of an interface aren't known from
  // its declaration.
  bool Supports(const char* interfaceName) const {
    return std::ranges::any_of(entries, [&](const Entry& e) { return e.interface->IsAKindOf(interfaceName); }) ||
           std::ranges::any_of(declarations, [&](const Declaration& d) { return d.interfaceName == interfaceName; });
  }
};

struct HashId {
  // Ids made by HyxNameToGuid are hashes already, so their first 32 bits serve as they are.
  size_t operator()(const GUID& id) const { return id.Data1; }
};

struct Dictionary {
  std::mutex mutex;
  std::unordered_map<GUID, ClassEntries, HashId> classes;   // late types too: a class has the id of its name

  // Creates the record on first use, so a declaration and an entry may come in either order. The
  // caller must hold the mutex.
  ClassEntries& Of(const GUID& classId, const char* className) {
    ClassEntries& known = classes[classId];
    known.className = className;
    return known;
  }
};

Dictionary& GetDictionary() {
  static auto* const dictionary = new Dictionary;   // outlives every static object
  return *dictionary;
}

}

HyxFillDictionary::HyxFillDictionary(HyxMetaClass* implementationOrExtension, HyxMetaClass* interface,
                                     HyxTieCreator creator) {
  const char* const extended = implementationOrExtension->GetExtendedName();
  // The extended name "HyxNull" marks a class that extends nothing and is entered under its own
  // id.
  const bool isExtension = std::strcmp(extended, "HyxNull") != 0;
  const GUID classId = isExtension ? HyxNameToGuid(extended) : implementationOrExtension->GetClassId();

  Dictionary& dictionary = GetDictionary();
  const std::lock_guard lock(dictionary.mutex);
  ClassEntries& known = dictionary.Of(classId, isExtension ? extended : implementationOrExtension->IsA());
  known.entries.push_back({interface, creator});
}

void HyxFillDictionary::DeclareLibrary(const char* interfaceName, const char* className, const char* library) {
  Dictionary& dictionary = GetDictionary();
  const std::lock_guard lock(dictionary.mutex);
  dictionary.Of(HyxNameToGuid(className), className).declarations.push_back({interfaceName, library});
}

HyxTieCreator HyxFillDictionary::Find(const GUID& classId, const GUID& interfaceId) {
  Dictionary& dictionary = GetDictionary();
  std::unique_lock lock(dictionary.mutex);
  const auto found = dictionary.classes.find(classId);
  if (found == dictionary.classes.end()) return nullptr;
  // The reference also survives the unlocking below, because an unordered_map doesn't move its
  // elements when it grows.
  const ClassEntries& known = found->second;   // stays where it is, as nothing is ever removed
  // An entry with a null creator looks like no entry here, so the search goes on to the
  // declarations.
  if (const HyxTieCreator creator = known.Find(interfaceId)) return creator;

  // These are copies, because a library being loaded may declare more and so make the vector move
  // its elements.
  std::vector<Declaration> missing;
  for (const Declaration& declaration : known.declarations)
    if (HyxClassIdOf(declaration.interfaceName.c_str()) == interfaceId) missing.push_back(declaration);
  if (missing.empty()) return nullptr;

  lock.unlock();   // the library's own static objects enter the dictionary
  // The functions found are ignored; what counts is that the call loads the library.
  for (const Declaration& declaration : missing)
    HyxGetFunctionAddress(declaration.library.c_str(), declaration.interfaceName.c_str());
  // An interface that has an id of its own is known by it only now that its library is loaded.
  const GUID loadedId = HyxClassIdOf(missing.front().interfaceName.c_str());
  lock.lock();
  return known.Find(loadedId);
}

void HyxMetaClass::ListOfSupportedClass(const char* interfaceName, HyxListValHyxString& classes) {
  if (!interfaceName) return;
  std::vector<std::string> names;
  Dictionary& dictionary = GetDictionary();
  {
    // The names are copied under the lock and appended after it is released. Sorting them hides
    // the arbitrary order of the hash map.
    const std::lock_guard lock(dictionary.mutex);
    for (const auto& [id, known] : dictionary.classes)
      if (known.Supports(interfaceName)) names.push_back(known.className);
  }
  std::ranges::sort(names);
  for (const std::string& name : names) classes.Append(name.c_str());
}
