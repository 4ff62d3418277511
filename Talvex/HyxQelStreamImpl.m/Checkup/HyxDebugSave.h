#pragma once
#include "HyxListOfHyxIQelObjects.h"
#include <string>

class HyxVdDumpOneLine;

// What HyxVd_NQel has been told to save, and where. A text that is empty is not set.
struct HyxDebugSaveOptions {
  // The options of the process, which are read from the environment at the first call.
  static HyxDebugSaveOptions& OfProcess();

  bool isWanted = false;   // somebody has asked for saves, though they may be off for now
  bool isActive = false;
  bool isSaving = false;       // operators that a save runs are not saved in turn
  bool isForRecords = false;   // saves are made only while they are recorded
  bool keepsEachSave = false;
  std::string folder, prefix, operatorFilter, extraWord;
  std::string currentOperator;
};

struct HyxDebugCase {
  HyxListPtrHyxIQelObject objects;
  HyxIQelObject* federator;         // may be null
  const char* text;                 // may be null
  const HyxVdDumpOneLine* dumper;   // may be null
  bool withColors;
};

void HyxSaveDebugCase(const HyxDebugCase&);
