/*
 * Writes a row for each measured step to a table in the measure's home directory and, for a
 * verbose measure, a report file and a replay record beside it. Publish drives it all: it begins a
 * new table when the home directory changes, and gives up if the table isn't on. The report comes
 * before the record, since both carry the number that the report has counted up.
 */
#include "HyxMeasuredSteps.h"
#include "HyxExtQelReplay.h"
#include "HyxFile.h"
#include "HyxMathDebug.h"
#include "HyxQelStream.h"
#include "HyxTime.h"
#include "HyxWobMEM_AtExit.h"
#include "HyxWobMeasure.h"

namespace {

constexpr const char* heading =
    "# Step,# Sampling, delta mem (bytes),  Level,Operation, Ticks, current mem (bytes), UsedVirtualMemory, "
    "LevelStack, OperationStack  \n";

// Joins what is told of each running step with dots. What would make the text too long is left out.
template <class Tell> std::string Stacked(const HyxWobMeasureGlobal& measure, size_t room, Tell tell) {
  std::string stack;
  for (const HyxWobMeasureGlobal::Step& step : measure.Steps) {
    const std::string_view joint = stack.empty() ? "" : ".";
    const std::string piece = tell(step);
    // A piece that doesn't fit is skipped, but shorter ones after it may still get in. With room
    // for 10, the pieces "abcd", "efghijk" and "xy" give "abcd.xy". The text stays shorter than
    // the room.
    if (stack.size() + joint.size() + piece.size() < room) stack.append(joint).append(piece);
  }
  return stack;
}

// As in "+ 12 345 bytes".
std::string GrowthOf(const HyxWobMeasureGlobal& measure) {
  const auto growth = static_cast<long long>(measure.MemoryDelta);
  // No growth at all counts with the losses and reads "- 0 bytes".
  return std::string(growth > 0 ? "+ " : "- ") + HyxQelNiceDigitsPrintStatic(std::abs(growth)) + " bytes";
}

bool IsRunOfOperator(const std::string& domain) {
  return domain == HyxWobMeasureOperation_GMOpGeo || domain == HyxWobMeasureOperation_GMOpTopo ||
         domain == HyxWobMeasureOperation_GMOpAppli;
}

}

void HyxMeasuredSteps::Publish(const HyxWobMeasureGlobal& measure, const char* operation, const char* domain,
                               void* op) {
  if (measure.HomeDirectory.empty()) return;
  if (_home != measure.HomeDirectory) Begin(measure);
  if (!_table.IsOn()) return;
  AppendRow(measure, operation);
  if (!measure.Verbose) return;
  Report(measure, operation, domain);
  // The cast holds for these three domains, whose op is taken to be an operator. For others the
  // pointer isn't touched.
  if (op && IsRunOfOperator(domain)) Record(measure, operation, *static_cast<HyxQelOperator*>(op));
}

void HyxMeasuredSteps::Begin(const HyxWobMeasureGlobal& measure) {
  const char* const testCase = HyxQelIsUnderYbo::GetYboName();
  const HyxUnicodeString time = HyxTime::GetCurrentLocalTime().ConvertToString("_%Hh%Mmn%Ss");
  const std::string name = (testCase ? HyxAsPlainName(testCase) : "") + time.CastToCharPtr();
  // The directory is noted before the table is opened. If that fails, Publish doesn't try again
  // for each step, but waits for another directory.
  _home = measure.HomeDirectory;
  // The directory is joined to the name as it is, so it has to end with its own separator.
  _start = _home + name;
  _table = {};
  _table.Begin(_home, (name + ".WobMeasure.csv").c_str(), heading);
}

void HyxMeasuredSteps::AppendRow(const HyxWobMeasureGlobal& measure, const char* operation) {
  constexpr size_t roomForLevels = 256, roomForOperations = 1024;
  constexpr const char* ticks = "0";   // nobody counts them
  // The cells stand in the order of the heading's columns. The step number goes on counting when a
  // new table begins.
  const std::string cells[] = {
      std::to_string(++_stepCount),
      std::to_string(measure.Sample),
      std::to_string(static_cast<long long>(measure.MemoryDelta)),
      std::to_string(measure.Level),
      operation,
      ticks,
      std::to_string(HyxWobGetCurrentWorkingSet()),
      std::to_string(HyxWobGetUsedVirtualMemory()),
      Stacked(measure, roomForLevels, [](const auto& step) { return std::to_string(step.Level); }),
      Stacked(measure, roomForOperations, [](const auto& step) { return step.Operation; })};
  std::string row;
  for (const std::string& cell : cells) row += (row.empty() ? "" : ",") + cell;
  _table.Append(row + "\n");
}

void HyxMeasuredSteps::Report(const HyxWobMeasureGlobal& measure, const char* operation, const char* domain) {
  const std::string growth = GrowthOf(measure);
  // The number goes up even if the file can't be opened afterwards, so a gap in the numbers is
  // possible.
  const auto name =
      HyxUnicodeString::Format("R%08d_L%08d__Sample_%08d__%s__%s.txt", ++_reportCount, measure.Level,
                               static_cast<int>(measure.Measure), HyxAsPlainName(operation).c_str(), growth.c_str());
  const HyxFile file = HyxFOpen((_start + name.CastToCharPtr()).c_str(), "wb");
  if (!file) return;
  std::fprintf(file.get(), "\n\n PublishMeasure %lld th measure on %lld th sample %s\n   Operation=%s Domain=%s \n",
               measure.Measure, measure.Sample, growth.c_str(), operation, domain);
}

void HyxMeasuredSteps::Record(const HyxWobMeasureGlobal& measure, const char* operation, HyxQelOperator& op) const {
  const auto name =
      HyxUnicodeString::Format("R%08d_Cache_%s_Level_%08d_Sample_%08d.QelReplay", _reportCount,
                               HyxAsPlainName(operation).c_str(), measure.Level, static_cast<int>(measure.Measure));
  HyxQelStream record((_start + name.CastToCharPtr()).c_str(), HyxQelStreamWrite);
  HyxExtQelReplay::WriteAsItIs(op, record);
}
