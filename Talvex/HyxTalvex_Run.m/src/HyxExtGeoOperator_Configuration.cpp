#include "HyxExtGeoOperator.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"
#include "HyxSettings.h"
#include "HyxSoftwareConfiguration.h"
#include <algorithm>
#include <atomic>
#include <string_view>

namespace {

// A trace about a configuration that isn't there has this level, which passes every limit.
constexpr short withoutLevel = -1;

// Tells whether a trace about a configuration of that level is to be written. The setting
// HyxExtGeoOperatorMinQelLevelTraces limits them, and the first question says so.
bool MayTrace(short level) {
  static constinit std::atomic<bool> isFirst = true;
  const int limit = HyxSettings::Get().HyxExtGeoOperatorMinQelLevelTraces;
  if (isFirst.exchange(false) && limit == 0) {
    HyxQelOutput::GetOut()
        << "WARNING HyxExtGeoOperator - configuration traces active; desactivation possible through\n"
        << "export HyxExtGeoOperatorMinQelLevelTraces=xxx (partial desactivation of level traces under QelLevel xxx)\n"
        << "export HyxExtGeoOperatorMinQelLevelTraces=-1  (total desactivation)" << std::endl;
  }
  return limit != -1 && (level >= limit || level == withoutLevel);
}

void WarnOfMissing(const char* what) {
  if (MayTrace(withoutLevel)) HyxQelOutput::GetOut() << "WARNING HyxExtGeoOperator - " << what << std::endl;
}

bool IsAmong(const char* text, std::initializer_list<std::string_view> texts) {
  return text && std::ranges::find(texts, std::string_view(text)) != texts.end();
}

}

HyxSoftwareConfiguration* HyxExtGeoOperator::GetConfig(const HyxQelOperator* asked) const {
  if (!asked) return nullptr;
  if (!_configuration && _isGeometric && !_wasGivenConfiguration)
    WarnOfMissing("NULL SoftwareConfig in HyxExtGeoOperator (from HyxGeoOperator)");
  return _configuration;
}

void HyxExtGeoOperator::SetConfig(HyxQelOperator* configured, HyxSoftwareConfiguration* configuration,
                                  short activationLevel) {
  if (!configuration) return WarnOfMissing("trying to store NULL config HyxExtGeoOperator::SetConfig");
  if (!configured)
    return WarnOfMissing("try to store SoftwareConfiguration on NULL operator HyxExtGeoOperator::SetConfig");

  HyxExtGeoOperator& extension = *configured->GetExtensible(true);
  extension._wasGivenConfiguration = true;
  const auto level = static_cast<short>(GetQelLevel(configuration, "HyxExtGeoOperator::SetConfig"));
  if (level >= activationLevel) {
    extension._configuration = configuration;
  } else if (MayTrace(level)) {
    HyxQelOutput::GetOut() << "WARNING HyxExtGeoOperator - SoftwareConfiguration is set but not active"
                           << " (current level: " << level << " < activation level: " << activationLevel << ")"
                           << std::endl;
  }
}

HyxQelWarning GetHyxQelWarningForceMode(HyxQelWarning unforced) {
  const HyxSettings& settings = HyxSettings::Get();
  const char* const mode = settings.HyxQel_WarningMode;
  if (IsAmong(mode, {"2", "Advanced", "advanced", "ADVANCED"})) return HyxQelWarningAdvancedMode;
  if (IsAmong(mode, {"1", "On", "on", "ON"})) return HyxQelWarningOn;
  if (IsAmong(mode, {"0", "Off", "off", "OFF"})) return HyxQelWarningOff;

  const bool isForcedOn = settings.HyxQel_Warning_ForceError_All != 0 || settings.HyxQel_Warning_ForceError != 0 ||
                          settings.HyxQel_Warning_ForceOn != 0;
  return isForcedOn ? HyxQelWarningOn : unforced;
}

HyxQelWarning HyxExtGeoOperator::GetWarningMode() const { return GetHyxQelWarningForceMode(_warningMode); }

void HyxExtGeoOperator::SetWarningMode(HyxQelWarning mode) {
  if (mode != HyxQelWarningOn && mode != HyxQelWarningOff && mode != HyxQelWarningAdvancedMode) HyxQelnull();
  _warningMode = mode;
  if (mode == HyxQelWarningAdvancedMode) _isOverModelSize = false;
}

HyxQelWarningAdvanced HyxExtGeoOperator::GetWarningAdvancedMode(int mask) const {
  const bool isTold = _warningMode == HyxQelWarningAdvancedMode && _isOverModelSize;
  return isTold && (mask & HyxQelWarningOverModelSize) ? HyxQelWarningOverModelSize : HyxQelWarningNothing;
}

void HyxExtGeoOperator::AddWarningAdvancedMode(int warnings) {
  if (_warningMode == HyxQelWarningAdvancedMode && (warnings & HyxQelWarningOverModelSize)) _isOverModelSize = true;
}
