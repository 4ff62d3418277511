/*
 * Checks the log that stream tests write about themselves: a heading, a record with verdict and
 * times for each test, and totals at the close. The first test reads it from the captured trace,
 * the second from a file. Both run in new processes, because the heading and the file last as long
 * as the process. Times go in as seconds and come out as whole milliseconds, cut off rather than
 * rounded.
 */
#include "HyxMathDebug.h"
#include "HyxQelStreamStatus.h"
#include "QelStreamMeasure.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "TemporaryFolder.h"

TEST(StreamStatus, HasARecordForEachTestAndTheCountsInTheEnd) {
  InNewProcess({}, [] {   // the heading comes once in a process
    Capture trace(HyxQelOutput::GetOut());
    HyxQelStreamStatus status;
    status.OpenStatusFile(HyxQelStreamStatus::TraceStatus);
    // Take also empties the trace, so each later check sees just what was written since.
    const std::string stars(108, '*'), heading = trace.Take();
    EXPECT_TRUE(heading.starts_with("\n\n" + stars + "\n   OK            : Test is OK\n")) << heading;

    QelStreamMeasureData measure;
    measure.incrementalSave.elapsed = 0.0125;
    measure.standardSave = {0.003, 0.004};
    measure.standardOpen = {0.005, 0.006};
    char path[] = "/parts/Wheel.part";
    // The save succeeds but the feature update failed, which is enough for the status KO.
    status.FillStatusFile_IncrementalSave(path, 2, /*featureKO*/ 1, /*saveKO*/ 0, &measure, 0);
    EXPECT_EQ(trace.Take(), "\n\n\n\n--------- Test Wheel.part Feature_2 ------------\n\nInputFilePath  : /parts\n"
                            "\nFeature update :  KO \n\nIncremental Save HyxPart :  OK \n"
                            "  CPUTime : 12\n  ElapsedTime : 12\n\nStatus :  KO \n");
    status.FillStatusFile_StandardSave(path, 0, 0, &measure, 1);
    EXPECT_EQ(trace.Take(), "\n\n\n\n--------- Test Wheel.part ------------\n\nInputFilePath  : /parts\n"
                            "\nStandard Save Qel Container :  OK \n  CPUTime : 3\n  ElapsedTime : 4\n"
                            "\nStandard Open Qel Container :  OK \n  CPUTime : 5\n  ElapsedTime : 6\n"
                            "\nStatus :  OK \n");
    measure.incrementalSave.elapsed = 0.001;
    status.FillStatusFile_IncrementalSave(path, 3, 0, 0, &measure, 0);
    trace.Take();
    // Feature -1 stands for all. It shows the sum of the features before it, 12 and 1
    // milliseconds, and not its own measure.
    status.FillStatusFile_IncrementalSave(path, -1, 0, 0, &measure, 0);
    const std::string all = trace.Take();
    EXPECT_NE(all.find(" Feature_All ------------\n"), std::string::npos);
    EXPECT_NE(all.find("  ElapsedTime : 13\n"), std::string::npos);

    status.CloseStatusFile(HyxQelStreamStatus::TraceStatus);
    const std::string line(32, '=');
    // OK are the standard save, feature 3 and the record for all features; KO is feature 2.
    EXPECT_EQ(trace.Take(),
              "\n\n\n\n\n" + line + "\n     Nombre de test OK = 3\n     Nombre de test KO = 1\n" + line + "\n");
    // After the close, records are no longer written.
    status.FillStatusFile_StandardSave(path, 0, 0, &measure, 1);
    EXPECT_EQ(trace.Take(), "");
  });
}

TEST(StreamStatus, GrowsInAFileOfItsOwnWhileTheProcessLasts) {
  InNewProcess({}, [] {
    const TemporaryFolder folder;
    setenv("Zud_Ybo_OUT", folder.In("out/").c_str(), 1);
    // The variable was set after the process began, so it has to be read again.
    HyxQelIsUnderYbo::Reread();
    // This text must vanish: the first opening in a process starts the file anew.
    std::ofstream(folder.In("out_incstr.status")) << "of an earlier process";
    QelStreamMeasure::Activate();
    HyxQelStreamStatus status;
    // The second round must append. Its record is then found at another place than the first.
    for (int i = 0; i < 2; ++i) {
      status.OpenStatusFile(HyxQelStreamStatus::AdditionalStatus);
      status.FillStatusFile_IncrementalSave(nullptr, 1, 0, 0, QelStreamMeasure::GetGlobalMeasure(), 1);
      status.CloseStatusFile(HyxQelStreamStatus::AdditionalStatus);
    }
    QelStreamMeasure::Inactive();
    const std::string text = folder.Read("out_incstr.status"), record = "Incremental Save Qel Container :  OK ";
    EXPECT_TRUE(text.starts_with("\n\n*"));
    EXPECT_NE(text.find(record), text.rfind(record));
  });
}
