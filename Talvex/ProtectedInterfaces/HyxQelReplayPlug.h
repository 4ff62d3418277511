#pragma once
#include "HyxQelOperator.h"

class HyxExtQelReplay;

// Takes over four steps of every replay in the process, for a test harness. Each step does here what the operator's own
// operation of that name does, so a plug overrides only what it wants to change. The extension of the operator isn't
// asked.
//
// Two environment variables install a plug. QelTest_HyxQelReplayPlugSharedLib names its library, and
// QelTest_HyxQelReplayPlug a function in there, without arguments and exported under its plain name, which answers the
// plug. It is called once, and its plug is kept until the process ends.
class HyxQelReplayPlug {
public:
  void SetQelReplay(HyxExtQelReplay* replay) { _replay = replay; }

  // For a null operator the answer is CheckError, 0 or false.
  virtual HyxQelOperator::HyxCheckDiagnostic CheckInputOperator(HyxQelOperator*, HyxQelOutput&);
  virtual int RunOperator(HyxQelOperator*, HyxQelOutput&);
  virtual HyxQelOperator::HyxCheckDiagnostic CheckOutputOperator(HyxQelOperator*, HyxQelOutput&);
  virtual bool ValidateOutputOperator(HyxQelOperator*, HyxQelStream& recorded, HyxQelOutput&, int version);

  // The scenario that the harness runs, cut to 255 bytes, or null. The next call overwrites the text. The argument is
  // not used.
  static const char* GetCurrentScenario(unsigned long long* = nullptr);

  // The plug of this process, or null.
  static HyxQelReplayPlug* GetInstalled();

protected:
  HyxExtQelReplay* _replay = nullptr;   // not referenced
};

// Has the plug made that the variables name. Answers null when one of them is missing, or the function isn't found.
extern "C" HyxQelReplayPlug* GetHyxQelReplayPlug();
// Answers a new plug that changes nothing.
extern "C" HyxQelReplayPlug* GetHyxQelReplayPlugDefault();
