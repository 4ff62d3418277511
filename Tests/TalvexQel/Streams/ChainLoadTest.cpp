// Chains of saves that are loaded as one model, and chains that are damaged.
#include "HyxGuards.h"
#include "HyxMacroPoint.h"
#include "HyxMathDebug.h"
#include "HyxQelErrorLog.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelIncrementalStreamLocalData.h"
#include "HyxQelStreamOperator.h"
#include "HyxQelStreamVersion.h"
#include "LimitCompactInfo.h"
#include "Talvex/Capture.h"
#include "Talvex/Operators/Probe.h"
#include "Talvex/WithSetting.h"
#include "Talvex/WithVariables.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/SavedChain.h"
#include "TalvexQel/StoredData.h"
#include "TemporaryFolder.h"

namespace {

const int current = HyxQelStreamVersionOfNQelSaved();

// Answers null if the load is refused.
std::unique_ptr<HyxGeoFactory, void (*)(HyxGeoFactory*)> LoadByService(Files files) {
  Streams streams(files);
  const HyxQelVersionDefinition* version;
  // The deleter closes the loaded container, so a caller may use the result as a mere yes or no. A
  // refused load gives null, for which the deleter isn't called.
  return {HyxQelDebug::QelIncrementalLoadRootContainer(streams, &version, 0), HyxCloseQelContainer};
}

// Fits only the newest version.
class Modern : public HyxQelStreamAttribute {
  // It has no data, so a test can ask just whether it is there. Saves in versions before the
  // current one leave it out.
  HyxDeclareAttribute(Modern)
  void Stream(HyxQelStream&) const override {}
  void UnStream(HyxQelStream&) override {}
  unsigned char IsStreamable(int version, unsigned char& mustStream) const override {
    // The same answer goes to the caller twice, as the result and through mustStream.
    return mustStream = version >= current;
  }
};
HyxImplementAttribute(Modern, HyxQelStreamAttribute, "Chains", 1)

HyxIQelObject* Find(const Model& model, const HyxIQelObject* original) {
  // A loaded object is another one than the original, with another address. The persistent tag is
  // what the two have in common.
  return model.factory->FindObjectFromTag(original->GetPersistentTag());
}

double XOf(HyxIQelObject* point) { return static_cast<HyxCartesianPoint*>(point)->GetX(); }

// The value of an object's Measure, or 0 if it has none.
double MeasureOf(HyxIQelObject* object) {
  const auto* const measure = static_cast<Measure*>(object->GetAttribute(Measure::GetId()));
  return measure ? measure->value : 0;
}

}

TEST(ChainLoad, GivesTheSameModelAsAnOrdinaryLoad) {
  // The four saves cover different kinds of change: a first whole model, added objects, a changed,
  // a recoloured and a removed object, and at last a mode that belongs to the factory and not to
  // an object.
  SavedModel model;
  MakeEveryKind(model.factory);
  model.shared->GetDatum(HyxGeoFactory::OIJ);
  model.SaveNext();
  HyxCartesianPoint* const point = model.factory->CreateCartesianPoint(1, 2, 3);
  HyxMacroPoint* const above = model.factory->CreateMacroPoint();
  above->Append(point);
  model.SaveNext();
  point->SetX(7);
  HyxGeometry* const first = model.factory->Next(nullptr);
  first->IsQelKb()->PutColor(5, 6, 7, 0);
  // This removes the third object of the model, since first is the one that Next answers for null.
  model.factory->Remove(model.factory->Next(model.factory->Next(first)));
  model.SaveNext();
  point->SetX(8);
  model.shared->_AuthenticatedMode = 2;
  model.SaveNext();

  Model whole, chained;
  // The ordinary save is made after the last increment, from the same state, so both loads must
  // end in equal models. They are compared by saving each of them again.
  Bytes bytes = Save(model, current);
  ASSERT_FALSE(Load(whole, bytes));
  const HyxKept<HyxError> error = LoadChain(chained, model.files);
  ASSERT_FALSE(error) << error->GetNLSMessage().CastToCharPtr();
  EXPECT_EQ(chained.shared->_ObjectCount, whole.shared->_ObjectCount);
  EXPECT_TRUE(SaveInOrder(chained) == SaveInOrder(whole));
  EXPECT_EQ(XOf(Find(chained, point)), 8);
  EXPECT_EQ(chained.shared->_AuthenticatedMode, 2);
}

TEST(ChainLoad, OfASingleStreamIsAFullLoad) {
  SavedModel model;
  MakeEveryKind(model.factory);
  model.SaveNext();
  Model chained;
  ASSERT_FALSE(Load(chained, model.files[0], Incremental));
  EXPECT_EQ(model.container->DiffUnordered(chained.container, current, 0), 0);
  // The model is already filled from this stream, and a second load into it must be refused with
  // an error rather than double its objects.
  EXPECT_EQ(Load(chained, model.files[0], Incremental)->GetId(), HyxTalvexInternalError::UnknownObjectType);
}

// The attributes of an object stand with its newest record, and those of the factory in the newest stream.
TEST(ChainLoad, GivesEachObjectItsNewestAttributes) {
  SavedModel model;
  HyxCartesianPoint* const kept = model.factory->CreateCartesianPoint(1, 0, 0);
  HyxCartesianPoint* const bared = model.factory->CreateCartesianPoint(2, 0, 0);
  HyxCartesianPoint* const removed = model.factory->CreateCartesianPoint(3, 0, 0);
  auto* const shared = new Measure(10, kept);
  // One attribute is shared by three points. Later one of them lets go of it and another is
  // removed, so the older stream has links to it that must not come back.
  for (HyxCartesianPoint* point : {kept, bared, removed}) point->PutAttribute(shared);
  auto* const ofFactory = new Measure(20);
  model.factory->PutAttribute(ofFactory);
  model.SaveNext();
  bared->ReleaseAttribute(shared);
  model.factory->Remove(removed);
  // The values are changed in the attributes themselves, without touching the points or the
  // factory. The next save has to notice that and store 11 and 21.
  shared->value = 11;
  ofFactory->value = 21;
  model.SaveNext();

  Model chained;
  ASSERT_FALSE(LoadChain(chained, model.files));
  EXPECT_EQ(chained.shared->_ObjectCount, 2u);
  EXPECT_EQ(MeasureOf(Find(chained, kept)), 11);
  EXPECT_EQ(MeasureOf(Find(chained, bared)), 0);
  EXPECT_EQ(MeasureOf(chained.factory), 21);
  int count = 0;
  for (HyxQelAttribute* const attribute : *chained.container->RetrieveFirstAttribute(0))
    count += attribute->IsATypeOf(Measure::GetId());
  // Both streams hold a Measure of the factory. A count of 2 would mean that the older one was
  // loaded beside the newer.
  EXPECT_EQ(count, 1);
}

TEST(ChainLoad, LacksNothingThatASaveInAnOlderVersionHasLeftOut) {
  constexpr int old = HyxQelStreamVersion::WithTabulatedLimits - 1;
  // All three sequences end in the current version, and an older one comes before it. What the
  // older save left out must then be supplied by the last one, even for objects that haven't
  // changed since.
  for (const std::vector<int>& versions : {std::vector{current, old, current}, {old, current}, {old, old, current}}) {
    SavedModel model;
    Creator& creator = *Creator::GetFactoryProtectedInterface(model.factory);
    HyxCurve* const profile = creator.CreateCircle(5);
    HyxCurve* const curve = creator.CreateProcCurve(new HyxProcOffsetTabProfileDef(profile, HyxMathK, 1, 2, 3));
    profile->PutAttribute(new Modern);
    for (const int version : versions) {
      // The colour depends on the number of saves so far, so the curve changes before each of
      // them. The profile isn't touched again after its attribute was put, which makes it the case
      // that is easily missed.
      curve->IsQelKb()->PutColor(1, 2, model.files.size(), 0);
      model.SaveNext(version);
    }
    Model chained;
    ASSERT_FALSE(LoadChain(chained, model.files));
    EXPECT_TRUE(Find(chained, profile)->GetAttribute(Modern::GetId()));
    // Equal bytes in the current version show that the curve's definition lost nothing through the
    // older save.
    EXPECT_EQ(StoredDataOf(*Find(chained, curve)), StoredDataOf(*curve));
  }
}

// The model begins in another order than that of its tags, since its light object was loaded first.
TEST(ChainLoad, KeepsTheOrderOfTheObjects) {
  Model source;
  HyxListPtrHyxIQelObject all, light;
  for (int i = 0; i < 4; ++i) all.Append(source.factory->CreateCartesianPoint(i, 0, 0));
  // The light list holds the last of the four points. The partial load creates it first and the
  // complementary load the other three, so the order of the model differs from that of the tags.
  light.Append(all[3]);
  HyxQelStream stream;
  HyxIQelObjectsSave(stream).Save(all, &light);
  Bytes bytes = BytesIn(stream);
  SavedModel model;
  for (const HyxQelUnserialize part : {Partial, Complementary}) ASSERT_FALSE(Load(model, bytes, part));
  model.SaveNext();
  HyxCartesianPoint* const moved = model.factory->CreateCartesianPoint(5, 0, 0);
  model.factory->CreateCartesianPoint(6, 0, 0);
  model.SaveNext();
  // The last increment changes, hides and removes objects at different places. Their records then
  // stand in another stream than those of their neighbours, and the order can't be had by simply
  // reading one stream after the other.
  moved->SetX(7);
  HyxQelDebug::NoShow(model.factory->FindObjectFromTag(2));
  model.factory->Remove(model.factory->FindObjectFromTag(1));
  model.SaveNext();
  Model chained;
  ASSERT_FALSE(LoadChain(chained, model.files));
  EXPECT_EQ(TagsOf(chained), TagsOf(model));
}

TEST(ChainLoad, TakesTenThousandIncrements) {
  constexpr int count = 10'000;
  SavedModel model;
  HyxCartesianPoint* const moved = model.factory->CreateCartesianPoint(0, 0, 0);
  HyxPoint* top = model.factory->CreateCartesianPoint(1, 2, 3);
  model.SaveNext();
  for (int i = 1; i < count; ++i) {
    // This point has a record in each of the 10,000 streams, of which the newest must win. The
    // macro points meanwhile form a line of definitions 9,999 deep, across as many streams.
    moved->SetX(i);
    HyxMacroPoint* const next = model.factory->CreateMacroPoint();
    next->Append(top);   // each object is defined on one in the stream before
    top = next;
    model.SaveNext();
  }
  Model chained;
  ASSERT_FALSE(LoadChain(chained, model.files));
  // Two points and 9,999 macro points make 10,001 objects.
  EXPECT_EQ(chained.shared->_ObjectCount, unsigned(count + 1));
  EXPECT_EQ(XOf(Find(chained, moved)), count - 1);
}

// An undo may take an object out of the model whose implicit users stay behind in older streams.
TEST(ChainLoad, LeavesOutWhatIsDefinedOnAnObjectThatHasGone) {
  SavedModel model;
  HyxPoint* const gone = model.factory->CreateCartesianPoint(1, 2, 3);
  HyxMacroPoint* const user = model.factory->CreateMacroPoint();
  user->Append(gone);
  HyxMacroPoint* const userOfUser = model.factory->CreateMacroPoint();
  userOfUser->Append(user);
  HyxPoint* const other = model.factory->CreateCartesianPoint(4, 5, 6);
  model.SaveNext();
  // The tag is logged as undone, but the object isn't removed through the factory, so nothing here
  // tells the next save about its users. The load must find out itself that user and userOfUser
  // have lost their base, which leaves other as the one object.
  model.shared->_IncrementalData->AppendUndoLogTag(gone->GetPersistentTag());
  model.SaveNext();
  Model chained;
  const HyxKept<HyxError> error = LoadChain(chained, model.files);
  ASSERT_FALSE(error) << error->GetNLSMessage().CastToCharPtr();
  EXPECT_EQ(chained.shared->_ObjectCount, 1u);
  EXPECT_TRUE(Find(chained, other));
}

TEST(ChainLoad, IsRefusedWhenAStreamIsMissingOrOutOfOrder) {
  // The second model goes through the same steps and differs in the first coordinate of its point,
  // 1 or 0. Its streams look much like those of the first, so mixing the two is a hard test for
  // the check on what follows what.
  SavedModel model, similar;
  for (SavedModel* each : {&model, &similar}) {
    HyxCartesianPoint* const point = each->factory->CreateCartesianPoint(each == &model, 2, 3);
    each->SaveNext();
    for (const double x : {4, 5, 6}) {
      point->SetX(x);
      each->SaveNext();
    }
  }
  const auto& [first, second, third, fourth] = reinterpret_cast<const std::array<Bytes, 4>&>(*model.files.data());
  // The complete chain must load first, or the refusals below would prove nothing.
  ASSERT_TRUE(LoadByService({first, second, third, fourth}));
  EXPECT_TRUE(LoadByService({first, second}));   // as the model was then
  constexpr char stranger[] = " is damaged, or doesn't follow the one before it. ";
  const struct {
    const char* name;
    Files files;
    std::string reason;   // how the load error begins
  } cases[] = {{"nothing", {}, ""},
               {"without the first", {second, third, fourth}, "Save 1 of 3 can't be read. This is no whole model."},
               {"without one between", {first, third, fourth}, std::string("Save 2 of 3") + stranger},
               {"exchanged", {first, third, second, fourth}, std::string("Save 2 of 4") + stranger},
               {"repeated", {first, second, second}, std::string("Save 3 of 3") + stranger},
               {"two chains", {first, second, similar.files[0], similar.files[1]}, "Save 3 of 4 is whole"},
               {"of another factory", {first, similar.files[1]}, std::string("Save 2 of 2") + stranger},
               {"with an increment of another factory", {first, second, similar.files[2], fourth}, "Save 3 of 4"}};
  for (const auto& [name, files, reason] : cases) {
    EXPECT_FALSE(LoadByService(files)) << name;
    const std::string error = HyxQelExplicitErrorLoad::GetLoadError().CastToCharPtr();
    // The reason is compared as a beginning, so an empty one asks merely that there is some
    // message.
    EXPECT_TRUE(!error.empty() && error.starts_with(reason)) << name << ": " << error;
  }
  Streams twice(model.files);
  // Here the list names the same stream object twice, unlike the case "repeated", which has two
  // streams with equal bytes.
  twice.Append(twice[1]);
  EXPECT_FALSE(HyxQelDebug::QelIncrementalLoadRootContainer(twice, nullptr, 0));
}

TEST(ChainLoad, IsRefusedWhenAnyByteHasChanged) {
  SavedModel model;
  HyxCartesianPoint* const removed = model.factory->CreateCartesianPoint(1, 2, 3);
  HyxCartesianPoint* const moved = model.factory->CreateCartesianPoint(4, 5, 6);
  moved->PutAttribute(new Measure(3));
  model.SaveNext();
  model.factory->Remove(removed);
  model.factory->CreateCartesianPoint(7, 8, 9);
  model.SaveNext();
  moved->SetX(5);
  model.SaveNext();

  // Changes in this many bytes of a stream are accepted. All others must make the load fail.
  constexpr size_t stampAndMode = 9;
  size_t accepted = 0;
  for (Bytes& bytes : model.files) {
    for (unsigned char& byte : bytes) {
      // The lowest and the highest bit are tried in turn. A second exclusive or with the same
      // number restores the byte before the next attempt, so no more than one byte differs at a
      // time.
      for (const int change : {1, 0x80}) {
        byte ^= change;
        const bool isLoaded = LoadByService(model.files).get();
        accepted += isLoaded;
        byte ^= change;
      }
    }
  }
  // Two changes in 9 bytes of each of the 3 streams make 54 loads that succeed. The exact number
  // also shows when the bytes that are not checked become more or fewer.
  EXPECT_EQ(accepted, 2 * stampAndMode * model.files.size());
}

TEST(ChainLoad, ThatFailsLeavesWhatElseTheStreamHolds) {
  SavedModel model;
  model.Point(1);
  model.SaveNext();
  model.Point(2);
  model.SaveNext();
  Bytes& newest = model.files.back();
  const size_t end = newest.size();
  const Bytes whole = Save(model, current);
  // An ordinary save is put behind the newest increment in the same stream, and end keeps the
  // position where it begins.
  newest.insert(newest.end(), whole.begin(), whole.end());
  constexpr size_t label = 4 + 4 + 1 + 8 + 4;   // behind two empty lists, the mark, the length, and that of the label
  // Byte 21 belongs to the increment and not to the save behind it, so the chain load must fail
  // while the rest stays intact.
  newest[label] ^= 1;

  Streams streams(model.files);
  ASSERT_FALSE(HyxQelDebug::QelIncrementalLoadRootContainer(streams, nullptr, 0));
  Model loaded;
  HyxQelStreamQelImpl& engine = streams.all.back()->GetEngine();
  // The failed load may have stopped anywhere, so the position is set by hand. The engine must
  // then be able to read the second save as if nothing had happened.
  engine.SetReadPosition(end);
  EXPECT_FALSE(Caught([&] { engine.Unserialize_QelGeom(*streams.all.back(), Full, loaded.shared); }));
}

TEST(ChainLoad, LeavesTheMessagesBehindItsSavesReadable) {
  constexpr int withoutChecksum = 1694;
  for (const int version : {withoutChecksum, current}) {
    SCOPED_TRACE(version);
    Model model;
    HyxQelStream whole, changes;
    HyxListPtrHyxQelStream saves;
    // Each stream gets a save of the container and then, directly behind it, a message with one
    // point. The first save is a whole model and the second holds the changes since.
    for (HyxQelStream* stream : {&whole, &changes}) {
      HyxListPtrHyxIQelObject sent;
      sent.Append(model.Point(1));
      HyxQelDebug::QelIncrementalSaveContainer(model.factory, *stream, version);
      std::unique_ptr<HyxQelStreamOperator>(HyxCreateQelStreamOperator(nullptr))->Save(*stream, nullptr, sent, 0);
      // The stream has been written up to its end and must go back to its beginning before the
      // load reads it.
      stream->Reset();
      saves.Append(stream);
    }
    HyxGeoFactory* const loaded = HyxQelDebug::QelIncrementalLoadRootContainer(saves, nullptr, 0);
    ASSERT_TRUE(loaded);
    // The receiver goes on reading where the chain load has left each stream. That works if the
    // load stops right behind its own save, also in the version without a checksum.
    const std::unique_ptr<HyxQelStreamOperator> receiver(HyxCreateQelStreamOperator(loaded));
    HyxListPtrHyxIQelObject received;
    for (HyxQelStream* stream : saves)
      EXPECT_EQ(ErrorOf([&] { receiver->Load(*stream, nullptr, received, 0); }), "none");
    EXPECT_EQ(received.Size(), 2);
    HyxCloseQelContainer(loaded);
  }
}

TEST(ChainLoad, KnowsTheRecordsOfEachObject) {
  typedef HyxQelIncrementalStreamLocalData LocalData;
  const auto chain = std::make_shared<LocalData::Chain>();
  // The four streams must be linked with their number before they are asked anything, counted from
  // 1 for the oldest to 4 for the newest.
  chain->streams.resize(4);
  LocalData streams[4];
  for (int i = 0; i < 4; ++i) streams[i].Link(chain, i + 1);
  auto& [oldest, second, third, newest] = streams;
  const unsigned changed = 7, deleted = 8, undone = 9, unknown = 10;
  third.SetDeletedList({deleted});
  second.SetUndoLogList({undone});
  // Gives a stream the records of some tags, at successive positions, and then lets it settle
  // which of them it has to read. The calls below run from the newest stream to the oldest, so the
  // newer ones are known when an older one decides.
  const auto note = [](LocalData& stream, const std::vector<unsigned>& tags) {
    unsigned long long position = 0x100000000;   // beyond 32 bits
    for (const unsigned tag : tags) stream.AppendToLocalMapping(tag, position++);
    stream.CreateToUnstreamList();
  };
  note(newest, {});
  note(third, {changed});
  note(second, {deleted});
  note(oldest, {undone, changed, deleted});

  // The tag changed stands in the third stream and in the oldest. The third has the newest record
  // and reads it, and the oldest must skip its own.
  EXPECT_TRUE(third.MustUnstreamObject(changed));
  EXPECT_FALSE(oldest.MustUnstreamObject(changed));
  EXPECT_TRUE(newest.IsChronologicallyAlive(changed));
  EXPECT_FALSE(second.IsChronologicallyAlive(changed));
  // Deleted and undone objects still have records in older streams, but a newer list names them,
  // so they count as gone.
  for (const unsigned tag : {deleted, undone}) EXPECT_TRUE(oldest.IsGone(tag) && !newest.IsChronologicallyAlive(tag));
  EXPECT_FALSE(oldest.IsGone(unknown) || oldest.IsGone(changed));

  HyxQelIncrementalTagAbsolutePosition found;
  EXPECT_FALSE(third.GetDependanceLocation(changed, found));   // it reads the object itself
  EXPECT_FALSE(oldest.GetDependanceLocation(unknown, found));
  // Asked from the oldest stream, the location is that of the record which is really read, in
  // stream 3.
  ASSERT_TRUE(oldest.GetDependanceLocation(changed, found));
  EXPECT_EQ(found._IncrementIndex, 3u);
  ASSERT_TRUE(second.GetPreviousStreamIndexInfo(changed, found));
  EXPECT_EQ(found._IncrementIndex, 1u);
  // The tag is the second of three noted in the oldest stream, so its position is the first one
  // plus 1. A result cut to 32 bits would be 1.
  EXPECT_EQ(found._StreamIndex, 0x100000001u);
  EXPECT_FALSE(third.GetPreviousStreamIndexInfo(changed, found));   // there is no newer one
  EXPECT_FALSE(oldest.GetPreviousStreamIndexInfo(unknown, found));

  EXPECT_FALSE(oldest.RemoveTagFromList(changed));
  // The first answer is false because the oldest stream doesn't read this object, the second is
  // true because the third does. Once it is taken out there, the older record must not step in for
  // it, so the object is gone.
  EXPECT_TRUE(third.RemoveTagFromList(changed));
  EXPECT_TRUE(oldest.IsGone(changed));
  // The same tag twice in one stream can't come from a proper save, and making the list must
  // report a corrupted container.
  oldest.AppendToLocalMapping(unknown, 1);
  oldest.AppendToLocalMapping(unknown, 2);
  EXPECT_EQ(Refusal([&] { oldest.CreateToUnstreamList(); }), InternalError(HyxTalvexInternalError::CorruptedContainer));
}

// Limits that are stored by reference to a support may need what that was when they were saved.
TEST(ChainLoad, ShowsWhatAnObjectWasInOlderStreams) {
  // Looks into the load while it runs: as objects are read, it asks the oldest and the newest
  // stream for limits information on them and counts the answers. After the load it would be too
  // late to see this.
  struct Glimpse : HyxQelEventStreamSizeObject {
    typedef unsigned long long Size;
    using HyxQelEventStreamSizeObject::HyxQelEventStreamSizeObject;
    void StreamSize(short, HyxQelObject*, Size, short) override {}
    void UnStreamSize(int, HyxQelObject* object, Size) override {
      LimitCompactInfo info;
      // The event also comes without an object, and there is nothing to look up then.
      if (!object) return;
      inOldest += streams->all.front()->GetEngine().SpecificUnStreamForIncementalStream(object, info);
      inNewest += streams->all.back()->GetEngine().SpecificUnStreamForIncementalStream(object, info);
    }
    void StreamAttributeSize(short, HyxQelAttributeDef*, Size, Size, short) override {}
    void UnStreamAttributeSize(short, HyxQelAttributeDef*, Size, Size) override {}
    Streams* streams = nullptr;
    int inOldest = 0, inNewest = 0;
  };
  SavedModel model;
  HyxCartesianPoint* const moved = model.factory->CreateCartesianPoint(1, 2, 3);
  model.factory->CreateMacroPoint()->Append(moved);
  model.factory->CreateCartesianPoint(4, 5, 6);
  model.SaveNext();
  moved->SetX(2);
  model.SaveNext();
  Streams streams(model.files);
  Model chained;
  Glimpse glimpse(chained.factory);
  // The streams must be set before the load starts, since the event uses them as soon as an object
  // is read.
  glimpse.streams = &streams;
  // The load is started at the engine of the newest stream, so that it fills the model whose
  // factory the glimpse was made with.
  streams.all.back()->GetEngine().Unserialize_Incremental(streams, chained.shared);
  // The moved point has a newer record and the macro point depends on it, so both have an older
  // state to show. The third point has neither and adds nothing.
  EXPECT_EQ(glimpse.inOldest, 2);   // the point and what is defined on it
  EXPECT_EQ(glimpse.inNewest, 0);
  EXPECT_EQ(XOf(Find(chained, moved)), 2);
}

TEST(IncrementCheck, ComparesTheChainWithAnOrdinarySave) {
  SavedModel model;
  model.container->StartIncrementalStream();
  EXPECT_EQ(HyxQelDebug::CheckIncrementalStream(model.factory, nullptr), E_FAIL);   // there is no chain yet
  // The check mode is switched on before the first object is made and saved, so that the chain is
  // there to compare with later.
  model.shared->_IncrementalData->SetCheckMode(true);
  MakeEveryKind(model.factory);
  HyxCartesianPoint* const point = model.factory->CreateCartesianPoint(1, 2, 3);
  model.SaveNext();
  // These changes are still unsaved when the check runs, so it has to take them into account as a
  // second increment.
  point->SetX(2);
  model.factory->CreateLine(HyxMathO, HyxMathPoint(4, 5, 6));
  model.factory->Remove(model.factory->Next(nullptr));

  const WithSetting traces(&HyxSettings::ActiveIncrementalStreamTrace, true);
  Capture trace(HyxQelOutput::GetOut());
  for (int i = 0; i < 2; ++i) {   // the first time has changed nothing
    EXPECT_EQ(HyxQelDebug::CheckIncrementalStream(model.factory, nullptr), S_OK);
    const std::string text = trace.Take();
    EXPECT_NE(text.find("2 increments"), std::string::npos) << text;
    EXPECT_NE(text.find("QelIncrementalStreamCheckOK\n"), std::string::npos) << text;
  }
  // The check must not pass for a save: the count stays at 1, and the changes are still pending.
  // The next real save has to contain them, which the load at the end confirms.
  EXPECT_EQ(model.shared->_IncrementalData->GetNumberOfIncrementalSave(), 1u);
  model.SaveNext();
  Model chained;
  ASSERT_FALSE(LoadChain(chained, model.files));
  EXPECT_EQ(XOf(Find(chained, point)), 2);
}

TEST(IncrementCheck, FailsWhenAChangeIsHidden) {
  const TemporaryFolder output;
  // Objects are destroyed in the reverse order of their declaration. This one stands before
  // harness, so it rereads the variables after they have been put back.
  const HyxAtScopeEnd leaveHarness([] { HyxQelIsUnderYbo::Reread(); });   // when the variables are gone
  const WithVariables harness{{"Ybo_LOG_NAME", "case"}, {"Ybo_FW_NAME", "frame"}, {"Zud_Ybo_OUT", output.path.c_str()}};
  // The variables were set just now, and the answer must be read again to take note of them.
  HyxQelIsUnderYbo::Reread();
  SavedModel model;
  model.container->StartIncrementalStream();
  model.shared->_IncrementalData->SetCheckMode(true);
  HyxCartesianPoint* const point = model.factory->CreateCartesianPoint(1, 2, 3);
  model.SaveNext();
  point->SetX(2);
  // With the change forgotten, the next increment lacks it. The chain still says 1 for the
  // coordinate while an ordinary save says 2, and the check must find that difference.
  model.shared->_IncrementalData->ForgetChanges();
  // The operator does no work here. Its name "Fillet" is needed, since the name of the log file
  // and its entry are made from it.
  Probe op([] { return 0; }, "Fillet", model.factory);
  Capture trace(HyxQelOutput::GetOut());
  EXPECT_EQ(Refusal([&] { HyxQelDebug::CheckIncrementalStream(model.factory, &op); }).first, "HyxFatalError");
  // The trace is taken after the error was raised, so the report must have been written before the
  // check gave up.
  const std::string text = trace.Take();
  EXPECT_NE(text.find("QelIncrementalStreamCheckFailed \nQelIncrementalStreamCheckDumpDiff \n"), std::string::npos)
      << text;
  const std::string log = output.Read("HyxQelReplay.Asynchronous/CheckOutput.IncrementalStream/Fillet.csv");
  EXPECT_TRUE(
      log.ends_with("frame,case,Fillet,CheckOutput.IncrementalStream,, -1, CheckOutput.IncrementalStream,  2, 1  ,\n"))
      << log;
}
