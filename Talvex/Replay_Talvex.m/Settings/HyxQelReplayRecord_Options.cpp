// The setting HyxQelReplay.
#include "HyxFile.h"
#include "HyxGetEnv.h"
#include "HyxMathDebug.h"
#include "HyxQelOutput.h"
#include "HyxQelReplayRecord.h"
#include "HyxRecordOptions.h"
#include "HyxSettings.h"
#include "HyxUnicodeString.h"
#include <cctype>
#include <cstdlib>
#include <string_view>
#include <strings.h>

namespace {

constexpr const char* help =
    "-----------------------------------\n"
    "correct value is for instance:\n"
    "HyxQelReplay=home=E:\\tmp,Help,2,Keep=FrFTopologicalSweep,ClosedConfig,Last,FirstLevel\n"
    "Geo/Topo: operator class\n"
    "0(inactive) 1(save anyway) 2(save if ok) 3(save if ko) 4(when selection by software call to "
    "HyxQelReplayRecord::ForceKeepWritingRecord())\n"
    "Keep=OperatorName (operator name to record)\n"
    "ClosedConfig/OpenConfig (software configuration type)\n"
    "All/Last/LastOnly (save all occurences or only last occurence)\n"
    "Live=No/Auto/Always (set live attributes)\n"
    "NoZip (NoZip/Zip to manage zip format)\n"
    "SupLevelLimit=Level/InfLevelLimit=Level (software level limits), Step (record steps)\n"
    "FirstLevel: to record only first level operators\n"
    "-----------------------------------\n"
    "\n";

bool TakeLive(const HyxRecordOption& live) {
  const std::pair<const char*, HyxQelReplayLiveAttrInitMode> modes[] = {
      {"No", LiveAttrNo}, {"Auto", LiveAttrAuto}, {"Always", LiveAttrAlways}};
  for (const auto& [name, mode] : modes) {
    if (strcasecmp(live.value.c_str(), name) != 0) continue;
    HyxQelReplayRecord::SetLiveAttrInitMode(mode);
    return true;
  }
  return false;
}

void TellWhyNothingIsRecorded(std::string_view options) {
  const char* reason = nullptr;
  if (options.size() > HyxLongestRecordOptions) reason = "**Too Long*** more than 1024 characters are not read";
  else if (HyxQelReplayRecord::GetMode() != HyxQelReplayRecord::Inactive && !HyxQelReplayRecord::GetRecordDirectory())
    reason = "**No Folder*** name one that can be written to: Home=folder";
  if (reason) HyxQelOutput::GetErr() << "<** HyxQelReplay=\"" << options << "\"\n   " << reason << "\n";
}

}

void HyxQelReplayRecord::InitIsRequired() { HyxReadOnce(_IsInitialised, ReadSettings); }

void HyxQelReplayRecord::ReadSettings() {
  const HyxSettings& settings = HyxSettings::Get();
  InitInfLevelLimit();
  InitSupLevelLimit();
  SetLevelVers("0");
  _IsHiddenSeamCell = settings.HyxTopHiddenSeamCell;
  _QelReplayFirstGeo = settings.HyxQelReplay_FirstGeo != 0;
  _QelReplayFirstTopo = settings.HyxQelReplay_FirstTopo != 0;
  const char* const options = HyxMathDebug::ReadNow("HyxQelReplay");
  if (!options) return;
  HyxQelReplay(options);

  // Loads all stream factories that are named there, for a measure of coverage.
  const char* const covered = settings.HyxQelCovAvailOpe;
  std::unique_ptr<HyxUnicodeString[]> names;
  if (covered && *covered && HyxDevelopmentStage()) GetAvailableOperators(names, covered);
}

void HyxQelReplayRecord::HyxQelReplay(const char* options) {
  if (!options) return;
  SetRecordDisableMultipleRecording(0);
  HyxRequireRecordFolder(_RecordDirectory);
  for (const HyxRecordOption& option : HyxRecordOptionsOf(options)) {
    if (Take(option)) continue;
    HyxReportWrongOption("HyxQelReplay", options, option);
    HyxMistakesOutput() << help;
  }
  if (!HyxIsHarnessListening()) TellWhyNothingIsRecorded(options);
}

// Answers whether the option is right. One that begins like no keyword is ignored under the harness.
bool HyxQelReplayRecord::Take(const HyxRecordOption& option) {
  typedef const char* Value;
  static constexpr struct {
    const char* name;
    void (*take)(Value);
  } keywords[] = {
      {"All", [](Value) { _LastOnly = 0; }},
      {"Last", [](Value value) { _LastOnly = !*value || std::atoi(value) != 0; }},
      {"LastOnly", [](Value value) { _LastOnly = !*value || std::atoi(value) != 0; }},
      {"Check", [](Value value) { _CheckInputOutput = static_cast<short>(std::atoi(value)); }},
      {"ClosedConfig", [](Value) { _OpenConfig = ClosedConfig; }},
      {"OpenConfig", [](Value) { _OpenConfig = OpenConfig; }},
      {"EqualConfig", [](Value) { _OpenConfig = EqualConfig; }},
      {"DisableMultipleRecording", [](Value) { _RecordDisableMultipleRecording = 1; }},
      {"OnlyMultipleRun", [](Value) { _RecordOnlyMultipleRun = 1; }},
      {"FirstLevel",
       [](Value) {
         _RecordOnlyFirstLevel = 1;
         _LastOnly = 0;
         _Category = TopoOperators;
       }},
      {"FastRun", [](Value) { _RecordOnlyIfFastRunContext = 1; }},
      {"Geo", [](Value) { _Category = GeoOperators; }},
      {"Topo", [](Value) { _Category = TopoOperators; }},
      {"FwName", [](Value) { _IsFwName = 1; }},
      {"FreeText", [](Value value) { HyxReplaceText(_FreeText, value); }},
      {"Keep", [](Value value) { HyxReplaceText(_KeepName, value); }},
      {"Prefix", [](Value value) { HyxReplaceText(_ForcedPrefixName, value); }},
      {"InfLevelLimit", [](Value value) { HyxReplaceText(_InfLevelLimit, value); }},
      {"SupLevelLimit", [](Value value) { HyxReplaceText(_SupLevelLimit, value); }},
      {"LevelVers", [](Value value) { HyxReplaceText(_LevelVers, value); }},
      {"zip", [](Value) { _NoZipFile = 0; }},
      {"nozip", [](Value) { _NoZipFile = 1; }},
      {"Step", [](Value) { _GraphicalChangeSet = 1; }},
      {"nostep", [](Value) { _GraphicalChangeSet = 0; }},
      {"Help", [](Value) { HyxMistakesOutput() << help; }},
  };
  const char first = option.name.empty() ? '\0' : option.name[0];
  if (first >= '0' && first <= '4') {
    _IsRecording = Mode(first - '0');
    return true;
  }
  if (option.Is("Live")) return TakeLive(option);
  if (option.Is("Home")) {
    const bool isThere = _HyxCreateDirectory(option.value.c_str()) == 0;
    if (isThere) HyxReplaceText(_RecordDirectory, option.value.c_str());
    return isThere;
  }
  bool isIgnored = true;
  for (const auto& [name, take] : keywords) {
    if (option.Is(name)) {
      take(option.value.c_str());
      return true;
    }
    if (std::tolower(name[0]) == std::tolower(first)) isIgnored = false;
  }
  const bool isEmpty = option.name.empty() && option.value.empty();
  return isIgnored && (isEmpty || HyxIsHarnessListening());
}
