// The checks of objects that an operator has just completed.
#include "HyxGetEnv.h"
#include "HyxMathDebug.h"
#include "HyxPerThread.h"
#include "HyxQelCheckBehavior.h"
#include "HyxQelCleanerSwitches.h"
#include "HyxQelErrorLog.h"
#include "HyxQelObject.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include "HyxSettings.h"
#include "HyxStackTrace.h"
#include "HyxTalvexError.h"
#include "HyxVd_CHECKUP.h"
#include "HyxVd_SetOfAnomalyManager.h"
#include "HyxVunGeoAtExitQel.h"

namespace {

constexpr const char* nameOfUnknownOperator = "Drassel framework";

HyxVd_CHECKUP::KindOfReport KindForCompletion() {
  const bool isCleanerActive = HyxQelCleanerIsActive(/*useTrace*/ 1);
  if (HyxTraces::CheckUpWarning.active) {
    return isCleanerActive ? HyxVd_CHECKUP::ErrorsWarningsAndCleaners : HyxVd_CHECKUP::ErrorsAndWarnings;
  }
  return isCleanerActive ? HyxVd_CHECKUP::ErrorsAndCleaners : HyxVd_CHECKUP::Errors;
}

bool IsResultBodyWanted() {
  return HyxVd_SetOfAnomalyManager::IsActive() && HyxVd_SetOfAnomalyManager::IsCheckResultBody();
}
bool IsAnyBodyWanted() {
  return HyxVd_SetOfAnomalyManager::IsActive() && HyxVd_SetOfAnomalyManager::IsCheckBodyEnabled();
}

// Each thread has a completion checkup of its own.
constinit thread_local bool isCompletionChecked = false;
constinit thread_local bool isDeletionDue = false;   // of the completion checkup, when its work is done

// Deletes the one that is left at the end of its thread.
struct ThreadEnd {
  ~ThreadEnd() {
    HyxIgnoringErrors([] { HyxVd_CHECKUP::DeleteCheckUpForCompleted(); });
  }
};

// While the completion checkup is at work, nobody can delete it.
class CompletionAtWork {
public:
  CompletionAtWork() { isCompletionChecked = true; }
  CompletionAtWork(const CompletionAtWork&) = delete;
  ~CompletionAtWork() {
    isCompletionChecked = false;
    if (std::exchange(isDeletionDue, false)) HyxVd_CHECKUP::DeleteCheckUpForCompleted();
  }
};

HyxQelOutput& HarnessOutput() {
  HyxQelOutput& harness = HyxQelOutput::GetYbo();
  return harness.IsActive() ? harness : HyxQelOutput::GetOut();
}

[[noreturn]] void EndTestCase() {
  HyxQelOutput& out = HarnessOutput();
  if (!HyxGetEnv("_NT_SYMBOL_PATH")) {
    out << "\n  _NT_SYMBOL_PATH must be set to get Stack/DUMP before CHECKUP EXIT 66 \n\n";
  } else {
    out << "\n----Stack/DUMP before CHECKUP EXIT 66 \n";
    const HyxStackTrace stack;
    char frame[128];
    for (int i = 1; stack.Read(i, frame, sizeof frame) == 0; ++i) out << "   :" << frame << "\n";
    out << "\n";
  }
  out.Flush();
  HyxQelExitForYbo(HyxVd_CHECKUP::SevereErrors, 1);
}

}

constinit thread_local HyxVd_CHECKUP* HyxVd_CHECKUP::__StaticCheckUpForCompleted = nullptr;

void HyxVd_CHECKUP::DeleteCheckUpForCompleted() {
  if (isCompletionChecked) isDeletionDue = true;
  else delete std::exchange(__StaticCheckUpForCompleted, nullptr);
}

// An object that was completed for good has been checked then.
bool HyxVd_CHECKUP::IsDoneForGood(const HyxQelObject& object) {
  return object.HasBeenCompletedAsNoMoreModifiable() && !HyxTraces::CheckEachTime.active;
}

// Answers the checkup for what this operator completes. One that is left from another operator makes room for it,
// unless it has been made ahead.
HyxVd_CHECKUP& HyxVd_CHECKUP::GetCheckUpForCompleted(const char* operatorName) {
  const HyxUnicodeString id(operatorName ? operatorName : nameOfUnknownOperator);
  const HyxVd_CHECKUP* const former = __StaticCheckUpForCompleted;
  const bool isUsable = former && (former->_isPrepared || former->_operatorId == id || isCompletionChecked);
  if (!isUsable) DeleteCheckUpForCompleted();
  if (!__StaticCheckUpForCompleted) {
    static HyxPerThread<ThreadEnd> threadEnd;
    *threadEnd;   // makes the one of this thread
    __StaticCheckUpForCompleted = new HyxVd_CHECKUP(id, /*isForCompletion*/ 1);
    HyxVunGeoAtExitQel::InitForExit();
  }
  return *__StaticCheckUpForCompleted;
}

HyxVd_CHECKUP* HyxVd_CHECKUP::CreateCheckUpForCompleted(HyxQelObject* object, const char* operatorName) {
  if (!object || !object->GetInterface()) HyxQelnull();
  const bool isWanted = !IsDoneForGood(*object) || IsResultBodyWanted();
  if (!IsCompletionActive(object) || !isWanted) return nullptr;
  if (isCompletionChecked) return __StaticCheckUpForCompleted;   // whose reports are still to be judged
  if (__StaticCheckUpForCompleted && __StaticCheckUpForCompleted->_object.get() != object) DeleteCheckUpForCompleted();
  HyxVd_CHECKUP& checkup = GetCheckUpForCompleted(operatorName);
  checkup.InitCheckUp(object, KindForCompletion());
  checkup._isPrepared = true;
  return &checkup;
}

void HyxVd_CHECKUP::IfDebugCompleted(HyxQelObject* object, const char* operatorName) {
  if (!object) HyxQelnull();
  if (!IsCompletionActive(object)) return;
  if (IsDoneForGood(*object) && !IsResultBodyWanted() && !IsAnyBodyWanted()) return;
  CheckForCompletion(*object, operatorName, [&](HyxVd_CHECKUP& checkup) {
    return checkup.Generate(object, KindForCompletion(), /*level*/ 0);
  });
}

void HyxVd_CHECKUP::IfDebugCompletedAttribute(HyxQelAttribute* attribute, HyxQelObject* object, AttributeCheck* check,
                                              const char* operatorName) {
  if (!object || !check) HyxQelnull();
  if (!IsCompletionActive(object)) return;
  CheckForCompletion(*object, operatorName, [&](HyxVd_CHECKUP& checkup) {
    return checkup.CheckAttribute(attribute, *object, check, KindForCompletion());
  });
}

// Runs a check that answers the number of reports, and then judges them. A check within such a check only adds to them.
template <class Check>
void HyxVd_CHECKUP::CheckForCompletion(HyxQelObject& object, const char* operatorName, Check check) {
  HyxVd_CHECKUP& checkup = GetCheckUpForCompleted(operatorName);
  if (isCompletionChecked) {
    check(checkup);
    return;
  }
  const CompletionAtWork atWork;
  if (check(checkup) > 0) checkup.IfDebugCompletedAfter(object);
  else DeleteCheckUpForCompleted();
}

void HyxVd_CHECKUP::IfDebugCompletedAfter(HyxQelObject& object) {
  const int severeErrors = NumberOfRepressiveErrors();
  if (severeErrors == 0) {
    HyxQelOutput::GetOut() << *this;
    if (NumberOfErrors()) SaveForDebug("CompletedWithPotDeVin", object);
    DeleteCheckUpForCompleted();
    return;
  }
  HarnessOutput() << *this;
  SaveForDebug("CompletedWithSevereAnomalies", object);
  HarnessOutput() << "*** Geometry-Topology checkup detect " << severeErrors << " severe Error(s) \n";

  const HyxQelCheckDefinition behavior = HyxQelCheckBehavior::GetCurrentBehavior();
  const bool isUnderHarness = YboCheckUpLog != NoLog;
  const bool isViewed = behavior == HyxQelCheckAsConfigured ? !isUnderHarness : behavior == HyxQelCheckAndView;
  if (isViewed) QuickView(this, &object, nullptr);   // who may go on reading it
  else DeleteCheckUpForCompleted();

  const bool mustRaise = behavior != HyxQelCheckAsConfigured || _debugStatus == ChecksThrow ||
                         _debugStatus == ChecksUnderHarness || HyxTraces::CheckUpThrow.active ||
                         HyxVd_MEMORY::_CheckUpThrow;
  if (mustRaise) qelier(SevereErrors, nullptr, "** HyxVd_NQel generate Throw with SEVERE ERRORS");
  if (isUnderHarness) EndTestCase();
}
