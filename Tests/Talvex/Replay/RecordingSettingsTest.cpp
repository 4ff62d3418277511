/*
 * Checks how the recording options are read and reported, which runs then leave a record file, and
 * under which name. RunRecord opens a record in its constructor and drops it in its destructor
 * unless it was closed first; RunRecorded puts one around a single run of a Probe. The mode, the
 * folder and the filters belong to the whole process, so a test that changes them holds a
 * Recording or runs in a process of its own. The chain settings at the end are a separate group
 * with the same style of options.
 */
#include "ErrorOf.h"
#include "HyxExtGeoOperator.h"
#include "HyxMathDebug.h"
#include "HyxQelChainRecordParams.h"
#include "HyxQelStream.h"
#include "HyxQelStreamFactory.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Operators/Probe.h"
#include "Talvex/Replay/Recording.h"
#include "TestReplay.h"
#include <gtest/gtest.h>

// The stream factory of a library with two operators.
class WorkbenchReplay : public TestReplay {
  HyxDeclareClass(WorkbenchReplay, TestReplay)

  int GetAvailableOperators(HyxListValHyxString& names) override {
    // Sweep comes first on purpose of the listing test, which expects Fillet before it and so
    // shows that the caller sorts the names.
    for (const char* const name : {"Sweep", "Fillet"}) names.Append(name);
    return names.Size();
  }
  // This puts both names on the geometric side: the listing test finds them under Geo and finds
  // none under TopoOperators.
  bool IsTopological() override { return false; }
};

HyxImplementStreamFactory(WorkbenchReplay)

namespace {

using Record = HyxQelReplayRecord;
typedef std::set<std::string> Names;

// The record of one run, as it is written around the run.
class RunRecord {
public:
  explicit RunRecord(Probe& op) : _operator(op) {
    _operator.Extension();
    isOpen = Record::OpenWritingRecord(_replay.get(), &op, _stream, _position, _level) == S_OK;
    // The stream is touched only after S_OK, so an operator that isn't recorded passes through
    // here without one.
    if (isOpen) _stream->WriteLong(7);
  }
  // This also runs after a successful Close, and the file made by it stays. Without a Close, the
  // record is dropped and no file changes.
  ~RunRecord() {
    Record::DeleteWritingRecord(&_operator, _stream, _position, _level);
    // The flag lets a single operator ask for a record while the mode is Inactive, so it must not
    // outlive the record.
    _operator.Extension().SetWritingRecordOpen(false);
  }

  HRESULT Close() { return Record::CloseWritingRecord(&_operator, _stream, _position, _level); }
  HRESULT CloseIfSelected() { return Record::CloseWritingRecordIfSelected(&_operator, _stream, _position, _level); }

  bool isOpen;

private:
  Probe& _operator;
  const HyxKept<TestReplay> _replay{new TestReplay};
  HyxQelStream* _stream;
  unsigned long long _position;
  unsigned short _level;
};

// The result is that of Close, taken before the destructor drops what is left. E_FAIL therefore
// also means that no record was open, as for an operator that nobody asked to record.
int RunRecorded(Probe& op) {
  RunRecord record(op);
  op.Run();
  return record.Close();
}
}

TEST(RecordingSettings, ReportAWrongFieldAndTakeTheOthers) {
  const struct {
    std::string field;
    const char* reported;   // empty when it is right, or ignored
  } cases[] = {
      {"Alpha", "Alpha"},
      {"Live=Maybe", "Live"},
      {"Live", "Live"},
      {"Home", "Home"},
      {"Home=/nowhere/records", "Home"},
      {"Bogus", ""},
      {"xyz", ""},
      {"9", ""},
      {"", ""},
      {"=2", ""},
      {"Last=1", ""},
  };
  for (const auto& [field, reported] : cases) {
    const Recording recording("0");
    Capture harness(HyxQelOutput::GetYbo());
    // The tested field stands between right ones, to show that reading goes on after it. For
    // "Live=Maybe" the field is reported, and the later "LIVE=auto" still sets the mode, so names
    // match in either case. The free text is all that follows the first equals sign, here "a=b".
    Record::HyxQelReplay(("nozip," + field + ",LIVE=auto,Check=2,FreeText=a=b").c_str());
    const std::string text = harness.Take();
    if (*reported)
      EXPECT_NE(text.find("   **Invalid Field*** \"" + std::string(reported) + "\"\n---"), text.npos) << field;
    else EXPECT_EQ(text, "") << field;
    // A Home that is empty or can't be used leaves the earlier directory in force.
    EXPECT_EQ(Record::GetRecordDirectory(), recording.folder.path) << field;
    EXPECT_EQ(Record::IsNoZipFile(), 1) << field;
    EXPECT_EQ(Record::GetLiveAttrInitMode(), LiveAttrAuto) << field;
    EXPECT_STREQ(Record::GetFreeText(), "a=b") << field;
  }
}

TEST(RecordingSettings, TellTheUserWhyNothingIsRecorded) {
  const struct {
    std::string options, told;   // a part of it; empty when all is right
  } cases[] = {
      {"2,Home=/tmp", ""},
      {"2,Home=/tmp,", ""},
      {"2, Home=/tmp", "**Invalid Field*** \" Home\""},
      {"2,Wrong,Home=/tmp", "**Invalid Field*** \"Wrong\""},
      {"2,Home=/proc/records", "**Invalid Field*** \"Home\""},
      {"2", "**No Folder***"},
      {"0", ""},
      {"Help", "correct value is for instance"},
      {std::string(1100, '2'), "**Too Long***"},
  };
  for (const auto& [options, told] : cases) {
    const Recording recording("0");
    // Only a Home among the options can give a folder now, which is why "2" alone is told that it
    // has none. In "2, Home=/tmp" the blank counts as part of the name, so the field isn't known.
    Record::SetRecordDirectory(nullptr);
    Capture errors(HyxQelOutput::GetErr());
    Record::HyxQelReplay(options.c_str());
    const std::string text = errors.Take();
    EXPECT_EQ(text.empty(), told.empty()) << text;
    // An empty text is found anywhere, so for the right options it is the line above that checks
    // for silence.
    EXPECT_NE(text.find(told), text.npos) << text;
    // The overlong text begins with a 2, yet none of it may be used, not even the mode.
    if (told == "**Too Long***") { EXPECT_EQ(Record::GetMode(), Record::Inactive); }
  }
}

TEST(RecordingSettings, AreReadWhenTheyAreFirstNeeded) {
  InNewProcess({}, [] {
    // The settings may have been read already in the test process, so only a new one can show that
    // variables set inside main still count.
    const WithVariables setInMain({{"HyxQelDebug", "1"}, {"HyxQelReplay", "1,Home=/tmp"}, {"HyxQelChain", "1"}});
    EXPECT_EQ(Record::GetMode(), Record::SaveAnyway);
    EXPECT_EQ(HyxQelChainRecordParams::GetMode(), HyxQelChainRecordParams::Active);
  });
}

TEST(RecordingSettings, RecordOneOperatorThatAsksForIt) {
  const Recording recording("0");
  Probe asking([] { return 0; }, "Fillet"), other([] { return 0; }, "Sweep");
  // The recording mode is 0, so this flag alone makes the operator recorded. It gives SaveAnyway,
  // and the second flag below narrows that to SaveIfOk.
  asking.Extension().SetWritingRecordOpen(true);
  EXPECT_EQ(Record::IsRecording(&asking, nullptr, nullptr, 0), Record::SaveAnyway);
  asking.Extension().SetRecordKeptOnlyIfOk(true);
  EXPECT_EQ(Record::IsRecording(&asking, nullptr, nullptr, 0), Record::SaveIfOk);
  EXPECT_EQ(Record::IsRecording(&other, nullptr, nullptr, 0), Record::Inactive);
  EXPECT_EQ(RunRecorded(other), E_FAIL);
  EXPECT_EQ(RunRecorded(asking), S_OK);
  EXPECT_EQ(Record::GetMode(), Record::Inactive);
  EXPECT_EQ(recording.folder.Names(), Names{"VORPA_Fillet.QelReplay"});
}

TEST(RecordingSettings, KeepTheRecordThatWasSelected) {
  const Recording recording("4");
  Probe outer([] { return 0; }, "Sweep"), inner([] { return 0; }, "Fillet");
  RunRecord outerRecord(outer);
  const std::string path = Record::_CurrentFileName;
  // The temporary dies at the end of the statement, so the inner record is already gone when the
  // checks below look at the current file name and the selected operator, which must be those of
  // the outer run.
  RunRecord(inner).CloseIfSelected();
  EXPECT_EQ(Record::_CurrentFileName, path);
  EXPECT_EQ(HyxQelReplayRecordForceKeepWritingRecord(), &outer);
  RunRecord(inner).CloseIfSelected();
  outerRecord.CloseIfSelected();
  EXPECT_EQ(recording.folder.Names(), Names{"VORPA_Sweep.QelReplay"});

  Record::ForceKeepWritingRecord(1);
  RunRecord(inner).CloseIfSelected();
  // With the file out of the way, the last check can tell whether the second close writes it
  // again. It must not: one request keeps one record. A file that isn't there is no error for
  // remove.
  std::filesystem::remove(recording.folder.In("VORPA_Fillet.QelReplay"));
  RunRecord(inner).CloseIfSelected();
  EXPECT_EQ(recording.folder.Names(), Names{"VORPA_Sweep.QelReplay"});
}

TEST(RecordingSettings, LeaveAnOlderRecordWholeWhenTheNewOneIsDroppedOrCantBeWritten) {
  const Recording recording("2");
  Probe fillet([] { return 0; }, "Fillet"), sweep([] { return 0; }, "Sweep");
  RunRecorded(fillet);
  const std::string old = recording.folder.Read("VORPA_Fillet.QelReplay");
  EXPECT_FALSE(old.empty());
  // This record is opened but never closed, so its destructor drops it, and the older file must
  // keep its content.
  EXPECT_TRUE(RunRecord(fillet).isOpen);
  EXPECT_EQ(recording.folder.Read("VORPA_Fillet.QelReplay"), old);

  // A directory with the name of the record makes the file impossible to write. The first Close
  // raises, the second finds nothing open and answers E_FAIL, and another operator can still be
  // recorded while the failed object lives.
  std::filesystem::create_directory(recording.folder.In("VORPA_Sweep.QelReplay"));
  RunRecord record(sweep);
  EXPECT_EQ(ErrorOf([&] { record.Close(); }), "HyxMathStreamError");
  EXPECT_EQ(record.Close(), E_FAIL);
  EXPECT_EQ(RunRecorded(fillet), S_OK);
}

TEST(RecordingSettings, ComeFromTheEnvironmentAndNameTheCaseUnderTheHarness) {
  InNewProcess(
      {{"HyxQelDebug", "1"}, {"HyxQelReplay", "2,FwName,All"}, {"Ybo_LOG_NAME", "Case"}, {"Ybo_FW_NAME", "Frame"}}, [] {
        const TemporaryFolder folder;
        EXPECT_EQ(Record::GetMode(), Record::SaveIfOk);
        Record::SetRecordDirectory(folder.path.c_str());
        Record::SetPrefixeName("-mine");
        HyxMathYbo::_ScenarioValid = 1;
        HyxMathYbo::_ScenarioName = "Scene";
        Probe fillet([] { return 0; }, "Fillet");
        // Two runs of one operator must leave two files, told apart by what follows the prefix.
        for (int i = 0; i < 2; ++i) RunRecorded(fillet);
        const Names names = folder.Names("Frame");
        EXPECT_EQ(names.size(), 2u);
        // The name joins the case from the environment, the scenario, the prefix "-mine" and a
        // number: "Case", "Scene" and "-mine" give "Case_Scene-mine_0".
        for (const std::string& name : names) EXPECT_TRUE(name.starts_with("Case_Scene-mine_0")) << name;
      });
}

TEST(RecordingSettings, ListTheOperatorsThatCanBeMadeFromARecord) {
  const Recording recording("0,Geo");
  std::unique_ptr<HyxUnicodeString[]> names;
  // The blank after the comma is allowed.
  ASSERT_EQ(Record::GetAvailableOperators(names, "WorkbenchReplay, WorkshopReplay"), 2);
  EXPECT_EQ(names[0], "Fillet");
  EXPECT_EQ(names[1], "Sweep");
  Record::SetKeepName("Swe");
  // A part of the name is enough for the filter: "Swe" keeps Sweep and drops Fillet.
  EXPECT_EQ(Record::GetAvailableOperators(names, nullptr), 1);
  Record::SetCategory(Record::TopoOperators);
  EXPECT_EQ(Record::GetAvailableOperators(names, nullptr), 0);
  // With no match, the array of the earlier call is freed rather than left with old names.
  EXPECT_EQ(names, nullptr);
}

TEST(ChainRecording, IsSetByOptions) {
  using Chain = HyxQelChainRecordParams;
  const TemporaryFolder folder;
  EXPECT_EQ(Chain::GetMode(), Chain::Inactive);
  EXPECT_EQ(Chain::GetRecordName(), nullptr);
  Capture harness(HyxQelOutput::GetYbo());
  // Only "nam" is reported; the unit "HOME" in capitals is taken as the folder.
  Chain::Chain(("1,Name=Run7,zoom,help,nam=1,HOME=" + folder.path).c_str());
  EXPECT_EQ(harness.Take(), "<** HyxQelChain=\"1,Name=Run7,zoom,help,nam=1,HOME=" + folder.path +
                                "\"\n   **Invalid Field*** \"nam\"\n");
  EXPECT_EQ(Chain::GetMode(), Chain::Active);
  EXPECT_STREQ(Chain::GetRecordName(), "Run7");
  EXPECT_EQ(Chain::GetRecordDirectory(), folder.path);
  Chain::SetMode(Chain::Inactive);
  EXPECT_EQ(Chain::GetRecordName(), nullptr);   // the setting was read again
}

TEST(ChainRecording, IsOnlyForDevelopmentRunsThatAskForIt) {
  const struct {
    const char *stage, *variable, *test;
    bool isAuthorized;
  } cases[] = {{"TRUE", "HyxQelChainIsActive", "PerfOnly", true},
               {"TRUE", "HyxQelChainIsActive", "PerfOnly_Sweep", false},
               {"TRUE", "HyxQelReplay", "Sweep", false},
               {"FALSE", "HyxQelChain", "Sweep", false}};
  // The variable is 0 in each row, and the first is authorized all the same, so that value doesn't
  // refuse. The second row differs from it only in the test name, which is enough to refuse.
  for (const auto& [stage, variable, test, isAuthorized] : cases)
    InNewProcess({{"HyxQelDebug", "1"}, {"HyxDevelopmentStage", stage}, {variable, "0"}, {"Ybo_LOG_NAME", test}},
                 [&] { EXPECT_EQ(HyxQelChainRecordParams::_IsAuthorized(), isAuthorized) << test; });
}
