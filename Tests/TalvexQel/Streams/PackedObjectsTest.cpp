// Geometry that is written into other records: WriteGeometryKb and ReadGeometryKb.
#include "HyxExtGeoOperator.h"
#include "HyxMathStreamError.h"
#include "HyxOrientable.h"
#include "HyxQelDebug.h"
#include "HyxQelStreamList.h"
#include "HyxQelStreamOperator.h"
#include "HyxQelStreamVersion.h"
#include "HyxQel_STREAM.h"
#include "Talvex/Capture.h"
#include "TalvexQel/DumpOf.h"
#include "TalvexQel/WholeModel.h"
#include "TestReplay.h"

namespace {

const int current = HyxQelStreamVersionOfNQelSaved();

typedef std::vector<HyxIQelObject*> Objects;

// Entries may be null. A reader has to know the number of objects beforehand, since ReadGeometryKb
// fills an array of the caller.
void Write(HyxQelStream& stream, const Objects& objects, int version = HyxQelStreamVersion::NotSet) {
  stream.WriteGeometryKb(objects.data(), static_cast<int>(objects.size()), "", version);
}

// What a read gives back, with its factory. That is closed at the end, unless somebody else does it.
struct ReadBack {
  ReadBack(HyxQelStream& stream, size_t count) : objects(count) {
    stream.ReadGeometryKb(objects.data(), static_cast<int>(count));
  }
  // A copy would close the same factory a second time.
  ReadBack(const ReadBack&) = delete;
  ~ReadBack() { HyxCloseQelContainer(GetFactory()); }

  // A null entry has no container to ask, so the first object that isn't null answers for all of
  // them. If there is none, the result is null.
  HyxGeoFactory* GetFactory() const {
    const auto first = std::ranges::find_if(objects, [](HyxIQelObject* object) { return object; });
    return first == objects.end() ? nullptr : (*first)->GetContainer(0, HyxQelExplicit);
  }

  Objects objects;
};

// The cast isn't checked, so callers must pass geometry or null.
std::string DumpOf(HyxIQelObject* object) { return object ? DumpOf(*static_cast<HyxGeometry*>(object)) : "null"; }
std::vector<std::string> DumpsOf(const Objects& objects) {
  std::vector<std::string> dumps;
  for (HyxIQelObject* object : objects) dumps.push_back(DumpOf(object));
  return dumps;
}

// Puts the elements of the container and the shared data into one text, so that two states of a
// model can be compared as strings.
std::string DumpOf(Model& model) {
  std::ostringstream text;
  HyxQelOutput output(&text);
  model.container->DumpElem(output);
  model.shared->Dump(output);
  return text.str();
}

// An attribute that tries to store geometry.
class Companion : public HyxQelStreamAttribute {
  HyxDeclareAttribute(Companion)

  void Stream(HyxQelStream& stream) const override { write(stream); }
  void UnStream(HyxQelStream& stream) override {
    // The error is caught and kept here, so it doesn't end the load of the model around the
    // attribute. It stays null if the read goes through.
    error = Caught([&] { read(stream); });
  }

  // These are static because a load creates the attribute itself, and a test can't reach that
  // instance beforehand. They have to be set before a model with a Companion is saved or loaded,
  // as calling an empty std::function throws.
  static inline std::function<void(HyxQelStream&)> write, read;
  HyxKept<HyxError> error;
};
HyxImplementAttribute(Companion, HyxQelStreamAttribute, "Companions", 1)

}

TEST(PackedObjects, ComeBackInOrderWithAllThatTheyDependOn) {
  Model model;
  MakeEveryKind(model.factory, 1700);
  Objects objects = {nullptr};
  for (HyxGeometry* geometry = nullptr; (geometry = model.factory->Next(geometry));) objects.push_back(geometry);
  // With three geometries a, b and c the list goes from {null, a, b, c} to {c, b, a, null}, and
  // the next line makes it {c, b, a, null, c}. So it has a null inside, an object that occurs
  // twice, and an order that isn't that of the factory.
  std::ranges::reverse(objects);
  objects.push_back(objects[0]);

  constexpr auto flags = HyxQelStreamControl::LinksAsTagDifferences | HyxQelStreamControl::CompactKnotVectors;
  // The function sets up the engine before anything is written, and the version is the one asked
  // for the geometry. In the last case the stream is at 1700 while the geometry is written as
  // 1704.
  const struct {
    const char* name;
    void (*prepare)(HyxQelStreamQelImpl&);
    int version;
  } cases[] = {{"as usual", [](auto&) {}, HyxQelStreamVersion::NotSet},
               {"under one control", [](auto& engine) { engine.BootSingleVersion(); }, HyxQelStreamVersion::NotSet},
               {"in a record of another version",
                [](auto& engine) {
                  engine.SetStrControl({1700, flags});
                },
                1704}};
  for (const auto& [name, prepare, version] : cases) {
    SCOPED_TRACE(name);
    HyxQelStream stream;
    HyxQelStreamQelImpl& engine = stream.GetEngine();
    prepare(engine);
    // Taken after the preparation. Geometry may be written under another version, but the engine
    // must be back at this number and these flags after the write and after the read.
    const HyxQelStreamControl control = engine.GetStrControl();
    const auto isAsBefore = [&] {
      return engine.GetVersionNumber() == control.version && engine.GetStrControl().flags == control.flags;
    };
    Write(stream, objects, version);
    EXPECT_TRUE(isAsBefore());
    // A mark behind the geometry. It comes back as 7 only if the read stops exactly where the
    // write did.
    stream.WriteDouble(7);

    stream.Reset();
    const ReadBack read(stream, objects.size());
    EXPECT_TRUE(isAsBefore());
    double behind;
    stream.ReadDouble(behind);
    EXPECT_EQ(behind, 7);
    EXPECT_NE(read.GetFactory(), model.factory);
    EXPECT_EQ(DumpsOf(read.objects), DumpsOf(objects));
    // The object that was written twice must come back as one object in two places, not as two
    // copies.
    EXPECT_EQ(read.objects.front(), read.objects.back());
  }
}

// A load has left its roots and its list, and the user has set one of the datums.
TEST(PackedObjects, LeaveTheirFactoryAsItWas) {
  Model source, model;
  HyxListPtrHyxIQelObject chosen;
  for (const double x : {1, 2, 3}) chosen.Append(source.factory->CreateCartesianPoint(x, 0, 0));
  HyxQelStream saved;
  saved.GetEngine().Serialize_Federators(saved, chosen, 1700);
  saved.Reset();
  saved.GetEngine().Unserialize_QelGeom(saved, Full, model.shared);
  model.shared->SetDatum(HyxGeoFactory::O, model.factory->CreateCartesianPoint(0, 0, 0));
  model.factory->GetImplicitGeoFactory()->CreateCartesianPoint(4, 0, 0);   // used by nobody

  // The tuple copies its values, so a call gives a snapshot. The dump compares contents, but the
  // attribute is compared by its address, so a list that was replaced by an equal one would be
  // noticed too.
  const auto stateOf = [&] {
    return std::tuple(DumpOf(model), model.container->GetAttribute(HyxQelStreamList::GetId()),
                      model.shared->_InitialSelection, model.shared->_LastSaveSelection,
                      model.shared->_PersistencyStamp, model.shared->_PersistentCount, model.shared->_Status,
                      model.shared->_VersionWritten, model.shared->_CreationVersion);
  };
  const auto before = stateOf();
  HyxQelStream stream;
  Write(stream, {model.factory->FindObjectFromTag(2)});
  EXPECT_EQ(stateOf(), before);

  stream.Reset();
  const ReadBack read(stream, 1);
  const HyxRootSharedDataQel& shared = *HyxRootSharedDataQel::GetSharedData(read.GetFactory());
  EXPECT_EQ(shared._ObjectCount, 2u) << "the object and the datum";
  // Two objects have come in, but the list of the new factory names only the one that was asked
  // for.
  ASSERT_EQ(shared._InitialSelection->Size(), 1);
  EXPECT_EQ(shared._InitialSelection->Get(0)->Object, read.objects[0]->IsQelKb());
}

TEST(PackedObjects, AreRefusedInTheDataOfAnAttribute) {
  const Capture trace(HyxQelOutput::GetOut());
  Model model, other;
  HyxPoint* const point = model.factory->CreateCartesianPoint(1, 2, 3);
  HyxListPtrHyxIQelObject toStore;
  toStore.Append(model.factory->CreateCartesianPoint(4, 5, 6));
  point->PutAttribute(new Companion);
  // If this is still there after the load, the failed read of the Companion hasn't cost the object
  // its other attribute.
  point->PutAttribute(new Measure(7));

  typedef std::function<void(HyxQelStream&)> Action;
  const auto send = [&](HyxQelStream& stream) {
    std::unique_ptr<HyxQelStreamOperator>(HyxCreateQelStreamOperator(nullptr))->Save(stream, nullptr, toStore, 0);
  };
  const auto receive = [](HyxQelStream& stream) {
    HyxListPtrHyxIQelObject received;
    HyxGeoFactory* const factory = stream.GetAssociatedContainer()->GetImplicitGeoFactory();
    std::unique_ptr<HyxQelStreamOperator>(HyxCreateQelStreamOperator(factory))->Load(stream, nullptr, received, 0);
  };
  // Three ways to bring geometry into a stream. Each has to be refused while an attribute is
  // written and while it is read.
  const struct {
    const char* name;
    Action write, read;
  } cases[] = {
      {"packed", [&](auto& stream) { Write(stream, {toStore[1]}); }, [](auto& stream) { ReadBack(stream, 1); }},
      {"sent", send, receive},
      {"saved", [&](auto& stream) { stream.GetEngine().Serialize_Federators(stream, toStore, current); },
       [&](auto& stream) { stream.GetEngine().Unserialize_QelGeom(stream, Full, other.shared); }}};
  for (const auto& [name, write, read] : cases) {
    SCOPED_TRACE(name);
    // Save calls Stream and Load calls UnStream, so both functions have to be in place before.
    Companion::write = write;
    Companion::read = read;
    EXPECT_EQ(Refusal([&] { Save(model, current); }).second, HyxMathStreamError::InvalidValue);

    // An older file may have it even so. The load goes on behind it.
    HyxQelStream record;
    // This stream doesn't belong to an attribute, so the same write goes through. The next line
    // then copies the finished record into the attribute as plain data, which gives the load
    // something to refuse.
    write(record);
    Companion::write = [&](HyxQelStream& stream) { stream.GetImpl()->WriteStream(*record.GetImpl()); };
    Bytes bytes = Save(model, current);
    Model loaded;
    ASSERT_FALSE(Load(loaded, bytes));
    HyxIQelObject* const received = loaded.factory->FindObjectFromTag(point->GetPersistentTag());
    const auto* const companion = static_cast<const Companion*>(received->GetAttribute(Companion::GetId()));
    ASSERT_TRUE(companion && companion->error);
    EXPECT_EQ(companion->error->GetId(), HyxMathStreamError::InvalidValue);
    EXPECT_TRUE(received->GetAttribute(Measure::GetId()));
  }
}

TEST(PackedObjects, AreRefusedWhenTheyAreDamaged) {
  const Capture errors(HyxQelOutput::GetErr()), trace(HyxQelOutput::GetOut());
  Model model;
  HyxQelStream stream;
  // The entries of a braced list are evaluated from left to right, so the first point is created
  // before the other and the tags are known below.
  Write(stream, {model.factory->CreateCartesianPoint(1, 2, 3), nullptr, model.factory->CreateCartesianPoint(4, 5, 6)});
  const Bytes whole = BytesIn(stream);
  // Answers the error; the objects must be sound without one.
  const auto read = [](Bytes bytes) {
    HyxQelStream damaged(bytes.data(), bytes.size());
    return Caught([&] {
      const ReadBack objects(damaged, 3);
      EXPECT_TRUE(objects.objects[0]);
      // Nobody looks at the dumps. Making them visits the objects, which would show one that came
      // back broken.
      DumpsOf(objects.objects);
    });
  };
  // The undamaged bytes have to pass first, or the errors below would prove nothing.
  ASSERT_FALSE(read(whole));
  for (size_t place = 0; place < whole.size(); ++place) {
    // Every shorter beginning must fail, from no bytes at all up to all but the last.
    EXPECT_TRUE(read({whole.begin(), whole.begin() + place})) << "cut to " << place;
    Bytes changed = whole;
    // Flips the highest and the lowest bit, so 0x01 becomes 0x80. Such a change may go unnoticed,
    // in a coordinate for instance, so an error isn't required here; it just must not be a fatal
    // one.
    changed[place] ^= 0x81;
    const HyxKept<HyxError> error = read(changed);
    if (error) { EXPECT_FALSE(error->IsAKindOf("HyxFatalError")) << "byte " << place; }
  }

  // In front stand the number of objects, which of the three entries aren't null, and the number again.
  constexpr size_t firstTag = 4 + 3 + 4;
  for (const unsigned char tag : {0, 2, 9}) {   // the other object has the tag 2
    Bytes changed = whole;
    // The tag of the first entry begins at byte 4 + 3 + 4 = 11. With 2 both entries would claim
    // the same object, and 9 belongs to neither of them.
    changed[firstTag] = tag;
    const HyxKept<HyxError> error = read(changed);
    ASSERT_TRUE(error) << int(tag);
    EXPECT_EQ(error->GetId(), HyxTalvexInternalError::CorruptedContainer);
  }
}

TEST(PackedObjects, OfACompositeRecordLieInItsSet) {
  Model model;
  const HyxKept<HyxechSet> set(new HyxechSet("set"));
  const HyxKept<HyxechAttribute> record(new HyxechAttribute("Run"));
  HyxQelStream stream;
  stream.GetImpl()->SetUnderCompositeManagement(set.get(), record.get());
  // The second list repeats the point of the first, so one object goes into two items of the set.
  const Objects first = {model.factory->CreateCartesianPoint(1, 2, 3)},
                second = {model.factory->CreateCartesianPoint(4, 5, 6), first[0]};
  Write(stream, first);
  Write(stream, second);
  // The names are made from that of the record, "Run", and a number that counts the writes: the
  // first one gives Run_1 and the second Run_2.
  HyxechData* const item = set->GetDataLink("Run_2_PackedObjects", "Run_2_PackedObjects.NQel");
  ASSERT_TRUE(item);
  EXPECT_EQ(item->GetFactoryIdentifier(), model.shared->_FactoryNumber);
  EXPECT_TRUE(record->HasValue("Run_1_PackedObjects"));

  stream.Reset();
  // After the reset the reads take the items in the order of the writes, so the numbers of entries
  // have to be 1 and then 2 again.
  for (const Objects& objects : {first, second}) {
    Objects read(objects.size());
    stream.ReadGeometryKb(read.data(), static_cast<int>(read.size()));
    EXPECT_EQ(DumpsOf(read), DumpsOf(objects));
    EXPECT_TRUE(read[0]->IsQelKb()->IsExplicit());
  }

  // Another set doesn't have the data.
  const HyxKept<HyxechSet> other(new HyxechSet("other"));
  // The reset below leads the stream back to its first item, which this set lacks.
  stream.GetImpl()->SetUnderCompositeManagement(other.get(), record.get());
  stream.Reset();
  HyxIQelObject* none;
  EXPECT_EQ(Refusal([&] { stream.ReadGeometryKb(&none, 1); }).second, HyxMathStreamError::Damaged);
}

// They come back for the user to see, and go with the replay.
TEST(PackedObjects, OfAReplayBelongToIt) {
  const HyxKept<TestReplay> replay(new TestReplay);
  Model model;
  HyxPoint* const point = model.factory->GetImplicitGeoFactory()->CreateCartesianPoint(1, 2, 3);
  // The point goes in implicit and hidden, and has to come out explicit and shown.
  point->IsQelKb()->NoShow();
  HyxQelStream stream;
  stream.GetImpl()->SetDedicatedToReplay(replay.get());
  Write(stream, {point});
  stream.Reset();
  HyxIQelObject* read;
  stream.ReadGeometryKb(&read, 1);
  EXPECT_TRUE(read->IsQelKb()->IsExplicitShow());
  // Held beyond the end of the replay, so that the factory can still be asked afterwards.
  const HyxKept<HyxGeoFactory> factory = HyxKeep(read->GetContainer(0, HyxQelExplicit));
  replay->Close();
  EXPECT_TRUE(factory->IsNull());
}

TEST(PackedObjects, CanBeLeftToTheOneWhoSavesTheirFactory) {
  for (const int isChain : {0, 1}) {
    SCOPED_TRACE(isChain);
    Model model;
    const Objects objects = {model.factory->CreateCartesianPoint(1, 2, 3),
                             model.factory->CreateCartesianPoint(4, 5, 6)};
    HyxQelStream stream;
    HyxQelStreamQelImpl& engine = stream.GetEngine();
    if (isChain) engine.SetHyxQelChain();
    // From here on a write leaves the geometry to the caller, who collects the objects with
    // GetDifferedWrite and has to save them.
    engine.SetDifferedWrite(1);
    Write(stream, objects);
    HyxListPtrHyxIQelObject toSave;
    engine.GetDifferedWrite(toSave);
    EXPECT_TRUE(std::ranges::equal(toSave, objects));
    if (isChain) { EXPECT_EQ(stream.GetLength(), 4u + 4u + 2 * 4u) << "the number twice, and the tags"; }

    stream.Reset();
    // The read looks up the objects in this factory, so it gives the same pointers that were
    // written and not copies.
    engine.SetDifferedRead(1, model.factory);
    Objects read(2);
    stream.ReadGeometryKb(read.data(), 2);
    EXPECT_EQ(read, objects);
    EXPECT_TRUE(stream.GetImpl()->IsAtEnd());
    EXPECT_EQ(model.shared->_VersionRead, HyxQelStreamVersion::NotSet) << "nothing has been loaded";
  }
}

TEST(PackedObjects, CanCrossAStreamThemselves) {
  Model model;
  const Objects objects = {model.factory->CreateCartesianPoint(1, 2, 3), nullptr};
  HyxQelStream stream;
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  engine.SetPackedObjectsKept(1);
  Write(stream, objects);
  // The first objects are still waiting to be read, and a second write before that is refused.
  EXPECT_EQ(ErrorOf([&] { Write(stream, objects); }), "HyxFatalError");
  stream.Reset();
  Objects read(2);
  stream.ReadGeometryKb(read.data(), 2);
  // The pointers themselves are compared: these are the objects that were written, and the null is
  // still in its place.
  EXPECT_EQ(read, objects);
}

TEST(PackedObjects, HaveKeysInAHistory) {
  Model model, other;
  HyxPoint* const point = model.factory->CreateCartesianPoint(1, 2, 3);
  // Takes either an object or a factory with a tag, and passes them on in front of the key that is
  // to be filled.
  const auto keyOf = [](auto... what) {
    HyxOGMHistory::Key key;
    HyxQel_STREAM::HyxOGMHistory_GetKey(what..., key);
    return std::pair(key.First, key.Second);
  };
  // The point is the first object of its factory and has the tag 1, so both ways must lead to the
  // same key.
  EXPECT_EQ(keyOf(point), keyOf(model.factory, 1u));
  EXPECT_NE(keyOf(point), keyOf(other.factory, 1u));
  EXPECT_EQ(ErrorOf([&] { keyOf(model.factory, 0u); }), "HyxFatalError");
  auto* const extension = new HyxExtGeoOperator(nullptr);
  // This operator was created without a factory, and its key holds the session identifier. Adding
  // 0ull widens that to unsigned long long for the comparison.
  EXPECT_EQ(keyOf(extension), std::pair(32ull, 0ull + extension->GetSessionIdentifier()));
  // No factory owns the operator, so the test has to release it.
  extension->Release(nullptr);
}
