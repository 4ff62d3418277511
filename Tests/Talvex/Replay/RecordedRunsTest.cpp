/*
 * Runs operators with recording switched on by its options and looks at the files that this leaves
 * in a folder. Recording sets the options for a test, RunNested supplies operators inside each
 * other, and ContentsOf or NamesWithoutNumbers turns the files into something short to compare.
 * The tests cover which runs get a file and under which name, what the file holds after success,
 * failure or a crash, and that neither recording nor its failure changes the run. Some of them
 * need a new process, for environment variables or for a crash.
 */
#include "HyxRootSharedDataQel.h"
#include "HyxSoftwareConfiguration.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Replay/RecordedOperators.h"
#include "Talvex/Replay/Recording.h"
#include "Talvex/Replay/Records.h"
#include "Talvex/WithSetting.h"
#include <csignal>
#include <regex>
#include <stdexcept>

namespace {

using Record = HyxQelReplayRecord;
typedef std::vector<std::string> Names;

// The default prefix, the operator's id and the ending, without the number of the run.
const char* const drapeFile = "VORPA_Drape.QelReplay";
const char* const doublerFile = "VORPA_Doubler.QelReplay";

// Not an error of the library, so handlers for its own errors don't catch it.
void ThrowForeign() { throw std::runtime_error("foreign"); }

// Tells what is in the record: '-' no file, 'i' the inputs, 'r' also results, 'e' also an error.
char ContentsOf(const std::string& path) {
  // Asked first, as there is nothing to open without a file.
  if (!std::filesystem::exists(path)) return '-';
  HyxQelStream stream(path.c_str(), HyxQelStreamRead);
  ReadRecord record(stream);
  if (!record.Run().hasOutputs) return 'i';
  if (record.Run().output) return 'r';
  // The '?' marks a record that claims outputs but holds neither results nor an error. No case
  // expects it, so it shows up as a failure.
  return record.Operator().GetExtensible(true)->GetRefErrorInfo() ? 'e' : '?';
}

}

TEST(RecordedRun, IsKeptAsTheModeSays) {
  const struct {
    const char* name;
    void (*prepare)(Drape&);
    const char* kept;   // in the modes 1 to 4
  } cases[] = {
      {"succeeds", [](Drape&) {}, "ir--"},
      {"raises an error", [](Drape& op) { op.duringRun = Fail; }, "ie--"},
      {"throws a foreign exception", [](Drape& op) { op.duringRun = ThrowForeign; }, "i---"},
      {"has bad inputs",
       [](Drape& op) {
         op.surfaces.clear();
         op.curves.clear();
       },
       "iri-"},
      {"has bad outputs", [](Drape& op) { op.reach = 0; }, "iri-"},
      {"selects itself", [](Drape& op) { op.duringRun = [] { Record::ForceKeepWritingRecord(0); }; }, "ir-i"},
      {"selects itself after a nested run",
       [](Drape& op) {
         // The nested run makes its own pass through recording. The call after it must still
         // select the outer operator, so the expected letters equal those of the case without
         // nesting.
         op.duringRun = [] {
           DrapedLine nested;
           nested.op->SetOperatorId("Nested");
           nested.op->Run();
           Record::ForceKeepWritingRecord(0);
         };
       },
       "ir-i"},
  };
  for (const auto& [name, prepare, kept] : cases) {
    // Gets one letter for each mode. "ir--" means that mode 1 leaves the inputs, mode 2 also the
    // results, and modes 3 and 4 no file.
    std::string found;
    for (const char* const mode : {"1", "2", "3", "4"}) {
      const Recording recording(mode);
      DrapedLine model;
      prepare(*model.op);
      // Caught takes the errors of the library; the foreign exception passes through it and ends
      // here.
      try {
        Caught([&] { model.op->Run(); });
      } catch (const std::runtime_error&) {}
      found += ContentsOf(recording.folder.In(drapeFile));
      const HyxExtGeoOperator& extension = *model.op->GetExtensible(true);
      // Both flags must be down after every outcome, also when the run was left by an exception.
      EXPECT_FALSE(extension.IsWritingRecordOpen() || extension.QelReplayIsRecording()) << name << " " << mode;
    }
    EXPECT_EQ(found, kept) << name;
  }
}

TEST(RecordedRun, SurvivesACrash) {
  const Recording recording("1");
  DrapedLine model;
  // This signal can't be handled, so nothing gets a chance to write or flush afterwards. The
  // inputs must be in the file before the run begins.
  model.op->duringRun = [] { raise(SIGKILL); };
  GTEST_FLAG_SET(death_test_style, "fast");   // goes on from here in the new process
  EXPECT_EXIT(model.op->Run(), testing::KilledBySignal(SIGKILL), "");
  // Read by the parent process, from the file that the killed one left behind.
  EXPECT_EQ(ContentsOf(recording.folder.In(drapeFile)), 'i');
}

TEST(RecordedRun, IsReadInAnotherProcess) {
  const SharedFolder folder;
  const std::string options = "2,ClosedConfig,Home=" + folder.path;
  // The other process writes the record and ends, so nothing in its memory can help the reading
  // here.
  InNewProcess({{"HyxQelDebug", "1"}, {"HyxQelReplay", options.c_str()}}, [] {
    const HyxKept<HyxSoftwareConfiguration> level(GetQelSoftwareConfiguration(5900));
    DrapedLine model;
    HyxExtGeoOperator::SetConfig(model.op.get(), level.get(), 0);
    model.op->Run();
  });

  // The record doesn't tell in which library the operator is, so that must be loaded.
  ASSERT_TRUE(HyxGetFunctionAddress("TestDrape", "CreateDrape"));
  HyxQelStream stream(folder.In(drapeFile).c_str(), HyxQelStreamRead);
  ReadRecord record(stream);
  auto& op = static_cast<Drape&>(record.Operator());
  EXPECT_EQ(GetQelLevel(op.GetSoftwareConfiguration(), ""), 5900);
  EXPECT_TRUE(record.IsSameAfterRun());
  // The start of the line moves by 0.001 along z, from 5 to 5.001, which is enough to change the
  // results.
  op.curves = {op.GetFactory()->CreateLine(HyxMathPoint(50, 30, 5.001), HyxMathPoint(35, 45, 30))};
  EXPECT_FALSE(record.IsSameAfterRun());
}

// The program for users lies beside that of the tests.
TEST(RecordedRun, IsStoppedAgainInAnotherProgram) {
  const Recording recording("2");
  DrapedLine model;
  // The handler asks for a stop at its first call, so the run ends with an error instead of a
  // result.
  model.op->EnableInterrupt([](int, int) { return true; });
  EXPECT_TRUE(Caught([&] { model.op->Run(); }));
  // Takes the folder of the running test program and puts the other program's name in place of its
  // own.
  const std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("Replay");
  const std::string record = recording.folder.In(drapeFile);
  // The quotes keep paths with spaces whole. The value is 0 only if the program could be started
  // and itself ended with 0.
  EXPECT_EQ(std::system(("'" + program + "' '" + record + "' TestDrape > /dev/null").c_str()), 0);
}

TEST(RecordedRun, LeavesTheSameModelAsOneWithoutARecord) {
  typedef std::vector<std::array<double, 7>> Objects;   // the tag and the box of each
  Objects expected;
  for (const char* const mode : {"0", "1", "2", "3", "4"}) {
    const Recording recording(mode);
    DrapedLine model;
    HyxGeoFactory* const implicit = model.factory->GetImplicitGeoFactory();
    // An object that the operator doesn't use; it must be there, with the same tag, in every mode.
    implicit->CreateCartesianPoint(1, 2, 3);   // unused
    model.op->Run();
    Objects found;
    // Both containers are listed, since the profile of the cylinder and this point are in the
    // implicit one.
    for (HyxGeoFactory* factory : {model.factory, implicit}) {
      for (HyxGeometry* object = factory->Next(nullptr); object; object = factory->Next(object)) {
        HyxMathBox box;
        object->GetBoundingBox(box);
        const auto& [low, high] = box;
        found.push_back({double(object->GetPersistentTag()), low.x, low.y, low.z, high.x, high.y, high.z});
      }
    }
    // The first mode is "0", which makes no record, so its model is the measure for the others.
    if (expected.empty()) expected = found;
    // Guards against comparing lists that are nearly empty.
    EXPECT_GT(found.size(), 4u);
    EXPECT_EQ(found, expected) << mode;
  }
}

TEST(RecordedRun, IsNotDisturbedWhenItsRecordFails) {
  const struct {
    const char* mode;
    // Points to the member of Doubler that the case replaces, so one table can make either the
    // inputs or the outputs fail.
    std::function<void()> Doubler::*step;
    void (*fail)();
    std::string trace;
  } cases[] = {
      {"2", &Doubler::onWriteInput, Fail, " <* FactoryOperator->HyxSaveQelReplay Doubler\n"},
      {"2", &Doubler::onWriteInput, ThrowForeign, " <* Flush HyxGeoDebug::BeforeAction of operator Doubler\nforeign\n"},
      {"2", &Doubler::onWriteOutput, Fail,
       " <* FactoryOperator->WriteAfter Doubler\nInvalid input.\nnumber is less than zero.\n"},
      {"2", &Doubler::onWriteOutput, ThrowForeign, " <* Flush HyxGeoDebug::AfterAction of operator Doubler\nforeign\n"},
      {"1", &Doubler::onWriteInput, Fail, " <* FactoryOperator->HyxSaveQelReplay Doubler\n"},
  };
  for (const auto& [mode, step, fail, trace] : cases) {
    SCOPED_TRACE(trace);
    const Recording recording(mode);
    Doubler good(1), bad(2);
    // Leaves a good record under the same file name. The failing run after it must not touch that
    // file.
    good.Run();
    const std::string old = recording.folder.Read(doublerFile);
    EXPECT_FALSE(old.empty());
    // Set after the good run, so only the second operator fails.
    bad.*step = fail;
    Capture output(HyxQelOutput::GetOut()), errors(HyxQelOutput::GetErr());
    bad.Run();
    // The run itself gives twice 2, in spite of the failed record.
    EXPECT_EQ(bad.output, 4);
    EXPECT_EQ(output.Take(), trace);
    EXPECT_EQ(recording.folder.Read(doublerFile), old);
  }

  const Recording recording("1");
  // A directory in the place of the file makes opening it for writing fail, whatever rights the
  // user has.
  std::filesystem::create_directory(recording.folder.In(doublerFile));
  Capture output(HyxQelOutput::GetOut());
  Doubler op(2);
  op.Run();
  EXPECT_EQ(op.output, 4);
  const std::string told = output.Take();
  EXPECT_TRUE(told.starts_with(" <* Flush HyxGeoDebug::BeforeAction of operator Doubler\n")) << told;
  // The message has to name the path and the system's reason.
  EXPECT_NE(told.find(recording.folder.In(doublerFile) + " (Is a directory)"), told.npos) << told;
}

namespace {

// Four operators, one inside the other. "Fillet" runs twice and can hold both runs in one record.
void RunNested() {
  // The body runs the sweep and then the shell, and the sweep runs the fillet twice. Body and
  // shell are topological and the other two aren't, which the options "Geo" and "Topo" tell apart.
  RepeatedDoubler fillet(1);
  Doubler sweep(2), shell(3), body(4);
  fillet.SetOperatorId("Fillet");
  // The slash can't stand in a file name; the record is named "Sweep_Curve".
  sweep.SetOperatorId("Sweep/Curve");
  shell.SetOperatorId("Shell");
  body.SetOperatorId("Body");
  shell.isTopological = body.isTopological = true;
  sweep.duringRun = [&] {
    fillet.Run();
    fillet.Run();
  };
  body.duringRun = [&] {
    sweep.Run();
    shell.Run();
  };
  body.Run();
}

// The numbers of runs depend on what the process has run before.
Names NamesWithoutNumbers(const TemporaryFolder& folder) {
  // A list and not a set, because names can become equal: two files "VORPA_", six digits,
  // "_Fillet.QelReplay" both turn into "VORPA__Fillet". The double underscore shows where a number
  // was.
  Names names;
  for (const std::string& name : folder.Names())
    names.push_back(std::regex_replace(name, std::regex("[0-9]{6}|\\.QelReplay"), ""));
  return names;
}

}

TEST(RecordedRuns, AreChosenAndNamedByTheOptions) {
  // Five runs give four names, as both runs of the fillet go to one file.
  const Names all = {"VORPA_Body", "VORPA_Fillet", "VORPA_Shell", "VORPA_Sweep_Curve"};
  // "keep=Fill" picks the fillet by the start of its id, and with "All" each of its runs gets a
  // numbered file. The slash in the prefix is replaced, so "../a" stays inside the folder.
  // SupLevelLimit=12 leaves nothing out unless ClosedConfig is given too.
  const struct {
    const char* options;
    Names files;
  } cases[] = {
      {"2", all},
      {"2,keep=Fill,All", {"VORPA__Fillet", "VORPA__Fillet"}},
      {"2,Geo,Prefix=../a", {".._a_Fillet", ".._a_Sweep_Curve"}},
      {"2,Topo", {"VORPA_Body", "VORPA_Shell"}},
      {"2,FirstLevel", {"VORPA__Body"}},
      {"2,OnlyMultipleRun", {"VORPA_Fillet"}},
      {"2,ClosedConfig,SupLevelLimit=12", {}},
      {"2,ClosedConfig,SupLevelLimit=0", all},
      {"2,SupLevelLimit=12", all},
      {"0", {}},
  };
  const Capture out(HyxQelOutput::GetOut());
  for (const auto& [options, files] : cases) {
    const Recording recording(options);
    RunNested();
    EXPECT_EQ(NamesWithoutNumbers(recording.folder), files) << options;
  }
}

TEST(RecordedRuns, MayBeOnlyTheOutermostOfTheirKind) {
  // The fillet is left out because it runs inside the sweep, and the shell because it runs inside
  // the body.
  const struct {
    void (*select)(unsigned char);
    Names files;
  } cases[] = {{Record::SetQelReplayFirstGeo, {"VORPA_Sweep_Curve"}}, {Record::SetQelReplayFirstTopo, {"VORPA_Body"}}};
  for (const auto& [select, files] : cases) {
    const Recording recording("2");
    select(1);
    for (int i = 0; i < 2; ++i) RunNested();
    EXPECT_EQ(NamesWithoutNumbers(recording.folder), files);
  }
}

TEST(RecordedRuns, MayBeThoseOfOneOperator) {
  const Recording recording("0");
  Doubler asking(1), other(2);
  other.SetOperatorId("Other");
  asking.duringRun = [&] { other.Run(); };
  // The options ask for no records, but this flag on the extension asks for those of the one
  // operator.
  asking.GetExtensible(true)->SetWritingRecordOpen(true);
  for (int i = 0; i < 2; ++i) {
    asking.Run();
    // Removing succeeds only if the file is there. Doing so after each of the two runs shows that
    // the flag outlasts the first run.
    EXPECT_TRUE(std::filesystem::remove(recording.folder.In(doublerFile)));
  }
  // The operator nested in the asking one didn't inherit the wish for a record.
  EXPECT_TRUE(recording.folder.Names().empty());
}

TEST(RecordedRuns, LeaveOutWhatTheUserDoesNotWant) {
  // The variable is set for the new process alone, and the function declared in it vanishes with
  // it, so other tests see neither.
  InNewProcess({{"HyxQelNoOperatorModeler", "1"}}, [] {
    // A result other than 0 keeps the operator from being recorded.
    const auto refuses = [](HyxQelOperator* op) -> int { return *op->GetOperatorId() == "Refused"; };
    // The lambda must first become a plain function pointer, as reinterpret_cast can't convert the
    // closure itself.
    HyxDeclareFunction("HyxQelReplayExit", "hyxqelreplay_before_save",
                       reinterpret_cast<LibraryFunction>(static_cast<int (*)(HyxQelOperator*)>(refuses)));
    const Recording recording("2");
    Doubler plain(1), refused(2), ofApplication(3);
    refused.SetOperatorId("Refused");
    ofApplication.SetOperatorId("Application");
    ofApplication.isOfApplication = true;
    for (Doubler* op : {&plain, &refused, &ofApplication}) op->Run();
    // The second operator is held back by the function above, the third because it belongs to an
    // application.
    EXPECT_EQ(recording.folder.Names(), std::set<std::string>{doublerFile});
  });
}

TEST(RecordedRuns, AreNotedInTheirFactoryWhileTheyLast) {
  const Recording recording("1,FirstLevel");
  HyxGeoFactory* const factory = HyxCreateQelContainer();
  // A reference to the live entry, so that the checks during and after the runs see its current
  // state.
  const auto& noted = HyxRootSharedDataQel::GetSharedData(factory)->_Operations[0];
  Doubler op(1), withoutRecord(2);
  for (Doubler* each : {&op, &withoutRecord}) {
    each->isTopological = true;
    each->DefineFactory(factory);
    // Compares two truths: the operator with input 1 must be noted while it runs, the one with
    // input 2 must not, as its record fails. The pointer is captured by value because the loop
    // variable is gone by then.
    each->duringRun = [&noted, each] { EXPECT_EQ(noted.running == each, each->input == 1); };
  }
  op.Run();
  // The name of the record stays in the factory after the run; only the note of the running
  // operator is cleared.
  EXPECT_STREQ(noted.name.CastToCharPtr(), Record::_CurrentFileName);
  EXPECT_EQ(noted.running, nullptr);
  withoutRecord.onWriteInput = Fail;
  const Capture output(HyxQelOutput::GetOut()), errors(HyxQelOutput::GetErr());
  withoutRecord.Run();
  // The operators live longer than the factory, so they are detached before it closes.
  op.DefineFactory(nullptr);
  withoutRecord.DefineFactory(nullptr);
  HyxCloseQelContainer(factory);
}

namespace {

// An operator that doesn't need the steps around a run, and records it all the same.
struct SelfRunner : Doubler {
  using Doubler::Doubler;
  // Does by hand the steps around a run. BeforeAction and AfterAction share these local variables
  // and the same mode, so they must be called as a pair with RunOperator between them.
  int Run() override {
    HyxExtQelReplay* replay;
    HyxQelStream* stream;
    unsigned long long position;
    unsigned short level;
    short version, subVersion;
    const short mode = Record::IsRecording(this, nullptr, nullptr, 0);
    BeforeAction(replay, stream, position, level, version, subVersion, mode);
    const int result = RunOperator();
    AfterAction(replay, stream, position, level, version, subVersion, mode);
    return result;
  }
};

}

TEST(RecordedRuns, MayBeThoseOfAnOperatorWithARunOfItsOwn) {
  const Loader loader("HyxLoadDoubler", Doubler::Load);
  const Recording recording("2");
  SelfRunner op(3);
  op.Run();
  EXPECT_EQ(ContentsOf(recording.folder.In(doublerFile)), 'r');
  // Shows that AfterAction has closed the record again.
  EXPECT_FALSE(op.GetExtensible(true)->IsWritingRecordOpen());

  // With this setting the run's output journal is reported as invalid, and the same operator that
  // just ran well now ends with a fatal error.
  const WithSetting invalidJournals(&HyxSettings::HyxQelReplay_EmptyJournal, 1);
  Capture output(HyxQelOutput::GetOut());
  EXPECT_EQ(ErrorOf([&] { op.Run(); }), "HyxFatalError");
  EXPECT_NE(output.Take().find("\n HyxQelReplay_EmptyJournal Actif : OutputJournal is invalid \n"), std::string::npos);
}
