// How the manager finds out where an anomaly comes from, and whether it is tolerated.
#include "HyxGeometricType.h"
#include "HyxQelContainer.h"
#include "HyxQelnull.h"
#include "HyxSettings.h"
#include "HyxVd_CheckupTables.h"
#include "HyxVd_SetOfAnomalies_DynamicFiltering.h"
#include "HyxVd_SetOfAnomalyManager.h"
#include <algorithm>

namespace {

typedef HyxVd_SetOfAnomalyManager Manager;
namespace Operator = HyxVd_CheckupTables::SpecificOperator;

struct Decision {
  bool isTolerated = false;
  bool isKnown = false;   // it needs no report
};

// The phase of a tracker that checks inputs is 1, 2 or more.
constexpr int firstInputPhase = 1;
constexpr int secondInputPhase = 2;

bool IsOneOf(const HyxUnicodeString& operatorId, std::initializer_list<const char*> ids) {
  return std::any_of(ids.begin(), ids.end(), [&](const char* id) { return operatorId == id; });
}

bool MakesCopies(const HyxUnicodeString& operatorId) {
  return IsOneOf(operatorId, {Operator::CloneManager, Operator::TransfoManager, Operator::SmartBodyDuplicator});
}

bool IsKnownToLeaveAnomalies(const HyxUnicodeString& operatorId) {
  return IsOneOf(operatorId,
                 {Operator::ShellUnfold, Operator::SolidDraft, Operator::FillBoundary, Operator::ShellUnfoldTransfer});
}

// For an operator that is known to leave anomalies: whether its parameters allow this one.
HyxVd_Anomaly_Type ClassifyLeft(const HyxVd_Anomaly& anomaly, const HyxUnicodeString& operatorId) {
  if (operatorId != Operator::SolidDraft) return HyxAnomalyLeftOpen;
  HyxVd_SetOfAnomalyTracker* const tracker = Manager::GetImplementation();
  HyxVd_SetOfAnomalies_DynamicFiltering* const filtering = tracker ? tracker->GetDynamicFiltering() : nullptr;
  const bool isAllowed = filtering && filtering->IsDynamicFilteringAuthorized(&anomaly);
  return isAllowed ? HyxAnomalyAuthorized : HyxAnomalyLeftOpen;
}

// For an anomaly unlike all that were met before.
HyxVd_Anomaly_Type ClassifyNew(const HyxVd_Anomaly& anomaly, const HyxUnicodeString& operatorId, bool isOnRoot) {
  if (operatorId == Operator::ManualCreation) return HyxAnomalyManual;
  if (Manager::IsAuthorizedAnomalyForOperator(operatorId.CastToCharPtr(), anomaly.GetAnomalyID()))
    return HyxAnomalyAuthorized;
  if (isOnRoot && !anomaly.GetMasterObject()->IsATypeOf(HyxBodyType)) return HyxAnomalyOnRoot;
  if (operatorId == Operator::TemporaryModelisation || Manager::IsInternalOperation()) return HyxAnomalyInternal;
  if (IsKnownToLeaveAnomalies(operatorId)) return ClassifyLeft(anomaly, operatorId);
  if (IsOneOf(operatorId, {Operator::VarOffsetInputBuild, Operator::Polygon})) return HyxAnomalyNotPertinent;
  return HyxAnomalyUnexplained;
}

HyxVd_Anomaly_Type Classify(const HyxVd_Anomaly& anomaly, const HyxQelHashTableOfAnomaly& known,
                            const HyxUnicodeString& operatorId) {
  const unsigned features = HyxVd_Anomaly::GetFeaturesOfAnomaly(&anomaly, HyxMasterIsLoaded | HyxMasterIsRoot);
  if (features & HyxMasterIsLoaded) return HyxAnomalyLoaded;
  if (known.LocatePartial(anomaly, HyxVd_Anomaly::OnSameKindLeftOpen) >= 0) return HyxAnomalyLeftOpen;
  const HyxVd_Anomaly* const alike = known.Get(known.LocatePartial(anomaly, HyxVd_Anomaly::OnSameKind));
  const bool isRepeated = alike && alike->GetAnomalyType() != HyxAnomalyInternal;
  if (isRepeated || MakesCopies(operatorId)) return HyxAnomalyRepeated;
  return ClassifyNew(anomaly, operatorId, features & HyxMasterIsRoot);
}

HyxVd_Anomaly_Type ClassifyInput(const HyxVd_Anomaly& anomaly) {
  const unsigned features =
      HyxVd_Anomaly::GetFeaturesOfAnomaly(&anomaly, HyxMasterIsLoaded | HyxObjectsAreLoaded | HyxObjectsAreTopology);
  const auto has = [&](unsigned wanted) { return (features & wanted) == wanted; };
  if (has(HyxMasterIsLoaded | HyxObjectsAreLoaded)) return HyxAnomalyLoaded;
  if (has(HyxObjectsAreLoaded | HyxObjectsAreTopology)) return HyxAnomalyFromLoaded;
  return Manager::IsInternalOperation() ? HyxAnomalyInternal : HyxAnomalyUnexplained;
}

// An anomaly of an internal operation is judged anew when it is met outside one.
bool IsOutdated(const HyxVd_Anomaly& stored) {
  return stored.GetAnomalyType() == HyxAnomalyInternal && !Manager::IsInternalOperation();
}

// While no operator has been registered.
Decision DecideWithoutOperator(HyxVd_Anomaly& anomaly, const HyxUnicodeString& operatorId) {
  int isFound = 0;
  Manager::Find(&anomaly, isFound);
  if (isFound) {
    const HyxVd_Anomaly* const stored = Manager::Locate(anomaly);
    if (!stored || !IsOutdated(*stored)) return {.isTolerated = true, .isKnown = true};
    Manager::Remove(&anomaly);
  }
  return {.isTolerated = Manager::AddAnomaly(&anomaly, operatorId) == 1};
}

void ChangeType(HyxVd_Anomaly& stored, HyxVd_Anomaly_Type type) {
  stored.AddRef();
  const HyxKeptAnomaly kept(&stored);
  Manager::Remove(&stored);
  stored.SetAnomalyType(type);
  Manager::GetHashTableOfAnomaly()->Insert(&stored);
}

// Operators have been registered, but none runs at the moment.
Decision DecideBetweenOperators(HyxVd_Anomaly& anomaly, const HyxUnicodeString& operatorId) {
  int isFound = 0;
  Manager::Find(&anomaly, isFound);
  HyxVd_Anomaly* const stored = isFound ? Manager::Locate(anomaly) : nullptr;
  if (!stored) return {.isTolerated = Manager::AddAnomaly(&anomaly, operatorId) == 1};
  Decision decision;
  if (!Manager::IsInContextOfSpecificService()) {
    decision.isTolerated = decision.isKnown = stored->GetAnomalyType() != HyxAnomalyUnclassified;
  } else if (IsOutdated(*stored)) {
    ChangeType(*stored, ClassifyLeft(*stored, operatorId));
  } else {
    decision.isTolerated = decision.isKnown = stored->GetAnomalyType() == HyxAnomalyLoaded;
  }
  anomaly.SetAnomalyType(stored->GetAnomalyType());
  return decision;
}

Decision DecideOnResult(HyxVd_Anomaly& anomaly, const HyxUnicodeString& operatorId, int inputPhase) {
  int isFound = 0;
  Manager::Find(&anomaly, isFound);
  const HyxVd_Anomaly_Type type = anomaly.GetAnomalyType();
  if (inputPhase >= firstInputPhase) {
    return {.isTolerated = isFound != 0, .isKnown = isFound && type == HyxAnomalyUnexplained};
  }
  if (isFound) return {.isTolerated = true, .isKnown = type == HyxAnomalyUnclassified};
  return {.isTolerated = type != HyxAnomalyLeftOpen && Manager::AddAnomaly(&anomaly, operatorId) == 1};
}

Decision DecideOnInput(HyxVd_Anomaly& anomaly) {
  int isFound = 0;
  const bool isNew = Manager::Insert(&anomaly, isFound) == 1;
  const HyxVd_Anomaly_Type type = anomaly.GetAnomalyType();
  const bool isExplained = (type >= HyxAnomalyLeftOpen && type <= HyxAnomalyInternal) || type == HyxAnomalyAuthorized;
  return {.isTolerated = true, .isKnown = isFound || (isNew && isExplained)};
}

// In the middle of an operator's work, whatever it leaves is tolerated.
Decision DecideOnIntermediateResult(HyxVd_Anomaly& anomaly) {
  if (Manager::Locate(anomaly)) return {.isTolerated = true, .isKnown = true};
  anomaly.SetAnomalyType(HyxAnomalyInternal);
  int isFound = 0;
  Manager::Insert(&anomaly, isFound);
  return {.isTolerated = true};
}

Decision DecideWithinOperator(HyxVd_Anomaly& anomaly, const HyxUnicodeString& operatorId) {
  const int inputPhase = Manager::IsCheckInput();
  if (Manager::IsCheckResultBody()) return DecideOnResult(anomaly, operatorId, inputPhase);
  if (inputPhase == firstInputPhase) return DecideOnInput(anomaly);
  if (inputPhase > secondInputPhase) return {};
  return DecideOnIntermediateResult(anomaly);
}

bool WritesReports() {
  const HyxSettings& settings = HyxSettings::Get();
  return settings.HyxVd_SetOfAnomalyManagerDump || settings.HyxVd_SetOfAnomalyManagerLocalDump;
}

}

int HyxVd_SetOfAnomalyManager::AddAnomaly(HyxVd_Anomaly* anomaly, const HyxUnicodeString& operatorId) {
  HyxQelHashTableOfAnomaly& known = HyxRequired(GetHashTableOfAnomaly());
  const HyxVd_Anomaly_Type type = Classify(HyxRequired(anomaly), known, operatorId);
  anomaly->SetAnomalyType(type);
  return known.Insert(anomaly) == 1 && type != HyxAnomalyUnexplained && type != HyxAnomalyLeftOpen;
}

int HyxVd_SetOfAnomalyManager::Insert(HyxVd_Anomaly* anomaly, int& isFound) {
  isFound = 0;
  HyxQelHashTableOfAnomaly* const known = GetHashTableOfAnomaly();
  if (!anomaly || !known) return 0;
  const HyxVd_Anomaly* const stored = known->Locate(*anomaly);
  isFound = stored != nullptr;
  if (anomaly->GetAnomalyType() != HyxAnomalyInternal)
    anomaly->SetAnomalyType(stored ? stored->GetAnomalyType() : ClassifyInput(*anomaly));
  if (!stored) known->Insert(anomaly);
  HyxVd_SetOfAnomalyTracker* const tracker = GetImplementation();
  HyxQelHashTableOfAnomaly* const tracked = tracker ? tracker->GetHashTableOfAnomaly() : nullptr;
  return tracked ? tracked->Insert(anomaly) : 0;
}

void HyxVd_SetOfAnomalyManager::SetCurrentAnomaly(HyxVd_Anomaly* anomaly) {
  if (anomaly) anomaly->AddRef();
  _currentAnomaly.reset(anomaly);
}

int HyxVd_SetOfAnomalyManager::RunSingle() {
  if (!_currentAnomaly) return 0;
  const HyxKeptAnomaly anomaly(_currentAnomaly.get());
  anomaly->AddRef();
  const HyxUnicodeString operatorId = _operatorId ? *_operatorId : HyxUnicodeString();
  const HyxQelObject* const master = anomaly->GetMasterObject();
  Prepare(master ? master->GetContainer(0, HyxQelExplicit) : nullptr);

  Decision decision;
  if (!AtLeastOneRunOperator()) decision = DecideWithoutOperator(*anomaly, operatorId);
  else if (!IsInContextOfRunOperator()) decision = DecideBetweenOperators(*anomaly, operatorId);
  if (IsInContextOfRunOperator()) {
    const Decision within = DecideWithinOperator(*anomaly, operatorId);
    decision.isTolerated |= within.isTolerated;
    decision.isKnown |= within.isKnown;
  }
  if (WritesReports() && !decision.isKnown) ReportAnomaly(GetQelOperator(), operatorId, anomaly.get());
  return decision.isTolerated;
}

unsigned char HyxVd_SetOfAnomalyManager::IsAuthorizedAnomalyForOperator(const char* operatorId,
                                                                        const HyxUnicodeString& anomalyId) {
  const HyxUnicodeString id(&HyxRequired(operatorId));
  const auto rows = HyxVd_CheckupTables::AuthorizedByOperator;
  return std::any_of(rows.begin(), rows.end(), [&](const auto& row) {
    return id == row.operatorId && std::ranges::count(row.anomalyIds, anomalyId) > 0;
  });
}
