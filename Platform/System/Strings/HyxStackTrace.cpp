/*
 * Records the return addresses of the call stack when an object is made, and turns them into names
 * only when they are read or printed. Both ways go through NameFunction, which asks the dynamic
 * linker for the symbol and the C++ runtime for its readable form.
 */
#include "HyxStackTrace.h"
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <string>

namespace {

std::string NameFunction(void* returnAddress) {
  Dl_info symbol = {};
  // Behind a call that never returns, the return address belongs to the next function already.
  const void* call = static_cast<char*>(returnAddress) - 1;
  if (!dladdr(call, &symbol) || !symbol.dli_sname) return "?Unknown?";
  char* demangled = abi::__cxa_demangle(symbol.dli_sname, nullptr, nullptr, nullptr);
  // A name that cannot be demangled is taken as it stands.
  std::string name = demangled ? demangled : symbol.dli_sname;
  std::free(demangled);
  return name;
}

}

HyxStackTrace::HyxStackTrace() : _frames(64) {
  const auto read = [this] { return static_cast<size_t>(backtrace(_frames.data(), static_cast<int>(_frames.size()))); };
  size_t count = read();
  // A full buffer may have cut the stack, so it is read again with twice the room.
  while (count == _frames.size()) {
    _frames.resize(2 * _frames.size());
    count = read();
  }
  _frames.resize(count);
  // Keep the frames from the caller of this constructor on.
  _frames.erase(_frames.begin(), std::find(_frames.begin(), _frames.end(), __builtin_return_address(0)));
}

int HyxStackTrace::Read(int frame, char* text, int size) const {
  if (frame < 0 || frame >= GetDepth()) return 1;
  if (size > 0) std::snprintf(text, size, "%s", NameFunction(_frames[frame]).c_str());
  return 0;
}

void HyxStackTrace::Print() const {
  for (void* frame : _frames) std::printf("%s\n", NameFunction(frame).c_str());
}
