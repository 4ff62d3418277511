#pragma once
#include "HyxQelReplayLiveAttrInitMode.h"
#include "HyxQelStream.h"
#include "HyxTopCheckJournal.h"
#include "HyxUnicodeString.h"
#include <memory>
#include <string>

// What a record says of its run beside the operator and the inputs. A text is empty where the record has none.
struct HyxRecordedRun {
  // The layout of the record's header, from 1 to 6; 0 while none was read.
  int headerLevel = 0;
  // The second number of the operator's IsRecordable.
  int version = 1;
  HyxQelReplayLiveAttrInitMode liveAttributes = LiveAttrNo;
  bool mixesInputs = false;   // the operator takes exact and polyhedral inputs together

  // Each names a level by its number or its name.
  std::string infLevelLimit, supLevelLimit, levelVers;
  std::string freeText;

  // How the run ended. Only a record that was kept with its results has these.
  bool hasOutputs = false;
  bool hasWarning = false;
  std::unique_ptr<HyxTopCheckJournal> topOutput;   // null but for a topological operator
  std::unique_ptr<HyxQelStream> output;            // what the operator has written; each comparison reads a copy

  // The error of the run, and where it was interrupted. Headers from level 6 on leave these to the operator's
  // extension.
  bool isError = false;
  std::string errorCatalog, errorId;
  int interruptHistory = 0, interruptCounter = 0;
  std::string interruptLabel;
};

// How the run of a replayed operator has ended, and what came out of the comparison with its record.
struct HyxReplayedRun {
  unsigned short errorNumber = 0;   // HyxError::GetId; 0 without an error
  std::string errorCatalog, errorId;
  HyxUnicodeString summary;
};
