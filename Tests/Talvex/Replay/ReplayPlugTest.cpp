#include "HyxMathDebug.h"
#include "HyxQelReplayPlug.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Replay/RecordedOperators.h"
#include "TestReplay.h"

namespace {

// Gives an operator half of its input.
struct Half : HyxQelReplayPlug {
  int RunOperator(HyxQelOperator* op, HyxQelOutput& output) override {
    static_cast<Doubler*>(op)->input /= 2;
    return HyxQelReplayPlug::RunOperator(op, output);
  }
};

// An extension that finds fault with all inputs.
struct Strict : HyxExtGeoOperator {
  using HyxExtGeoOperator::HyxExtGeoOperator;
  HyxQelOperator::HyxCheckDiagnostic CheckInputExt(HyxQelOutput&) override { return HyxQelOperator::CheckError; }
};
struct StrictDoubler : Doubler {
  explicit StrictDoubler(int input) : Doubler(input, new Strict(this)) {}
};

HyxQelOperator::HyxCheckDiagnostic CheckInput(HyxQelOperator& op) {
  return HyxExtQelReplay::CheckInputOperator(&op, HyxQelOutput::GetYbo());
}

}

TEST(ReplayPlug, TakesOverTheStepsOfAReplay) {
  InNewProcess({{"QelTest_HyxQelReplayPlugSharedLib", "Harness"}, {"QelTest_HyxQelReplayPlug", "MakeHalf"}}, [] {
    HyxDeclareFunction("Harness", "MakeHalf",
                       reinterpret_cast<LibraryFunction>(+[]() -> HyxQelReplayPlug* { return new Half; }));
    const HyxKept<TestReplay> replay(new TestReplay);
    auto* const op = new StrictDoubler(8);
    replay->SetQelOperator(op);
    EXPECT_EQ(CheckInput(*op), HyxQelOperator::CheckOK) << "asks the operator itself";
    int result;
    EXPECT_EQ(replay->Run(HyxQelOutput::GetYbo(), result, nullptr, 0), S_OK);
    EXPECT_EQ(op->output, 8);
  });
  StrictDoubler strict(8);
  EXPECT_EQ(CheckInput(strict), HyxQelOperator::CheckError) << "without a plug";
}

TEST(ReplayPlug, NeedsBothItsVariablesAndItsFunction) {
  HyxDeclareFunction("Harness", "MakeNone",
                     reinterpret_cast<LibraryFunction>(+[]() -> HyxQelReplayPlug* { return {}; }));
  for (const auto& [library, entry] : {std::pair("Harness", ""), {"", "MakeNone"}, {"Harness", "MakeNone"}}) {
    const WithVariables environment(
        {{"QelTest_HyxQelReplayPlugSharedLib", library}, {"QelTest_HyxQelReplayPlug", entry}});
    EXPECT_EQ(GetHyxQelReplayPlug(), nullptr) << library << " " << entry;
  }
  HyxDeclareFunction("Harness", "MakeNone", nullptr);
}

TEST(ReplayPlug, KnowsTheScenarioOfTheHarness) {
  EXPECT_EQ(HyxQelReplayPlug::GetCurrentScenario(), nullptr);
  HyxMathYbo::_ScenarioValid = 1;
  HyxMathYbo::_ScenarioName = HyxUnicodeString(std::string(300, 'x'));
  EXPECT_EQ(HyxQelReplayPlug::GetCurrentScenario(), std::string(255, 'x'));
  HyxMathYbo::_ScenarioValid = 0;
  HyxMathYbo::_ScenarioName = "";
}
