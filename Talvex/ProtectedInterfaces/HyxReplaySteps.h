#pragma once
#include "HyxGuid.h"
#include "HyxUnicodeString.h"
#include <map>
#include <set>
#include <string>

class HyxExtQelReplay;
class HyxQelOperator;
class HyxQelOutput;
class HyxQelStream;
class HyxechAttribute;

// Which steps of a replay count (HyxQelDb_Common.h lists them). A step may be known to fail for an operator, on an
// operating system or below some level. It is then filtered: what fails there is tolerated. Three places say so:
//
//   The file CheckInput.Factory.Exclude.Asynchronous.QelReplay.txt, in the folder code/HyxTalvex of the runtime view.
//   Its line "Fillet=120" filters the step CheckInput.Factory for the operator Fillet below the level 120, and the line
//   "Fillet" at every level.
//
//   A text that lies beside the record. It has a line for each step that the operator offers, which a user may change
//   to "CheckInput.Factory=ExcludeOs=win_b64|linux_b64", or to "CheckInput.Factory=Filter=1" for every system.
//
//   The setting HyxQelReplay_filtering, which names steps with commas between them.
class HyxReplaySteps {
public:
  // Both answer 1 when the step counts for the operator, and 0 when it is filtered. The replay that has loaded the
  // operator's factory knows; without one, every step counts. Asynchronous_Add also logs the answer.
  static int Asynchronous_Add(const HyxUnicodeString& step, HyxQelOperator*, HyxQelOutput&);
  static int _Asynchronous_Add(const HyxUnicodeString& step, HyxQelOperator*, HyxQelOutput&);
  // Answers the same for the operator of this replay, and says on the output why a step is filtered.
  int Asynchronous_AvailableStep(const HyxUnicodeString& step, HyxQelOutput&) const;

  // These ask Asynchronous_Add for the step that a check or a comparison stands for as a whole, when that has failed.
  int CheckInput_Global(HyxQelOutput&) const;
  int CheckOutput_Global(HyxQelOutput&) const;
  int ValidateOutput_Global(HyxQelOutput&) const;
  int _ValidateOutput_ValidateTopOutput(HyxQelOutput&) const;
  int _ValidateOutput_ValidateOutput(HyxQelOutput&) const;
  int _ValidateOutput_ErrorReferential(HyxQelOutput&) const;

  // Filters a step in this replay.
  void Asynchronous_ToFilter(const HyxUnicodeString& step);
  // Does so for each bit of the mask. HyxQelReplay_filtering answers the mask of the setting, which is read once.
  void AsynchronousFilter(unsigned long long mask);
  static unsigned long long HyxQelReplay_filtering();

  // The text beside a record. Both need a stream under composite management. Asynchronous_Save answers 1 when the
  // operator offers no steps, and then writes nothing; the last four arguments have no effect. A record without that
  // text filters nothing.
  static HRESULT Asynchronous_Save(HyxQelOperator*, HyxQelStream&, int version, short flag, unsigned char isHeaderOpen,
                                   HyxechAttribute*);
  HRESULT Asynchronous_Load(HyxQelStream&);

  // The files of the runtime view are read when a step is first asked for. Asynchronous_AtExit forgets them again, and
  // answers 0.
  static void Asynchronous_ComputeDicos();
  static int Asynchronous_AtExit();

  // Adds a row to the log of the test harness: what the columns of the heading `header` say, where `row` stands for all
  // from the fourth one behind the operator on. `title` names the folder.
  static void AsynchronousLOG(const HyxUnicodeString& step, const char* title, const char* operatorId, const char* row,
                              const char* header);

protected:
  explicit HyxReplaySteps(const HyxExtQelReplay& replay) : _replay(replay) {}
  HyxReplaySteps(const HyxReplaySteps&) = delete;
  ~HyxReplaySteps() = default;

  // Adds to the log how a step was judged. The text is that of an error's message id, or null.
  static void LogStep(const HyxUnicodeString& step, HyxQelOperator&, bool isFiltered, const char* errorId = nullptr);
  // Adds to the log that a record couldn't be loaded. The path may be null.
  static void LogFailedLoad(const char* path);

  void ForgetFilters() { _filters.clear(); }

private:
  struct Filter {
    bool isEverywhere = false;
    std::set<std::string> systems;
  };

  void TakeLine(std::string_view line);

  const HyxExtQelReplay& _replay;
  std::map<std::string, Filter, std::less<>> _filters;   // by step
};
