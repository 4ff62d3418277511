#include "HyxQelReplayRecord.h"
#include "HyxQelVersionLevel.h"
#include "HyxechAttribute.h"
#include <algorithm>
#include <charconv>
#include <string_view>

short HyxQelReplayRecord::_IsInitialised = 0;
HyxQelReplayRecord::Mode HyxQelReplayRecord::_IsRecording = Inactive;
HyxQelReplayRecord::Category HyxQelReplayRecord::_Category = AllOperators;
const char* HyxQelReplayRecord::_CurrentFileName = nullptr;
const char* HyxQelReplayRecord::_RecordDirectory = nullptr;
const char* HyxQelReplayRecord::_PrefixName = nullptr;
const char* HyxQelReplayRecord::_ForcedPrefixName = nullptr;
const char* HyxQelReplayRecord::_KeepName = nullptr;
const char* HyxQelReplayRecord::_InfLevelLimit = nullptr;
const char* HyxQelReplayRecord::_SupLevelLimit = nullptr;
const char* HyxQelReplayRecord::_LevelVers = nullptr;
const char* HyxQelReplayRecord::_FreeText = nullptr;
short HyxQelReplayRecord::_LastOnly = 1;
short HyxQelReplayRecord::_OpenConfig = OpenConfig;
HyxQelReplayLiveAttrInitMode HyxQelReplayRecord::_LiveAttrInitMode = LiveAttrNo;
unsigned char HyxQelReplayRecord::_NoZipFile = 0;
unsigned char HyxQelReplayRecord::_GraphicalChangeSet = 0;
unsigned char HyxQelReplayRecord::_RecordOnlyFirstLevel = 0;
unsigned char HyxQelReplayRecord::_RecordOnlyIfFastRunContext = 0;
unsigned char HyxQelReplayRecord::_RecordOnlyMultipleRun = 0;
unsigned char HyxQelReplayRecord::_RecordDisableMultipleRecording = 0;
unsigned char HyxQelReplayRecord::_IsHiddenSeamCell = 0;
unsigned char HyxQelReplayRecord::_QelReplayFirstGeo = 0;
unsigned char HyxQelReplayRecord::_QelReplayFirstTopo = 0;

void HyxQelReplayRecord::InitIsRequired() { _IsInitialised = 1; }

const HyxechMeta& HyxQelReplayRecord::WithNoZipFile() {
  static const HyxechMeta& key = *new HyxechMeta("WithNoZipFile");
  return key;
}

// Levels

int HyxQelReplayRecord::GetLevelFromString(const char* level) {
  constexpr size_t longestName = 1023;
  std::string_view text = level ? level : "";
  if (text.empty()) return 0;
  if (text.find_first_not_of("0123456789") == text.npos) {
    int number = 0;
    std::from_chars(text.begin(), text.end(), number);   // a number that is too large leaves 0
    return number;
  }
  text = text.substr(0, text.find_last_not_of(' ') + 1);
  return text.size() > longestName ? 0 : HyxQelImplTableOfVersionning::GetCurLevel(std::string(text).c_str());
}

bool HyxQelReplayRecord::IsVersLevelActivated(const char* level) {
  const int number = GetLevelFromString(level);
  return number > 0 && number <= GetNuvQelLevel();
}

// Records

HyxQelReplayRecord::Mode HyxQelReplayRecord::IsRecording(HyxQelOperator*, unsigned char*, unsigned char*, int) {
  return Inactive;
}

std::optional<std::string> HyxQelReplayRecord::FilenameRequired(HyxQelOperator*, short, short, short) {
  return std::nullopt;
}

HRESULT HyxQelReplayRecord::OpenWritingRecord(HyxExtQelReplay*, HyxQelOperator*, HyxQelStream*& stream,
                                              unsigned long long&, unsigned short&) {
  stream = nullptr;
  return E_FAIL;
}

HRESULT HyxQelReplayRecord::CloseWritingRecord(HyxQelOperator*, HyxQelStream*&, unsigned long long, unsigned short) {
  return E_FAIL;
}

HRESULT HyxQelReplayRecord::DeleteWritingRecord(HyxQelOperator*, HyxQelStream*&, unsigned long long, unsigned short) {
  return E_FAIL;
}

HRESULT HyxQelReplayRecord::CloseWritingRecordIfSelected(HyxQelOperator*, HyxQelStream*&, unsigned long long,
                                                         unsigned short) {
  return E_FAIL;
}
