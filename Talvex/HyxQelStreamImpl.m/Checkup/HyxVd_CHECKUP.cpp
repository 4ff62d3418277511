/*
 * Keeps what all checkups share: the debug status, the state of the log, the counters and the
 * software configuration. The settings are read when a status is first asked for or set, and
 * YboCheckUpLog tells whether that has been done. Each checkup takes a reference to the
 * configuration when it is made and gives it back when it ends, both under one mutex. IsActive
 * lets the current behavior decide first and turns to the debug status only if that behavior says
 * so.
 */
#include "HyxVd_CHECKUP.h"
#include "HyxMathDebug.h"
#include "HyxQelCheckBehavior.h"
#include "HyxQelContainer.h"
#include "HyxQelErrorLog.h"
#include "HyxSettings.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxVd_SetOfAnomalyManager.h"
#include <atomic>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <ostream>

namespace {

constinit std::atomic<int> checkupCount = 0;
constinit std::mutex softConfigMutex;

// The variable HyxVd_CHECKUP holds a number whose sign doesn't matter, or "NULL".
bool AreChecksForbidden() {
  const char* const value = HyxSettings::Get().HyxVd_CHECKUP;
  return value && std::strstr(value, "NULL");
}

// "-2" and "2" both give 2, and a text without a leading number gives 0. An unset variable, or one
// that contains "NULL", gives ChecksOff.
int WantedStatus() {
  const char* const value = HyxSettings::Get().HyxVd_CHECKUP;
  return value && !AreChecksForbidden() ? std::abs(std::atoi(value)) : HyxVd_CHECKUP::ChecksOff;
}

// The harness turns checks on when nothing was asked for, unless "NULL" forbids them. A number
// that was asked for is kept.
int StatusUnderHarness(int wanted) {
  const bool mustCheck = wanted == HyxVd_CHECKUP::ChecksOff && !AreChecksForbidden();
  return mustCheck ? HyxVd_CHECKUP::ChecksUnderHarness : wanted;
}

}

constinit int HyxVd_CHECKUP::_GetDebugStatus = -1;
constinit int HyxVd_CHECKUP::_debugStatus = -1;
constinit int HyxVd_CHECKUP::YboCheckUpLog = SettingsUnread;
constinit unsigned HyxVd_CHECKUP::__NbSpecificCheckCalls = 0;
constinit unsigned HyxVd_CHECKUP::__NbBodyCompletedCalls = 0;
constinit unsigned HyxVd_CHECKUP::__NbPerformedChecks = 0;
constinit thread_local unsigned char HyxVd_CHECKUP::__BodyCompletedCall = 0;
constinit unsigned char HyxVd_CHECKUP::__DisableCompleted = 0;
constinit std::atomic<bool> HyxVd_CHECKUP::_forbiddenPotDeVinIsKnown = false;
constinit std::atomic<bool> HyxVd_CHECKUP::_isTreatedHard = false;
constinit HyxSoftwareConfiguration* HyxVd_CHECKUP::_pSoftConfig = nullptr;

HyxVd_CHECKUP::HyxVd_CHECKUP(const HyxUnicodeString& operatorId, unsigned char isForCompletion)
    : _operatorId(operatorId), _isForCompletion(isForCompletion), _id(++checkupCount) {
  InitStaticSoftConfig();
}

HyxVd_CHECKUP::~HyxVd_CHECKUP() {
  // The end of any other checkup also ends the completion checkup of this thread, or marks it for
  // deletion while it is at work. The test keeps the completion checkup from deleting itself a
  // second time.
  if (__StaticCheckUpForCompleted != this) DeleteCheckUpForCompleted();
  ReleaseStaticSoftConfig();
}

void HyxVd_CHECKUP::InitCheckUp(HyxQelObject* object, KindOfReport kind) {
  _object = HyxKeep(object);
  _kind = kind;
  _reports.clear();
  _hasReports = true;
  _objections = 0;
}

void HyxVd_CHECKUP::ReadSettings() {
  const bool isUnderHarness = HyxQelIsUnderYbo::GetOutput();
  const int wanted = WantedStatus();
  // Outside the harness only ChecksThrow counts, and any other number turns the checks off. The
  // two steps below may replace this, and _CheckUpThrow, coming last, wins even over "NULL".
  _GetDebugStatus = wanted == ChecksThrow ? wanted : ChecksOff;
  if (isUnderHarness) _GetDebugStatus = StatusUnderHarness(wanted);
  if (HyxVd_MEMORY::_CheckUpThrow) _GetDebugStatus = ChecksUnderHarness;
  _debugStatus = _GetDebugStatus;
  // Last, since it tells other threads that the settings are there.
  std::atomic_ref(YboCheckUpLog).store(isUnderHarness && !AreChecksForbidden() ? LogNotMade : NoLog);
}

int HyxVd_CHECKUP::GetDebugStatus() {
  if (std::atomic_ref(YboCheckUpLog) == SettingsUnread) ReadSettings();
  return _debugStatus;
}

void HyxVd_CHECKUP::SetDebugStatus(int status) {
  // The settings must be read first. Otherwise the next GetDebugStatus would read them and
  // overwrite the status set here.
  if (YboCheckUpLog == SettingsUnread) ReadSettings();
  _debugStatus = status;
}

bool HyxVd_CHECKUP::IsActive(const HyxQelObject* object) {
  if (!object) return false;
  const HyxQelCheckDefinition behavior = HyxQelCheckBehavior::GetCurrentBehavior();
  return behavior == HyxQelCheckAsConfigured ? GetDebugStatus() != ChecksOff : behavior != HyxQelNoCheck;
}

bool HyxVd_CHECKUP::Is_Qel_Context() {
  // Asked once and kept until the process ends.
  static const bool isContext = HyxQelIsAuthorized::FrameworkWithHardTreatment("HyxVd_CHECKUP");
  return isContext;
}

HyxVd_SetOfAnomalyManager& HyxVd_CHECKUP::GetSetOfAnomalyManager() {
  static HyxVd_SetOfAnomalyManager manager;
  return manager;
}

void HyxVd_CHECKUP::Init_HyxVd_SetOfAnomalyManager(HyxQelContainer* container, unsigned char) {
  if (container) HyxVd_SetOfAnomalyManager::Prepare(container->GetExplicitFactory());
}

HyxSoftwareConfiguration* HyxVd_CHECKUP::InitStaticSoftConfig() {
  const std::lock_guard lock(softConfigMutex);
  if (_pSoftConfig) _pSoftConfig->AddRef();
  else _pSoftConfig = HyxCreateSoftwareConfiguration(HyxNewestRules);
  return _pSoftConfig;
}

void HyxVd_CHECKUP::ReleaseStaticSoftConfig() {
  const std::lock_guard lock(softConfigMutex);
  // The pointer is cleared with the last reference, so that the next checkup creates a new
  // configuration instead of using a deleted one.
  if (_pSoftConfig && _pSoftConfig->Release() == 0) _pSoftConfig = nullptr;
}

unsigned HyxVd_CHECKUP::DumpQelRuleStats(std::ostream* out) {
  // Without a stream this only answers the number of performed checks.
  if (!out) return __NbPerformedChecks;
  *out << "\n\nCheckUp() rules statistics :\n----------------------------\n\n"
       << "      __NbSpecificCheckCalls  : " << __NbSpecificCheckCalls << "\n"
       << "      __NbBodyCompletedCalls  : " << __NbBodyCompletedCalls << "\n\n"
       << "      __NbPerformedChecks     : " << __NbPerformedChecks << "\n\n";
  return __NbPerformedChecks;
}

unsigned HyxVd_CHECKUP::ResetQelRuleStats() {
  __NbSpecificCheckCalls = 0;
  __NbBodyCompletedCalls = 0;
  __NbPerformedChecks = 0;
  return 0;
}
