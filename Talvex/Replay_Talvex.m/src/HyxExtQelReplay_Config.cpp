#include "../Records/HyxRecordFrames.h"
#include "HyxExtQelReplay.h"
#include "HyxFedEx.h"
#include "HyxMathStreamError.h"
#include "HyxQelReplayRecord.h"
#include "HyxQelStreamImpl.h"
#include "HyxSettings.h"
#include "HyxSoftwareConfiguration.h"

// What follows the mark that there is a configuration is its ConfigurationMode:
//
//   ClosedConfig  its level, at which it is closed when it is read
//   OpenConfig    nothing: the new configuration has the newest level
//   EqualConfig   its level, for whoever looks into the record: the new configuration has the newest level all the same

namespace {

using enum HyxQelReplayRecord::ConfigurationMode;

unsigned char ModeToWrite(const HyxSoftwareConfiguration& configuration, const HyxExtQelReplay* replay) {
  if (!replay) return ClosedConfig;
  const unsigned char mode = replay->GetOpenConfigInChar();
  if (mode == EqualConfig && !configuration.IsOpen()) return ClosedConfig;
  return mode;
}

}

unsigned char HyxExtQelReplay::GetOpenConfigInChar() const {
  return HyxQelReplayRecord::SoftConfigMode_FromShortToUChar(_configurationMode);
}

void HyxExtQelReplay::StreamConfig(const HyxSoftwareConfiguration* configuration, HyxQelStream& stream) {
  const HyxDumpComment comment(stream, "HyxExtQelReplay::StreamConfig");
  HyxQelStream::u64 position;
  unsigned short level;
  stream.OpenWriteStreamHeader(position, level, 1);
  stream.WriteBoolean(configuration != nullptr);
  if (configuration) {
    const unsigned char mode = ModeToWrite(*configuration, stream.GetQelImpl().GetAssociatedQelReplay());
    stream.WriteUChar(mode);
    if (mode != OpenConfig) stream.GetQelImpl().WriteConfig(configuration);
  }
  stream.CloseWriteStreamHeader(position, level);
}

void HyxExtQelReplay::UnStreamConfig(HyxQelStream& stream, HyxSoftwareConfiguration*& configuration) {
  configuration = nullptr;
  const HyxDumpComment comment(stream, "HyxExtQelReplay::UnStreamConfig");
  HyxQelStream::u64 end;
  unsigned short level;
  stream.OpenReadStreamHeader(end, level, 1);
  HyxKept<HyxSoftwareConfiguration> read;
  unsigned char isThere;
  stream.ReadBoolean(isThere);
  if (isThere) {
    read.reset(HyxCreateSoftwareConfiguration(HyxRulesToRead));
    unsigned char mode;
    stream.ReadUChar(mode);
    if (mode > EqualConfig) HyxRaiseDamaged("mode of a configuration", stream);

    const HyxExtQelReplay* const reader = stream.GetQelImpl().GetDedicatedToReplay();
    const bool hasLimits = reader && reader->GetUnStreamHeaderLevel() >= HyxRecordHeader::WithTexts;
    if (mode == ClosedConfig || (mode == EqualConfig && hasLimits))
      stream.GetQelImpl().ReadConfig(read.get(), mode != ClosedConfig);
    if (hasLimits) reader->ForceSupLevelLimit(read.get());

    if (HyxExtQelReplay* const replay = stream.GetQelImpl().GetAssociatedQelReplay())
      replay->AddSoftwareConfigToRelease(HyxKeep(read.get()).release());
  }
  stream.CloseReadStreamHeader(end, level);   // goes to the end, whatever was read
  configuration = read.release();
}

void HyxExtQelReplay::ForceSupLevelLimit(HyxSoftwareConfiguration* configuration) const {
  if (configuration && configuration->IsOpen() && IsLevelVersActivated(GetSupLevelLimit()))
    ForceQelLevelInSoftwareConfiguration(configuration, HyxQelReplayRecord::GetLevelFromString(GetSupLevelLimit()) - 1);
}

bool HyxExtQelReplay::IsLevelVersActivated(const char* level) {
  return HyxQelReplayRecord::IsVersLevelActivated(level);
}

bool HyxExtQelReplay::IsQelReplayToFilter() const {
  const HyxSettings& settings = HyxSettings::Get();
  if (!settings.HyxQelLastVersionOnly) return false;
  const std::optional<int> lowest = GetLowestLevel();
  const bool hasOldOne = lowest && *lowest < GetNuvQelLevel();
  if (settings.HyxExtQelReplay_IsQelReplayToFilter_Old) return hasOldOne;
  const HyxSoftwareConfiguration* const own = _operator ? _operator->GetSoftwareConfiguration() : nullptr;
  if (own) return own->GetLevel() < GetNuvQelLevel();
  return !lowest || hasOldOne;
}

void HyxExtQelReplay::SendConfigMail() const {
  // One entry for each call, also an empty one: the operator may get another configuration before it is taken back.
  HyxSoftwareConfiguration* const configuration = _operator ? _operator->GetSoftwareConfiguration() : nullptr;
  _postedConfigurations.push_back(HyxKeep(configuration));
  if (configuration) HyxFedEx::Put(HyxFedEx::ConfigurationCode, _operator.get(), configuration);
}

void HyxExtQelReplay::UnSendConfigMail() const {
  if (_postedConfigurations.empty()) return;
  if (_postedConfigurations.back()) HyxFedEx::UnstackUntil(HyxFedEx::ConfigurationCode, _operator.get());
  _postedConfigurations.pop_back();
}

void HyxExtQelReplay::GetConfigMailData(int& code, void*& key, void*& anchor) const {
  code = HyxFedEx::ConfigurationCode;
  key = _operator.get();
  anchor = nullptr;
}

void HyxExtQelReplayForceUnstreamVersion(int set, int& version) {
  thread_local int forced = -1;
  if (set) forced = version;
  else version = forced;
}
