#include "HyxVd_SetOfAnomalyManager.h"
#include "HyxGetEnv.h"
#include "HyxGuards.h"
#include "HyxMathDebug.h"
#include "HyxQelCheckBehavior.h"
#include "HyxQelContainer.h"
#include "HyxQelOutput.h"
#include "HyxRootSharedDataQel.h"
#include "HyxVd_CHECKUP.h"
#include "HyxVunGeoAtExitQel.h"
#include <cstring>
#include <functional>
#include <string>

namespace {

typedef HyxVd_SetOfAnomalyTracker Tracker;

constexpr int estimatedAnomalies = 32;

struct State {
  unsigned factoryNumber = 0;   // 0 while there is no factory
  std::unique_ptr<HyxQelHashTableOfAnomaly> anomalies;
  // An operation of the tracker may run a checkup, which may replace the tracker. So the call holds it too.
  std::shared_ptr<Tracker> tracker;
};

// It is never deleted, since the clean-up at exit uses it.
State& TheState() {
  static State& state = *new State;
  return state;
}

// The tracker's answer, or the other one when there is no tracker.
template <class Answer, class Question, class... Arguments>
Answer Ask(Answer withoutTracker, Question question, Arguments&&... arguments) {
  const std::shared_ptr<Tracker> tracker = TheState().tracker;
  return tracker ? std::invoke(question, *tracker, arguments...) : withoutTracker;
}

template <class Operation, class... Arguments> void Tell(Operation operation, Arguments&&... arguments) {
  const std::shared_ptr<Tracker> tracker = TheState().tracker;
  if (tracker) std::invoke(operation, *tracker, arguments...);
}

unsigned FactoryNumber(const HyxGeoFactory* factory) {
  const HyxRootSharedDataQel* const shared = HyxRootSharedDataQel::GetSharedData(factory);
  return shared ? shared->_FactoryNumber : 0;
}

bool IsWanted() {
  if (!HyxVd_SetOfAnomalyManager::IsCheckUpActivated()) return false;
  if (!HyxQelIsUnderYbo::IsUnderYbo() || !HyxQelIsAuthorized::FrameworkWithHardTreatment("HyxVd_CHECKUP")) return false;
  const char* const checkup = HyxGetEnv("HyxVd_CHECKUP");
  const bool isCheckupOff = checkup && std::strstr(checkup, "NULL");
  return !isCheckupOff && !HyxGetEnv("HyxVd_PotDeVinOldBehavior");
}

}

unsigned char HyxVd_SetOfAnomalyManager::IsActive() {
  static const bool isActive = IsWanted();
  return isActive;
}

unsigned char HyxVd_SetOfAnomalyManager::IsCheckUpActivated() {
  return HyxQelCheckBehavior::GetCurrentBehavior() != HyxQelNoCheck;
}

void HyxVd_SetOfAnomalyManager::Prepare(const HyxGeoFactory* factory) {
  if (!IsActive()) return;
  if (factory) {
    static constexpr HyxVd_SetOfAnomalyManager manager;
    const ContextChange change = HasGlobalContextModified(factory);
    if (change == OtherFactory) ReInitGlobalContext(&manager);
    if (change != SameFactory) SetFactory(factory);
  }
  if (_isPrepared) return;
  InitHashTable();
  _isPrepared = true;
}

HyxVd_SetOfAnomalyManager::ContextChange HyxVd_SetOfAnomalyManager::HasGlobalContextModified(
    const HyxGeoFactory* factory) {
  const unsigned known = TheState().factoryNumber;
  if (known == 0) return NoContext;
  return FactoryNumber(factory) == known ? SameFactory : OtherFactory;
}

void HyxVd_SetOfAnomalyManager::ReInitGlobalContext(const HyxVd_SetOfAnomalyManager* manager) {
  if (!manager) return;
  TheState().factoryNumber = 0;
  _isPrepared = false;
  _hasRunOperator = false;
  _isInSpecificService = false;
  _isPriorCheckDone = false;
  SetCheckInputOperatorsDone(0);
  CleanAtExit();
}

void HyxVd_SetOfAnomalyManager::SetFactory(const HyxGeoFactory* factory) {
  TheState().factoryNumber = FactoryNumber(factory);
}

HyxGeoFactory* HyxVd_SetOfAnomalyManager::GetFactory() {
  const unsigned number = TheState().factoryNumber;
  if (number == 0) return nullptr;
  const HyxThreadLock lock = HyxQelContainer::LockOpenFactories();
  for (HyxQelContainer* container = nullptr; (container = HyxQelContainer::Scan(container));) {
    const HyxRootSharedDataQel* const shared = container->GetSharedData();
    if (shared && shared->_FactoryNumber == number) return shared->GetFactory(HyxQelExplicit);
  }
  return nullptr;
}

int HyxVd_SetOfAnomalyManager::CheckFactory(const char* name) {
  HyxQelContainer* const container = HyxQelContainer::GetContainer(GetFactory(), HyxQelImplicit);
  if (!container) return 0;
  HyxVd_CHECKUP checkup(name, /*isForCompletion*/ 0);
  checkup.Generate(container, HyxVd_CHECKUP::Errors, HyxVd_CHECKUP::AllRoots);
  if (checkup.NumberOfErrors() > 0) HyxQelOutput::GetOut() << checkup;
  return checkup.NumberOfRepressiveErrors();
}

void HyxVd_SetOfAnomalyManager::InitHashTable() {
  auto& anomalies = TheState().anomalies;
  if (anomalies) return;
  anomalies = std::make_unique<HyxQelHashTableOfAnomaly>(estimatedAnomalies);
  HyxVunGeoAtExitQel::InitForExit();
}

int HyxVd_SetOfAnomalyManager::Find(HyxVd_Anomaly* anomaly, int& isFound) {
  isFound = 0;
  if (IsCheckResultBody()) return Ask(-1, &Tracker::Find, anomaly, isFound);
  const HyxQelHashTableOfAnomaly* const anomalies = GetHashTableOfAnomaly();
  const int position = anomalies && anomaly ? anomalies->LocateReturnPos(*anomaly) : -1;
  isFound = position >= 0;
  return position;
}

HyxVd_Anomaly* HyxVd_SetOfAnomalyManager::Locate(const HyxVd_Anomaly& anomaly) {
  const HyxQelHashTableOfAnomaly* const anomalies = GetHashTableOfAnomaly();
  return anomalies ? anomalies->Locate(anomaly) : nullptr;
}

int HyxVd_SetOfAnomalyManager::Remove(HyxVd_Anomaly* anomaly) {
  HyxQelHashTableOfAnomaly* const anomalies = GetHashTableOfAnomaly();
  return anomalies ? anomalies->Remove(anomaly) : -1;
}

HyxQelHashTableOfAnomaly* HyxVd_SetOfAnomalyManager::GetHashTableOfAnomaly() { return TheState().anomalies.get(); }

void HyxVd_SetOfAnomalyManager::Dump() {
  const std::string rule(38, '_');
  HyxQelOutput& out = HyxQelOutput::GetOut();
  out << rule << "\n";
  const HyxQelHashTableOfAnomaly* const anomalies = GetHashTableOfAnomaly();
  for (int i = 0; anomalies && i < anomalies->Size(); ++i) anomalies->Get(i)->Dump();
  out << rule << "\n";
}

int HyxVd_SetOfAnomalyManager::CleanAtExit() {
  TheState().anomalies.reset();
  TheState().tracker.reset();
  return 0;
}

void HyxVd_SetOfAnomalyManager::SetInternalOperation(unsigned char on) {
  if (IsActive()) _isInternalOperation = on;
}

void HyxVd_SetOfAnomalyManager::SetImplementation(HyxVd_SetOfAnomalyTracker* tracker) {
  if (tracker != GetImplementation()) TheState().tracker.reset(tracker);
}

HyxVd_SetOfAnomalyTracker* HyxVd_SetOfAnomalyManager::GetImplementation() { return TheState().tracker.get(); }

void HyxVd_SetOfAnomalyManager::SetQelOperator(HyxQelOperator* op, unsigned char flag) {
  if (!GetImplementation()) return;
  Tell(&Tracker::SetQelOperator, op, flag);
  _hasRunOperator = true;
}

void HyxVd_SetOfAnomalyManager::SetInputBodies(const HyxListPtrHyxBody& bodies) {
  Tell(&Tracker::SetInputBodies, bodies);
}
void HyxVd_SetOfAnomalyManager::SetResultBody(HyxBody* body) { Tell(&Tracker::SetResultBody, body); }
HyxQelOperator* HyxVd_SetOfAnomalyManager::GetQelOperator() {
  return Ask<HyxQelOperator*>(nullptr, &Tracker::GetQelOperator);
}
int HyxVd_SetOfAnomalyManager::Run() { return Ask(-1, &Tracker::Run); }
unsigned char HyxVd_SetOfAnomalyManager::IsInContextOfRunOperator() {
  return Ask<unsigned char>(0, &Tracker::IsInContextOfRunOperator);
}
void HyxVd_SetOfAnomalyManager::ReInitLocalContext(HyxQelOperator* op) { Tell(&Tracker::ReInitLocalContext, op); }
short HyxVd_SetOfAnomalyManager::IsCheckInput() { return Ask<short>(0, &Tracker::IsCheckInput); }
unsigned char HyxVd_SetOfAnomalyManager::IsCheckResultBody() {
  return Ask<unsigned char>(0, &Tracker::IsCheckResultBody);
}
unsigned HyxVd_SetOfAnomalyManager::CheckInput() { return Ask(0u, &Tracker::CheckInput); }
void HyxVd_SetOfAnomalyManager::EnableCleanerCheck(unsigned char on) { Tell(&Tracker::EnableCleanerCheck, on); }
unsigned char HyxVd_SetOfAnomalyManager::IsCleanerCheckAsked() {
  return Ask<unsigned char>(1, &Tracker::IsCleanerCheckAsked);
}
unsigned char HyxVd_SetOfAnomalyManager::IsClosedConfig() { return Ask<unsigned char>(0, &Tracker::IsClosedConfig); }
