/*
 * Reports attempts to modify frozen geometry and, when the guard is strict or the caller demands
 * it, raises an error. Error first decides whether to throw, then applies silence and the report
 * limit, which affect just the attempts that do not throw. TemporayChange switches strictness and
 * silence together. The switches and the counter are shared by the whole process.
 */
#include "HyxVd_FREEZE.h"
#include "HyxDebuggerHooks.h"
#include "HyxMathDebug.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"
#include <atomic>

namespace {

constexpr unsigned long mostReports = 32;

constinit std::atomic<bool> isSilent = false;
constinit std::atomic<unsigned long> attemptCount = 0;

// Answers the switch that makes the guard strict. The test harness may have it on from the start.
HyxTrace& Strictness() {
  // The static runs the start-up check once, at the first call, so it cannot later overwrite a
  // value set through TemporayChange.
  [[maybe_unused]] static const bool isStarted = [] {
    if (HyxQelIsAuthorized::HardTreatment("HyxVd_FREEZE", /*isFile*/ 0)) HyxTraces::HyxVd_FREEZE.active = 1;
    return true;
  }();
  return HyxTraces::HyxVd_FREEZE;
}

void Report(const HyxUnicodeString& objectName, const char* name, const char* breakpoint) {
  const std::string rule = '<' + std::string(77, '*') + '\n';
  HyxQelOutput::GetOut() << rule << "<** Attempt To Modify FROZEN Geometry is detected on " << objectName << "\n"
                         << "<** HyxVd_FREEZE (" << name << ") is identified by breakpoint \"" << breakpoint
                         << "\" under Debugger \n"
                         << rule;
}

}

void HyxVd_FREEZE::Error(HyxQelObject* object, const char* name, unsigned char mustThrow, unsigned char silenceable,
                         const char* file, int line) {
  // silenceable wins over both mustThrow and strictness.
  const bool throws = !silenceable && (mustThrow || Strictness().active);
  if (!throws && isSilent) return;

  // Silenced attempts have already returned and are not counted. Attempt 32 prints the closing
  // notice and then its own report; from 33 on, an attempt is reported only if it throws.
  const unsigned long attempt = ++attemptCount;
  if (attempt == mostReports)
    HyxQelOutput::GetOut() << "...<** HyxVd_FREEZE ** NO MORE WARNING on output (TOO MUCH anomalies)\n";
  if (!throws && attempt > mostReports) return;

  HyxUnicodeString objectName;
  HyxVdName(object, objectName);
  Report(objectName, name, throws ? "hyxvdfreeze" : "hyxvdfreeze2");
  if (!throws) return;
  hyxvdfreeze(object);
  HyxGeoObIntError::Raise({"GeoObIntFrozen_ERR_1966", file, line}, objectName, name);
}

// Turning the guard off also silences the reports that do not throw. The former strictness is
// returned.
unsigned char HyxVd_FREEZE::TemporayChange(unsigned char on) {
  isSilent = !on;
  return std::exchange(Strictness().active, on != 0) != 0;
}
