/*
 * Numbers the extensions that have to be ended by the application and reports those that remain.
 * An extension enters the list through ___AllocationForRemainingLevel1QelOperator___ and leaves it
 * through StopFollowing, and its own flag _isFollowed keeps the two in balance. ReportLevel1AtExit
 * closes the list; from then on the entry point adds nothing more and a removal is reported as
 * coming too late. One mutex guards entries and numbers, and the debug setting decides how much is
 * written.
 */
#include "HyxDebuggerHooks.h"
#include "HyxExtGeoOperator.h"
#include "HyxGuards.h"
#include "HyxQelOutput.h"
#include "HyxSettings.h"
#include "HyxStackTrace.h"
#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

namespace {

// What the setting HyxQelOperator_Level1Debug asks for; each one includes those before it.
enum DebugLevel { FinalReport = 1, EachEvent = 2, CallStacks = 3 };

// A setting of 2 answers yes to FinalReport and EachEvent and no to CallStacks; 0 answers no to
// all three.
bool IsAsked(DebugLevel level) { return HyxSettings::Get().HyxQelOperator_Level1Debug >= level; }

constexpr const char* rule = "-----------------";

// The extensions that were made while no operator ran, or whose outermost run has failed. The application has to end
// them. It is never destroyed, since some may end after it.
class Level1Extensions {
public:
  static Level1Extensions& Get() {
    static Level1Extensions& extensions = *new Level1Extensions;
    return extensions;
  }

  bool IsClosed() {
    const HyxThreadLock lock(_mutex);
    return _isClosed;
  }
  void Add(const HyxExtGeoOperator*, bool isThrown);
  void Remove(const HyxExtGeoOperator*);
  void Close();   // writes the final report

private:
  struct Entry {
    int number = 0;   // 0 when the entry is free
    const HyxExtGeoOperator* extension = nullptr;
    bool isThrown = false;
    std::optional<HyxStackTrace> stack;
  };

  // Right only because Remove clears the vector once no entry is in use; otherwise free entries
  // would count as remaining.
  bool IsEmpty() const { return _entries.empty(); }
  // The report methods take no lock themselves; the caller has to hold _mutex.
  void ReportEvent(const char* event, int number) const;
  void ReportRemaining(bool isBegun) const;
  static void ReportStack(const Entry&);

  HyxQelMutex _mutex;            // held by each public operation
  std::vector<Entry> _entries;   // empty when none is in use
  // Isn't set back when entries are freed, so a number isn't given to a second entry.
  int _lastNumber = 0;
  bool _isClosed = false;
};

// Reuses a free entry before the vector grows, so the list isn't sorted by number: when 2 is
// removed from 1 2 3, the next extension makes it 1 4 3.
void Level1Extensions::Add(const HyxExtGeoOperator* extension, bool isThrown) {
  const HyxThreadLock lock(_mutex);
  auto entry = std::ranges::find(_entries, 0, &Entry::number);
  if (entry == _entries.end()) entry = _entries.emplace(entry);
  std::optional<HyxStackTrace> stack;
  if (IsAsked(CallStacks)) stack.emplace();
  *entry = {++_lastNumber, extension, isThrown, std::move(stack)};
  if (!IsAsked(EachEvent)) return;
  ReportEvent("Allocating ", entry->number);
  if (entry->stack) ReportStack(*entry);
}

// The extension has to be in the list, since the result of the search is used untested.
// StopFollowing sees to it by calling only when _isFollowed was set.
void Level1Extensions::Remove(const HyxExtGeoOperator* extension) {
  const HyxThreadLock lock(_mutex);
  // Close has emptied the list, so there is no entry to search for.
  if (_isClosed) {
    HyxQelOutput::GetOut() << "HyxExtGeoOperator::~HyxExtGeoOperator called after DLL exit" << std::endl;
    hyxqelforcesafeIPR(nullptr, 1);
    return;
  }
  const auto entry = std::ranges::find(_entries, extension, &Entry::extension);
  const int number = entry->number;
  *entry = {};
  const bool isLast = std::ranges::all_of(_entries, [](const Entry& other) { return other.number == 0; });
  if (isLast) _entries.clear();
  if (IsAsked(EachEvent)) ReportEvent("Freeing    ", number);
}

void Level1Extensions::Close() {
  const HyxThreadLock lock(_mutex);
  const bool isWithHeader = IsAsked(FinalReport);
  HyxQelOutput& output = HyxQelOutput::GetOut();
  if (isWithHeader) output << rule << std::endl << "Level1 HyxQelOperator Final sumup" << std::endl;
  // Remaining extensions are listed even when no final report is asked for; ReportRemaining then
  // writes the opening rule itself.
  ReportRemaining(isWithHeader);
  if (!IsEmpty()) {
    for (const Entry& entry : _entries)
      if (entry.stack) ReportStack(entry);
    output << " use breakpoint in HyxExtGeoOperator::___AllocationForRemainingLevel1QelOperator___ with number as "
              "hitcount"
           << std::endl;
  } else if (isWithHeader) {
    output << "No remaining Level1 HyxQelOperator" << std::endl;
  }
  if (isWithHeader) output << rule << std::endl;

  _entries.clear();
  _isClosed = true;
}

void Level1Extensions::ReportEvent(const char* event, int number) const {
  HyxQelOutput::GetOut() << rule << std::endl << "Level1 HyxQelOperator " << event << number << std::endl;
  ReportRemaining(true);
}

void Level1Extensions::ReportRemaining(bool isBegun) const {
  if (IsEmpty()) return;
  constexpr int numbersPerLine = 10;
  HyxQelOutput& output = HyxQelOutput::GetOut();
  if (!isBegun) output << rule << std::endl;
  output << "Level1 HyxQelOperator Remaining ";
  int count = 0;
  for (const Entry& entry : _entries) {
    if (entry.number == 0) continue;
    output << ' ' << entry.number << (entry.isThrown ? "(throw)" : "");
    if (++count % numbersPerLine == 0) output << std::endl;
  }
  // Ends the last line only if it isn't full: 12 numbers give lines of 10 and 2, while 20 give two
  // full lines and no blank one.
  if (count % numbersPerLine != 0) output << std::endl;
}

// Each extension has a stack of its own, so both have the same number.
void Level1Extensions::ReportStack(const Entry& entry) {
  HyxQelOutput::GetOut() << "Level1 HyxQelOperator number     " << entry.number << " stack number " << entry.number
                         << std::endl;
  entry.stack->Print();
}

}

void HyxExtGeoOperator::___AllocationForRemainingLevel1QelOperator___(Level1Allocation_Type type, int force) {
  if (!HyxSettings::Get().DebugsLevel1Operators() || Level1Extensions::Get().IsClosed()) return;
  // Forcing takes a followed extension off the list and adds it anew, with a new number and the
  // current type. Without force a second call changes nothing.
  if (force) StopFollowing();
  if (std::exchange(_isFollowed, true)) return;
  Level1Extensions::Get().Add(this, type == Level1Thrown);
}

void HyxExtGeoOperator::StopFollowing() {
  if (std::exchange(_isFollowed, false)) Level1Extensions::Get().Remove(this);
}

void HyxExtGeoOperator::ReportLevel1AtExit() {
  if (HyxSettings::Get().DebugsLevel1Operators()) Level1Extensions::Get().Close();
}
