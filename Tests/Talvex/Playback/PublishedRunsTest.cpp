// Runs of operators in the session of a host, which are loaded and done again from there.
#include "../../../Talvex/HyxTalvex.m/Playback/HyxechDataLoaders.h"
#include "HyxFile.h"
#include "HyxGuards.h"
#include "HyxIPrtOperator.h"
#include "HyxMultipleRun.h"
#include "HyxQelDebug.h"
#include "HyxQelReplayRecord.h"
#include "Talvex/Capture.h"
#include "Talvex/Operators/Probe.h"
#include "Talvex/Playback/Session.h"
#include "Talvex/Replay/RecordedOperators.h"
#include "Talvex/Replay/Records.h"
#include "Talvex/WithSetting.h"
#include "TemporaryFolder.h"

namespace {

int NumberIn(const HyxechAttribute& record, const HyxechMeta& key) {
  int number = 0;
  record.GetInteger(key, number);
  return number;
}

std::string TextIn(const HyxechAttribute& record, const HyxechMeta& key) {
  HyxUnicodeString text;
  record.GetValue(key, &text);
  return text.CastToCharPtr();
}

// A run in a session, loaded from there.
struct LoadedRun {
  LoadedRun(const Session& session, HyxechAttribute& record) {
    HyxechData* const data = session.set->GetDataLink("DataLink", record.GetName() + ".QelReplay");
    loader.reset(HyxechDataLoading_QelReplay(data, session.set.get(), &record));
    int isLoaded = 0;
    EXPECT_EQ(loader->Reload(isLoaded), S_OK);
    EXPECT_EQ(isLoaded, 1);
    isLoaded = 0;
    EXPECT_EQ(loader->Reload(isLoaded), S_FALSE);
    EXPECT_EQ(isLoaded, 1);
    void* found = nullptr;
    EXPECT_EQ(loader->QueryLoaded(HyxExtQelReplay::ClassId(), &found), S_OK);
    replay.reset(static_cast<HyxExtQelReplay*>(static_cast<HyxBaseUnknown*>(found)));
  }

  // Runs it again, and answers whether it ends as it did in the session.
  bool IsSameAfterRedo() {
    return loader->Redo() == S_OK && replay->ValidateOutput(HyxQelOutput::GetYbo(), nullptr) == S_OK;
  }

  std::unique_ptr<HyxechDataLoader> loader;
  HyxKept<HyxExtQelReplay> replay;
};

}

TEST(PublishedRuns, AreLoadedAndDoneAgain) {
  const Capture harness(HyxQelOutput::GetYbo());
  Session session;
  DrapedLine line;
  std::vector<HyxKept<HyxechAttribute>> records;
  for (const double offset : {1, 2}) {
    line.op->offset = offset;
    line.op->Run();
    records.push_back(HyxKeep(session.set->GetCurrentAttribute()));
  }
  line.op->duringRun = Fail;
  EXPECT_TRUE(Caught([&] { line.op->Run(); }));
  records.push_back(HyxKeep(session.set->GetCurrentAttribute()));
  session.Stop();
  EXPECT_EQ(HyxechSetup::GetCurrentApplicativeStack(), nullptr);

  const unsigned factory = HyxQelDebug::GetSessionIdNumber(line.factory);
  for (int i = 0; i < 3; ++i) {
    SCOPED_TRACE(i);
    const HyxechAttribute& record = *records[i];
    EXPECT_EQ(TextIn(record, HyxechSetup::OperatorType()), "Drape");
    EXPECT_EQ(NumberIn(record, HyxechSetup::GeoSessionIdOutput()), int(factory));
    EXPECT_EQ(NumberIn(record, HyxechSetup::OperatorId()), i + 1);
    EXPECT_EQ(NumberIn(record, HyxechSetup::MultiRun()), i);
    EXPECT_EQ(record.HasValue(HyxechSetup::CreatedEntities()), i < 2);
    EXPECT_EQ(record.HasValue(HyxechSetup::ErrorId()), i == 2);
    EXPECT_FALSE(record.HasValue(HyxechSetup::Recording_Error()));

    LoadedRun run(session, *records[i]);
    auto& again = static_cast<Drape&>(*run.replay->GetQelOperator());
    EXPECT_EQ(again.offset, i == 0 ? 1 : 2);
    if (i == 2) again.duringRun = Fail;
    EXPECT_TRUE(run.IsSameAfterRedo());
    auto* const itf = static_cast<HyxIPrtOperator*>(
        static_cast<HyxQelVirtualItf*>(run.loader->GetLoadedInterface(IID_HyxIPrtOperator)));
    ASSERT_TRUE(itf);
    EXPECT_EQ(itf->GetFactory(), again.GetFactory());
    itf->Release();

    const unsigned long long identifiers[] = {0, static_cast<unsigned long long>(factory) << 32 |
                                                     line.op->curves[0]->GetPersistentTag()};
    HyxIQelObject* objects[2];
    EXPECT_EQ(run.loader->IdentifiersToObjects(2, identifiers, objects), S_OK);
    EXPECT_EQ(objects[0], nullptr);
    EXPECT_EQ(objects[1], again.curves[0]);
    EXPECT_EQ(run.loader->CleanMemory(), S_OK);
    EXPECT_EQ(run.loader->CleanMemory(), S_FALSE);
  }
}

TEST(PublishedRuns, AreInterruptedWhereTheyWere) {
  Session session;
  DrapedLine line;
  line.op->Run();
  session.Stop();
  HyxechAttribute& record = *session.set->GetCurrentAttribute();
  const HyxUnicodeString label = "offset";
  record.SetInteger(HyxQelInterruptProgress::Interrupt_History(), 4);
  record.SetValue(HyxQelInterruptProgress::Interrupt_HistoryLabel(), &label);
  const LoadedRun run(session, record);
  EXPECT_EQ(run.replay->GetQelOperator()->GetExtensible(true)->GetTrigger("offset"), 4);
}

TEST(PublishedRuns, InsideOthersAreInterruptedWhereTheyWere) {
  Session session;
  HyxechSetup::_Domains |= HyxechSetup::WithoutEnclosingRecord;
  DrapedLine outer, inner;
  const auto ask = [](Drape& op, int questions) {
    for (int i = 0; i < questions; ++i) op.GetExtensible(true)->SetProgress(i, 5, true, nullptr);
  };
  HyxKept<HyxechAttribute> record;
  inner.op->EnableInterrupt([](int done, int) { return done == 1; });
  inner.op->duringRun = [&] {
    record = HyxKeep(session.set->GetCurrentAttribute());
    ask(*inner.op, 3);
  };
  outer.op->duringRun = [&] {
    ask(*outer.op, 3);
    EXPECT_TRUE(Caught([&] { inner.op->Run(); }));
  };
  outer.op->Run();
  session.Stop();
  EXPECT_EQ(NumberIn(*record, HyxQelInterruptProgress::Interrupt_History()), 2);
}

// A record may put its geometry and its results beside its bytes, into its set.
TEST(SpreadRecord, IsLoadedWithItsModels) {
  const Capture harness(HyxQelOutput::GetYbo());
  const HyxKept<HyxechSet> set(new HyxechSet("set"));
  const HyxKept<HyxechAttribute> record(new HyxechAttribute("Run"));
  DrapedLine line;
  auto* const stream = new HyxQelStream;
  const HyxKept<HyxechData> data(new HyxechData(stream, "QelReplay", 0, set.get(), record.get()));
  EXPECT_TRUE(RecordedRun(*line.op, *stream, record.get(), set.get()).isKept);
  ASSERT_TRUE(set->GetDataLink("Run_1_PackedObjects", "Run_1_PackedObjects.NQel"));

  const std::unique_ptr<HyxechDataLoader> loader(HyxechDataLoading_QelReplay(data.get(), set.get(), record.get()));
  for (int i = 0; i < 2; ++i) {
    int isLoaded;
    ASSERT_EQ(loader->Reload(isLoaded), S_OK);
    void* found = nullptr;
    loader->QueryLoaded(HyxExtQelReplay::ClassId(), &found);
    const HyxKept<HyxExtQelReplay> replay(static_cast<HyxExtQelReplay*>(static_cast<HyxBaseUnknown*>(found)));
    EXPECT_EQ(loader->Redo(), S_OK);
    EXPECT_EQ(replay->ValidateOutput(HyxQelOutput::GetYbo()), S_OK);
    const HyxKept<HyxGeoFactory> factory = HyxKeep(replay->GetQelOperator()->GetFactory());
    loader->CleanMemory();
    EXPECT_TRUE(factory->IsNull());
  }

  // Or it is bound to the model that it was made of.
  stream->Reset();
  stream->GetQelImpl().SetUnderCompositeManagement(set.get(), record.get());
  const HyxKept<HyxExtQelReplay> replay(HyxExtQelReplay::HyxRebindOnLoadQelReplay(line.factory, *stream));
  auto& bound = static_cast<Drape&>(*replay->GetQelOperator());
  EXPECT_EQ(bound.surfaces, line.op->surfaces);
  EXPECT_EQ(bound.curves, line.op->curves);
  bound.Run();
  EXPECT_EQ(replay->ValidateOutput(HyxQelOutput::GetYbo()), S_OK);
  replay->Close();
  EXPECT_FALSE(line.factory->IsNull());
  set->Empty();
}

// An ordinary record collects the runs of such an operator, while the session has each by itself.
TEST(PublishedRuns, HoldOneRunOfAnOperatorThatRepeats) {
  const Loader loader("HyxLoadRepeatedDoubler", RepeatedDoubler::Load);
  const Capture harness(HyxQelOutput::GetYbo());
  Session session;
  const DrapedLine line;
  RepeatedDoubler op(0);
  op.DefineFactory(line.factory);
  std::vector<HyxechAttribute*> records;
  for (const int input : {1, 2}) {
    op.input = input;
    op.Run();
    records.push_back(session.set->GetCurrentAttribute());
  }
  session.Stop();
  EXPECT_EQ(op.GetExtensible(true)->RequireMultipleRun().written.size(), 0u);
  for (const int i : {0, 1}) {
    LoadedRun run(session, *records[i]);
    const auto& again = static_cast<Doubler&>(*run.replay->GetQelOperator());
    EXPECT_EQ(again.GetExtensible(true)->GetGlobalNumberOfStepsToReplay(), 1u);
    EXPECT_TRUE(run.IsSameAfterRedo());
    EXPECT_EQ(again.output, 2 * (i + 1));
  }
}

TEST(PublishedRuns, MayLieInFilesBesideTheArchive) {
  const TemporaryFolder folder;
  const WithSetting files(&HyxSettings::HyxQelZipZip, true);
  const HyxScopedValue isSynchronous(HyxechSetup::_IsSynchronous, true),
      hasArchive(HyxechSetup::_OutputZipIsDefined, true);
  const HyxScopedValue archive(HyxechSetup::_OutputZip, HyxUnicodeString(folder.path + ".zip"));
  Session session;
  DrapedLine line;
  line.op->Run();
  session.Stop();
  const HyxechAttribute& record = *session.set->GetCurrentAttribute();
  EXPECT_FALSE(record.HasValue(HyxQelReplayRecord::WithNoZipFile()));
  EXPECT_TRUE(session.set->GetDataLink("DataLink", record.GetName() + ".zip.QelReplay"));
  const HyxUnicodeString path = HyxJoinPath(folder.path.c_str(), (record.GetName() + ".QelReplay").CastToCharPtr());
  HyxQelStream file(path.CastToCharPtr(), HyxQelStreamRead);
  ReadRecord read(file);
  EXPECT_TRUE(read.IsSameAfterRun());
}

// Whatever way a run ends, the next one is published as the first was.
TEST(PublishedRuns, AreClosedOnEveryWayOut) {
  Session session;
  DrapedLine outer, inner;
  inner.op->duringRun = [] { throw std::runtime_error("not one of ours"); };
  outer.op->duringRun = [&] { inner.op->Run(); };
  HyxechSetup::_Domains |= HyxechSetup::WithoutEnclosingRecord;
  EXPECT_THROW(outer.op->Run(), std::runtime_error);
  EXPECT_EQ(HyxechSetup::GetCurrentApplicativeStack(), nullptr);
  EXPECT_TRUE(TextIn(*session.set->GetCurrentAttribute(), HyxechSetup::OperatorType()) == "Drape");

  // A run inside another one is recorded without its results.
  HyxKept<HyxechAttribute> ofInner;
  inner.op->duringRun = [&] { ofInner = HyxKeep(HyxechSetup::GetCurrentApplicativeStack()); };
  outer.op->Run();
  session.Stop();
  ASSERT_TRUE(ofInner);
  LoadedRun run(session, *ofInner);
  EXPECT_EQ(run.loader->Redo(), S_OK);
  const Capture harness(HyxQelOutput::GetYbo());
  EXPECT_EQ(run.replay->ValidateOutput(HyxQelOutput::GetYbo()), E_FAIL);
}

// Such as one that has neither a name nor a configuration, and that no host can record.
TEST(PublishedRuns, LeaveAnOperatorWithoutAnExtensionAsItIs) {
  const auto run = [] {
    Probe plain([] { return 7; });
    EXPECT_EQ(plain.Run(), 7);
    EXPECT_EQ(plain.GetExtensible(false), nullptr);
  };
  {
    const Session session;
    run();
  }
  const HyxScopedValue namesOnly(HyxechSetup::HyxQelReplay_WithPushPop, true);
  run();
}
