#pragma once
#include "../../../Talvex/Replay_Talvex.m/Records/HyxRunSections.h"
#include "ErrorOf.h"
#include "HyxExtGeoOperator.h"
#include "HyxGetFunctionAddress.h"
#include "HyxMultipleRun.h"
#include "HyxQelDebug.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelVersionDefinition.h"
#include "HyxechSet.h"
#include "TestReplay.h"
#include <gtest/gtest.h>
#include <string>

// Runs the operator, and writes its record into the stream. The run may raise, which the record notes. The record may
// spread over the set, unless that is null.
struct RecordedRun {
  RecordedRun(HyxQelOperator& op, HyxQelStream& stream, HyxechAttribute* attribute = nullptr,
              HyxechSet* set = nullptr) {
    const HyxKept<HyxExtQelReplay> replay(HyxExtQelReplay::GetHyxExtQelReplay(&op));
    if (set) replay->SetRecording(attribute, set);
    HyxQelStream::u64 position;
    unsigned short level;
    stream.GetQelImpl().BootSingleVersion();
    stream.OpenWriteStreamHeader(position, level);
    isWritten = replay->HyxSaveQelReplay(&op, stream, HyxQelStreamVersion::NotSet, HyxExtQelReplay::WithResults,
                                         /*isHeaderOpen*/ 1, attribute) == S_OK;
    error = Caught([&] { op.Run(); });
    replay->CompositeWriteAfter(stream, stream.GetQelImpl(), &op, error.get(), isKept);
    stream.CloseWriteStreamHeader(position, level);
    replay->Close();
  }

  bool isWritten;
  unsigned char isKept = 0;
  HyxKept<HyxError> error;
};

// A record, read field by field.
class ReadRecord {
public:
  // The loader of the operator is looked for in the library TestDrape. The test may offer others under that name
  // (HyxDeclareFunction).
  explicit ReadRecord(HyxQelStream& stream) {
    stream.Reset();
    Prepare(stream);
    HyxQelStreamImpl& impl = stream.GetQelImpl();
    InHeader(stream, [&] {
      className = Text(stream);
      if (className == "NOP") {
        if (!impl.IsSingleStreamControl()) versionLabel = Text(stream);
        className = Text(stream);
        if (className == "ExtendedRun") {
          ReadRuns(stream);
          className = Text(stream);
        }
      }
      if (!root) return ReadOperator(stream);
      root->Reset();
      InHeader(*root, [this] {
        HyxQelStreamExtendedReplay replayed;
        EXPECT_EQ(Number(*root), 2);
        root->GetQelImpl().ReadExtendedReplay(replayed);
        root->GetQelImpl().SetWithoutVariationalParameters(replayed);
        ReadOperator(*root);
      });
      HyxMultipleRun& runs = Operator().GetExtensible(true)->RequireMultipleRun();
      runs.read = std::move(variations);
      impl.StreamControlGet(runs.readVersion, runs.readControl);
      Operator().GetExtensible(true)->NextRemaingMultipleRun(0);
      if (hasReference) InHeader(stream, [&] { SectionsIn(stream).ReadAfterRun(true, true); });
    });
    stream.GetQelImpl().SetAssociatedQelReplay(nullptr);
    stream.GetQelImpl().SetDedicatedToReplay(nullptr);
  }
  ReadRecord(const ReadRecord&) = delete;
  ~ReadRecord() { replay->Close(); }

  HyxQelOperator& Operator() { return *replay->GetQelOperator(); }
  const HyxRecordedRun& Run() { return replay->GetRecordedRun(); }

  // Runs the operator, and answers whether its results are those of the record.
  bool IsSameAfterRun() {
    Operator().Run();
    HyxQelStream& output = *Run().output;
    output.Reset();
    bool isSame;
    InHeader(output, [&] {
      isSame = HyxExtQelReplay::ValidateOutputOperator(&Operator(), output, HyxQelOutput::GetYbo(), Run().version);
    });
    return isSame;
  }

  std::string versionLabel, className, operatorName;
  short flag = 0;
  HyxKept<TestReplay> replay{new TestReplay};

private:
  static std::string Text(HyxQelStream& stream) {
    std::string text;
    stream.ReadString(text);
    return text;
  }
  static int Number(HyxQelStream& stream) {
    unsigned char number;
    stream.ReadUChar(number);
    return number;
  }
  template <class Read> static void InHeader(HyxQelStream& stream, Read read) {
    HyxQelStream::u64 end;
    unsigned short level;
    stream.OpenReadStreamHeader(end, level);
    read();
    stream.CloseReadStreamHeader(end, level);
  }

  void Prepare(HyxQelStream& stream) {
    stream.GetQelImpl().SetAssociatedQelReplay(replay.get());
    stream.GetQelImpl().SetDedicatedToReplay(replay.get());
  }

  std::unique_ptr<HyxQelStream> ReadPart(HyxQelStream& stream) {
    unsigned length;
    stream.ReadULong(length);
    auto part = std::make_unique<HyxQelStream>(length, HyxQelStreamMemory);
    stream.ReadStream(*part->GetImpl(), length);
    Prepare(*part);
    return part;
  }

  void ReadRuns(HyxQelStream& stream) {
    EXPECT_EQ(Number(stream), 1);
    HyxQelStreamImpl& impl = stream.GetQelImpl();
    if (!impl.IsSingleStreamControl())
      HyxQelStreamControl().UnstreamAndSet(
          impl, HyxQelVersionDefinition::QueryVersionDefinition(versionLabel.c_str())->GetVersionNumber());
    InHeader(stream, [&] {
      if (!Number(stream)) return;
      hasReference = Number(stream);
      root = ReadPart(stream);
      unsigned count;
      stream.ReadULong(count);
      for (unsigned i = 0; i < count; ++i) variations.push_back(ReadPart(stream));
    });
  }

  void ReadOperator(HyxQelStream& stream) {
    HyxRecordedRun& run = replay->GetRecordedRun();
    short level, version, subVersion, liveMode = 0, mixesInputs = 0;
    stream.ReadShort(level);
    flag = level;
    if (level > 2) stream.ReadShort(flag);
    run.headerLevel = level > 2 ? level : 1;
    operatorName = Text(stream);
    stream.ReadShort(version);
    stream.ReadShort(subVersion);
    run.version = subVersion;
    if (level >= 4) stream.ReadShort(liveMode);
    if (level >= 5) stream.ReadShort(mixesInputs);
    if (level >= 6)
      for (std::string* text : {&run.infLevelLimit, &run.supLevelLimit, &run.freeText}) *text = Text(stream);

    typedef HyxQelOperator* (*Loader)(HyxQelStream&, short, short);
    const auto load = reinterpret_cast<Loader>(HyxGetFunctionAddress("TestDrape", ("HyxLoad" + operatorName).c_str()));
    HyxQelOperator* const op = load(stream, version, subVersion);
    replay->SetQelOperator(op);
    if (op->GetFactory()) replay->AddFactoryToClose(op->GetFactory());
    const unsigned build = op->GetFactory() ? HyxQelDebug::GetQelBuildVersion(op->GetFactory()) : 0;
    const bool hasSections = run.headerLevel >= 3 || build >= 13;
    if (hasSections) SectionsIn(stream).ReadBeforeRun(build);
    if (flag != HyxExtQelReplay::WithResults) return;
    const HyxechSet* const set = stream.GetQelImpl().GetCompositeSet();
    if (!set) return SectionsIn(stream).ReadAfterRun(hasSections, hasSections);

    HyxUnicodeString link, name;
    InHeader(stream, [&] {
      stream.ReadUnicode(link);
      stream.ReadUnicode(name);
    });
    HyxQelStream::u64 length;
    const void* const bytes = HyxRequired(set->GetDataLink(link, name)).GetBuffer(length);
    HyxQelStream results(const_cast<void*>(bytes), length);
    InHeader(results, [&] { SectionsIn(results).ReadAfterRun(hasSections, hasSections); });
  }

  HyxRunSections SectionsIn(HyxQelStream& stream) { return {*replay, Operator(), stream}; }

  bool hasReference = false;
  std::unique_ptr<HyxQelStream> root;   // of a record with variations
  HyxMultipleRun::Variations variations;
};
