#include "HyxReplaySteps.h"
#include "HyxExtGeoOperator.h"
#include "HyxExtQelReplay.h"
#include "HyxFile.h"
#include "HyxGetEnv.h"
#include "HyxGuards.h"
#include "HyxIdentifierOf.h"
#include "HyxMathDebug.h"
#include "HyxQelContainer.h"
#include "HyxQelDb_Common.h"
#include "HyxQelOutput.h"
#include "HyxQelStatisticsFile.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelnull.h"
#include "HyxSettings.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxTextBesideRecord.h"
#include "HyxWobMEM_AtExit.h"
#include "HyxWobMeasure.h"
#include "HyxechSet.h"

namespace {

constexpr const char* logTitle = "HyxQelReplay.Asynchronous";
constexpr const char* logHeading =
    " Framework, YboName, iOperatorId, Step, Scenario, SoftLevel, ControlStep, isFiltered  \n";

int LevelOf(const HyxQelOperator& op) {
  const HyxSoftwareConfiguration* const configuration = op.GetSoftwareConfiguration();
  return configuration ? GetQelLevel(configuration, logTitle) : -1;
}

// Text

typedef std::pair<std::string_view, std::string_view> Halves;

// The second half is empty when the separator is missing.
Halves CutAt(char separator, std::string_view text) {
  const size_t place = text.find(separator);
  if (place == text.npos) return {text, {}};
  return {text.substr(0, place), text.substr(place + 1)};
}

std::string_view WithoutBlankEnd(std::string_view text) { return text.substr(0, text.find_last_not_of("\t\n\r ") + 1); }

template <class Take> void ForEachPart(std::string_view text, char separator, Take take) {
  while (!text.empty()) {
    const auto [part, rest] = CutAt(separator, text);
    if (!part.empty()) take(part);
    text = rest;
  }
}

// Operators that the files of the runtime view excuse from a step, with the level from which on the step counts.
typedef std::map<std::string, int, std::less<>> Levels;
typedef std::map<std::string, Levels, std::less<>> Exclusions;
constexpr const char* exclusionFile = ".Exclude.Asynchronous.QelReplay.txt";
constexpr int everyLevel = 0x7FFF;
std::optional<Exclusions> exclusions;   // nothing until a step is first asked for
constinit HyxQelMutex exclusionsMutex;

void ReadExclusions(std::FILE* file, Levels& levels) {
  char line[1024];
  while (std::fgets(line, sizeof line, file)) {
    const auto [op, level] = CutAt('=', WithoutBlankEnd(line));
    if (op.empty()) continue;
    levels.try_emplace(std::string(op), level.empty() ? everyLevel : std::atoi(std::string(level).c_str()));
  }
}

// Answers the level from which on the step counts for the operator, or 0 when it always does.
int LevelRequired(std::string_view step, std::string_view op) {
  const HyxThreadLock lock(exclusionsMutex);
  HyxReplaySteps::Asynchronous_ComputeDicos();
  const auto levels = exclusions->find(step);
  if (levels == exclusions->end()) return 0;
  const auto excused = levels->second.find(op);
  return excused == levels->second.end() ? 0 : excused->second;
}

}

// Whether a step counts

int HyxReplaySteps::_Asynchronous_Add(const HyxUnicodeString& step, HyxQelOperator* op, HyxQelOutput& output) {
  const HyxQelContainer* const container =
      op ? HyxQelContainer::GetContainer(op->GetFactory(), HyxQelImplicit) : nullptr;
  const HyxExtQelReplay* const replay = container ? container->GetExtQelReplay() : nullptr;
  return replay ? replay->Asynchronous_AvailableStep(step, output) : 1;
}

int HyxReplaySteps::Asynchronous_Add(const HyxUnicodeString& step, HyxQelOperator* op, HyxQelOutput& output) {
  if (!op) return 1;
  const int counts = _Asynchronous_Add(step, op, output);
  LogStep(step, *op, !counts);
  return counts;
}

// A name with the prefix _ stands for the same step.
#define HYX_ASK_FOR_STEP(prefix, step)                                                                                 \
  int HyxReplaySteps::prefix##step(HyxQelOutput& output) const {                                                       \
    return Asynchronous_Add(HyxQelDb_Common::step().GetName(), _replay.GetQelOperator(), output);                      \
  }
HYX_ASK_FOR_STEP(, CheckInput_Global)
HYX_ASK_FOR_STEP(, CheckOutput_Global)
HYX_ASK_FOR_STEP(, ValidateOutput_Global)
HYX_ASK_FOR_STEP(_, ValidateOutput_ValidateTopOutput)
HYX_ASK_FOR_STEP(_, ValidateOutput_ValidateOutput)
HYX_ASK_FOR_STEP(_, ValidateOutput_ErrorReferential)

int HyxReplaySteps::Asynchronous_AvailableStep(const HyxUnicodeString& step, HyxQelOutput& output) const {
  HyxQelOperator* const op = _replay.GetQelOperator();
  const char* const identifier = HyxIdentifierOf(op);
  if (!identifier) return 1;
  HyxQelOutput& status = HyxQelOutput::GetStatus();

  const int level = LevelOf(*op), required = LevelRequired(step.CastToCharPtr(), identifier);
  if (required != 0 && level < required) {
    output << " HyxExtQelReplay asynchronous " << step << " is filtered by the runtime view for " << identifier
           << " with current soft Level " << level << " < " << required << "\n";
    status << " GLOBAL FILTERING on HyxExtQelReplay asynchronous " << step << " on Operator ID " << identifier
           << " with current soft Level " << level << " < " << required << "\n";
    return 0;
  }

  const auto filter = _filters.find(std::string_view(step.CastToCharPtr()));
  if (filter == _filters.end()) return 1;
  if (filter->second.isEverywhere) {
    output << " HyxExtQelReplay asynchronous " << step << " is filtered by Filter keyword \n";
    status << " EXPLICIT RequestToFilter on HyxExtQelReplay asynchronous step = " << step << "\n";
    return 0;
  }
  const char* const system = HyxGetEnv("TraskOS_Runtime");
  if (!system || !filter->second.systems.contains(system)) return 1;
  output << " HyxExtQelReplay asynchronous " << step << " is filtered by ExcludeOs =  " << system << "\n";
  status << " OS FILTERING on HyxExtQelReplay asynchronous step = " << step << "\n";
  return 0;
}

// Filters of this replay

namespace {

// In the order of their bits in a mask.
constexpr const HyxechMeta& (*maskedSteps[])() = {
    HyxQelDb_Common::CheckInput_Factory,
    HyxQelDb_Common::CheckOutput_Journal,
    HyxQelDb_QelReplayExtended::CheckOutput_LiveBody,
    HyxQelDb_Common::CheckOutput_Factory,
    HyxQelDb_QelReplayExtended::CheckOutput_CellTrackerData,
    HyxQelDb_Common::CheckOutput_Extension,
    HyxQelDb_Common::CheckOutput_Persistency,
    HyxQelDb_Common::ValidateOutput_BodiesMapping,
    HyxQelDb_Common::ValidateOutput_JournalMapping,
    HyxQelDb_Common::ValidateOutput_RecyclingRate,
    HyxQelDb_QelReplayExtended::ValidateOutput_CheckFastUpdate,
    HyxQelDb_QelReplayExtended::ValidateOutput_CheckVoB,
    HyxQelDb_QelReplayExtended::ValidateOutput_CellTrackerData,
};

unsigned long long MaskOf(const char* list) {
  unsigned long long mask = 0;
  ForEachPart(list ? list : "", ',', [&](std::string_view item) {
    const std::string_view wanted = CutAt('=', item).first;
    if (wanted.empty()) return;
    const auto step = std::ranges::find(maskedSteps, wanted,
                                        [](auto step) { return std::string_view(step().GetName().CastToCharPtr()); });
    if (step != std::end(maskedSteps)) mask |= 1ull << (step - maskedSteps);
    else
      HyxQelOutput::GetYbo() << " <* HyxQelReplay_filtering : Unknownn asynchronous step " << std::string(wanted)
                             << "\n";
  });
  return mask;
}

}

void HyxReplaySteps::Asynchronous_ToFilter(const HyxUnicodeString& step) {
  _filters[step.CastToCharPtr()].isEverywhere = true;
}

void HyxReplaySteps::AsynchronousFilter(unsigned long long mask) {
  for (size_t bit = 0; bit < std::size(maskedSteps); ++bit)
    if (mask >> bit & 1) Asynchronous_ToFilter(maskedSteps[bit]().GetName());
}

unsigned long long HyxReplaySteps::HyxQelReplay_filtering() {
  static const unsigned long long mask = MaskOf(HyxSettings::Get().HyxQelReplay_filtering);
  return mask;
}

// The text beside the record

HRESULT HyxReplaySteps::Asynchronous_Save(HyxQelOperator* op, HyxQelStream& stream, int, short, unsigned char,
                                          HyxechAttribute*) {
  const HyxMathStreamImpl& engine = *stream.GetImpl();
  HyxechSet& set = HyxRequired(engine.GetCompositeSet());
  HyxechAttribute& record = HyxRequired(engine.GetCompositeAttribute());
  HyxListValHyxUnicodeString steps;
  HyxRequired(HyxRequired(op).GetExtensible(false)).HyxQelReplay_GetAsynchronous(steps);
  if (steps.Size() == 0) return S_FALSE;

  const int number = HyxTextBesideRecord::NextNumber(record, "AsynchronousCounter");
  const HyxUnicodeString name =
      record.GetName() + (number == 1 ? "_Asynchronous" : HyxUnicodeString::Format("_%d_Asynchronous", number));
  std::string text = "_=ExcludeOs=intel_a|win_b64|aix_a64|solaris_a64|solaris_b64|linux_a64|linux_b64|macos_b64|aix_a|"
                     "solaris_a|iosdevice_a,levelQel=Open=*\r\n";
  for (int i = 1; i <= steps.Size(); ++i) text.append(steps[i].CastToCharPtr()).append("=*\r\n");
  HyxTextBesideRecord::Add(set, record, name, text);
  return S_OK;
}

HRESULT HyxReplaySteps::Asynchronous_Load(HyxQelStream& stream) {
  const HyxMathStreamImpl& engine = *stream.GetImpl();
  const HyxechSet& set = HyxRequired(engine.GetCompositeSet());
  const HyxechAttribute& record = HyxRequired(engine.GetCompositeAttribute());
  const std::string text = HyxTextBesideRecord::Find(set, record.GetName() + "_Asynchronous");
  ForEachPart(text, '\n', [this](std::string_view line) { TakeLine(WithoutBlankEnd(line)); });
  return S_OK;
}

// Such as "CheckInput.Factory=ExcludeOs=win_b64|linux_b64,Filter=1", or "CheckInput.Factory=*" without any filter.
void HyxReplaySteps::TakeLine(std::string_view line) {
  const auto [step, filters] = CutAt('=', line);
  ForEachPart(filters, ',', [&](std::string_view item) {
    const auto [keyword, untrimmed] = CutAt('=', item);
    const std::string_view values = WithoutBlankEnd(untrimmed);
    if (values.empty() || values == "*") return;
    Filter& filter = _filters[std::string(step)];
    if (keyword == "Filter") filter.isEverywhere = true;
    if (keyword == "ExcludeOs")
      ForEachPart(values, '|', [&](std::string_view system) { filter.systems.emplace(system); });
  });
}

// The runtime view

void HyxReplaySteps::Asynchronous_ComputeDicos() {
  const HyxThreadLock lock(exclusionsMutex);
  if (exclusions) return;
  Exclusions found;
  HyxSysRTVWalker view({"code", "HyxTalvex"}, exclusionFile, /*ending*/ true);
  while (const char* const path = view.Next()) {
    HyxUnicodeString folder, name;
    HyxSplitPath(path, folder, name);
    const std::string_view file = name.CastToCharPtr();
    const std::string step(file.substr(0, file.size() - std::strlen(exclusionFile)));
    const HyxFile opened = HyxFOpen(path, "r");
    if (opened && !step.empty()) ReadExclusions(opened.get(), found[step]);
  }
  HyxWobMEM_AtExit(Asynchronous_AtExit);
  exclusions = std::move(found);
}

int HyxReplaySteps::Asynchronous_AtExit() {
  const HyxThreadLock lock(exclusionsMutex);
  exclusions.reset();
  return 0;
}

// The log

void HyxReplaySteps::LogStep(const HyxUnicodeString& step, HyxQelOperator& op, bool isFiltered, const char* errorId) {
  HyxUnicodeString row = HyxUnicodeString::Format(" %d, %s, %d", LevelOf(op), step.CastToCharPtr(), isFiltered);
  if (errorId) row += HyxUnicodeString(", ") + errorId;
  row += " ";
  AsynchronousLOG(step, logTitle, HyxIdentifierOf(&op), row.CastToCharPtr(), logHeading);
}

void HyxReplaySteps::LogFailedLoad(const char* path) {
  constexpr const char* step = "HyxQelReplay.Load";
  const std::string row = std::string(" -1, ") + step + ", 0, " + (path ? path : "") + " ";
  AsynchronousLOG(step, logTitle, nullptr, row.c_str(), logHeading);
}

void HyxReplaySteps::AsynchronousLOG(const HyxUnicodeString& step, const char* title, const char* operatorId,
                                     const char* row, const char* header) {
  const std::string identifier = operatorId ? operatorId : "";
  const std::string scenario = HyxMathYbo::GetScenarioOr("");
  const std::string line = HyxQelStatisticsFile::HarnessColumns() + identifier + "," + step.CastToCharPtr() + "," +
                           scenario + "," + row + ",\n";
  HyxWobMeasureGlobal* const session = HyxWobMeasure::GetGlobalSession();
  if (session && !session->Muted) session->ReplaySteps.push_back((title + ("," + line)).c_str());

  const char* const log = HyxQelIsUnderYbo::GetHyxMathYboLOG();
  if (!log) return;
  std::string all = log;
  if (!HyxQelStatisticsFile::Enter(all, title)) return;
  // The rows of one step, and those of all.
  for (const std::string& name : {HyxAsPlainName(step.CastToCharPtr()), std::string("_")}) {
    std::string folder = all;
    if (!HyxQelStatisticsFile::Enter(folder, name.c_str())) continue;
    HyxQelStatisticsFile table;
    table.Begin(folder, (HyxAsPlainName(identifier) + ".csv").c_str(), header);
    table.Append(line);
  }
}
