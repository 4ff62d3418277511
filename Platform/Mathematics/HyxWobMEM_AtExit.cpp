#include "HyxWobMEM_AtExit.h"
#include "HyxError.h"
#include "HyxNeverDestroyed.h"
#include <cstdlib>
#include <fstream>
#include <locale>
#include <mutex>
#include <unistd.h>

namespace {

struct Hooks {
  std::mutex mutex;
  std::vector<int (*)()> waiting;
};

Hooks& ExitHooks() {
  static HyxNeverDestroyed<Hooks> hooks;
  return *hooks;
}

// Registered with std::atexit once for each hook, so the hooks run in the reverse order of their registration.
void RunLatestHook() {
  int (*hook)();
  {
    Hooks& hooks = ExitHooks();
    const std::lock_guard lock(hooks.mutex);
    hook = hooks.waiting.back();
    hooks.waiting.pop_back();
  }
  try {
    hook();
  } catch (HyxError* error) {
    // An exception that left this function would end the program as if it had crashed.
    HyxError::Flush(error);
  } catch (...) {}
}

constexpr int virtualSizeColumn = 0;
constexpr int residentColumn = 1;

// One column of /proc/self/statm, in bytes.
size_t ReadProcessBytes(int column) {
  std::ifstream pages("/proc/self/statm");
  pages.imbue(std::locale::classic());   // others may take a blank for a part of a number
  size_t count = 0;
  for (int i = 0; i <= column; ++i) pages >> count;
  return pages ? count * sysconf(_SC_PAGESIZE) : 0;
}

}

void HyxWobMEM_AtExit(int (*hook)()) {
  Hooks& hooks = ExitHooks();
  const std::lock_guard lock(hooks.mutex);
  hooks.waiting.push_back(hook);
  std::atexit(RunLatestHook);
}

size_t HyxWobGetCurrentWorkingSet() { return ReadProcessBytes(residentColumn); }
size_t HyxWobGetUsedVirtualMemory() { return ReadProcessBytes(virtualSizeColumn); }

void HyxWobTimer::Start() {
  _start = Now();
  _stop = _start;
}

void HyxWobTimer::Stop() { _stop = Now(); }

void HyxWobTimer::_GetStopped(double& cpu, double& elapsed) const {
  cpu = static_cast<double>(_stop.cpu - _start.cpu) / CLOCKS_PER_SEC;
  elapsed = std::chrono::duration<double>(_stop.elapsed - _start.elapsed).count();
}

HyxWobTimer::Moment HyxWobTimer::Now() { return {std::clock(), std::chrono::steady_clock::now()}; }
