// The record of a run. All of it stands in one stream header:
//
//   "NOP", and in a stream without a single control the label of its version
//   "ExtendedRun" with the variations of an operator that runs several times, if it has any
//   the name of this class, which makes the operator again
//   the operator, unless it stands with the variations
//   the results, when the record is kept with them (HyxExtQelReplay_WriteAfter.cpp)
//
// The operator has a head, its inputs, and a section on how it warns. The head holds
//
//   its level, which says what else is in it
//   whether the results are kept
//   the name of the operator, and two versions of its inputs
//   the mode of live attributes
//   whether it mixes exact and polyhedral inputs
//   the level limits and a free text
//
// A new field goes to the end of the head, under a new HyxRecordHeader::Level.
#include "HyxDebuggerHooks.h"
#include "HyxExtGeoOperator.h"
#include "HyxExtQelReplay.h"
#include "HyxMultipleRun.h"
#include "HyxQelDebug.h"
#include "HyxQelReplayRecord.h"
#include "HyxQelVersionDefinition.h"
#include "HyxRecordFrames.h"
#include "HyxRunSections.h"
#include "HyxechSet.h"
#include "HyxechSetup.h"

using namespace HyxQelStreamVersion;

namespace {

class RecordWriter {
public:
  RecordWriter(HyxExtQelReplay& replay, HyxQelOperator& op, HyxQelStream& stream, int version, short flag)
      : _replay(replay), _operator(op), _extension(*op.GetExtensible(true)), _stream(stream),
        _record(stream.GetQelImpl()), _flag(flag) {
    if (!_record.IsSingleStreamControl()) _record.BootSingleVersion();   // does nothing once something is written
    _isSingle = _record.IsSingleStreamControl(&_control);
    if (!_isSingle) _control.InitControlFlag(version == NotSet ? HyxQelStreamVersionOfNQelSaved() : version);
  }

  // Lets the record put models beside its bytes, into the set that the replay was given.
  void SpreadOver(const HyxechAttribute& attribute) {
    const bool mayBeSpread = _isSingle && _control.version >= WithCompositeRecords &&
                             !_extension.IsDenyingCompositeManagement() && _replay.HasGivenRecordingSet();
    if (!mayBeSpread || attribute.HasValue(HyxQelReplayRecord::WithNoZipFile())) return;
    HyxechSet* set = nullptr;
    HyxechAttribute* const recording = _replay.GetRecording(&set);
    _record.SetUnderCompositeManagement(set, recording);
    _record.SetMetaDescriptor(&_replay);
    if (_record.GetCompositeSet()) recording->SetInteger(HyxechSetup::CompositeManagement(), 1);
  }

  // Keeps the inputs of this run beside those of the former ones, if the operator runs several times.
  void KeepVariation() {
    if (!_isSingle || !_extension.IsMultipleRun()) return;
    HyxMultipleRun& runs = _extension.RequireMultipleRun();
    if (!_extension.IsUnderMultipleRunRecord()) runs.written.clear();
    _extension.SetMultipleRunRecorded(!HyxQelReplayRecord::RecordDisableMultipleRecording());
    if (!_extension.IsUnderMultipleRunRecord()) return;
    _extension.CacheInputMultipleRun(_stream, &_replay);
    if (!runs.written.empty()) _runs = &runs;
  }

  // Answers whether all was written.
  bool Write() {
    _record.SetMark(HyxMathStreamImpl::ManyVariations, _runs != nullptr);
    _record.SetStrControl(_control);
    if (_control.version >= WithReplayMarker && !WriteVersionAndRuns()) return false;
    _stream.WriteString(_replay.IsA(), "ReplayFactory");
    if (_record.GetCompositeSet())
      HyxReplaySteps::Asynchronous_Save(&_operator, _stream, _control.version, _flag, /*isHeaderOpen*/ 1, nullptr);
    return _runs || _replay.WriteOperator(&_operator, _stream, _control.version, _flag) == S_OK;
  }

private:
  bool WriteVersionAndRuns() {
    _stream.WriteString("NOP");
    if (!_isSingle) {
      const auto* const definition = HyxQelVersionDefinition::QueryVersionDefinition(_control.version);
      _stream.WriteString(HyxRequired(definition).GetIdentifier(), "Version");
    }
    const bool hasRuns = _runs || _control.version >= WithExtendedRun;
    if (!hasRuns || HyxQelReplayRecord::RecordDisableMultipleRecording()) return true;

    constexpr unsigned char sectionVersion = 1;
    _stream.WriteString("ExtendedRun");
    _stream.WriteUChar(sectionVersion, "VersionExtendedRun");
    if (!_isSingle) _control.StreamOnly(_record, _control.version);
    bool isWritten = true;
    HyxWriteInHeader(_stream, [&] {
      _stream.WriteBoolean(_runs != nullptr, "WithManyVariations");
      if (_runs) isWritten = WriteVariations();
    });
    return isWritten;
  }

  bool WriteVariations() {
    if (_runs->written.size() == 1) WriteRoot();
    if (!_runs->root) return false;
    _stream.WriteBoolean(_flag == HyxExtQelReplay::WithResults, "WithReference");
    WritePart(*_runs->root);
    _stream.WriteULong(static_cast<unsigned>(_runs->written.size()), "NbVariations");
    for (const auto& variation : _runs->written) WritePart(*variation);
    return true;
  }

  void WritePart(const HyxQelStream& part) {
    if (part.GetLength() > 0xFFFFFFFF) _record.InvalidValue("length of a record");   // it has 32 bits
    _stream.WriteULong(static_cast<unsigned>(part.GetLength()), "Length");
    _stream.WriteStream(*part.GetImpl());
  }

  // The operator itself, without what varies. After a failure the next run begins a new list.
  void WriteRoot() {
    constexpr unsigned char rootVersion = 2;
    auto root = std::make_unique<HyxQelStream>(0, HyxQelStreamWrite);
    HyxQelStreamImpl& impl = root->GetQelImpl();
    impl.SetSingleStreamControl(_control);
    bool isWritten = false;
    HyxWriteInHeader(*root, [&] {
      root->WriteUChar(rootVersion, "VersionRootToRecord");
      impl.WriteExtendedReplay(&_extension, _runs->extendedReplay, "ExtendedReplay");
      impl.SetWithoutVariationalParameters(_runs->extendedReplay);
      isWritten = _replay.WriteOperator(&_operator, *root, _control.version, HyxExtQelReplay::WithoutResults) == S_OK;
    });
    _runs->root = isWritten ? std::move(root) : nullptr;
    if (!isWritten) _runs->written.clear();
  }

  HyxExtQelReplay& _replay;
  HyxQelOperator& _operator;
  HyxExtGeoOperator& _extension;
  HyxQelStream& _stream;
  HyxQelStreamImpl& _record;
  const short _flag;
  HyxQelStreamControl _control;
  bool _isSingle;
  HyxMultipleRun* _runs = nullptr;   // null unless the record holds variations
};

}

HRESULT HyxExtQelReplay::HyxSaveQelReplay(HyxQelOperator* op, HyxQelStream& stream, int version, short flag,
                                          unsigned char isHeaderOpen, HyxechAttribute* attribute) {
  RecordWriter writer(*this, HyxRequired(op), stream, version, flag);
  SetShortName(op);
  if (!GetOperatorString(op)) hyxqeloperatorid(op);
  if (stream.IsFilenamed()) hyxvdio(op);
  if (attribute) writer.SpreadOver(*attribute);
  writer.KeepVariation();
  op->GetExtensible(true)->SetQelReplayIsRecording(true);

  HyxQelStream::u64 position;
  unsigned short level;
  if (!isHeaderOpen) stream.OpenWriteStreamHeader(position, level);
  if (!writer.Write()) return E_FAIL;   // with the header open, nothing is stored
  if (!isHeaderOpen) stream.CloseWriteStreamHeader(position, level);
  return S_OK;
}

// The operator

static HRESULT WriteOperatorBlock(HyxExtQelReplay& replay, HyxQelOperator& op, HyxQelStream& stream, short flag) {
  short version = 0, subVersion = 0;
  const HyxKept<HyxExtQelReplay> recordable(HyxExtQelReplay::IsRecordableOperator(&op, version, subVersion));
  const char* const name = replay.GetOperatorString(&op);
  if (!recordable || !name) return E_FAIL;
  HyxRecordedRun& recorded = replay.GetRecordedRun();
  recorded.version = subVersion;
  recorded.mixesInputs = HyxQelDebug::Is_MixedPolyExactInputs_Allowed(&op);

  const int level = replay.GetStreamHeaderLevel();
  using namespace HyxRecordHeader;
  if (level >= WithLevel) stream.WriteShort(static_cast<short>(level), "HeaderLevel");
  stream.WriteShort(flag, "RecordFlag");
  stream.WriteString(name, "OperatorType");
  stream.WriteShort(version, "Version");
  stream.WriteShort(subVersion, "SubVersion");
  if (level >= WithLiveMode) stream.WriteShort(HyxQelReplayRecord::GetLiveAttrInitMode(), "LiveMode");
  if (level >= WithMixedInputs) stream.WriteShort(recorded.mixesInputs, "MixesInputs");
  if (level >= WithTexts) {
    stream.WriteString(HyxQelReplayRecord::GetInfLevelLimit(), "InfLevelLimit");
    stream.WriteString(HyxQelReplayRecord::GetSupLevelLimit(), "SupLevelLimit");
    stream.WriteString(HyxQelReplayRecord::GetFreeText(), "FreeText");
  }
  HyxExtQelReplay::WriteInputOperator(&op, stream);
  HyxRunSections sections(replay, op, stream);
  if (sections.AreWritten()) sections.WriteBeforeRun();
  return S_OK;
}

HRESULT HyxExtQelReplay::WriteOperator(void* given, HyxMathStream& record, int, short flag) {
  auto* const op = static_cast<HyxQelOperator*>(given);
  HyxQelStream* const stream = record.GetImpl() ? record.GetImpl()->CastToHyxQelStream() : nullptr;
  if (!op || !stream) return E_FAIL;
  HRESULT result = E_FAIL;
  const bool isDone = HyxReportingErrors(*this, stream->GetQelImpl(), "Write",
                                         [&] { result = WriteOperatorBlock(*this, *op, *stream, flag); });
  return isDone ? result : E_FAIL;
}
