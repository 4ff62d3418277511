// Whole models that are saved and loaded again, and files that are damaged.
#include "HyxGuards.h"
#include "HyxMacroPoint.h"
#include "HyxOrientable.h"
#include "HyxQelDebug.h"
#include "HyxQelErrorLog.h"
#include "HyxQelMutex.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamAttribute.h"
#include "HyxQelStreamList.h"
#include "HyxQelStreamVersion.h"
#include "HyxStreamedType.h"
#include "Talvex/Attributes/AttributeBytes.h"
#include "Talvex/Capture.h"
#include "Talvex/WithSetting.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/WholeModel.h"
#include "TestReplay.h"
#include <atomic>
#include <map>
#include <sstream>
#include <thread>

namespace {

// Saves models into byte buffers or streams, reads them into fresh models and compares the two by
// object count, tag, Diff or the bytes of a second save. Most tests go through Save and Load,
// where Load answers an error or null. The others drive the engine of a stream directly, and have
// to reset the stream between writing and reading. Enclosure and ObjectSizes work from inside a
// load, one as an attribute that loads a second model, the other as a listener that is told sizes.
// Later tests damage bytes, lengths or links and expect an error that can be caught.
const int current = HyxQelStreamVersionOfNQelSaved();

// The last version without a checksum, which would refuse most damaged files before they are read.
constexpr int withoutChecksum = 1694;

// An attribute whose data is a whole model, followed by a few numbers.
class Enclosure : public HyxQelStreamAttribute {
  HyxDeclareAttribute(Enclosure)

  void Stream(HyxQelStream& stream) const override {
    // The length goes first, since UnStream has to size its buffer before it can read the bytes.
    stream.WriteULong(static_cast<unsigned>(bytes.size()));
    stream.WriteUChar(bytes.data(), static_cast<int>(bytes.size()));
    stream.WriteULong(2u);
    stream.WriteUChar(numbers.data(), 2);
  }
  void UnStream(HyxQelStream& stream) override {
    unsigned count;
    stream.ReadULong(count);
    // The count comes from the stream and decides how much the resize allocates, so it is checked
    // before that.
    CheckCount(stream, count, 1);
    bytes.resize(count);
    stream.ReadUChar(bytes.data(), static_cast<int>(count));
    Model enclosed;
    // This load runs while the outer one is still reading its attributes, so any state that the
    // two shared would be upset here. Load answers null on success, hence the negation.
    isLoaded = !Load(enclosed, bytes);
    HyxQelStream own(bytes.data(), bytes.size());
    CheckCount(own, bytes.size(), 1);   // more than what is left in the other stream
    unit = enclosed.shared->_Unit;
    stream.ReadULong(count);
    // Taken behind the count and before the numbers, so it must be 2. Another value means that the
    // inner load or the second stream has disturbed the position or the length of this one.
    bytesLeft = stream.GetNumberOfBytesToRead();
    stream.ReadUChar(numbers.data(), 2);
  }

  Bytes bytes, numbers = {1, 2};
  bool isLoaded = false;
  double unit = 0;
  HyxMathStream::u64 bytesLeft = 0;
};
HyxImplementAttribute(Enclosure, HyxQelStreamAttribute, "Enclosures", 1)

// Notes how many bytes each object takes, by its type.
struct ObjectSizes : HyxQelEventStreamSizeObject {
  typedef unsigned long long Size;
  using HyxQelEventStreamSizeObject::HyxQelEventStreamSizeObject;
  void StreamSize(short type, HyxQelObject*, Size size, short) override { sizes.emplace(type, size); }
  void UnStreamSize(int type, HyxQelObject*, Size size) override { sizes.emplace(type, size); }
  void StreamAttributeSize(short, HyxQelAttributeDef*, Size, Size, short) override {}
  void UnStreamAttributeSize(short, HyxQelAttributeDef*, Size, Size) override {}
  // A multimap keeps one entry for each object, and those of one type stay in the order in which
  // they came. Comparing two of them therefore compares that order too.
  std::multimap<int, Size> sizes;
};

// How many objects differ between two models.
int Differences(Model& before, Model& after) { return before.container->Diff(after.container, current, 0); }

}

TEST(Loading, GivesBackEveryKindOfGeometryInEveryLayout) {
  Model model;
  // The model is made for 1003, the oldest version in the list below, so that one model serves all
  // the saves.
  MakeEveryKind(model.factory, 1003);
  for (const int version : {1003, 1112, 1120, 1131, 1668, 1694, 1700, current}) {
    SCOPED_TRACE(version);
    Bytes bytes = Save(model, version);
    Model loaded;
    const HyxKept<HyxError> error = Load(loaded, bytes);
    // The message is evaluated only when the assertion fails, and error is not null then.
    ASSERT_FALSE(error) << error->GetNLSMessage().CastToCharPtr();
    EXPECT_EQ(loaded.shared->_ObjectCount, model.shared->_ObjectCount);
    // Older versions lose the last bits of the limits of surfaces.
    if (version >= HyxQelStreamVersion::WithGlobalSurLimits) { EXPECT_EQ(Differences(model, loaded), 0); }
    // A second save must give the same bytes. This also covers the old versions, for which no Diff
    // is asked.
    EXPECT_TRUE(Save(loaded, version) == bytes);
  }
}

TEST(Loading, OfAnAttributeMayLoadAnotherModel) {
  // Only the enclosed model changes its version; the outer one is saved as current. With 1006, an
  // old record is thus read in the midst of a current one, which must then go on as current.
  for (const int version : {1006, current}) {
    SCOPED_TRACE(version);
    Model enclosed, model, loaded;
    enclosed.shared->SetUnit(0.0254);
    auto* const inner = new Enclosure;
    enclosed.factory->CreateCartesianPoint(1, 2, 3)->PutAttribute(inner);
    auto* const outer = new Enclosure;
    outer->bytes = Save(enclosed, version);
    HyxPoint* const point = model.factory->CreateCartesianPoint(1, 2, 3);
    point->PutAttribute(outer);
    Bytes bytes = Save(model, current);
    ASSERT_FALSE(Load(loaded, bytes));
    // The loaded point is another object than the saved one, and the tag is what they have in
    // common.
    const auto* const read = static_cast<const Enclosure*>(
        loaded.factory->FindObjectFromTag(point->GetPersistentTag())->GetAttribute(Enclosure::GetId()));
    ASSERT_TRUE(read);
    EXPECT_TRUE(read->isLoaded);
    EXPECT_EQ(read->unit, 0.0254);
    EXPECT_EQ(read->bytesLeft, 2u);
  }
}

// An old record can't tell under which flags it was written.
TEST(Loading, OfAnOldRecordDoesNotDependOnWhatTheStreamWasUsedFor) {
  constexpr int withoutControl = 1131;
  const HyxQelStreamControl ofOtherRecords = {current, HyxQelStreamControl::LinksAsTagDifferences |
                                                           HyxQelStreamControl::CompactKnotVectors};
  Model model, loaded;
  MakeEveryKind(model.factory, withoutControl);
  HyxQelStream stream;
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  // The engine starts with flags as a current record would have left them. If they found their way
  // into a record of version 1131, the load below, which gets nothing but the bytes, would misread
  // it.
  engine.SetStrControl(ofOtherRecords);
  engine.Serialize_AllContents(stream, model.shared, withoutControl);
  Bytes bytes(stream.GetLength());
  HyxMathStream::u64 copied;
  stream.GetMemoryCopy(bytes.size(), bytes.data(), copied);
  EXPECT_FALSE(Load(loaded, bytes));

  Model again;
  // Set once more, since the save may have changed them. This time it is the reading side that
  // must not be misled by them.
  engine.SetStrControl(ofOtherRecords);
  stream.Reset();
  engine.Unserialize_QelGeom(stream, Full, again.shared);
  EXPECT_EQ(again.shared->_ObjectCount, model.shared->_ObjectCount);
}

TEST(Loading, FollowsEveryFlagOfTheControl) {
  using enum HyxQelStreamControl::Flag;
  Model model;
  MakeEveryKind(model.factory);
  // Asking for the datum makes sure that there is one to save, so that the check of _Datums at the
  // end means something.
  model.shared->GetDatum(HyxGeoFactory::OIJ);
  // Each flag is tried alone, so that one which the reader treats otherwise than the writer is
  // named by the trace.
  for (const auto flag : {SmallObjectHeaders, RetriesAndUtilities, LinksAsTagDifferences, Retries, ImpliedLinkCounts,
                          WithoutEffect, FourLinksOfType511, CompactKnotVectors, GeometryUtilities, KeptBesideCopy,
                          ClearedForSomeObjects, CompactAttributeRecords, ImplicitMultiplicities}) {
    SCOPED_TRACE(flag);
    HyxQelStream stream;
    const HyxQelStreamControl control{current, flag};
    // The control is handed to the save only; the call that loads has no argument for it.
    stream.GetEngine().Serialize_AllContents(stream, model.shared, current, &control);
    stream.Reset();
    Model loaded;
    const HyxKept<HyxError> error =
        Caught([&] { stream.GetEngine().Unserialize_QelGeom(stream, Full, loaded.shared); });
    EXPECT_FALSE(error) << error->GetNLSMessage().CastToCharPtr();
    EXPECT_EQ(Differences(model, loaded), 0);
    EXPECT_TRUE(loaded.shared->_Datums[HyxGeoFactory::OIJ]);
  }
}

TEST(Loading, GivesBackTheListOfChosenObjects) {
  Model model;
  HyxListPtrHyxIQelObject chosen;
  for (int i = 0; i < 5; ++i) chosen.Append(model.factory->CreateCartesianPoint(i, 2, 3));
  // The points have the tags 1 to 5. Without the fourth, and with the first and third swapped, the
  // list is 3, 2, 1, 5, so neither a sorted order nor tags without a gap would pass. The removed
  // point stays in the factory but is not saved, hence the count of 4 below.
  chosen.RemovePosition(4);
  std::swap(chosen[1], chosen[3]);
  Save(model, current);   // must leave nothing behind that changes the next save
  HyxQelStream stream;
  stream.GetEngine().Serialize_Federators(stream, chosen, current);
  stream.GetImpl()->Reset();
  Model loaded;
  stream.GetEngine().Unserialize_QelGeom(stream, Full, loaded.shared);
  EXPECT_EQ(loaded.shared->_ObjectCount, 4u);

  // The order of the choice can't be seen from the objects themselves. It comes back through an
  // attribute of the container, which finds the objects in the factory that it is given.
  auto* const list = static_cast<HyxQelStreamList*>(loaded.container->GetAttribute(HyxQelStreamList::GetId()));
  ASSERT_TRUE(list);
  HyxListPtrHyxIQelObject found;
  list->GetObjects(loaded.factory, found);
  ASSERT_EQ(found.Size(), chosen.Size());
  for (int i = 1; i <= found.Size(); ++i) EXPECT_EQ(found[i]->GetPersistentTag(), chosen[i]->GetPersistentTag());
}

TEST(Loading, ReadsALongChainOfObjectsWithoutRecursion) {
  constexpr int count = 100'000;   // each would need a few hundred bytes of the stack
  Model model;
  HyxPoint* top = model.factory->CreateCartesianPoint(1, 2, 3);
  // Starts at 1 because the point at the bottom counts as well: 1 + 99,999 objects make 100,000.
  for (int i = 1; i < count; ++i) {
    HyxMacroPoint* const next = model.factory->CreateMacroPoint();
    next->Append(top);
    top = next;
  }
  // The last one comes first, so that the whole chain has to be read for it.
  HyxListPtrHyxIQelObject chosen;
  // Only the top is chosen. The others have to come along because each is needed by the one above
  // it, and the count at the end shows that they did.
  chosen.Append(top);
  HyxQelStream stream;
  stream.GetEngine().Serialize_Federators(stream, chosen, current);
  stream.GetImpl()->Reset();
  Model loaded;
  stream.GetEngine().Unserialize_QelGeom(stream, Full, loaded.shared);
  EXPECT_EQ(loaded.shared->_ObjectCount, unsigned(count));
}

TEST(Loading, WorksInSeveralThreadsAtOnce) {
  HyxQelThreadManager::SetMode(1);
  // The mode is set by a static call and would stay for later tests, so the guard puts it back on
  // every way out, exceptions included. It is declared before the threads start and runs after
  // they are joined.
  const HyxAtScopeEnd backToOne([] { HyxQelThreadManager::SetMode(0); });
  Model model;
  MakeEveryKind(model.factory);
  const Bytes bytes = Save(model, current);
  std::atomic<int> same = 0;
  const auto work = [&] {
    for (int i = 0; i < 5; ++i) {
      Model loaded;
      // Each load gets a copy of its own, so that the threads share only the constant bytes and
      // the counter.
      Bytes own = bytes;
      // Adds 1 only if the load gave no error and a second save gives the same bytes. The result
      // is judged after the join, where all 4 * 5 = 20 rounds must have counted.
      same += !Load(loaded, own) && Save(loaded, current) == bytes;
    }
  };
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) threads.emplace_back(work);
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(same, 4 * 5);
}

TEST(Loading, TellsTheSameSizesOfObjectsAsTheSave) {
  Model model, loaded;
  MakeEveryKind(model.factory);
  // The listeners note sizes as the events come, so both must exist before the save and the load.
  ObjectSizes written(model.factory), read(loaded.factory);
  Bytes bytes = Save(model, current);
  ASSERT_FALSE(Load(loaded, bytes));
  // The erase does two things: its answer shows that the container was noted exactly once, and
  // without that entry the two maps can be compared.
  EXPECT_EQ(written.sizes.erase(HyxStreamedType::RootContainer), 1u) << "only a save tells its size";
  EXPECT_EQ(read.sizes, written.sizes);
}

TEST(Loading, GivesTheTagsOfLightObjectsOrTheFactory) {
  Model model;
  HyxListPtrHyxIQelObject chosen, light;
  for (const double x : {1, 2, 3}) chosen.Append(model.factory->CreateCartesianPoint(x, 0, 0));
  // The points have the tags 1, 2 and 3, and the last two of them are light.
  light.Append(chosen[2]);
  light.Append(chosen[3]);
  HyxQelStream stream;
  stream.GetEngine().Serialize_Federators(stream, chosen, current, &light);
  const auto load = [&](Model& loaded, std::initializer_list<std::uintptr_t> given) {
    HyxRawCollHyxULONGPTR tags;
    // The collection is question and answer in one: what it holds before the load chooses what it
    // holds afterwards.
    for (const std::uintptr_t tag : given) tags.Append(tag);
    stream.Reset();
    stream.GetEngine().Unserialize_QelGeom(stream, Unset, loaded.shared, /*isLight*/ 0, &tags);
    EXPECT_EQ(loaded.shared->_ObjectCount, 3u);
    std::vector<std::uintptr_t> answers;
    for (int i = 1; i <= tags.Size(); ++i) answers.push_back(tags[i]);
    return answers;
  };
  Model first, second;
  // The 7 does not show up among the answers, so the collection is replaced and not added to.
  EXPECT_EQ(load(first, {7}), (std::vector<std::uintptr_t>{2, 3}));
  // A single 0 is answered by the address of the factory as a number, in place of the tags.
  EXPECT_EQ(load(second, {0}), std::vector{reinterpret_cast<std::uintptr_t>(second.factory)});
}

// The objects of a replay come back as they were, and not frozen.
TEST(Loading, OfAReplayCountsItsPersistentObjects) {
  Model model, loaded;
  model.factory->CreateCartesianPoint(1, 2, 3)->IsQelKb()->SetPersistent(1);
  model.factory->CreateCartesianPoint(1, 2, 3)->IsQelKb()->PermanentFrozen();
  // Declared before the stream, so that it is destroyed after it: the engine is given only the
  // bare pointer.
  const HyxKept<TestReplay> replay(new TestReplay);
  HyxQelStream stream;
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  engine.SetAssociatedQelReplay(replay.get());
  engine.Serialize_AllContents(stream, model.shared, current);
  stream.Reset();
  engine.Unserialize_QelGeom(stream, Full, loaded.shared);

  HyxQelObject* const persistent = loaded.factory->FindObjectFromTag(1)->IsQelKb();
  // The two states must not be mixed up: the first point was only made persistent, the second only
  // frozen.
  EXPECT_TRUE(persistent->IsPersistent() && !persistent->IsPermanentFrozen());
  EXPECT_TRUE(loaded.factory->FindObjectFromTag(2)->IsQelKb()->IsPermanentFrozen());
  EXPECT_EQ(loaded.shared->_PersistentCount, 1);
  // Taking the state away again shows that the load has counted the object in the same way as
  // SetPersistent does.
  persistent->SetPersistent(0);
  EXPECT_EQ(loaded.shared->_PersistentCount, 0);
}

TEST(Loading, TracesTheStampAndTheChecksum) {
  const WithSetting traces(&HyxSettings::QelDebugInfoTestTrace, true);
  Capture trace(HyxQelOutput::GetOut());
  Model model, loaded;
  Bytes bytes = Save(model, current);
  // Throws away what the save has traced, so that the text below comes from the load alone.
  trace.Take();
  Load(loaded, bytes);
  std::string stamp;
  for (int i = 0; i < 8; ++i) stamp += "ReadDebugInfo = 0 \n";
  const std::string text = trace.Take();
  // The search begins with the end of the line before, so the first of the eight lines must stand
  // at the start of a line, and the position of the checksum must follow the last one directly.
  EXPECT_NE(text.find(" \n" + stamp + "Read : read CheckSum position : "), std::string::npos) << text;
}

TEST(Loading, RefusesWhatDoesNotFitTheFactory) {
  Model model;
  model.factory->CreateCartesianPoint(1, 2, 3);
  Bytes bytes = Save(model, current);
  // The factory already holds the point. A load of Nothing passes, while the two loads below meet
  // an occupied factory and are refused.
  EXPECT_EQ(Load(model, bytes, Nothing).get(), nullptr);
  EXPECT_EQ(Load(model, bytes)->GetId(), HyxTalvexInternalError::UnknownObjectType);
  EXPECT_EQ(Load(model, bytes, Complementary)->GetId(), HyxTalvexInternalError::UnknownObjectType);

  // After a failed load, the factory can only be closed.
  Model failed;
  Bytes cut(bytes.begin(), bytes.end() - 10);
  EXPECT_TRUE(Load(failed, cut));
}

TEST(Loading, ThatFailsLeavesNoObjectsBehindInTheStream) {
  // Stops the load at the first object that it is told of, after entering that object in three
  // places of the engine. These entries would point to an object of a model that has failed if the
  // load did not clear them.
  struct Interruption : ObjectSizes {
    using ObjectSizes::ObjectSizes;
    void UnStreamSize(int, HyxQelObject* object, Size) override {
      engine->RegisterExceptionalRattrap(object);
      engine->ObjectWithLyingOnStream(object);
      engine->ObjectWithSharpnessData(object);
      HyxTalvexInternalError::Raise(HyxTalvexInternalError::CorruptedContainer);
    }
    HyxQelStreamQelImpl* engine = nullptr;
  };
  Model model, failed, loaded;
  model.factory->CreateCartesianPoint(1, 2, 3);
  HyxQelStream stream;
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  engine.Serialize_AllContents(stream, model.shared, current);
  {
    // The block ends the listener before the stream is read again, and its engine must be set
    // before the load, since UnStreamSize uses it.
    Interruption interruption(failed.factory);
    interruption.engine = &engine;
    stream.Reset();
    EXPECT_TRUE(Caught([&] { engine.Unserialize_QelGeom(stream, Full, failed.shared); }));
  }
  // The engine lives as long as the stream, so whatever stayed behind would be met by the next
  // load.
  EXPECT_FALSE(engine.WithExceptionalRattrap() || engine.GetLyingOnObjects() || engine.GetSharpnessObjects());
  stream.Reset();
  engine.Unserialize_QelGeom(stream, Full, loaded.shared);
  EXPECT_EQ(loaded.shared->_ObjectCount, 1u);
}

TEST(Loading, RefusesGeometryThatStandsOnItself) {
  Model model;
  Creator::GetFactoryProtectedInterface(model.factory)
      ->CreateOrientable(model.factory->CreateCartesianPoint(1, 2, 3), 1);
  // Saved without a checksum, so that the changed link reaches the reader and is not refused
  // beforehand.
  Bytes bytes = Save(model, withoutChecksum);
  // Behind the tag 2 and the lengths come the number of links, and the tag of the point.
  const unsigned char links[] = {1, 0, 0, 0, 1, 0, 0, 0};
  const auto found = std::ranges::search(bytes, links);
  ASSERT_FALSE(found.empty());
  // The fifth byte is the lowest one of the linked tag. Changing it from 1 to 2 makes the
  // orientable, which has the tag 2 itself, stand on itself and no longer on the point.
  found[4] = 2;
  Model loaded;
  EXPECT_EQ(Load(loaded, bytes)->GetId(), HyxTalvexInternalError::CorruptedContainer);
}

// The input may be set to throw whatever happens to it.
TEST(Loading, TakesOneModelFromAnInputThatHoldsSeveral) {
  std::stringstream models;
  models.exceptions(std::ios::eofbit | std::ios::failbit | std::ios::badbit);
  for (const int version : {1003, current}) {
    Model model;
    // The version serves as the coordinate too, so that the loads below can tell which of the two
    // models they got.
    model.factory->CreateCartesianPoint(version, 0, 0);
    HyxQelDebug::HyxSaveQelContainer(model.factory, models, version);
  }
  models << '\xA0' << std::string(8, '\x7F') << "much shorter than these bytes say";
  // Each load must stop right behind its own model, or the next one would start in the wrong
  // place.
  for (const int version : {1003, current}) {
    HyxGeoFactory* const loaded = HyxLoadQelContainer(models);
    ASSERT_TRUE(loaded) << HyxQelExplicitErrorLoad::GetLoadError().CastToCharPtr();
    EXPECT_EQ(static_cast<HyxCartesianPoint*>(loaded->Next(nullptr))->GetX(), version);
    HyxCloseQelContainer(loaded);
  }
  // The second round meets the input as the first failure has left it. Both must answer null with
  // a reason, although the input is set to throw.
  for (int i = 0; i < 2; ++i) {
    EXPECT_FALSE(HyxLoadQelContainer(models));
    EXPECT_GT(HyxQelExplicitErrorLoad::GetLoadError().GetLengthInChar(), 0);
  }
}

TEST(Loading, ThatFailsAnswersNullAndLeavesTheReason) {
  Model model;
  Bytes bytes = Save(model, current);
  const auto load = [](const Bytes& file) {
    std::istringstream input(std::string(file.begin(), file.end()));
    HyxGeoFactory* const loaded = HyxLoadQelContainer(input);
    const std::string reason = HyxQelExplicitErrorLoad::GetLoadError().CastToCharPtr();
    // A reason is there exactly when the answer is null, so a load that succeeds must also clear
    // the reason of an earlier one.
    EXPECT_EQ(loaded == nullptr, !reason.empty());
    HyxCloseQelContainer(loaded);
    return reason;
  };
  EXPECT_EQ(load(bytes), "");
  bytes.back() ^= 1;
  EXPECT_NE(load(bytes).find("checksum"), std::string::npos) << load(bytes);
  // The last byte is still changed from before, yet the version is what gets reported: it is
  // judged before the checksum.
  bytes[20] ^= 1;
  EXPECT_EQ(load(bytes).find("Unknown HyxQelVersion "), 0u) << load(bytes);
  for (const std::string text : {"", "Hello", "Hello, this is a text, and no model at all."})
    EXPECT_EQ(load(Bytes(text.begin(), text.end())).find("This is no whole model."), 0u) << text;

  // The pointer starts with a real factory and the status with 7, so that a failing load can be
  // seen to overwrite both.
  HyxGeoFactory* loaded = model.factory;
  int status = 7;
  HyxQelDebug::Load("/nowhere", loaded, 0, &status);
  EXPECT_EQ(loaded, nullptr);
  EXPECT_EQ(status, 1);
  EXPECT_NE(std::string(HyxQelExplicitErrorLoad::GetLoadError().CastToCharPtr()).find("/nowhere"), std::string::npos);
}

TEST(Loading, RefusesAModelOfImpossibleSize) {
  Model model;
  const double infinite = model.factory->GetInfinite();
  const Bytes sound = Save(model, withoutChecksum);
  const auto* const bytes = reinterpret_cast<const unsigned char*>(&infinite);
  const auto place = std::search(sound.begin(), sound.end(), bytes, bytes + sizeof(double)) - sound.begin();
  // Both values are well-formed doubles, so only a check of their range can refuse them.
  for (const double wrong : {1e-300, 1e300}) {
    Bytes damaged = sound;
    // Were the size not found in the bytes, place would equal their length, and at would throw
    // instead of writing past the end.
    std::memcpy(&damaged.at(place), &wrong, sizeof(double));
    Model loaded;
    EXPECT_TRUE(Load(loaded, damaged)) << wrong;
  }
}

TEST(Loading, TellsAnUnknownVersionInAFewReadableWords) {
  HyxQelStream stream;
  HyxMathStream::u64 position;
  unsigned short level;
  // Fills in the position and the level, which the closing call needs to complete the header.
  stream.OpenWriteStreamHeader(position, level);
  // The version starts with a sequence that would clear a terminal and goes on for a million
  // characters. The message must spell out the escape character and stay below 200 characters.
  stream.WriteString(("\x1B[2J" + std::string(1000000, 'x')).c_str());
  stream.CloseWriteStreamHeader(position, level);
  std::istringstream input(BytesOf(stream));
  Capture errors(HyxQelOutput::GetErr());
  EXPECT_FALSE(HyxLoadQelContainer(input));
  for (const std::string& text :
       {errors.Take(), std::string(HyxQelExplicitErrorLoad::GetLoadError().CastToCharPtr())}) {
    EXPECT_NE(text.find("\\x1B[2Jxxx"), std::string::npos) << text;
    EXPECT_LT(text.size(), 200u);
  }
}

TEST(Duplicate, IsTheSameModelAndPurgesNothing) {
  Model model;
  MakeEveryKind(model.factory);
  model.factory->GetImplicitGeoFactory()->CreateCartesianPoint(1, 2, 3);   // used by nobody
  // Counted after the unused point was made, so that a purge during the copying would show as a
  // smaller number.
  const unsigned count = model.shared->_ObjectCount;
  HyxGeoFactory* copy;
  HyxQelDebug::Duplicate(model.factory, copy);
  ASSERT_TRUE(copy);
  EXPECT_EQ(model.container->Diff(HyxRootSharedDataQel::GetSharedData(copy)->_Container, current, 0), 0);
  EXPECT_EQ(model.shared->_ObjectCount, count);
  HyxCloseQelContainer(copy);
}

TEST(CheckStream, FindsNoDifferenceAndKeepsItsSource) {
  Model model;
  model.factory->GetImplicitGeoFactory()->CreateCartesianPoint(1, 2, 3);   // used by nobody
  model.factory->CreateLine(HyxMathO, HyxMathPoint(1, 2, 3));
  Capture harness(HyxQelOutput::GetYbo()), trace(HyxQelOutput::GetOut());
  model.container->CheckStream(nullptr);
  EXPECT_EQ(harness.Take(), "");
  // The unused point and the line: a purge would leave 1.
  EXPECT_EQ(model.shared->_ObjectCount, 2u);
}

// All places of a small model are damaged, and some places of a model with every kind of geometry.
TEST(DamagedFiles, AreRefusedOrGiveAModelThatCanBeUsed) {
  const Capture errors(HyxQelOutput::GetErr()), trace(HyxQelOutput::GetOut());
  Model small, large;
  HyxLine* const line = small.factory->CreateLine(HyxMathO, HyxMathPoint(1, 2, 3));
  line->IsQelKb()->PutColor(1, 2, 3, 0);
  HyxMacroPoint* const points = small.factory->CreateMacroPoint();
  points->Append(Creator::GetFactoryProtectedInterface(small.factory)->CreatePointOnCurve(line->CreateParam(1), line));
  points->Append(small.factory->CreateCartesianPoint(1, 2, 3));
  MakeEveryKind(large.factory, withoutChecksum);

  const struct {
    Model& model;
    int version;
    size_t step;
  } cases[] = {{small, withoutChecksum, 1}, {small, current, 1}, {large, withoutChecksum, 23}};
  for (const auto& [model, version, step] : cases) {
    SCOPED_TRACE(testing::Message() << "version " << version << ", step " << step);
    const Bytes whole = Save(model, version);
    int accepted = 0;
    for (size_t place = 0; place < whole.size(); place += step) {
      // The place is always less than the size, so at least the last byte is missing; place 0
      // gives an empty file.
      EXPECT_FALSE(LoadAndUse({whole.begin(), whole.begin() + place})) << "cut to " << place;
      Bytes changed = whole;
      // Odd places have all their bits flipped, even ones a single bit. Place 10 flips the bit 1
      // << 2, which is 4, and place 11 flips 0xFF.
      changed[place] ^= place % 2 ? 0xFF : 1 << place % 8;
      try {
        // A logic_error that gets out is noted as a failure with its place, and the loop goes on,
        // so one run shows all such places.
        accepted += LoadAndUse(changed);
      } catch (const std::logic_error& fault) { ADD_FAILURE() << "byte " << place << ": " << fault.what(); }
    }
    if (version == current) {
      // Only the current version has a fixed number of places that may change unnoticed. Without a
      // checksum many changes can give another valid model, so the number is not tested there.
      EXPECT_EQ(accepted, 9);   // the stamp and the authenticated mode
    }
  }
}
