#include "../Capture.h"
#include "../InNewProcess.h"
#include "../Operators/Probe.h"
#include "Anomalies.h"
#include "HarnessFolder.h"
#include "HyxVd_SetOfAnomalyManager.h"

namespace {

typedef HyxVd_SetOfAnomalyManager Manager;

const std::initializer_list<WithVariables::Variable> reportingHarness = {{"Ybo_LOG_NAME", "Case"},
                                                                         {"Ybo_FW_NAME", "Frame"},
                                                                         {"HyxVd_SetOfAnomalyManagerDump", ""},
                                                                         {"HyxVd_SetOfAnomalyManagerLocalDump", ""}};

}

TEST(AnomalyReports, ListNewAnomaliesInAFileForAllProcessesAndInOneForThisProcess) {
  InNewProcess(reportingHarness, [] {
    const HarnessFolder folder;
    folder.Write("Bilan.txt", "left by a former process\n");
    Model model;
    Node* const master = model.Add();
    Node* const other = model.Add();
    Probe op([] { return 0; }, "Sew");
    const HyxKeptAnomaly anomaly =
        Anomaly("Geometry", "Gap", master, std::vector<HyxQelObject*>(10, other), {"0.5", "mm"});
    anomaly->SetAnomalyType(HyxAnomalyUnexplained);
    Manager::ReportAnomaly(&op, "Check", anomaly.get());
    HyxMathYbo::_ScenarioValid = 1;
    HyxMathYbo::_ScenarioName = "Night";
    Manager::ReportAnomaly(nullptr, "Check", Anomaly("Geometry", "Gap", master).get());

    const std::string lines =
        "Frame,Case,-,Sew,Check,Geometry.Gap,UnDef,Geometry_1,"
        "Geometry_2,Geometry_2,Geometry_2,Geometry_2,Geometry_2,Geometry_2,Geometry_2,Geometry_2,0.5,mm,,,,,,,\n"
        "Frame,Case,Night,NullOperatorId,Check,Geometry.Gap,Unknown,Geometry_1,"
        "NullObject,NullObject,NullObject,NullObject,NullObject,NullObject,NullObject,NullObject,"
        ",,,,,,,,\n";
    const std::string blanks(28, ' ');
    const std::string heading =
        "Fwk_Name,Ybo_Name,Scenario_Name,OpertorID,OpIDCheckUp,PotDeVinID,PotDeVinType,PotDeVinMasterObj" + blanks +
        ",PotDeVinSubObj1,PotDeVinSubObj2,PotDeVinSubObj3,PotDeVinSubObj4,PotDeVinSubObj5,PotDeVinSubObj6,"
        "PotDeVinSubObj7,PotDeVinSubObj8" +
        blanks + ",Value1,Value2,Value3,Value4,Value5,Value6,Value7,Value8\n";
    EXPECT_EQ(folder.Read("Bilan_FilteredPotDeVin.txt"), heading + lines);
    EXPECT_EQ(folder.Read("Bilan.txt"), lines);
  });
}

TEST(AnomalyReports, ListAllThatIsRememberedAndTheCasesOfAnAuthorisation) {
  InNewProcess(reportingHarness, [] {
    const HarnessFolder folder;
    Model model;
    Node *const master = model.Add(), *const other = model.Add();
    Manager::ReportAllAnomalies();
    EXPECT_EQ(folder.Read("Bilan_AllPotDeVin.txt"), "");
    Manager::InitHashTable();
    Manager::AddAnomaly(Anomaly("Geometry", "Gap", master, {other}).get(), "Any");
    Manager::ReportAllAnomalies();
    EXPECT_EQ(folder.Read("Bilan_AllPotDeVin.txt"),
              "Fwk_Name,Ybo_Name,Scenario_Name,PotDeVinID,PotDeVinType,PotDeVinMasterObj" + std::string(25, ' ') +
                  ",PotDeVinSubObj1,PotDeVinSubObj2,PotDeVinSubObj3,PotDeVinSubObj4,PotDeVinSubObj5,PotDeVinSubObj6,"
                  "PotDeVinSubObj7,PotDeVinSubObj8\nFrame,Case,-,Geometry.Gap,OLK,Geometry_1,Geometry_2,\n");

    Manager::ReportAuthorizedFile("Geometry", "Gap");
    Manager::ReportAuthorizedFile("../Geometry", "Gap");
    HyxMathYbo::_ScenarioValid = 1;
    HyxMathYbo::_ScenarioName = "Night";
    Manager::ReportAuthorizedFile("Geometry", "Gap");
    EXPECT_EQ(folder.Read("Authorized/Geometry.Gap_New.txt"), "Case-,\nCase/Night\n");
    EXPECT_EQ(folder.Read("Geometry.Gap_New.txt"), "");
  });
}

TEST(AnomalyReports, SayWhenThereIsNoFolder) {
  InNewProcess(reportingHarness, [] {
    Model model;
    Capture output(HyxQelOutput::GetOut());
    const char* const noFolder = "Error, expects that Zud_Ybo_TMP has been valuated to a directory \n";
    Manager::ReportAnomaly(nullptr, "Check", Anomaly("Geometry", "Gap", model.Add()).get());
    EXPECT_EQ(output.Take(), noFolder);

    // Authorisations aren't kept among temporary files.
    const WithVariables temporary{{"Zud_Ybo_TMP", testing::TempDir().c_str()}};
    Manager::ReportAuthorizedFile("Geometry", "Gap");
    EXPECT_EQ(output.Take(), noFolder);
  });
}
