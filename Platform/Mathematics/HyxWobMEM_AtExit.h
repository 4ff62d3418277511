#pragma once
#include <chrono>
#include <cstddef>
#include <ctime>

// Runs the hook once at normal exit, when the static objects that exist by now are still there. Its answer is not used,
// and what it throws is swallowed.
void HyxWobMEM_AtExit(int (*hook)());

size_t HyxWobGetCurrentWorkingSet();   // resident bytes of the process; 0 when unknown
size_t HyxWobGetUsedVirtualMemory();   // its virtual size; 0 when unknown

class HyxWobTimer {
public:
  explicit HyxWobTimer(bool = false) {}
  void Reset() { *this = HyxWobTimer(); }
  void Start();
  void Stop();
  void _GetStopped(double& cpu, double& elapsed) const;   // seconds between Start and Stop; 0 while it runs

private:
  struct Moment {
    std::clock_t cpu = 0;
    std::chrono::steady_clock::time_point elapsed;
  };
  static Moment Now();

  Moment _start, _stop;
};
