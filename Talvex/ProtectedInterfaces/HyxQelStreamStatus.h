#pragma once

class HyxQelOutput;
struct QelStreamMeasureData;

// The status file of a test run: one record for each test of a save, which says whether it has succeeded and how long
// it took. One file is open at a time. Without one, or without a measure, no record is written.
class HyxQelStreamStatus {
public:
  enum StatusFile {
    TraceStatus,       // the lines go to HyxQelOutput::GetStatus
    AdditionalStatus   // a file of their own beside the harness's folder for output, which grows while the process
                       // lasts
  };

  // The first file of the process begins with a heading.
  void OpenStatusFile(int which);
  // On the trace, the counts of all tests come last.
  void CloseStatusFile(int which);
  // Closes the additional file, and opens it again with `open`. Without a harness it does nothing.
  void OpenCloseAdditionalStatusFile(int open);

  // A test saves a factory, or a document, whose path is given. Each KO is 1 when that part of the test has failed.

  // A document is tested feature by feature, counted from 1. The feature -1 gives the time of all but the first one.
  void FillStatusFile_IncrementalSave(const char* path, int feature, int featureKO, int saveKO,
                                      const QelStreamMeasureData*, int isContainerTest);
  void FillStatusFile_StandardSave(const char* path, int saveKO, int openKO, const QelStreamMeasureData*,
                                   int isContainerTest);

private:
  void WriteHeading();
  void WriteVerdict(bool isKO);

  HyxQelOutput* _file = nullptr;   // null while none is open
  int _testsOK = 0, _testsKO = 0;
};
