/*
 * Writes the results and times of save and open tests as text for a test harness, either to the
 * common status output or to an additional file. OpenStatusFile chooses the target and sets _file,
 * the Fill methods append records to it, and CloseStatusFile lets go of it. While _file is null,
 * records are dropped and not counted. Each record ends in WriteVerdict, which keeps the tally
 * that closing the trace status prints. The heading and the sum of incremental saves belong to the
 * process, not to one object.
 */
#include "HyxQelStreamStatus.h"
#include "HyxFile.h"
#include "HyxGetEnv.h"
#include "HyxMathDebug.h"
#include "HyxQelOutput.h"
#include "QelStreamMeasure.h"
#include <fstream>

namespace {

const std::string stars(108, '*'), doubleLine(32, '=');

// What lasts as long as the process.
bool hasHeading = false;
double incrementalSaves = 0;   // seconds

// The file beside the harness's folder for output. It is emptied when it is opened for the first time.
struct AdditionalFile {
  std::ofstream stream;
  HyxQelOutput output{&stream};
  bool isNew = true;

  AdditionalFile() { stream.imbue(std::locale::classic()); }   // the harness reads its numbers

  static AdditionalFile& Get() {
    // Made at first use and never deleted, so isNew holds for the whole process and the file can
    // be opened again by another object.
    static AdditionalFile& file = *new AdditionalFile;
    return file;
  }
};

const char* Verdict(bool isKO) { return isKO ? " KO " : " OK "; }

// Fractions are cut off, not rounded: 0.0129 seconds give 12.
long long Milliseconds(double seconds) { return static_cast<long long>(seconds * 1000); }

void WriteTimes(HyxQelOutput& file, double cpu, double elapsed) {
  file << "  CPUTime : " << Milliseconds(cpu) << "\n  ElapsedTime : " << Milliseconds(elapsed) << "\n";
}

// Ends the first line of a record, which names the test, and adds the folder of its document.
void WriteDocument(HyxQelOutput& file, const char* path, const std::string& part) {
  HyxUnicodeString folder, name;
  HyxSplitPath(path, folder, name);
  file << "--------- Test " << name << part << " ------------\n\nInputFilePath  : " << folder << "\n";
}

void WriteContainer(HyxQelOutput& file) {
  // The first line is put together from two sources: the test's name begins it, and the scenario
  // or the plain dashes below end it.
  if (const char* const testCase = HyxMathDebug::_stringGetEnv("Ybo_LOG_NAME")) file << "--------- Test " << testCase;
  if (const char* const scenario = HyxMathYbo::GetScenarioOr(nullptr)) {
    file << " " << scenario << " ------------\n\nName           : " << scenario << "\n";
  } else {
    file << " ------------\n";
  }
  if (const char* const input = HyxGetEnv("Zud_Ybo_IN")) file << "\nInputFilePath  : " << input << "\n";
}

}

void HyxQelStreamStatus::OpenStatusFile(int which) {
  if (which == TraceStatus) {
    HyxQelOutput::SetStatusMode(1);
    if (HyxQelOutput::GetStatus().IsActive()) _file = &HyxQelOutput::GetStatus();
  } else {
    OpenCloseAdditionalStatusFile(1);
  }
  // The flag is touched just when there is a file, so a failed opening doesn't use up the one
  // heading.
  if (_file && !std::exchange(hasHeading, true)) WriteHeading();
}

void HyxQelStreamStatus::WriteHeading() {
  *_file << "\n\n" << stars << "\n   OK            : Test is OK\n   KO            : Test is KO\n";
  if (const char* const testCase = HyxMathDebug::_stringGetEnv("Ybo_LOG_NAME"))
    *_file << "   Ybo Name      : " << testCase << "\n";
  *_file << "\n   Specification : this status file is dedicated only to perfo measure of incremental stream. \n"
            "                   The measured time is elapsed time, but it is noted as CPU time\n"
            "                   Time unit is microsecond (= 1000 * millisecond)  \n"
         << stars << "\n\n";
}

void HyxQelStreamStatus::CloseStatusFile(int which) {
  if (which == TraceStatus) {
    // Without a file this returns before the status mode is reset below.
    if (!_file) return;
    *_file << "\n\n\n\n\n"
           << doubleLine << "\n     Nombre de test OK = " << _testsOK << "\n     Nombre de test KO = " << _testsKO
           << "\n"
           << doubleLine << "\n";
  }
  if (which == AdditionalStatus) OpenCloseAdditionalStatusFile(0);
  else HyxQelOutput::SetStatusMode(0);
  _file = nullptr;
}

void HyxQelStreamStatus::OpenCloseAdditionalStatusFile(int open) {
  const char* const output = HyxQelIsUnderYbo::GetOutput();
  if (!output) return;
  AdditionalFile& file = AdditionalFile::Get();
  // The file is closed for both values of open, so opening it twice in a row is harmless to the
  // stream. Closing one that isn't open sets its failure bit, which clear() removes.
  file.stream.close();
  file.stream.clear();
  // Dropped before the new attempt, so that after a failed opening no records go to a closed file.
  if (_file == &file.output) _file = nullptr;
  if (open != 1) return;
  std::string path = HyxNativePath(output);
  // The file lies beside the folder, not in it: both "/tmp/out" and "/tmp/out/" give
  // "/tmp/out_incstr.status".
  if (path.ends_with('/')) path.pop_back();
  // The first successful opening empties what an earlier process has left, and later ones append.
  file.stream.open(path + "_incstr.status", file.isNew ? std::ios::trunc : std::ios::app);
  if (!file.stream) return;
  file.isNew = false;
  _file = &file.output;
}

void HyxQelStreamStatus::FillStatusFile_IncrementalSave(const char* path, int feature, int featureKO, int saveKO,
                                                        const QelStreamMeasureData* measure, int isContainerTest) {
  constexpr int allFeatures = -1, firstOfSum = 2;
  if (!measure || !_file) return;
  *_file << "\n\n\n\n";
  if (isContainerTest) {
    WriteContainer(*_file);
    *_file << "\nIncremental Save Qel Container : ";
  } else {
    WriteDocument(*_file, path, " Feature_" + (feature == allFeatures ? "All" : std::to_string(feature)));
    *_file << "\nFeature update : " << Verdict(featureKO) << "\n\nIncremental Save HyxPart : ";
  }
  *_file << Verdict(saveKO) << "\n";

  // Saves from feature 2 on are summed, and the record for all features (-1) shows that sum in
  // place of its own time. If features 1, 2 and 3 take 0.5, 0.2 and 0.3 seconds, it shows 500
  // milliseconds.
  if (feature >= firstOfSum) incrementalSaves += measure->incrementalSave.elapsed;
  const double elapsed = feature == allFeatures ? incrementalSaves : measure->incrementalSave.elapsed;
  // The elapsed time stands in both lines, as the heading announces.
  WriteTimes(*_file, elapsed, elapsed);
  WriteVerdict(saveKO || featureKO);
}

void HyxQelStreamStatus::FillStatusFile_StandardSave(const char* path, int saveKO, int openKO,
                                                     const QelStreamMeasureData* measure, int isContainerTest) {
  if (!measure || !_file) return;
  *_file << "\n\n\n\n";
  WriteDocument(*_file, path, "");
  *_file << "\nStandard Save " << (isContainerTest ? "Qel Container : " : "HyxPart : ") << Verdict(saveKO) << "\n";
  WriteTimes(*_file, measure->standardSave.cpu, measure->standardSave.elapsed);
  *_file << "\nStandard " << (isContainerTest ? "Open Qel Container : " : " Open HyxPart: ") << Verdict(openKO) << "\n";
  WriteTimes(*_file, measure->standardOpen.cpu, measure->standardOpen.elapsed);
  // One record covers the save and the opening, so it adds one test to the tally, and a failure of
  // either makes it KO.
  WriteVerdict(saveKO || openKO);
}

void HyxQelStreamStatus::WriteVerdict(bool isKO) {
  ++(isKO ? _testsKO : _testsOK);
  *_file << "\nStatus : " << Verdict(isKO) << "\n";
}
