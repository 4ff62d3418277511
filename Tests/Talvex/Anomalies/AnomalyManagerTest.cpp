#include "../InNewProcess.h"
#include "../Operators/Probe.h"
#include "Anomalies.h"
#include "HyxVd_AuthorizedAnomaliesForQelOperator.h"
#include "HyxVd_CHECKUP.h"
#include "HyxVd_SetOfAnomalies_DynamicFiltering.h"
#include "HyxVd_SetOfAnomalyManager.h"
#include <sstream>

namespace {

typedef HyxVd_SetOfAnomalyManager Manager;

const std::initializer_list<WithVariables::Variable> hardHarness = {{"Ybo_LOG_NAME", "Case"},
                                                                    {"Ybo_HardTreatment", "Other,HyxVd_CHECKUP"}};

// Stands for that of the topology library.
class Tracker : public HyxVd_SetOfAnomalyTracker {
public:
  ~Tracker() override { ++deleted; }

  void SetInputBodies(const HyxListPtrHyxBody&) override {}
  void SetResultBody(HyxBody*) override {}
  void SetQelOperator(HyxQelOperator*, unsigned char) override {}
  HyxQelOperator* GetQelOperator() override { return nullptr; }
  HyxVd_SetOfAnomalies_DynamicFiltering* GetDynamicFiltering() override { return filtering.get(); }
  int Find(HyxVd_Anomaly* anomaly, int& isFound) override {
    const int position = known.LocateReturnPos(*anomaly);
    isFound = position >= 0;
    return position;
  }
  int Run() override { return run(); }
  unsigned char IsInContextOfRunOperator() override { return isRunning; }
  void ReInitLocalContext(HyxQelOperator*) override {}
  short IsCheckInput() override { return inputPhase; }
  unsigned char IsCheckResultBody() override { return checksResult; }
  unsigned CheckInput() override { return 0; }
  HyxQelHashTableOfAnomaly* GetHashTableOfAnomaly() override { return &known; }
  void EnableCleanerCheck(unsigned char) override {}
  unsigned char IsCleanerCheckAsked() override { return 0; }
  unsigned char IsClosedConfig() override { return 0; }

  static inline int deleted = 0;
  bool isRunning = false, checksResult = false;
  short inputPhase = 0;
  std::function<int()> run;
  std::unique_ptr<HyxVd_SetOfAnomalies_DynamicFiltering> filtering;
  HyxQelHashTableOfAnomaly known{1};
};

// Answers whether the manager tolerates the anomaly, which a checkup for that operator has met.
int IsTolerated(const HyxKeptAnomaly& anomaly, const char* operatorId) {
  const HyxUnicodeString id(operatorId);
  Manager::SetCurrentAnomaly(anomaly.get());
  Manager::SetOperatorId(&id);
  const int answer = Manager::RunSingle();
  Manager::SetCurrentAnomaly(nullptr);
  Manager::SetOperatorId(nullptr);
  return answer;
}

// An object that another one refers to.
Node* Used(Model& model, unsigned type = HyxEdgeCurveType) {
  Node* const node = model.Add(type);
  model.Add()->LinkTo(node);
  return node;
}

// Forgets all anomalies.
void StartAnew() {
  const Manager manager;
  Manager::ReInitGlobalContext(&manager);
}

}

TEST(AnomalyManager, IsNotActiveWithoutTheHarness) {
  EXPECT_FALSE(Manager::IsActive());
  Manager::SetInternalOperation(1);
  EXPECT_FALSE(Manager::IsInternalOperation());
}

TEST(AnomalyManager, IsActiveOnlyWhenTheHarnessTreatsTheCheckupHard) {
  InNewProcess(hardHarness, [] { EXPECT_TRUE(Manager::IsActive()); });
  const WithVariables::Variable exceptions[] = {
      {"HyxVd_CHECKUP", "xNULL"}, {"HyxVd_PotDeVinOldBehavior", ""}, {"Ybo_HardTreatment", "HyxVd_CHECKUP2"}};
  for (const auto& exception : exceptions) {
    InNewProcess({{"Ybo_LOG_NAME", "Case"}, {"Ybo_HardTreatment", "HyxVd_CHECKUP"}, exception},
                 [] { EXPECT_FALSE(Manager::IsActive()); });
  }
}

TEST(AnomalyManager, FindsOutWhereAnAnomalyComesFrom) {
  InNewProcess(hardHarness, [] {
    Model model;
    Node *const edge = Used(model), *const loaded = Used(model), *const root = model.Add();
    Node* const rootBody = model.Add(HyxBodyType);
    loaded->SetStartUnstream();
    const struct {
      const char* name;
      const char* operatorId;
      Node* master;
      HyxVd_Anomaly_Type type;
      bool isTolerated;
      bool isInternalOperation = false;
    } cases[] = {
        {"loaded object", "Any", loaded, HyxAnomalyLoaded, true},
        {"operator of the table", "FaceOperator", edge, HyxAnomalyAuthorized, true},
        {"another operator", "Any", edge, HyxAnomalyUnexplained, false},
        {"copy", "HyxCloneManager", edge, HyxAnomalyRepeated, true},
        {"made by hand", "MANUAL_CREATION", edge, HyxAnomalyManual, true},
        {"root", "Any", root, HyxAnomalyOnRoot, true},
        {"root that is a body", "Any", rootBody, HyxAnomalyUnexplained, false},
        {"temporary model", "TEMPORARY_MODELISATION", edge, HyxAnomalyInternal, true},
        {"internal operation", "Any", edge, HyxAnomalyInternal, true, true},
        {"operator that is known for it", "HyxTopFrFShellUnfold", edge, HyxAnomalyLeftOpen, false},
        {"draft without parameters", "DynSolidDraft", edge, HyxAnomalyLeftOpen, false},
        {"operator without meaning", "HyxPolygon", edge, HyxAnomalyNotPertinent, true},
    };
    for (const auto& c : cases) {
      SCOPED_TRACE(c.name);
      StartAnew();
      Manager::SetInternalOperation(c.isInternalOperation);
      const HyxKeptAnomaly anomaly = Anomaly("Edge", "ConfusionOnGeometry", c.master);
      EXPECT_EQ(IsTolerated(anomaly, c.operatorId), c.isTolerated);
      EXPECT_EQ(anomaly->GetAnomalyType(), c.type);
      // The second time it is known, unless the internal operation that explained it is over.
      Manager::SetInternalOperation(0);
      const bool isJudgedAnew = c.type == HyxAnomalyInternal;
      EXPECT_EQ(IsTolerated(Anomaly("Edge", "ConfusionOnGeometry", c.master), "Any"), !isJudgedAnew);
    }
  });
}

TEST(AnomalyManager, KnowsAnAnomalyAgainOnACopyOfItsObject) {
  InNewProcess(hardHarness, [] {
    Model model;
    const auto typeOnCopy = [&](const char* operatorId) {
      StartAnew();
      IsTolerated(Anomaly("Edge", "ConfusionOnGeometry", Used(model)), operatorId);
      const HyxKeptAnomaly onCopy = Anomaly("Edge", "ConfusionOnGeometry", Used(model));
      IsTolerated(onCopy, "Any");
      return onCopy->GetAnomalyType();
    };
    EXPECT_EQ(typeOnCopy("Any"), HyxAnomalyRepeated);
    EXPECT_EQ(typeOnCopy("HyxTopFrFShellUnfold"), HyxAnomalyLeftOpen);
    EXPECT_EQ(typeOnCopy("TEMPORARY_MODELISATION"), HyxAnomalyUnexplained);
  });
}

TEST(AnomalyManager, FollowsThePhasesOfATracker) {
  InNewProcess(hardHarness, [] {
    Model model;
    const struct {
      const char* name;
      bool isRunning;
      short inputPhase;
      bool checksResult;
      HyxVd_Anomaly_Type type;
      bool isTolerated;
      bool isToleratedAgain;
    } cases[] = {
        {"between operators", false, 0, false, HyxAnomalyUnexplained, false, true},
        {"in the middle of the work", true, 0, false, HyxAnomalyInternal, true, true},
        {"result", true, 0, true, HyxAnomalyUnexplained, false, false},
        {"inputs", true, 1, false, HyxAnomalyUnexplained, true, true},
        {"result with its inputs", true, 1, true, HyxAnomalyUnclassified, false, false},
        {"after the inputs", true, 2, false, HyxAnomalyInternal, true, true},
        {"later", true, 3, false, HyxAnomalyUnclassified, false, false},
    };
    for (const auto& c : cases) {
      SCOPED_TRACE(c.name);
      StartAnew();
      Manager::Prepare(model.factory);
      Tracker* const tracker = new Tracker;
      Manager::SetImplementation(tracker);
      Manager::SetQelOperator(nullptr, 0);
      tracker->isRunning = c.isRunning;
      tracker->inputPhase = c.inputPhase;
      tracker->checksResult = c.checksResult;
      Node *const edge = Used(model), *const vertex = Used(model);
      const HyxKeptAnomaly anomaly = Anomaly("Edge", "ConfusionOnGeometry", edge, {vertex});
      EXPECT_EQ(IsTolerated(anomaly, "Any"), c.isTolerated);
      EXPECT_EQ(anomaly->GetAnomalyType(), c.type);
      EXPECT_EQ(IsTolerated(Anomaly("Edge", "ConfusionOnGeometry", edge, {vertex}), "Any"), c.isToleratedAgain);
    }
  });
}

TEST(AnomalyManager, IsNamedInTheSummaryOfACheckupOfAResultWithItsInputs) {
  InNewProcess(hardHarness, [] {
    Tracker* const tracker = new Tracker;
    Manager::SetImplementation(tracker);
    const auto summary = [] {
      HyxVd_CHECKUP checkup("", 0);
      checkup.InitCheckUp(nullptr, HyxVd_CHECKUP::Errors);
      std::ostringstream text;
      checkup.DumpStream(text);
      return text.str();
    };
    const std::string blankLine = "   |" + std::string(62, ' ') + "\n";
    const std::string note =
        blankLine + "   |     ______   Filtering Objections Tool Activated   ______      \n" + blankLine;
    tracker->checksResult = true;
    EXPECT_EQ(summary().find("Filtering"), std::string::npos);
    tracker->inputPhase = 1;
    EXPECT_NE(summary().find("events \n" + note + "   +---"), std::string::npos) << summary();
  });
}

TEST(AnomalyManager, AsksTheTrackerWhatTheParametersOfADraftAllow) {
  InNewProcess(hardHarness, [] {
    Model model;
    struct Previewing : HyxExtGeoOperator {
      using HyxExtGeoOperator::HyxExtGeoOperator;
      void GetParametersForDynFilteringOfAnomalies(HyxVd_AuthorizedAnomaliesForQelOperator* parameters) override {
        parameters->Activate_PreviewParameter(1);
        parameters->Set_PreviewParameter(1);
      }
    };
    struct Draft : HyxQelOperator {
      Draft() : HyxQelOperator(nullptr, new Previewing(this)) { SetOperatorId("DynSolidDraft"); }
    } draft;
    Manager::Prepare(model.factory);
    Tracker* const tracker = new Tracker;
    tracker->filtering.reset(HyxVd_SetOfAnomalies_DynamicFiltering::HyxCreate_SetOfAnomalies_DynamicFiltering(&draft));
    Manager::SetImplementation(tracker);
    const HyxKeptAnomaly confusion = Anomaly("Edge", "ConfusionOnGeometry", Used(model));
    EXPECT_TRUE(IsTolerated(confusion, "DynSolidDraft"));
    EXPECT_EQ(confusion->GetAnomalyType(), HyxAnomalyAuthorized);
    EXPECT_FALSE(IsTolerated(Anomaly("Geometry", "Gap", Used(model)), "DynSolidDraft"));
    StartAnew();   // the operator ends before the process does
  });
}

TEST(AnomalyManager, ForgetsAllWhenItMeetsAnotherFactoryAlsoWhileTheTrackerIsAtWork) {
  InNewProcess(hardHarness, [] {
    Model first, second;
    Node* const edge = Used(first);
    IsTolerated(Anomaly("Edge", "ConfusionOnGeometry", edge), "Any");
    EXPECT_EQ(Manager::GetFactory(), first.factory);
    EXPECT_EQ(Manager::Run(), -1);
    EXPECT_TRUE(Manager::IsCleanerCheckAsked());

    Tracker* const tracker = new Tracker;
    tracker->run = [&] {
      Manager::Prepare(second.factory);
      EXPECT_EQ(Manager::GetImplementation(), nullptr);
      return Tracker::deleted;   // the tracker owns this function
    };
    Manager::SetImplementation(tracker);
    EXPECT_EQ(Manager::Run(), 0);
    EXPECT_EQ(Tracker::deleted, 1);
    EXPECT_EQ(Manager::GetHashTableOfAnomaly()->Size(), 0);
    EXPECT_EQ(Manager::GetFactory(), second.factory);
    second.Close();
    EXPECT_EQ(Manager::GetFactory(), nullptr);
    EXPECT_EQ(Manager::CleanAtExit() + Manager::CleanAtExit(), 0);
  });
}
