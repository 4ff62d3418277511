#include "HyxGetFunctionAddress.h"
#include "HyxError.h"
#include "HyxFile.h"
#include <cerrno>
#include <cstring>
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

// The loader tells why it has failed by a text only. That of a missing file ends as the system calls the error.
void RaiseUnlessMissing(const std::string& reason) {
  if (!reason.ends_with(std::strerror(ENOENT))) (new HyxError(reason.c_str(), nullptr))->Throw();
}

// Loads the library, or finds it loaded, for good. Its functions become visible to a search without library name.
// Answers null for a library that is missing.
void* Open(const std::string& library) {
  const std::string file = "lib" + library + ".so";
  // The own folder comes first: under the address sanitizer, the search path of the library that calls dlopen counts
  // for nothing. It is not kept in a static: dladdr waits for a library that another thread loads, and that one's
  // initialisers may come here.
  const HyxUnicodeString own = HyxJoinPath(HyxGetLibraryFolder().CastToCharPtr(), file.c_str());
  for (const char* const path : {own.CastToCharPtr(), file.c_str()}) {
    if (void* const handle = dlopen(path, RTLD_NOW | RTLD_GLOBAL)) return handle;
    RaiseUnlessMissing(dlerror());
  }
  return nullptr;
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
