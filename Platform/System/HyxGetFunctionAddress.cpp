#include "HyxGetFunctionAddress.h"
#include "HyxFile.h"
#include <dlfcn.h>
#include <map>
#include <mutex>
#include <string>

namespace {

struct DeclaredFunctions {
  std::mutex mutex;
  std::map<std::pair<std::string, std::string>, LibraryFunction> functions;   // by library and entry
};

DeclaredFunctions& Declared() {
  static auto* declared = new DeclaredFunctions;   // never destroyed: static objects use it until the very end
  return *declared;
}

std::string Text(const char* text) { return text ? text : ""; }

LibraryFunction FindDeclared(const std::string& library, const std::string& entry) {
  auto& [mutex, functions] = Declared();
  const std::lock_guard lock(mutex);
  const auto found = functions.find({library, entry});
  return found == functions.end() ? nullptr : found->second;
}

// Loads the library, or finds it loaded, for good. Its functions become visible to a search without library name.
void* Open(const std::string& library) {
  const std::string file = "lib" + library + ".so";
  // The own folder comes first: under the address sanitizer, the search path of the library that calls dlopen counts
  // for nothing. It is not kept in a static: dladdr waits for a library that another thread loads, and that one's
  // initialisers may come here.
  void* handle =
      dlopen(HyxJoinPath(HyxGetLibraryFolder().CastToCharPtr(), file.c_str()).CastToCharPtr(), RTLD_NOW | RTLD_GLOBAL);
  return handle ? handle : dlopen(file.c_str(), RTLD_NOW | RTLD_GLOBAL);
}

}

LibraryFunction HyxGetFunctionAddress(const char* library, const char* entry) {
  const std::string libraryName = Text(library);
  const std::string entryName = Text(entry);
  if (const LibraryFunction declared = FindDeclared(libraryName, entryName)) return declared;
  if (library && !HyxIsPlainName(library)) return nullptr;
  void* const handle = library ? Open(libraryName) : RTLD_DEFAULT;
  if (library && !handle) return nullptr;   // a null handle is RTLD_DEFAULT
  return reinterpret_cast<LibraryFunction>(dlsym(handle, entryName.c_str()));
}

void HyxDeclareFunction(const char* library, const char* entry, LibraryFunction function) {
  auto& [mutex, functions] = Declared();
  const std::lock_guard lock(mutex);
  if (function) functions[{Text(library), Text(entry)}] = function;
  else functions.erase({Text(library), Text(entry)});
}
