// Records that are run again, and compared with what they hold.
#include "HyxCrvLimits.h"
#include "HyxCrvParam.h"
#include "HyxGuards.h"
#include "HyxMultipleRun.h"
#include "HyxQelDb_Common.h"
#include "HyxQelError.h"
#include "HyxSoftwareConfiguration.h"
#include "Talvex/Operators/Probe.h"
#include "Talvex/Replay/RecordedOperators.h"
#include "Talvex/Replay/Recording.h"
#include "Talvex/Replay/Records.h"
#include "Talvex/WithSetting.h"
#include "TestReplay.h"

namespace {

void DoNothing() {}
void FailNamed() { HyxTalvexInputError::Raise({HyxTalvexInputError::InvalidInput, "BadNumber"}, "number"); }
void FailOtherwise() { HyxTalvexInputError::Raise({HyxTalvexInputError::InvalidPointer, "BadPointer"}, "number"); }
void FailElsewhere() { (new HyxMathInputError("BadNumber", "HyxMathematics"))->Throw(); }

// Answers what the operation says on the output that it is given.
template <class Operation> std::string ToldBy(Operation operation) {
  std::ostringstream text;
  HyxQelOutput output(&text);
  operation(output);
  return text.str();
}

int StatusOf(const HyxechAttribute& report, const HyxechMeta& step) {
  int status = -2;
  report.GetInteger(step, status);
  return status;
}

}

TEST(ReplayedRun, IsComparedWithItsRecord) {
  const Loader loader("HyxLoadDoubler", Doubler::Load);
  const std::string onlyOne = "ValidateOutput = *Failed*\nRun is ok and saved as ko -> Reference != Result\n";
  const std::string otherError = "ValidateOutput = *Failed*\nResult Error != Reference Error\n";
  const std::string otherCatalog = "ValidateOutput = *Failed*\nResult error DIFFERENT FROM Reference error\n"
                                   "REFERENCE ERROR:   HyxTalvex\nRESULT ERROR:   HyxMathematics\n\n";
  const struct {
    const char* name;
    void (*recorded)();
    void (*replayed)();
    int input;
    bool isSame;
    std::string told, toldOfOldRecord;   // the end of it
  } cases[] = {
      {"same number", DoNothing, DoNothing, 3, true,
       "ValidateOutput =  Ybo.Validation=Okay SpecificOperator.Validation=Okay\n", ""},
      {"other number", DoNothing, DoNothing, 4, false,
       "ValidateOutput =  Ybo.Validation=Okay SpecificOperator.Validation=*Failed*\n", ""},
      {"same error", FailNamed, FailNamed, 3, true, "ValidateOutput = Okay\nResult Error = Reference Error\n",
       "ValidateOutput = Okay\nResult error = Reference error\n"},
      {"same error without a name", Fail, Fail, 3, true, "ValidateOutput = Okay\nResult Error = Reference Error\n",
       "ValidateOutput = Okay\nResult error = Reference error\n"},
      {"error that has got a text since", Fail, FailNamed, 3, true,
       "ValidateOutput = Okay\nResult Error = Reference Error\n",
       "ValidateOutput = Okay\nResult error = Reference error\n"},
      {"other error", FailNamed, FailOtherwise, 3, false, otherError, ""},
      {"error of another library", FailNamed, FailElsewhere, 3, false, otherError, otherCatalog},
      {"only recorded error", Fail, DoNothing, 3, false, onlyOne, onlyOne},
      {"only replayed error", DoNothing, Fail, 3, false, onlyOne, onlyOne},
  };
  for (const int headerLevel : {5, 6}) {
    for (const auto& [name, recorded, replayed, input, isSame, told, toldOfOldRecord] : cases) {
      SCOPED_TRACE(std::string(name) + " in header " + std::to_string(headerLevel));
      const WithSetting header(&HyxSettings::HyxQelReplayStreamHeader, headerLevel);
      Doubler op(3);
      op.duringRun = recorded;
      HyxQelStream stream;
      RecordedRun(op, stream);

      ReadRecord record(stream);
      HyxExtQelReplay& replay = *record.replay;
      const HyxKept<HyxechAttribute> report(new HyxechAttribute("report"));
      replay.SetFeedbackSteps(report.get());
      auto& again = static_cast<Doubler&>(record.Operator());
      again.input = input;
      again.duringRun = replayed;
      const bool isExpected = replayed == DoNothing || recorded != DoNothing;
      int result;
      unsigned errorNumber;
      const std::string run = ToldBy(
          [&](HyxQelOutput& output) { EXPECT_EQ(replay.Run(output, result, &errorNumber, 0) == S_OK, isExpected); });
      EXPECT_TRUE(run.starts_with(replayed == DoNothing ? "Run() is Okay with 0 as returned value.\n"
                                  : isExpected          ? "Run() is KO and saved as KO\n"
                                                        : "<** Run() failed due to : \n"))
          << run;
      EXPECT_EQ(errorNumber != 0, replayed != DoNothing && replayed != FailElsewhere);

      HyxExtQelReplay_ValidateOutputDiagType reason;
      const std::string validation = ToldBy(
          [&](HyxQelOutput& output) { EXPECT_EQ(replay.ValidateOutput(output, &reason), isSame ? S_OK : E_FAIL); });
      const bool isOldError = headerLevel == 5 && recorded != DoNothing;
      EXPECT_TRUE(isOldError ? validation == toldOfOldRecord : validation.ends_with(told)) << validation;
      EXPECT_EQ(reason, told == onlyOne ? HyxValidationOfErrorFailed : HyxValidationAsOperatorSays);
      EXPECT_EQ(StatusOf(*report, HyxQelDb_Common::ValidateOutput_Global()), !isSame);
      const bool hasError = recorded != DoNothing || replayed != DoNothing;
      EXPECT_EQ(StatusOf(*report, HyxQelDb_Common::ValidateOutput_ErrorReferential()), hasError ? !isSame : -2);
    }
  }
}

TEST(ReplayedRun, TakesTheInputsOfEachVariation) {
  const Loader loader("HyxLoadRepeatedDoubler", RepeatedDoubler::Load);
  struct Measure : HyxExtQelReplayRunMeasure {
    void Start(HyxQelOutput& output) override { output << "<"; }
    void Stop(HyxQelOutput& output) override { output << ">"; }
  } measure;
  RepeatedDoubler op(0);
  HyxQelStream streams[3];
  for (HyxQelStream& stream : streams) {
    ++op.input;
    RecordedRun(op, stream);
  }

  const auto run = [&](ReadRecord& record, bool isSingle, std::vector<int>& inputs) {
    auto& again = static_cast<Doubler&>(record.Operator());
    again.duringRun = [&] { inputs.push_back(again.input); };
    int result;
    return ToldBy([&](HyxQelOutput& output) {
      EXPECT_EQ(record.replay->RunReplay(output, isSingle, &measure, result, nullptr), S_OK);
    });
  };
  std::vector<int> inputs;
  {
    ReadRecord record(streams[2]);
    EXPECT_EQ(run(record, false, inputs), "<><><> 2 EXTENDED Run()  is Okay with 0 as last returned value.\n");
    EXPECT_EQ(inputs, std::vector({1, 2, 3}));
    EXPECT_EQ(record.replay->ValidateOutput(HyxQelOutput::GetYbo()), S_OK);
  }
  {
    ReadRecord record(streams[2]);
    inputs.clear();
    for (int i = 0; i < 3; ++i) run(record, true, inputs);
    EXPECT_EQ(inputs, std::vector({1, 2, 3}));
  }
  ReadRecord record(streams[2]);
  record.Operator().GetExtensible(true)->GetMultipleRun()->read[2].reset();
  inputs.clear();
  EXPECT_EQ(run(record, false, inputs), "<><>**WARNING** Extended 2 ! Run() due to dummy parameters.\n"
                                        " 2 EXTENDED Run()  is Okay with 0 as last returned value.\n");
  EXPECT_EQ(inputs, std::vector({1, 2}));
}

TEST(ReplayedRun, IsInterruptedWhereTheRecordedOneWas) {
  const Loader loader("HyxLoadDoubler", Doubler::Load);
  int asked = 0;
  const auto ask = [&asked](Doubler& op) {
    return [&] {
      for (asked = 1; asked <= 5; ++asked) op.GetExtensible(true)->SetProgress(asked, 5, true, "cut");
    };
  };
  Doubler op(3);
  op.EnableInterrupt([](int done, int) { return done == 2; });
  op.duringRun = ask(op);
  HyxQelStream stream;
  EXPECT_TRUE(RecordedRun(op, stream).error);
  const int interruptedAt = asked;

  ReadRecord record(stream);
  auto& again = static_cast<Doubler&>(record.Operator());
  again.duringRun = ask(again);
  int result;
  const std::string told =
      ToldBy([&](HyxQelOutput& output) { EXPECT_EQ(record.replay->Run(output, result, nullptr, 0), S_OK); });
  EXPECT_EQ(asked, interruptedAt);
  EXPECT_EQ(told, "Run() is KO and saved as KO\n"
                  "  <* BE CAREFULL (StochasticInterrupt) Unknown RC, see HyxQelInterruptProgress  \n");
  EXPECT_EQ(record.replay->ValidateOutput(HyxQelOutput::GetYbo()), S_OK);
}

namespace {

int ribQuestions = 0;     // of all ribs so far
std::set<int> ribStops;   // which of them are answered with stop

// Asks 100 questions of progress.
struct Ribs : Doubler {
  explicit Ribs(const char* question) : Doubler(1) {
    SetOperatorId("Ribs");
    duringRun = [this, question] {
      for (int i = 1; i <= 100; ++i) GetExtensible(true)->SetProgress(i, 100, true, question);
    };
  }
};

}

// An outer operator makes ribs twice. It goes on when the first ones are stopped.
TEST(ReplayedRun, IsInterruptedWhereItWasInsideAnotherRun) {
  const struct {
    std::set<int> stops;
    int first, second;   // the question that the replay of each is to stop at
  } cases[] = {{{150}, 0, 50}, {{30}, 30, 0}, {{30, 50}, 30, 20}};
  for (const auto& [stops, first, second] : cases)
    for (const char* const question : {"", "rib"})
      for (const int headerLevel : {5, 6}) {
        SCOPED_TRACE(testing::Message() << second << question << headerLevel);
        const WithSetting level(&HyxSettings::HyxQelReplayStreamHeader, headerLevel);
        const Loader loader("HyxLoadRibs", Doubler::Load);
        const Recording recording("2,All,Keep=Ribs");
        ribQuestions = 0;
        ribStops = stops;
        Doubler outer(1);
        outer.duringRun = [question] {
          for (int i = 0; i < 2; ++i) {
            Ribs ribs(question);
            ribs.EnableInterrupt([](int, int) { return ribStops.contains(++ribQuestions); });
            HyxIgnoringErrors([&] { ribs.Run(); });
          }
        };
        outer.Run();
        std::vector<int> triggers;
        for (const std::string& name : recording.folder.Names()) {
          HyxQelStream file(recording.folder.In(name).c_str(), HyxQelStreamRead);
          ReadRecord record(file);
          triggers.push_back(record.Operator().GetExtensible(true)->GetTrigger(question));
        }
        EXPECT_EQ(triggers, std::vector({first, second}));
      }
}

namespace {

// A replay that has doubts of its own about the inputs.
struct Doubting : TestReplay {
  HyxQelOperator::HyxCheckDiagnostic CheckInputBeforeRun(HyxQelOperator*, HyxQelOutput&) override {
    return HyxQelOperator::CheckWarning;
  }
};

struct Judge : Doubler {
  explicit Judge(HyxCheckDiagnostic diagnostic) : Doubler(1), diagnostic(diagnostic) {}
  HyxCheckDiagnostic CheckInput(HyxQelOutput&) override { return diagnostic; }
  HyxCheckDiagnostic CheckOutput(HyxQelOutput&) override {
    if (diagnostic == CheckWarning) Fail();
    return diagnostic;
  }
  const HyxCheckDiagnostic diagnostic;
};

}

TEST(ReplayedRun, IsCheckedBeforeAndAfter) {
  using enum HyxQelOperator::HyxCheckDiagnostic;
  const struct {
    const char* name;
    HyxExtQelReplay* replay;
    HyxQelOperator* op;
    HyxQelOperator::HyxCheckDiagnostic ofInput, ofOutput;
    const char *toldOfInput, *toldOfOutput;
    int inputStatus, outputStatus;
  } cases[] = {
      {"no operator", new TestReplay, nullptr, CheckError, CheckError,
       "<** CheckInput() failed due to undefined operator.\n", "<** CheckOutput() failed due to undefined operator.\n",
       -2, -2},
      {"good", new TestReplay, new Judge(CheckOK), CheckOK, CheckOK, "..Okayfor CheckInput()\n",
       "..Okayfor CheckOutput()\n", 0, 0},
      {"bad", new TestReplay, new Judge(CheckError), CheckError, CheckError, "<** KOfor CheckInput()\n",
       "<** KOfor CheckOutput()\n", 1, 1},
      {"doubts of the replay", new Doubting, new Judge(CheckOK), CheckWarning, CheckOK, "?? Warningfor CheckInput()\n",
       "..Okayfor CheckOutput()\n", 1, 0},
      {"error in a check", new TestReplay, new Judge(CheckWarning), CheckWarning, CheckError,
       "?? Warningfor CheckInput()\n", "<** CheckOutput() failed due to : \n", 1, -2},
  };
  for (const auto& row : cases) {
    SCOPED_TRACE(row.name);
    const HyxKept<HyxExtQelReplay> replay(row.replay);
    const HyxKept<HyxechAttribute> report(new HyxechAttribute("report"));
    replay->SetFeedbackSteps(report.get());
    replay->SetQelOperator(row.op);
    EXPECT_EQ(ToldBy([&](HyxQelOutput& output) { EXPECT_EQ(replay->CheckInput(output), row.ofInput); }),
              row.toldOfInput);
    const std::string told =
        ToldBy([&](HyxQelOutput& output) { EXPECT_EQ(replay->CheckOutput(output), row.ofOutput); });
    EXPECT_TRUE(told.starts_with(row.toldOfOutput)) << told;
    EXPECT_EQ(StatusOf(*report, HyxQelDb_Common::CheckInput_Global()), row.inputStatus);
    EXPECT_EQ(StatusOf(*report, HyxQelDb_Common::CheckOutput_Global()), row.outputStatus);
    replay->Close();
  }
}

TEST(ReplayedRun, IsNeverValidWithoutAReference) {
  const HyxKept<TestReplay> replay(new TestReplay);
  int result = 7;
  EXPECT_EQ(replay->Run(HyxQelOutput::GetYbo(), result, nullptr, 0), E_FAIL);
  replay->SetQelOperator(new Doubler(1));
  EXPECT_EQ(replay->Run(HyxQelOutput::GetYbo(), result, nullptr, 0), S_OK);
  EXPECT_EQ(ToldBy([&](HyxQelOutput& output) { EXPECT_EQ(replay->ValidateOutput(output), E_FAIL); }),
            "ValidateOutput = *Failed*\nThe record holds no results to compare with\n");
}

TEST(OperatorCopy, HasTheInputsAndTheLevelOfTheOriginal) {
  const HyxKept<HyxSoftwareConfiguration> level(GetQelSoftwareConfiguration(5900));
  DrapedLine model;
  HyxExtGeoOperator::SetConfig(model.op.get(), level.get(), 0);
  const HyxKept<HyxExtQelReplay> replay(HyxExtQelReplay::DuplicateQelOperator(model.op.get()));
  auto& copy = static_cast<Drape&>(*replay->GetQelOperator());
  EXPECT_NE(copy.GetFactory(), model.factory);
  EXPECT_EQ(GetQelLevel(copy.GetSoftwareConfiguration(), ""), 5900);
  copy.Run();
  model.op->Run();
  ASSERT_EQ(copy.results.size(), 2u);
  const auto middleOf = [](const Drape& op) {
    const auto& curve = static_cast<const HyxCurve&>(*op.results[1]);
    return curve.EvalPoint(HyxCrvParam(0.5, curve.GetLimits()));
  };
  EXPECT_EQ(middleOf(copy).DistanceTo(middleOf(*model.op)), 0);
  replay->Close();

  Probe unrecordable;
  EXPECT_EQ(ErrorOf([&] { HyxExtQelReplay::DuplicateQelOperator(&unrecordable); }), "HyxFatalError");
}

TEST(OperatorCopy, LeavesNoTraceInTheRecordOfSeveralRuns) {
  const Loader loader("HyxLoadRepeatedDoubler", RepeatedDoubler::Load);
  RepeatedDoubler op(1);
  HyxQelStream first, second;
  RecordedRun(op, first);
  op.input = 2;
  const HyxKept<HyxExtQelReplay> replay(HyxExtQelReplay::DuplicateQelOperator(&op));
  EXPECT_EQ(static_cast<Doubler&>(*replay->GetQelOperator()).input, 2);
  replay->Close();
  op.input = 3;
  RecordedRun(op, second);

  ReadRecord record(second);
  EXPECT_EQ(static_cast<Doubler&>(record.Operator()).input, 1);
  EXPECT_TRUE(record.Operator().GetExtensible(true)->NextRemaingMultipleRun(0));
  EXPECT_EQ(static_cast<Doubler&>(record.Operator()).input, 3);
}
