// An operator leaves a defect in the model, under the test harness.
#include "../Capture.h"
#include "../InNewProcess.h"
#include "../Model.h"
#include "HarnessFolder.h"
#include "HyxMacroPoint.h"
#include "HyxQelOperator.h"
#include "HyxVd_CHECKUP.h"
#include "HyxVd_SetOfAnomalyManager.h"

namespace {

// Gathers two points in a macro point, although they lie apart.
class Gather : public HyxQelOperator {
public:
  Gather(const char* name, Model& model) : HyxQelOperator(model.factory), _model(model) { SetOperatorId(name); }

private:
  int RunOperator() override {
    HyxMacroPoint* const gathered = _model.factory->CreateMacroPoint();
    // The points at 0.0 and 0.5 make the gap of 0.5 that the test finds again in the log row and
    // in the printed message.
    for (const double x : {0.0, 0.5}) gathered->Append(_model.Point(x));
    _model.Add()->LinkTo(gathered);
    gathered->IsQelKb()->CompletedFreeze(this);
    return 0;
  }

  Model& _model;
};

// Answers the keys of the errors that a checkup of the factory finds, each with a line end.
std::string ErrorsIn(HyxGeoFactory* factory) {
  HyxVd_CHECKUP checkup("", 0);
  checkup.Generate(HyxQelContainer::GetContainer(factory, HyxQelImplicit), HyxVd_CHECKUP::Errors,
                   HyxVd_CHECKUP::AllRoots);
  std::string keys;
  // A null list of reports reads as no errors, an empty string.
  if (const auto reports = checkup.GetReportOn(nullptr, HyxVd_CHECKUP::Errors))
    for (const HyxVdReport* report : *reports) keys += report->index + "\n";
  return keys;
}

}

TEST(DefectLeftByAnOperator, IsToleratedOnlyWhenTheOperatorMayLeaveIt) {
  // For each operator, origin is the column after the key in Bilan.txt, inLog the start of the
  // checkup's log file, and error what the run must raise. TopAssemble may leave the gap, so its
  // run answers 0, while TopSplit ends in SevereErrors.
  const struct {
    const char* operatorId;
    const char* origin;
    const char* inLog;
    unsigned error;
  } cases[] = {{"TopAssemble", "TopOpID_OpenAuth", "Geometry.Gap", 0},
               {"TopSplit", "UnDef", "Z.ERR__.Geometry.Gap", HyxVd_CHECKUP::SevereErrors}};
  for (const auto& [operatorId, origin, inLog, error] : cases) {
    SCOPED_TRACE(operatorId);
    // A process for each case keeps the variables, the settings read from them and the anomalies
    // already known out of the other case.
    InNewProcess({{"Ybo_LOG_NAME", "Case"},
                  {"Ybo_HardTreatment", "HyxVd_CHECKUP"},
                  {"HyxVd_SetOfAnomalyManagerLocalDump", ""},
                  {"HyxVd_NQel", "1"}},
                 [&] {
                   // Comes first, since its constructor sets the output folder before anything is
                   // logged, and so goes last, when the files have been read.
                   const HarnessFolder folder;
                   HyxVd_CHECKUP::YboCheckUpLog = HyxVd_CHECKUP::SettingsUnread;
                   Capture output(HyxQelOutput::GetOut());
                   Model model;
                   EXPECT_EQ(KeyOf([&] { Gather(operatorId, model).Run(); }), error);
                   EXPECT_EQ(folder.Read("Bilan.txt"),
                             std::string("-,Case,-,NullOperatorId,") + operatorId + ",Geometry.Gap," + origin +
                                 ",MacroPoint_1,NullObject,NullObject,NullObject,NullObject,NullObject,NullObject,"
                                 "NullObject,NullObject,0.5,,,,,,,,\n");
                   EXPECT_TRUE(folder.Read("HyxVd_CHECKUP").starts_with(inLog));
                   // Drops what the run printed, so that the next Take answers for CheckFactory
                   // alone.
                   output.Take();
                   // Now it is known, and so it is tolerated.
                   EXPECT_EQ(HyxVd_SetOfAnomalyManager::CheckFactory("Again"), 0);
                   EXPECT_TRUE(output.Take().ends_with("\n$$$ MacroPoint_1 has points that lie 0.5 apart\n\n"));

                   // The saved model must still have the defect: it is loaded into a factory of
                   // its own and checked afresh, without the operator.
                   std::ifstream saved(folder.Find(".NQel"), std::ios::binary);
                   HyxGeoFactory* const loaded = HyxLoadQelContainer(saved);
                   ASSERT_TRUE(loaded);
                   EXPECT_EQ(ErrorsIn(loaded), "Geometry.Gap\n");
                   HyxCloseQelContainer(loaded);
                 });
  }
}
