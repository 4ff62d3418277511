// What factories, saves and loads leave behind while they are measured.
#include "HyxGuards.h"
#include "HyxQelDebug.h"
#include "HyxQel_STREAM.h"
#include "Talvex/Model.h"
#include "Talvex/Playback/Session.h"
#include "Talvex/Replay/RecordedOperators.h"
#include "TemporaryFolder.h"
#include <gtest/gtest.h>
#include <regex>

namespace {

const std::string version = std::to_string(HyxQelStreamVersionOfNQelSaved());

struct Measured : testing::Test {
  // The files of the measure go into the temporary folder, where Rows and the tests look for them.
  Measured() { measure.HomeDirectory = folder.path + "/"; }

  // The rows of the statistics since the last call, without the heading. Times and memory are left out, and factories
  // are numbered from 1.
  std::string Rows() {
    std::string rows;
    std::map<std::string, size_t> factories;
    std::istringstream table(folder.Read("GMStatistics.csv"));
    // The text has been read by now. Removing the file makes the next call see later rows only.
    std::filesystem::remove(folder.In("GMStatistics.csv"));
    // Kept are the number of the row, the factory, four columns with the step, object count, size
    // and version, and the rest with the path. The heading doesn't match and is skipped.
    const std::regex pattern("([0-9]+),([0-9]+),([^,]*,[0-9]*,[0-9]*,[0-9]*),[0-9]*,[0-9]*,-?[0-9]*,(.*)");
    for (std::string line; std::getline(table, line);) {
      std::smatch parts;
      if (!std::regex_match(line, parts, pattern)) continue;
      // A factory seen before keeps its number; a new one gets the next, so the first in the table
      // is 1.
      const size_t factory = factories.try_emplace(parts[2], factories.size() + 1).first->second;
      rows += parts[1].str() + ": " + std::to_string(factory) + " " + parts[3].str() + " " + parts[4].str() + "\n";
    }
    return rows;
  }

  const TemporaryFolder folder;
  HyxWobMeasureGlobal measure;
  // Declared last and so destroyed first, while the measure it points to and the folder still
  // exist.
  const HyxScopedValue<HyxWobMeasureGlobal*> measured{HyxWobMeasure::_Monitored, &measure};
};

// The number of objects in a saved file, or -1 if it can't be loaded. While a measure is active,
// this load leaves rows of its own.
int CountIn(const std::string& path) {
  HyxGeoFactory* factory;
  HyxQelDebug::Load(path.c_str(), factory, 0, nullptr);
  if (!factory) return -1;
  const int count = static_cast<int>(HyxQelContainer::GetContainer(factory, HyxQelImplicit)->GetObjectsCount());
  HyxCloseQelContainer(factory);
  return count;
}

std::string TextIn(const HyxechAttribute& record, const HyxechMeta& key) {
  HyxUnicodeString text;
  record.GetValue(key, &text);
  return text.CastToCharPtr();
}

}

TEST_F(Measured, LeaveARowForEachStepAndSnapshotsThatLoad) {
  measure.Snapshots = true;
  const std::string path = folder.In("Part.NQel");
  Model model;
  model.Point();
  model.Point();
  HyxQelDebug::Save(model.factory, path.c_str(), /*all*/ 1, HyxQelDebug::DefaultVersion);
  const std::string saved = folder.Read("Part.NQel"), size = std::to_string(saved.size());
  HyxGeoFactory* loaded;
  HyxQelDebug::Load(path.c_str(), loaded, 0, nullptr);
  HyxCloseQelContainer(loaded);
  model.Close();
  const std::string file = "," + version + " " + path + "\n";
  // Factory 1 is the model and factory 2 the loaded copy, which lives from row 3 to row 7. The
  // size is known from the end of the save on.
  EXPECT_EQ(Rows(), "1: 1 BeginSave OnlyPersistent,2," + file +                //
                        "2: 1 EndSave(OK) OnlyPersistent,2," + size + file +   //
                        "3: 2 AfterCreate ,,, \n" +                            //
                        "4: 2 BeginLoad  Unset,," + size + file +              //
                        "5: 2 EndLoad(OK)  Unset,2," + size + file +           //
                        "6: 2 BeforeClose ,2,, \n"
                        "7: 2 AfterClose ,,, \n"
                        "8: 1 BeforeClose ,2,, \n"
                        "9: 1 AfterClose ,,, \n");

  // Switched off so that the loads in CountIn leave no further snapshots.
  measure.Snapshots = false;
  // The numbers in the names are those of the rows: the save ended in row 2 and the load began in
  // row 4.
  for (const char* const name :
       {"HyxWobMeasureHistory_00000002_Save.NQel", "HyxWobMeasureHistory_00000004_Load.NQel"}) {
    EXPECT_EQ(folder.Read(name), saved) << name;
    EXPECT_EQ(CountIn(folder.In(name)), 2) << name;
  }
}

TEST_F(Measured, TellOfFailuresAndGoOn) {
  struct Broken : Node {
    void Stream(HyxQelStream&) override { HyxQelnull(); }
  };
  Model model;
  // Persistent objects are the ones this save takes, so the node must be one for its failing
  // Stream to be reached.
  model.Add<Broken>()->SetPersistent(1);
  // A line break in a path would split its row in two, so the table shows it as \x0A.
  const std::string path = folder.In("Part\n1.NQel"), readablePath = folder.In("Part\\x0A1.NQel");
  EXPECT_TRUE(Caught([&] { HyxQelDebug::Save(model.factory, path.c_str(), 0, HyxQelDebug::DefaultVersion); }));
  std::ofstream(path) << "no model";
  EXPECT_EQ(CountIn(path), -1);
  const std::string file = "," + version + " " + readablePath + "\n";
  // Rows 3 to 6 come from CountIn. The load fails without a BeginLoad row, and its factory is
  // still closed.
  EXPECT_EQ(Rows(), "1: 1 BeginSave OnlyPersistent,1," + file +                 //
                        "2: 1 EndSave*KO* OnlyPersistent,1," + file +           //
                        "3: 2 AfterCreate ,,, \n" +                             //
                        "4: 2 EndLoad*KO*  Unset,,, " + readablePath + "\n" +   //
                        "5: 2 BeforeClose ,,, \n"
                        "6: 2 AfterClose ,,, \n");
}

TEST_F(Measured, KeepTheObjectsOfADocumentThatCloses) {
  Model model;
  model.Point();
  HyxQel_STREAM* const hook = HyxQel_STREAM::IsActive();
  hook->ClosingHyxPart(model.factory);   // does nothing yet
  measure.Reporting = measure.Snapshots = true;
  hook->ClosingHyxPart(model.factory);
  measure.Snapshots = false;
  // A single row, numbered 1: the first call, made before reporting was on, left nothing.
  EXPECT_EQ(Rows(), "1: 1 ClosingHyxPart,1,, \n");
  EXPECT_EQ(model.shared->_VersionWritten, HyxRootSharedDataQel::NotSet);   // closing isn't saving
  EXPECT_EQ(CountIn(folder.In("HyxWobMeasureHistory_00000001_ClosingHyxPart.NQel")), 1);
}

TEST_F(Measured, ArePublishedToASessionThatRecordsFactories) {
  const Session session;
  // Set before the model is made, since its creation is the first record expected.
  HyxechSetup::_Domains = HyxechSetup::Factories;
  std::vector<HyxKept<HyxechAttribute>> records;
  // Must be called right after each step, before the next one replaces the current record. The
  // kept reference holds the record until the checks at the end.
  const auto keep = [&] { records.push_back(HyxKeep(session.set->GetCurrentAttribute())); };
  Model model;
  keep();
  HyxQelStream stream;
  HyxQelDebug::HyxSaveQelContainer(model.factory, stream);
  keep();
  model.Close();
  keep();
  const char* const names[] = {"GeoFactory_Create", "Save", "GeoFactory_Close"};
  for (int i = 0; i < 3; ++i) EXPECT_STREQ(records[i]->GetName().CastToCharPtr(), names[i]);
  EXPECT_EQ(TextIn(*records[1], HyxechSetup::ModusOperandi()), "OnlyPersistent");
  EXPECT_EQ(TextIn(*records[1], HyxechSetup::DataVersion()), version);
  long long bytes = 0;
  records[1]->GetValue(HyxechSetup::DiskSize(), &bytes);
  EXPECT_EQ(bytes, static_cast<long long>(stream.GetLength()));
  EXPECT_EQ(HyxechSetup::GetCurrentApplicativeStack(), nullptr);
}

// A verbose measure also keeps what it needs to run an operator again.
TEST_F(Measured, AnOperatorLeavesARowAReportAndARecord) {
  measure.Reporting = true;
  DrapedLine line;
  // Switched on for the run alone, after the operator has been built.
  measure.Verbose = true;
  line.op->Run();
  // Both are off before the replay below, which runs an operator too.
  measure.Verbose = measure.Reporting = false;
  // Keyed by ending, so that each file is found although its name has changing digits. The third,
  // besides report and record, is the table of rows.
  std::map<std::string, std::string> files;   // by ending
  for (const std::string& name : folder.Names()) files[name.substr(name.find_last_of('.'))] = name;
  ASSERT_EQ(files.size(), 3u);
  EXPECT_TRUE(std::regex_search(files[".txt"], std::regex("R[0-9]{8}_L00000001__Sample_0000000[0-9]__Drape__")));
  EXPECT_NE(folder.Read(files[".txt"]).find("   Operation=Drape Domain=GMGeo \n"), std::string::npos);

  HyxQelStream record(folder.In(files[".QelReplay"]).c_str(), HyxQelStreamRead);
  const HyxKept<HyxExtQelReplay> replay(HyxExtQelReplay::HyxLoadQelReplay(record));
  ASSERT_TRUE(replay);
  int result;
  EXPECT_EQ(replay->RunReplay(HyxQelOutput::GetYbo(), 1, nullptr, result, nullptr), S_OK);
  replay->Close();
}

TEST_F(Measured, KnowsVersionsByTheirLabels) {
  HyxOGM_STREAM* const hook = HyxOGM_STREAM::IsActive();
  HyxUnicodeString label;
  int number;
  EXPECT_TRUE(hook->GetVersionString(1700, label));
  EXPECT_TRUE(hook->GetVersionNumber(label, number));
  EXPECT_EQ(number, 1700);
  EXPECT_FALSE(hook->GetVersionNumber("unknown", number));
  // The failed call before must have replaced the 1700 in number, or this would find the label
  // again.
  EXPECT_FALSE(hook->GetVersionString(number, label));
}
