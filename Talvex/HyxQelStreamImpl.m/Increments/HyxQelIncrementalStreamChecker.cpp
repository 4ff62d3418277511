#include "HyxQelIncrementalStreamChecker.h"
#include "HyxIQelContainer.h"
#include "HyxMathDebug.h"
#include "HyxQelContainer.h"
#include "HyxQelDebug.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelOutput.h"
#include "HyxQelStream.h"
#include "HyxQelTransaction.h"
#include "HyxSettings.h"
#include "HyxStackTrace.h"
#include "HyxTime.h"
#include <string_view>

namespace {

constexpr unsigned usualInterval = 1000;

// Of all checks of the process. One thread checks at a time.
unsigned lastCount = 0;   // of the objects that had come into the factory at the last check
unsigned checkCount = 0;
int timer = -1;
unsigned long long totalTime = 0;

unsigned GetInterval() {
  const int wanted = HyxSettings::Get().NbIntervalObjects;
  return wanted > 1 ? wanted : usualInterval;
}

unsigned ReadTimer() {
  unsigned cpu, elapsed;
  HyxGetTimes(timer, &cpu, &elapsed);
  return cpu;
}

// The stack shows the loads of other libraries too, as far as its functions have names.
bool IsLoading() {
  if (HyxQelTransaction::TrueSearch(HyxQelTransaction::ContainerLoad)) return true;
  constexpr std::string_view loads[] = {"HyxContainerStgExt::Load", "HyxQelStreamQelImpl::Unserialize_Contents",
                                        "HyxBrpScope::UnStream", "HyxLSManagerImpl::DoAction",
                                        "HyxMfBrpContainerAdhesion::Load"};
  constexpr std::string_view updates[] = {"HyxMfMechanicalFeature::Update", "?Unknown?"};
  const HyxStackTrace stack;
  bool isUpdating = false;
  for (int frame = 0; frame < stack.GetDepth(); ++frame) {
    char text[1024];
    stack.Read(frame, text, sizeof text);
    const auto isInText = [&](std::string_view name) { return std::string_view(text).find(name) != name.npos; };
    if (std::ranges::any_of(loads, isInText)) return true;
    isUpdating |= std::ranges::any_of(updates, isInText);
  }
  if (!isUpdating) HyxQelOutput::GetOut() << "TestActiveNotInUpdateFeature\n";
  return false;
}

// The chain of a factory that is to be checked keeps copies of its streams from the first one on.
HyxQelIncrementalStreamGlobalData& StartChecking(const HyxGeoFactory* factory) {
  HyxQelContainer& container = HyxRequired(HyxQelContainer::GetContainer(factory, HyxQelImplicit));
  if (!container.IsIncrementalStreamInitialized()) container.StartIncrementalStream();
  HyxQelIncrementalStreamGlobalData& changes = HyxRequired(container.GetIncrementalGlobalData());
  changes.SetCheckMode(true);
  return changes;
}

void SaveToMemory(const HyxGeoFactory* factory) {
  StartChecking(factory);
  HyxQelStream stream;
  HyxQelDebug::QelIncrementalSaveContainer(factory, stream, HyxQelDebug::DefaultVersion);
}

// What has changed stays recorded, so each check covers all changes since the first save.
void Check(const HyxGeoFactory* factory) {
  if (StartChecking(factory).HasBeenSavedIncrementally()) HyxQelDebug::CheckIncrementalStream(factory, /*op*/ nullptr);
  else SaveToMemory(factory);
}

}

void QelIncrementalStreamChecker::CheckIncrementalStreamFactory(HyxIQelObject* object) {
  if (!object) return;
  timer = HyxResetTimes(timer);
  if (IsLoading()) {
    totalTime += ReadTimer();
    return;
  }
  HyxGeoFactory* const factory = object->GetContainer(/*throwIfNone*/ 0, HyxQelExplicit);
  if (!factory) return;
  const unsigned count = HyxRequired(HyxQelContainer::GetContainer(factory, HyxQelImplicit)).GetMaxTag();
  if (std::max(count, lastCount) - std::min(count, lastCount) <= GetInterval()) return;

  HyxQelOutput& out = HyxQelOutput::GetOut();
  const std::string line = std::string(102, '=') + "\n";
  out << "StreamCheckIndex = " << checkCount << "\n" << line;
  if (HyxError* const error = HyxErrorRaisedBy([&] { Check(factory); })) {
    out << " ******* QelIncrementalStreamChecker : KO *******\n";
    error->Throw();
  }
  lastCount = count;
  const unsigned time = ReadTimer();
  totalTime += time;
  if (const char* const name = HyxQelIsUnderYbo::GetYboName()) out << "\n$Ybo Name : " << name;
  out << "StreamCheckIndex = " << checkCount << " = IncrementalStreamCheckTime = " << time << "\n";
  out << "IncStrCheckTime = " << totalTime << "\n" << line;
  ++checkCount;
}

void QelIncrementalStreamChecker::FirstSaveBeforeUpdate(HyxIQelContainer* container) {
  if (const HyxGeoFactory* const factory = container ? container->GetGeoFactory() : nullptr) SaveToMemory(factory);
}
