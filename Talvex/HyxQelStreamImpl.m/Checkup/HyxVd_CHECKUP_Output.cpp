// What a checkup writes: its summary for a reader, and the log of the test harness.
#include "HyxDebuggerHooks.h"
#include "HyxFile.h"
#include "HyxMathDebug.h"
#include "HyxQelDebug.h"
#include "HyxQelDebugUI.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxVd_CHECKUP.h"
#include "HyxVd_SetOfAnomalyManager.h"
#include <algorithm>
#include <ostream>

namespace {

// One line of the summary, which also names the place for a breakpoint.
void WriteCount(std::ostream& out, int count, const char* label, const char* hook, const char* end = "") {
  // A count of zero writes no line, so the summary lists only what has been found.
  if (count != 0) out << "   |  " << label << " = " << count << "  \"" << hook << "\" breakpoint " << end << "\n";
}

void WriteFilterNote(std::ostream& out) {
  const std::string blankLine = "   |" + std::string(62, ' ') + "\n";
  out << blankLine << "   |     ______   Filtering Objections Tool Activated   ______      \n" << blankLine;
}

// The path of the log, in the output folder of the test harness.
HyxUnicodeString LogPath() { return HyxQelIsUnderYbo::GetOutputFile("HyxVd_CHECKUP"); }

bool IsSameInLog(const HyxVdReport& a, const HyxVdReport& b) {
  // The objects are not compared, so the same error on ten objects can be written once.
  return a.index == b.index && a.isTolerated == b.isTolerated && a.isForced == b.isForced;
}

void WriteInLog(std::FILE* log, const HyxVdReport& report, const char* testName) {
  constexpr int labelWidth = 58;
  // isForced is looked at first, so an error that is both forced and tolerated still gets
  // "Z.ERROR.".
  const char* const severity = report.isForced ? "Z.ERROR." : report.isTolerated ? "" : "Z.ERR__.";
  const std::string label = severity + report.index;
  // The label is padded to 58 characters but never cut, so a longer one only pushes the test name
  // to the right.
  std::fprintf(log, "%-*s :%s\n", labelWidth, label.c_str(), testName);
  const HyxQelObject* const object = report.GetMainObject();
  const bool isOfThisSession = object && !object->HasBeenLoaded();
  // The second line sets apart errors on objects that were made in this session from errors on
  // loaded ones.
  if (isOfThisSession) std::fprintf(log, "%-*s : CREATION %s\n", labelWidth, label.c_str(), testName);
}

}

void HyxVd_CHECKUP::DumpStream(std::ostream& out) const {
  // Until InitCheckUp has run there is nothing to sum up. After it, a checkup without reports
  // still writes its frame and a count of 0.
  if (!_hasReports) return;
  const std::string frame = "   +" + std::string(75, '-') + "\n";
  out << "\n" << frame;
  if (const char* const scenario = HyxMathYbo::GetScenarioOr(nullptr)) out << "   | in \"" << scenario << "\"\n";
  out << "   | ";
  // An empty operator name stands for a check that a user asked for. Completion checkups have a
  // name, if only the one for unknown operators.
  if (_operatorId.GetLengthInChar()) out << '"' << _operatorId.CastToCharPtr() << "\" Completion of ";
  else out << "User explicit Check of ";
  HyxVdName(_object.get(), out) << " gives " << _reports.size() << " CheckUp events \n";

  const int severeErrors = NumberOfRepressiveErrors();
  WriteCount(out, severeErrors, "***  Severe Errors", "hyxvdko");
  WriteCount(out, _objections, "$$$  Objections   ", "hyxvdkowarn");
  WriteCount(out, NumberOfWarnings(), "???  Warnings     ", "hyxvdwarn");
  WriteCount(out, NumberOfCleaners(), "(    Cleaners     ", "hyxvdwarn", ") ");
  const bool isFiltering = HyxVd_SetOfAnomalyManager::IsActive() && HyxVd_SetOfAnomalyManager::IsCheckInput() > 0 &&
                           HyxVd_SetOfAnomalyManager::IsCheckResultBody();
  if (isFiltering) WriteFilterNote(out);
  out << frame << "\n";

  HyxUnicodeString message;
  for (const auto& report : _reports) {
    report->BuildMessage(/*withNames*/ 1, message);
    out << message.CastToCharPtr() << "\n";
  }
  out << std::endl;
  // The hook comes after the stream has been flushed, so that whoever stops there can already read
  // the whole text.
  if (severeErrors) hyxvdkos(this, severeErrors);
}

HyxQelOutput& operator<<(HyxQelOutput& out, const HyxVd_CHECKUP& checkup) {
  // An output without a stream is passed over, and no message is built for it.
  if (std::ostream* const stream = out.GetStream()) checkup.DumpStream(*stream);
  return out;
}

// Shows each geometry that has an error, with a mark, if a developer's display is open on the first one.
void HyxVd_CHECKUP::MarkOnDisplay() const {
  constexpr const char* markName = "CHK";
  constexpr auto symbol = HyxQelDebugUI::SymbolType(5);
  constexpr int width = 1, symbolPriority = 111, textPriority = 222;
  constexpr int severeColor[] = {255, 0, 0}, toleratedColor[] = {170, 85, 85};

  bool isOpen = false;
  for (const auto& report : _reports) {
    const HyxQelObject* const object = report->GetMainObject();
    if (!object || object->IsContainer() || object->IsRemoved()) continue;
    auto* const interface = static_cast<HyxIQelObject*>(object->GetInterface());
    // The display is asked only once, for the first object that is neither a container nor
    // removed, even if its report is a mere warning. If none is open, the method ends before
    // anything is shown.
    if (!isOpen && !HyxQelDebug::HyxQelDebugUI(interface)) return;
    isOpen = true;
    if (report->event != HyxVdReport::Error || !object->IsATypeOf(HyxGeometryType)) continue;
    HyxQelDebug::Show(interface);
    // Severe errors are marked in red and tolerated ones in a duller tone.
    const int* const color = report->isTolerated ? toleratedColor : severeColor;
    HyxQelDebugUI::AddSymbol(markName, interface, symbol, nullptr, color, width, symbolPriority);
    HyxQelDebugUI::AddText(markName, interface, report->index.c_str(), nullptr, color, width, textPriority);
  }
}

// Writes the errors of a checkup to the log of the harness, sorted so that equal ones are
// neighbors and can be written once. YboCheckUpLog carries the state from call to call: LogNotMade
// becomes LogMade with the first file, and NoLog ends the method at once.
void HyxVd_CHECKUP::log_INDEX(const Reports& reports) {
  if (YboCheckUpLog == SettingsUnread) ReadSettings();
  if (YboCheckUpLog == NoLog) return;

  std::vector<const HyxVdReport*> errors;
  for (const auto& report : reports)
    if (report->event == HyxVdReport::Error) errors.push_back(report.get());
  // Leaving before the file is opened means that a run without errors makes no log, and that
  // LogNotMade stays as it is.
  if (errors.empty()) return;
  // Only the pointers are sorted, so the caller's reports keep their order.
  std::ranges::stable_sort(errors, [](auto* a, auto* b) { return TrivialIndexSortHyxVdReport(a, b) < 0; });

  // The first log of the process replaces a file left from an earlier run, and later calls append
  // to it.
  const HyxFile log = HyxFOpen(LogPath().CastToCharPtr(), YboCheckUpLog == LogNotMade ? "w" : "a");
  // After a failure NoLog keeps later calls from trying again. IfDebugCompletedAfter reads this
  // variable too.
  YboCheckUpLog = log ? LogMade : NoLog;
  if (!log) return;
  char testName[256] = "";
  HyxQelIsUnderYbo::IsUnderYbo(0, 0, testName);
  const HyxVdReport* written = nullptr;
  for (const HyxVdReport* report : errors) {
    // Compares with the last report written, which is enough because the errors are sorted by
    // index and isForced.
    if (written && IsSameInLog(*written, *report)) continue;
    WriteInLog(log.get(), *report, testName);
    written = report;
  }
}
