// Under the test harness, purges each factory before it is closed. What is found then was left behind by operations
// that should have cleaned up after themselves. Ratios are the freed part of the memory in use, in hundredths.
#include "HyxDebuggerHooks.h"
#include "HyxMathDebug.h"
#include "HyxNeverDestroyed.h"
#include "HyxQelOutput.h"
#include "HyxRootContainerQel.h"
#include "HyxSettings.h"
#include "HyxWobMEM_AtExit.h"
#include <mutex>

namespace {

constexpr int defectCode = 87, tooLenientCode = 89;   // exit codes of the process
constexpr int lastLevelWithoutAdvice = 3;             // with a higher one, the harness wants to know of tooLenientCode

struct Purges {
  std::mutex mutex;
  size_t highestRatio = 0;
  int removedObjects = 0;
  bool isDefect = false;
};

Purges& OfProcess() {
  static HyxNeverDestroyed<Purges> purges;
  return *purges;
}

// A lenient harness accepts objects that are left as long as they take hardly any memory.
bool IsLenient() {
  const int level = HyxQelIsUnderYbo::IsUnderOLK();
  return level == 1 || level == 4 || level == 5;
}

const char* AllClosures() { return HyxSettings::Get().QelOLK_AllClosure; }

}

void HyxRootContainerQel::UnderOLKManagement(HyxGeoFactory* factory) {
  constexpr size_t negligible = 1;
  constexpr int usualRatio = 70;   // for the debugger only
  if (HyxQelIsUnderYbo::IsUnderOLK() < 1) return;
  HyxQelContainer* const container = GetContainer(factory, HyxQelImplicit);
  if (!container) return;
  [[maybe_unused]] static const bool isRegistered = [] {
    HyxWobMEM_AtExit(Olk_RegressionStatus);
    return true;
  }();

  const double scale = factory->GetToleranceObject().Scale();
  const size_t before = HyxWobGetCurrentWorkingSet();
  const int removed = container->CleanNewerUnused(CleanCreated);
  const size_t after = HyxWobGetCurrentWorkingSet();
  const size_t freed = before > after ? before - after : 0;
  const size_t ratio = freed * 100 / (before + 1);

  Purges& all = OfProcess();
  const std::lock_guard lock(all.mutex);
  all.highestRatio = std::max(all.highestRatio, ratio);
  if (removed == 0 && !AllClosures()) return;
  HyxQelOutput::GetErr() << HyxUnicodeString::Format(
      "PurgeUndo: QelUsedBytes_before= %zu cleaned= %d OLK_Bytes= %zu OLK_ratio= %zu NbOLKDefects= %d YboName= %s "
      "Scale= %f \n",
      before, removed, freed, ratio, all.removedObjects, HyxQelIsUnderYbo::GetYboName(), scale);
  all.removedObjects += removed;
  if (removed == 0 || (IsLenient() && ratio <= negligible)) return;
  all.isDefect = true;
  hyxvdolk(container, usualRatio);
}

int HyxRootContainerQel::Olk_RegressionStatus() {
  Purges& all = OfProcess();
  const std::lock_guard lock(all.mutex);
  if (all.removedObjects > 0 || AllClosures()) {
    HyxQelOutput::GetErr() << HyxUnicodeString::Format(
        "PurgeUndo: HyxRootContainerQel_Olk_Status OLK_ratio_max= %zu Overall_OLK_Defects= %d YboName= %s \n",
        all.highestRatio, all.removedObjects, HyxQelIsUnderYbo::GetYboName());
  }
  if (all.isDefect) return defectCode;
  const bool asksForLess = IsLenient() && HyxQelIsUnderYbo::IsUnderOLK() > lastLevelWithoutAdvice;
  return all.removedObjects == 0 && asksForLess ? tooLenientCode : 0;
}
