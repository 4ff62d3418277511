/*
 * Keeps the settings for recording chains in static fields: the mode, the folder and the name.
 * InitIsRequired has the option text read and given to Chain, which first fills in defaults and
 * then lets the options replace them. _IsAuthorized answers separately whether such recording is
 * allowed, and doesn't look at these fields.
 */
#include "HyxQelChainRecordParams.h"
#include "HyxFile.h"
#include "HyxGetEnv.h"
#include "HyxMathDebug.h"
#include "HyxRecordOptions.h"
#include "HyxSettings.h"
#include <cctype>
#include <string_view>

short HyxQelChainRecordParams::_IsInitialised = 0;
HyxQelChainRecordParams::Mode HyxQelChainRecordParams::_IsRecording = Inactive;
int HyxQelChainRecordParams::_Depth = 1;
const char* HyxQelChainRecordParams::_RecordDirectory = nullptr;
const char* HyxQelChainRecordParams::_Name = nullptr;

void HyxQelChainRecordParams::InitIsRequired() {
  HyxReadOnce(_IsInitialised, [] {
    HyxReplaceText(_Name, nullptr);
    Chain(HyxMathDebug::ReadNow("HyxQelChain"));
  });
}

void HyxQelChainRecordParams::SetMode(Mode mode) {
  _IsRecording = mode;
  // An active mode counts as initialised, so the options aren't read over it later. Going back to
  // Inactive clears the mark.
  _IsInitialised = mode != Inactive;
}

void HyxQelChainRecordParams::SetRecordDirectory(const char* folder) {
  // The first folder stays; a later call changes nothing. The Home option in Chain can still
  // replace it.
  if (!_RecordDirectory) HyxReplaceText(_RecordDirectory, folder);
}

void HyxQelChainRecordParams::Chain(const char* options) {
  if (!options) return;
  HyxRequireRecordFolder(_RecordDirectory);
  if (!_Name) HyxReplaceText(_Name, "VORPA");
  for (const HyxRecordOption& option : HyxRecordOptionsOf(options)) {
    const char* const value = option.value.c_str();
    // Only the first character is tested for "1", so "10" switches recording on as well. A Name
    // without a value or a Home that can't be read falls through to the last branch and is
    // reported, as are other options in N or H except Help. Options with other first letters are
    // skipped silently.
    const int first = option.name.empty() ? 0 : std::toupper(option.name[0]);
    if (first == '1') _IsRecording = Active;
    else if (option.Is("Name") && *value) HyxReplaceText(_Name, value);
    else if (option.Is("Home") && _HyxFileAccess(value, HyxFileReadable) == 0) HyxReplaceText(_RecordDirectory, value);
    else if ((first == 'N' || first == 'H') && !option.Is("Help")) HyxReportWrongOption("HyxQelChain", options, option);
  }
}

bool HyxQelChainRecordParams::_IsAuthorized() {
  // Worked out at the first call and then fixed. Changes to the settings or to the test name after
  // that aren't seen.
  static const bool isAuthorized = [] {
    const HyxSettings& settings = HyxSettings::Get();
    const bool isAsked =
        HyxMathDebug::ReadNow("HyxQelChain") || settings.HyxQelChainIsActive || settings.HyxQelChainAuthorized;
    const char* const test = HyxQelIsUnderYbo::GetYboName();
    return HyxDevelopmentStage() && isAsked && !std::string_view(test ? test : "").starts_with("PerfOnly_");
  }();
  return isAuthorized;
}
