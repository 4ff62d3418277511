// Which runs get a record, and the files that hold the records.
#include "HyxExtGeoOperator.h"
#include "HyxExtQelReplay.h"
#include "HyxFile.h"
#include "HyxIdentifierOf.h"
#include "HyxMathDebug.h"
#include "HyxQelOutput.h"
#include "HyxQelReplayRecord.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelTransaction.h"
#include "HyxRecordOptions.h"
#include <algorithm>
#include <cstring>
#include <vector>

namespace {

struct OpenRecord {
  const HyxQelStream* stream;
  HyxQelOperator* writtenFor;
  std::string path;
  bool isSelected = false;
};

// The records that are being written. That of a nested run comes behind that of the outer one.
std::vector<OpenRecord> openRecords;
bool isNextSelected = false;   // the one that ends next

// File names

bool IsChosen(HyxQelOperator& op) {
  const char* const wanted = HyxQelReplayRecord::GetKeepName();
  return HyxQelReplayRecord::IsInCategory(op.IsTopological()) &&
         (!wanted || std::strstr(HyxIdentifierOf(&op, ""), wanted));
}

// A replay at the recorded level can't follow a limit as well.
bool IsLimitRefused() {
  if (HyxQelReplayRecord::GetOpenConfig() != HyxQelReplayRecord::ClosedConfig) return false;
  for (const char* const limit : {HyxQelReplayRecord::GetInfLevelLimit(), HyxQelReplayRecord::GetSupLevelLimit()}) {
    if (!limit || *limit == '0') continue;
    HyxQelOutput::GetOut() << "< **** QelReplay Record failed : Option Sup Level Limit ( " << limit
                           << " ) with Option Closed Config is not allowed**** >" << std::endl;
    return true;
  }
  return false;
}

// Under the test harness, the names of the case and the scenario come before the prefix that was set.
std::string PrefixOfNames() {
  if (const char* const forced = HyxQelReplayRecord::GetForcedPrefixName()) return forced;
  const char* const caseName = HyxQelDebugAvailable() ? HyxQelIsUnderYbo::GetYboName() : nullptr;
  const std::string scenario = HyxMathYbo::_ScenarioValid ? HyxMathYbo::GetCurrentScenario() : "";
  if (!caseName) return scenario.empty() ? "VORPA" : scenario;
  std::string prefix = caseName;
  if (!scenario.empty() && scenario != caseName) prefix += "_" + scenario;
  if (const char* const given = HyxQelReplayRecord::GetPrefixeName()) prefix += given;
  return prefix;
}

// Answers the path of the operator's record, or nothing when the settings allow none.
std::optional<std::string> PathOfRecord(HyxQelOperator& op, bool hasFolderOfFramework) {
  constexpr size_t longestPath = 1023;
  if (!HyxQelReplayRecord::GetRecordDirectory() || IsLimitRefused()) return std::nullopt;
  const unsigned number = op.GetSessionIdentifier();
  if (number == 0) return "";   // so many operators were made that the numbers are used up

  // Where a folder is missing and can't be made, the writing of the record tells.
  HyxUnicodeString folder = HyxQelReplayRecord::GetRecordDirectory();
  _HyxCreateDirectory(folder.CastToCharPtr());
  const char* const framework = hasFolderOfFramework ? HyxQelIsUnderYbo::GetFwName() : nullptr;
  if (framework) {
    folder = HyxJoinPath(folder.CastToCharPtr(), framework);
    _HyxCreateDirectory(folder.CastToCharPtr());
  }

  std::string name = PrefixOfNames() + "_";
  if (HyxQelReplayRecord::GetDifferentName()) name += HyxUnicodeString::Format("%06u_", number).CastToCharPtr();
  name = HyxAsPlainName(name + HyxIdentifierOf(&op, "")) + ".QelReplay";
  const std::string path = HyxJoinPath(folder.CastToCharPtr(), name.c_str()).CastToCharPtr();
  if (path.size() > longestPath) return std::nullopt;
  return path;
}

// Ends the record, which gets into its file only if it is kept.
HRESULT End(HyxQelStream*& stream, unsigned long long position, unsigned short level, bool isKept) {
  const std::unique_ptr<HyxQelStream> record(std::exchange(stream, nullptr));
  if (!record) return E_FAIL;
  std::erase_if(openRecords, [&](const OpenRecord& open) { return open.stream == record.get(); });
  if (!openRecords.empty()) HyxReplaceText(HyxQelReplayRecord::_CurrentFileName, openRecords.back().path.c_str());
  if (isKept) record->CloseWriteStreamHeader(position, level);
  return S_OK;
}

}

bool HyxQelReplayRecord::RequireRecordDirectory() {
  if (!GetRecordDirectory()) HyxReplaceFolder(_RecordDirectory, HyxDefaultRecordFolder);
  return _RecordDirectory != nullptr;
}

HyxQelReplayRecord::Mode HyxQelReplayRecord::ModeFor(const HyxExtGeoOperator& extension) {
  if (GetMode() != Inactive || !extension.IsWritingRecordOpen() || !RequireRecordDirectory()) return _IsRecording;
  return extension.IsRecordKeptOnlyIfOk() ? SaveIfOk : SaveAnyway;
}

HyxQelReplayRecord::Mode HyxQelReplayRecord::IsRecording(HyxQelOperator* op, unsigned char* checksInput,
                                                         unsigned char* checksOutput, int depth) {
  HyxExtGeoOperator* const extension = op ? op->GetExtensible(GetMode() != Inactive) : nullptr;
  if (!extension) return Inactive;
  if (_RecordOnlyFirstLevel && (depth > 0 || HyxQelTransaction::TrueSearch(HyxQelTransaction::CheckUp)))
    return Inactive;
  if (_RecordOnlyMultipleRun && !extension->IsMultipleRun()) return Inactive;
  if (_RecordOnlyIfFastRunContext && !extension->WithFastRunContext()) return Inactive;
  if (checksInput) *checksInput = (_CheckInputOutput & InputChecked) != 0;
  if (checksOutput) *checksOutput = (_CheckInputOutput & OutputChecked) != 0;
  return ModeFor(*extension);
}

std::optional<std::string> HyxQelReplayRecord::FilenameRequired(HyxQelOperator* op, short suppressed, short forced,
                                                                short forcedIfOk) {
  if (!*HyxIdentifierOf(op, "")) return std::nullopt;
  const bool isWanted = forced ? RequireRecordDirectory() : GetMode() != Inactive && IsChosen(*op);
  if (!isWanted) return std::nullopt;
  if (forced) _IsRecording = forcedIfOk ? SaveIfOk : SaveAnyway;
  return suppressed ? std::nullopt : PathOfRecord(*op, _IsFwName);
}

HRESULT HyxQelReplayRecord::OpenWritingRecord(HyxExtQelReplay* replay, HyxQelOperator* op, HyxQelStream*& stream,
                                              unsigned long long& position, unsigned short& level) {
  stream = nullptr;
  HyxExtGeoOperator* const extension = op ? op->GetExtensible(false) : nullptr;
  if (!replay || !extension || ModeFor(*extension) == Inactive) return E_FAIL;

  if (openRecords.empty()) HyxReplaceText(_CurrentFileName, nullptr);
  const bool isWanted = *HyxIdentifierOf(op, "") && (extension->IsWritingRecordOpen() || IsChosen(*op));
  const std::string path = isWanted ? PathOfRecord(*op, _IsFwName).value_or("") : "";
  if (path.empty()) return E_FAIL;

  // The first run of an operator that has only one is not worth a file.
  const bool isInMemory = _RecordOnlyMultipleRun && extension->GetNumberOfReplay() == 0;
  auto record = isInMemory ? std::make_unique<HyxQelStream>(0, HyxQelStreamWrite)
                           : std::make_unique<HyxQelStream>(path.c_str(), HyxQelStreamWrite);
  replay->SetShortName(op);
  record->GetQelImpl().BootSingleVersion();
  record->OpenWriteStreamHeader(position, level);
  extension->SetWritingRecordOpen(true);
  openRecords.push_back({record.get(), op, path});
  HyxReplaceText(_CurrentFileName, path.c_str());
  stream = record.release();
  return S_OK;
}

HRESULT HyxQelReplayRecord::CloseWritingRecord(HyxQelOperator*, HyxQelStream*& stream, unsigned long long position,
                                               unsigned short level) {
  isNextSelected = false;
  return End(stream, position, level, true);
}

HRESULT HyxQelReplayRecord::DeleteWritingRecord(HyxQelOperator*, HyxQelStream*& stream, unsigned long long position,
                                                unsigned short level) {
  isNextSelected = false;
  return End(stream, position, level, false);
}

HRESULT HyxQelReplayRecord::CloseWritingRecordIfSelected(HyxQelOperator*, HyxQelStream*& stream,
                                                         unsigned long long position, unsigned short level) {
  const auto open = std::ranges::find(openRecords, stream, &OpenRecord::stream);
  const bool isSelected = open != openRecords.end() && open->isSelected;
  return End(stream, position, level, isSelected || std::exchange(isNextSelected, false));
}

void HyxQelReplayRecord::ForceKeepWritingRecord(int isSticky) {
  if (isSticky) isNextSelected = true;
  else if (!openRecords.empty()) openRecords.back().isSelected = true;
}

HyxQelOperator* HyxQelReplayRecordForceKeepWritingRecord() {
  HyxQelReplayRecord::ForceKeepWritingRecord(0);
  return openRecords.empty() ? nullptr : openRecords.back().writtenFor;
}
