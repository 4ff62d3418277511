// Which checks of a replayed run count.
#include "HyxMathStream.h"
#include "HyxQelContainer.h"
#include "HyxQelContainerFunctions.h"
#include "HyxQelDb_Common.h"
#include "HyxQelStream.h"
#include "Talvex/Anomalies/HarnessFolder.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Operators/Probe.h"
#include "Talvex/Replay/TextBesideRecord.h"
#include "TemporaryFolder.h"
#include "TestReplay.h"
#include <gtest/gtest.h>

namespace {

HyxKept<TestReplay> ReplayOf(const char* name, HyxGeoFactory* factory = nullptr) {
  HyxKept<TestReplay> replay(new TestReplay);
  replay->SetQelOperator(new Probe([] { return 0; }, name, factory));
  return replay;
}

// A stream whose record has a set of its own.
struct CompositeStream {
  CompositeStream() { stream.GetImpl()->SetUnderCompositeManagement(set.get(), record.get()); }

  void Write(const HyxUnicodeString& name, const char* text) const {
    auto* const written = new HyxMathStream(new HyxMathStreamImpl);
    written->GetImpl()->WriteText(text);
    set->SetDataLink(name, name + ".txt", new HyxechDataHyxMathStream(written, name + ".txt"), nullptr);
  }

  const HyxKept<HyxechSet> set{new HyxechSet("set")};
  const HyxKept<HyxechAttribute> record{new HyxechAttribute("Run")};
  HyxQelStream stream;
};

}

TEST(ReplaySteps, AreFilteredByTheRuntimeViewBelowALevel) {
  const TemporaryFolder view;
  std::filesystem::create_directories(view.In("code/HyxTalvex"));
  std::ofstream(view.In("code/HyxTalvex/Run.Throw.Exclude.Asynchronous.QelReplay.txt"))
      << "Fillet\r\n\nChamfer=0\nDraft=-1\nSweep = \nShell=3";
  const WithVariables variables({{"HyxRuntimeView", view.path.c_str()}});
  HyxReplaySteps::Asynchronous_AtExit();
  std::ostringstream text;
  HyxQelOutput output(&text);
  // Without a configuration the level is -1.
  const struct {
    const char* op;
    int counts;
  } cases[] = {{"Fillet", 0}, {"Chamfer", 1}, {"Draft", 1}, {"Shell", 0}, {"Other", 1}, {nullptr, 1}};
  for (const auto& [op, counts] : cases) {
    const HyxKept<TestReplay> replay = ReplayOf(op);
    EXPECT_EQ(replay->Asynchronous_AvailableStep("Run.Throw", output), counts) << (op ? op : "nameless");
    EXPECT_EQ(replay->Asynchronous_AvailableStep("Load.Throw", output), 1);
  }
  EXPECT_NE(text.str().find("Run.Throw is filtered by the runtime view for Shell with current soft Level -1 < 3\n"),
            std::string::npos);
  HyxReplaySteps::Asynchronous_AtExit();
}

TEST(ReplaySteps, AreFilteredByTheTextBesideTheRecord) {
  const WithVariables variables({{"TraskOS_Runtime", "win_b64"}});
  const CompositeStream composite;
  composite.Write("Run_Asynchronous", "A=*\r\nB=ExcludeOs=linux_b64|win_b64 \r\nC=ExcludeOs=win,levelQel=Open\r\n"
                                      "D=Other=1,Filter=1\nE=Filter=*\n\nF\n=");
  const HyxKept<TestReplay> replay = ReplayOf("Fillet");
  EXPECT_EQ(replay->Asynchronous_Load(const_cast<HyxQelStream&>(composite.stream)), S_OK);
  HyxQelOutput none(nullptr);
  for (const auto& [step, counts] : {std::pair("A", 1), {"B", 0}, {"C", 1}, {"D", 0}, {"E", 1}, {"F", 1}})
    EXPECT_EQ(replay->Asynchronous_AvailableStep(step, none), counts) << step;
}

namespace {

struct WithoutSteps : HyxExtGeoOperator {
  using HyxExtGeoOperator::HyxExtGeoOperator;
  void HyxQelReplay_GetAsynchronous(HyxListValHyxUnicodeString&) override {}
};
struct Stepless : HyxQelOperator {
  Stepless() : HyxQelOperator(nullptr, new WithoutSteps(this)) {}
};

}

TEST(ReplaySteps, StandBesideTheRecordForTheUserToFilter) {
  CompositeStream composite;
  Probe fillet;
  fillet.Extension();
  const auto save = [&](HyxQelOperator& op) {
    return HyxReplaySteps::Asynchronous_Save(&op, composite.stream, 999, 1, 0, nullptr);
  };
  const HyxKept<TestReplay> replay = ReplayOf("Fillet");
  Stepless stepless;
  EXPECT_EQ(save(stepless), S_FALSE);
  EXPECT_EQ(replay->Asynchronous_Load(composite.stream), S_OK) << "a record without text";

  for (int i = 0; i < 2; ++i) EXPECT_EQ(save(fillet), S_OK);
  const std::string text = TextBesideRecord(*composite.set, "Run_Asynchronous");
  EXPECT_EQ(text.substr(text.find('\n') + 1), "CheckInput.Factory=*\r\nRun.Throw=*\r\n");
  EXPECT_EQ(TextBesideRecord(*composite.set, "Run_2_Asynchronous"), text);
  EXPECT_TRUE(composite.record->HasValue("Run_Asynchronous"));
  EXPECT_EQ(replay->Asynchronous_Load(composite.stream), S_OK);
  HyxQelOutput none(nullptr);
  EXPECT_EQ(replay->Asynchronous_AvailableStep("Run.Throw", none), 1);
}

TEST(ReplaySteps, AreFilteredByTheSetting) {
  InNewProcess({{"HyxQelReplay_filtering", "CheckOutput.Extension=1,,Nonsense,CheckInput.Factory"}}, [] {
    Capture harness(HyxQelOutput::GetYbo());
    for (int i = 0; i < 2; ++i) EXPECT_EQ(HyxReplaySteps::HyxQelReplay_filtering(), 0x21u);
    EXPECT_EQ(harness.Take(), " <* HyxQelReplay_filtering : Unknownn asynchronous step Nonsense\n");
  });
  const HyxKept<TestReplay> replay = ReplayOf("Fillet");
  replay->AsynchronousFilter(0x1002);
  HyxQelOutput none(nullptr);
  const auto counts = [&](const HyxechMeta& step) { return replay->Asynchronous_AvailableStep(step.GetName(), none); };
  EXPECT_EQ(counts(HyxQelDb_Common::CheckInput_Factory()), 1);
  EXPECT_EQ(counts(HyxQelDb_Common::CheckOutput_Journal()), 0);
  EXPECT_EQ(counts(HyxQelDb_QelReplayExtended::ValidateOutput_CellTrackerData()), 0);
}

TEST(ReplaySteps, AreLoggedForTheHarness) {
  const HarnessFolder harness;
  HyxGeoFactory* const factory = HyxCreateQelContainer();
  const HyxKept<TestReplay> replay = ReplayOf("../Fillet", factory);
  HyxQelOutput none(nullptr);
  HyxQelOperator* const op = replay->GetQelOperator();
  EXPECT_EQ(HyxReplaySteps::Asynchronous_Add("Run.Throw", nullptr, none), 1);
  EXPECT_EQ(HyxReplaySteps::Asynchronous_Add("Run.Throw", op, none), 1);
  replay->Asynchronous_ToFilter("Run.Throw");
  EXPECT_EQ(HyxReplaySteps::Asynchronous_Add("Run.Throw", op, none), 1) << "no replay has loaded the factory";
  HyxQelContainer::GetContainer(factory, HyxQelImplicit)->SetExtQelReplay(replay.get());
  EXPECT_EQ(HyxReplaySteps::Asynchronous_Add("Run.Throw", op, none), 0);
  replay->Close();

  const std::string text = harness.Read("HyxQelReplay.Asynchronous/Run.Throw/.._Fillet.csv");
  const std::string row = ",,../Fillet,Run.Throw,, -1, Run.Throw, ";
  EXPECT_EQ(text, " Framework, YboName, iOperatorId, Step, Scenario, SoftLevel, ControlStep, isFiltered  \n" + row +
                      "0 ,\n" + row + "0 ,\n" + row + "1 ,\n");
  EXPECT_EQ(harness.Read("HyxQelReplay.Asynchronous/_/.._Fillet.csv"), text);
}
