/*
 * Adds up the CPU and elapsed time spent in operators and sets it against all the time since the
 * start. HyxQelOperator_Timer_Start clears the totals, StartRun and EndRun enclose each run, and
 * HyxQelOperator_Timer_Stop hands the totals out. timerMutex guards the shared timer; the atomic
 * isActive lets runs return without the lock while the timer is off.
 */
#include "HyxQelOperatorTimer.h"
#include "HyxGuards.h"
#include "HyxQelOperator.h"
#include "HyxQelOutput.h"
#include "HyxTime.h"
#include <atomic>
#include <utility>

namespace {

enum TimerMode { RunLines = 1, Details = -1, DetailsWithoutElapsed = -2 };

// The totals are those of all threads.
struct Timer {
  bool printsRuns = false, printsDetails = false, omitsElapsed = false;
  long long cpu = 0, elapsed = 0;   // spent in operators since the start, in milliseconds
  int handle = -1;
};
constinit Timer timer;
constinit HyxQelMutex timerMutex;
constinit std::atomic<bool> isActive = false;

// Reads timer.handle, so the caller has to hold timerMutex.
HyxQelOperatorTimer::Times Now() {
  HyxQelOperatorTimer::Times now;
  HyxGetTimes(timer.handle, &now.cpu, &now.elapsed);
  return now;
}

// One line of details. `all` is the time since the start, `inOperators` the part of it that operators have taken.
void PrintDetails(const char* kind, long long all, long long inOperators, unsigned inThisRun, const char* name) {
  // The operators' total can exceed the elapsed time when threads run side by side: two runs of 80
  // ms within 100 ms make 160, and NonQel is shown as 0, not -60.
  HyxQelOutput::GetOut() << kind << " ALLTime: " << all << ", NonQel: " << (all > inOperators ? all - inOperators : 0)
                         << ", CumulQel: " << inOperators << ", LocalQel: " << inThisRun << ", Id:" << name << "\n";
}

}

void HyxQelOperator_Timer_Start(int mode) {
  const HyxThreadLock lock(timerMutex);
  // The print flags are set but not cleared, so a mode once asked for also holds for later starts.
  if (mode == RunLines) timer.printsRuns = true;
  if (mode == Details || mode == DetailsWithoutElapsed) timer.printsDetails = true;
  if (mode == DetailsWithoutElapsed) timer.omitsElapsed = true;
  timer.cpu = timer.elapsed = 0;
  timer.handle = HyxResetTimes(timer.handle);
  isActive = true;
}

void HyxQelOperator_Timer_Stop(double& operatorCpu, int& operatorElapsed, double& totalCpu, int& totalElapsed) {
  operatorCpu = totalCpu = 0;
  operatorElapsed = totalElapsed = 0;
  const HyxThreadLock lock(timerMutex);
  // Only one Stop gets the totals; a second one, or one without a start, returns the zeros set
  // above.
  if (!isActive.exchange(false)) return;
  const HyxQelOperatorTimer::Times now = Now();
  operatorCpu = static_cast<double>(std::exchange(timer.cpu, 0));
  operatorElapsed = static_cast<int>(std::exchange(timer.elapsed, 0));
  totalCpu = now.cpu;
  totalElapsed = static_cast<int>(now.elapsed);
}

namespace HyxQelOperatorTimer {

Times StartRun(int level) {
  // A nested run is already part of the outer one: 20 ms that include a nested 5 ms count as 20,
  // not 25.
  if (level > 1 || !isActive) return {};
  const HyxThreadLock lock(timerMutex);
  return Now();
}

void EndRun(int level, const Times& start, const char* name) {
  if (level > 1 || !isActive) return;
  const HyxThreadLock lock(timerMutex);
  const Times now = Now();
  const Times run{now.cpu - start.cpu, now.elapsed - start.elapsed};
  timer.cpu += run.cpu;
  timer.elapsed += run.elapsed;
  if (timer.printsRuns)
    HyxQelOutput::GetOut() << "-HyxQelOperator::RunOperator " << name << " CPU: " << run.cpu
                           << " Elapsed: " << run.elapsed << "\n";
  if (!timer.printsDetails) return;
  PrintDetails(" CPU (ms)", now.cpu, timer.cpu, run.cpu, name);
  if (!timer.omitsElapsed) PrintDetails(" Elps(ms)", now.elapsed, timer.elapsed, run.elapsed, name);
}

}
