// Which runs get a record, and the files that hold the records.
#include "HyxExtGeoOperator.h"
#include "HyxExtQelReplay.h"
#include "HyxFile.h"
#include "HyxIdentifierOf.h"
#include "HyxMathDebug.h"
#include "HyxPerThread.h"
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

// The records that a thread is writing.
struct RecordsOfThread {
  ~RecordsOfThread() { HyxReplaceText(HyxQelReplayRecord::_CurrentFileName, nullptr); }

  std::vector<OpenRecord> open;   // that of a nested run comes behind that of the outer one
  bool isNextSelected = false;    // the one that ends next
};

RecordsOfThread& Records() {
  static HyxPerThread<RecordsOfThread> records;
  return *records;
}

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
  const std::string scenario = HyxMathYbo::GetScenarioOr("");
  if (!caseName) return scenario.empty() ? "VORPA" : scenario;
  std::string prefix = caseName;
  if (!scenario.empty() && scenario != caseName) prefix += "_" + scenario;
  if (const char* const given = HyxQelReplayRecord::GetPrefixeName()) prefix += given;
  return prefix;
}

// Answers the path of the operator's record, or nothing when the settings allow none.
std::optional<std::string> PathOfRecord(HyxQelOperator& op, const char* records, bool hasFolderOfFramework) {
  constexpr size_t longestPath = 1023;
  if (!records || IsLimitRefused()) return std::nullopt;
  const unsigned number = op.GetSessionIdentifier();
  if (number == 0) return "";   // so many operators were made that the numbers are used up

  // Where a folder is missing and can't be made, the writing of the record tells.
  HyxUnicodeString folder = records;
  _HyxCreateDirectory(records);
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
  std::vector<OpenRecord>& open = Records().open;
  std::erase_if(open, [&](const OpenRecord& other) { return other.stream == record.get(); });
  if (!open.empty()) HyxReplaceText(HyxQelReplayRecord::_CurrentFileName, open.back().path.c_str());
  if (isKept) record->CloseWriteStreamHeader(position, level);
  return S_OK;
}

}

const char* HyxQelReplayRecord::FolderForRecord() {
  if (const char* const folder = GetRecordDirectory()) return folder;
  return _HyxFileAccess(HyxDefaultRecordFolder, HyxFileReadable) == 0 ? HyxDefaultRecordFolder : nullptr;
}

HyxQelReplayRecord::Mode HyxQelReplayRecord::ModeFor(const HyxExtGeoOperator& extension) {
  if (GetMode() != Inactive || !extension.IsWritingRecordOpen() || !FolderForRecord()) return _IsRecording;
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
  const bool isWanted = forced ? FolderForRecord() != nullptr : GetMode() != Inactive && IsChosen(*op);
  if (!isWanted) return std::nullopt;
  if (forced) _IsRecording = forcedIfOk ? SaveIfOk : SaveAnyway;
  return suppressed ? std::nullopt : PathOfRecord(*op, FolderForRecord(), _IsFwName);
}

HRESULT HyxQelReplayRecord::OpenWritingRecord(HyxExtQelReplay* replay, HyxQelOperator* op, HyxQelStream*& stream,
                                              unsigned long long& position, unsigned short& level) {
  stream = nullptr;
  HyxExtGeoOperator* const extension = op ? op->GetExtensible(false) : nullptr;
  if (!replay || !extension || ModeFor(*extension) == Inactive) return E_FAIL;

  std::vector<OpenRecord>& open = Records().open;
  if (open.empty()) HyxReplaceText(_CurrentFileName, nullptr);
  const bool isWanted = *HyxIdentifierOf(op, "") && (extension->IsWritingRecordOpen() || IsChosen(*op));
  const std::string path = isWanted ? PathOfRecord(*op, FolderForRecord(), _IsFwName).value_or("") : "";
  if (path.empty()) return E_FAIL;

  // The first run of an operator that has only one is not worth a file.
  const bool isInMemory = _RecordOnlyMultipleRun && extension->GetNumberOfReplay() == 0;
  auto record = isInMemory ? std::make_unique<HyxQelStream>(0, HyxQelStreamWrite)
                           : std::make_unique<HyxQelStream>(path.c_str(), HyxQelStreamWrite);
  replay->SetShortName(op);
  record->GetQelImpl().BootSingleVersion();
  record->OpenWriteStreamHeader(position, level);
  extension->SetWritingRecordOpen(true);
  open.push_back({record.get(), op, path});
  HyxReplaceText(_CurrentFileName, path.c_str());
  stream = record.release();
  return S_OK;
}

HRESULT HyxQelReplayRecord::CloseWritingRecord(HyxQelOperator*, HyxQelStream*& stream, unsigned long long position,
                                               unsigned short level) {
  Records().isNextSelected = false;
  return End(stream, position, level, true);
}

HRESULT HyxQelReplayRecord::DeleteWritingRecord(HyxQelOperator*, HyxQelStream*& stream, unsigned long long position,
                                                unsigned short level) {
  Records().isNextSelected = false;
  return End(stream, position, level, false);
}

HRESULT HyxQelReplayRecord::CloseWritingRecordIfSelected(HyxQelOperator*, HyxQelStream*& stream,
                                                         unsigned long long position, unsigned short level) {
  RecordsOfThread& records = Records();
  const auto ended = std::ranges::find(records.open, stream, &OpenRecord::stream);
  const bool isSelected = ended != records.open.end() && ended->isSelected;
  return End(stream, position, level, isSelected || std::exchange(records.isNextSelected, false));
}

void HyxQelReplayRecord::ForceKeepWritingRecord(int isSticky) {
  RecordsOfThread& records = Records();
  if (isSticky) records.isNextSelected = true;
  else if (!records.open.empty()) records.open.back().isSelected = true;
}

HyxQelOperator* HyxQelReplayRecordForceKeepWritingRecord() {
  HyxQelReplayRecord::ForceKeepWritingRecord(0);
  const std::vector<OpenRecord>& open = Records().open;
  return open.empty() ? nullptr : open.back().writtenFor;
}
