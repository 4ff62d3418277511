/*
 * Writes links and values of objects to streams in memory and reads them back, checking contents,
 * byte counts and the errors raised for damaged data or calls out of order. Many tests go through
 * Write and Read of ObjectStream, which open a factory record, set version and flags and prepare
 * the stream for one object before they run the test's own function. Within an object the count of
 * links comes first, then the links, then the values. Write leaves the length of these data in a
 * field, from which Read tells the stream how far the object reaches.
 */
#include "HyxCartesianPoint.h"
#include "HyxGuards.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelVersionDefinition.h"
#include "HyxTalvexError.h"
#include "Talvex/Capture.h"
#include "Talvex/Linked.h"
#include <gtest/gtest.h>
#include <sstream>

namespace {

using Error = HyxTalvexInternalError;
typedef HyxQelStream::u64 u64;
constexpr const char* fatal = "HyxFatalError";
constexpr unsigned relativeTags = 0x4, impliedCounts = 0x10;

// A stream in memory, and the steps around the data of one object in a factory record.
struct ObjectStream : testing::Test {
  // Runs data between the preparation for one object and the return to raw behaviour. The length
  // is measured from after the opening of the record, so the record's own start is not in it.
  void Write(const std::function<void()>& data) {
    u64 position;
    unsigned short level;
    stream.OpenFactoryForWrite(model.factory, position, level);
    impl.SetStrControl({version, flags});
    const u64 start = stream.GetLength();
    stream.PrepareToObjectStreaming();
    stream.PrepareToProcessAnObject(0);
    data();
    length = stream.GetLength() - start;
    stream.ResetToRawBehaviour();
    stream.CloseFactoryForWrite(position, level);
  }
  // Sets version and flags again from the fields, since both sides must agree on the form of
  // counts and tags. A test may change length beforehand to make the object seem shorter than it
  // is.
  void Read(const std::function<void()>& data) {
    u64 end;
    unsigned short level;
    stream.OpenFactoryForRead(model.factory, end, level);
    impl.SetStrControl({version, flags});
    stream.PrepareToObjectUnstreaming();
    stream.PrepareToProcessAnObject(length);
    data();
    stream.ResetToRawBehaviour();
    stream.CloseFactoryForRead(end, level);
  }
  double ReadDouble() {
    double value;
    stream.ReadDouble(value);
    return value;
  }
  // Gives an object of 4 + 3 * 4 + 8 = 24 bytes: the count, links to b, to nothing and to a, and
  // the value. The list of two completes the three announced, after b was written singly.
  void WriteLinksAndValue() {
    Write([&] {
      stream.WriteLinkedObjectsCount(3);
      stream.WriteObject(b->Interface());
      stream.WriteListOfLinkedObjects(ListOf({nullptr, a}));
      stream.WriteDouble(2.5);
    });
  }

  Model model;
  Node* const a = model.Add();
  Node* const b = model.Add();
  HyxQelStream stream;
  HyxQelStreamImpl& impl = stream.GetQelImpl();
  int version = 1700;
  unsigned flags = 0;
  u64 length = 0;   // of the data written last
};

}

TEST(FactoryRecord, CarriesListsOfLinksThroughAStandardStream) {
  Model model;
  Node* const a = model.Add();
  Node* const gone = model.Add();
  Node* const c = model.Add();
  std::stringstream bytes;
  u64 mark, innerMark;
  unsigned short level, innerLevel;
  {
    HyxQelStream out(static_cast<std::ostream&>(bytes), 0);
    out.OpenFactoryForWrite(model.factory, mark, level, 1);
    out.OpenFactoryForWrite(model.factory, innerMark, innerLevel, 1);
    out.WriteListOfLinkedObjects(ListOf({a}));
    out.CloseFactoryForWrite(innerMark, innerLevel, 1);
    out.WriteListOfLinkedObjects(ListOf({c, nullptr, gone, a, c}));
    out.WriteListOfLinkedObjects({});
    out.CloseFactoryForWrite(mark, level, 1);
    EXPECT_FALSE(out.GetAssociatedContainer());
  }
  // Removed after its tag was written, so the third place of the list reads as null. The null in
  // the second place was written as such.
  model.factory->Remove(gone->Interface());

  HyxQelStream in(static_cast<std::istream&>(bytes));
  HyxListPtrHyxIQelObject links;
  in.OpenFactoryForRead(model.factory, mark, level, 1);
  in.OpenFactoryForRead(model.factory, innerMark, innerLevel, 1);
  in.CloseFactoryForRead(innerMark, innerLevel, 1);   // skips the inner record, which was not read
  in.ReadListOfLinkedObjects(links);
  EXPECT_EQ(TagsOf(links), TagsOf({c, nullptr, nullptr, a, c}));
  in.ReadListOfLinkedObjects(links);
  EXPECT_EQ(TagsOf(links), Tags());
  in.CloseFactoryForRead(mark, level, 1);
  EXPECT_EQ(in.GetQelImpl().GetProcessingMode(), HyxQelStreamImpl::Raw);
}

TEST(FactoryRecord, HoldsNoneOfAnotherFactory) {
  Model model, other;
  HyxQelStream stream;
  u64 position;
  unsigned short level;
  stream.OpenFactoryForWrite(model.factory, position, level);
  EXPECT_EQ(ErrorOf([&] { stream.OpenFactoryForWrite(other.factory, position, level); }), fatal);
}

TEST_F(ObjectStream, GivesLinksBackOneByOneOrAsAListAndSkipsTheRest) {
  WriteLinksAndValue();
  EXPECT_EQ(length, 4 + 3 * 4 + 8u);
  Read([&] {
    unsigned count;
    HyxIQelObject* link;
    stream.ReadLinkedObjectsCount(count);
    EXPECT_EQ(count, 3u);
    stream.ReadObject(link);
    EXPECT_EQ(link, b->Interface());
    // Passes over two links, 2 * 4 bytes, and leaves the 8 of the value.
    stream.SkipRemainingLinkedObjectsToRead();
    EXPECT_EQ(stream.GetNumberOfBytesToRead(), 8u);
    EXPECT_EQ(ReadDouble(), 2.5);

    // Goes back to the start of the object's data, so that count and links can be read a second
    // time.
    impl.ResetToObjectUnstreaming();
    HyxListPtrHyxIQelObject links;
    stream.ReadListOfLinkedObjects(links);
    EXPECT_EQ(TagsOf(links), TagsOf({b, nullptr, a}));
    // The three announced links are used up, and the next bytes belong to the value.
    EXPECT_EQ(KeyOf([&] { stream.ReadObject(link); }), Error::InvalidStreamUnstreamOfLinks);
    stream.SkipRemainingInformationsToRead();
    EXPECT_TRUE(impl.IsAtEnd());
  });
}

TEST_F(ObjectStream, OfAPartFindsKnownObjectsOfAnotherFactory) {
  WriteLinksAndValue();
  Model other;
  other.Add();
  Node* const twin = other.Add();
  // Both models number their objects alike, so the tag written for b also fits twin. With b
  // removed the factory has no object for this tag and the table must supply one, while a still
  // comes from the factory.
  ASSERT_EQ(twin->GetPersistentTag(), b->GetPersistentTag());
  model.factory->Remove(b->Interface());
  HyxQelSafeHashTable known;
  known.Insert(twin->Interface());
  HyxListPtrHyxIQelObject given, links;
  impl.SetPartialStream(&given, &known, 1);
  Read([&] { stream.ReadListOfLinkedObjects(links); });
  EXPECT_TRUE(links == ListOf({twin, nullptr, a}));
}

TEST_F(ObjectStream, WritesShorterLinksUnderItsControl) {
  // For this scope the type of a is said to have 3 links, the number that impliedCounts relies on.
  // That is why a count of 2 is refused below.
  const HyxScopedValue<short> linkCount(HyxQelStreamLinkCounts()[a->GetType()], 3);
  flags = relativeTags | impliedCounts;
  Write([&] {
    EXPECT_EQ(KeyOf([&] { impl.WriteLinkedObjectsCount(a, 2); }), Error::InvalidStreamUnstreamOfLinks);
    impl.WriteLinkedObjectsCount(a, 3);
    // A relative tag is reckoned from the object that holds the link, so this object may not be
    // null.
    EXPECT_EQ(ErrorOf([&] { impl.WriteObject(nullptr, b->Interface()); }), fatal);
    impl.WriteListOfLinkedObjects(a, ListOf({b, nullptr, a}));
  });
  // Without the two flags the same count and links would take 4 + 3 * 4 = 16 bytes.
  EXPECT_EQ(length, 3u);
  Read([&] {
    unsigned count;
    impl.ReadLinkedObjectsCount(a, count);
    Tags tags(count);
    impl.ReadListOfLinkedObjectTags(tags.data(), count, a->GetPersistentTag());
    EXPECT_EQ(tags, TagsOf({b, nullptr, a}));
  });
}

TEST_F(ObjectStream, RefusesLinksOutOfOrderAndToRemovedObjects) {
  const auto removed = HyxKeep(model.Add());
  model.factory->Remove(removed->Interface());
  Write([&] {
    EXPECT_EQ(KeyOf([&] { stream.WriteObject(a->Interface()); }), Error::InvalidStreamUnstreamOfLinks);
    stream.WriteLinkedObjectsCount(1);
    EXPECT_EQ(KeyOf([&] { stream.WriteLinkedObjectsCount(1); }), Error::InvalidStreamUnstreamOfLinks);
    EXPECT_EQ(KeyOf([&] { stream.WriteListOfLinkedObjects(ListOf({a, b})); }), Error::InvalidStreamLinksCountExceeded);
    EXPECT_EQ(KeyOf([&] { stream.SkipRemainingLinkedObjectsToRead(); }), Error::InvalidOrderMethodCall);
    EXPECT_EQ(ErrorOf([&] { stream.WriteObject(removed->Interface()); }), fatal);
    // The refused calls above have not used up the one announced link, so this one is accepted.
    // With 4 bytes for the count and 4 for the link the length is 8.
    stream.WriteObject(a->Interface());
    EXPECT_EQ(KeyOf([&] { stream.WriteObject(b->Interface()); }), Error::InvalidStreamUnstreamOfLinks);
  });
  EXPECT_EQ(length, 8u);
}

TEST_F(ObjectStream, RefusesMoreLinksThanItHasBytesFor) {
  // Claims 4294967280 links in an object of 4 bytes, which the count itself fills. The test asks
  // for an error of whatever kind.
  Write([&] { stream.WriteULong(0xFFFFFFF0u); });
  Read([&] {
    unsigned count;
    HyxListPtrHyxIQelObject links;
    EXPECT_NE(ErrorOf([&] { stream.ReadLinkedObjectsCount(count); }), "none");
    impl.ResetToObjectUnstreaming();
    EXPECT_NE(ErrorOf([&] { stream.ReadListOfLinkedObjects(links); }), "none");
  });
}

TEST_F(ObjectStream, OfAnOldVersionLetsTheObjectCountItsLinksAndNoticesReadingTooFar) {
  version = 1667;
  WriteLinksAndValue();
  // Replaces the 24 that Write has left, so it must come after it. The count alone takes 4 bytes
  // and is thus read 2 beyond the supposed end.
  length = 2;
  Read([&] {
    unsigned count;
    impl.SetVersionNumber(1668);
    // Under 1668 the object may not find the count this way. The refused call doesn't move the
    // stream, as the next one reads 3 from the same place.
    EXPECT_EQ(ErrorOf([&] { a->GetNumberOfLinkedObjects(&impl, count); }), fatal);
    impl.SetVersionNumber(1667);
    a->GetNumberOfLinkedObjects(&impl, count);
    EXPECT_EQ(count, 3u);
    EXPECT_NE(ErrorOf([&] { stream.GetNumberOfBytesToRead(); }), "none");
    impl.SetVersionNumber(1668);
    // The overrun that raises an error under 1667 shows under 1668 as 0 bytes left.
    EXPECT_EQ(stream.GetNumberOfBytesToRead(), 0u);
  });
}

TEST_F(ObjectStream, CarriesAPointToOneMadeByItsRegisteredType) {
  HyxQelObject* const original = model.factory->CreateCartesianPoint(0.1, -2, 3e2)->IsQelKb();
  Write([&] { original->Stream(stream); });
  EXPECT_EQ(length, 4 + 3 * 8u);

  HyxQelVersionDefinition::Creator create;
  ASSERT_TRUE(HyxQelVersionDefinition::GetCurrent()->GetConstructor(original->GetType(), create));
  auto* const copy = static_cast<HyxCartesianPoint*>(create(model.container));
  model.container->Add(copy->IsQelKb(), 1);
  Read([&] {
    // The links come before the coordinates, so their count has to be read even though a point has
    // none; UnStream then starts at the coordinates.
    HyxListPtrHyxIQelObject links;
    stream.ReadListOfLinkedObjects(links);
    copy->IsQelKb()->UnStream(stream, links);
  });
  EXPECT_EQ(std::tuple(copy->GetX(), copy->GetY(), copy->GetZ()), std::tuple(0.1, -2.0, 3e2));
}

TEST_F(ObjectStream, ThatIsDamagedLeavesAPointAsItWas) {
  HyxCartesianPoint* const point = model.Point(5);
  const std::tuple<const char*, double, std::vector<Node*>> cases[] = {
      {"not a number", NAN, {}},
      {"outside the model", 1e30, {}},
      {"with a link", 1, {a}},
  };
  for (const auto& [name, x, supports] : cases) {
    SCOPED_TRACE(name);
    HyxQelStream damaged;
    damaged.WritePoint({x, 0, 0});
    HyxListPtrHyxIQelObject links = ListOf(supports);
    // The refusal has to come before anything is assigned, or x would no longer be 5.
    EXPECT_EQ(KeyOf([&] { point->IsQelKb()->UnStream(damaged, links); }), Error::CorruptedContainer);
    EXPECT_EQ(point->GetX(), 5);
  }
}

TEST_F(ObjectStream, CarriesAControlForWhatFollows) {
  int readVersion;
  HyxQelStreamControl control;
  impl.StreamControlWriteAndSet();
  // Another control is put in force between writing and reading, so that the version found
  // afterwards is the one that was read.
  impl.StreamControlReset(1680, {1680, relativeTags});
  impl.StreamControlGet(readVersion, control);
  EXPECT_TRUE(readVersion == 1680 && control.flags == relativeTags);
  stream.Reset();
  impl.StreamControlReadAndSet();
  EXPECT_EQ(impl.GetVersionNumber(), HyxQelStreamVersionOfNQelSaved());
  EXPECT_TRUE(impl.IsAtEnd() && impl.IsCheckSumActive());

  const Capture errors(HyxQelOutput::GetErr());
  constexpr unsigned char otherLetter = '_';
  // One changed byte is enough for the version not to be recognised.
  impl.ModifyDataAt(4, &otherLetter, 1);
  stream.Reset();
  EXPECT_EQ(KeyOf([&] { impl.StreamControlReadAndSet(); }), Error::UnknownVersion);

  HyxQelStream nested;
  nested.GetQelImpl().SetSingleStreamControl({1700, 0});
  nested.GetQelImpl().StreamControlWriteAndSet();
  EXPECT_TRUE(nested.GetLength() == 0 && !nested.GetQelImpl().IsCheckSumActive());
}

TEST_F(ObjectStream, TellsHowAReplayWasRecorded) {
  const HyxQelStreamExtendedReplay written{1, 2, 3};
  HyxQelStreamExtendedReplay read;
  EXPECT_EQ(impl.IsMultipleRun(read), HyxQelSingleRun);
  impl.WriteExtendedReplay(nullptr, written);
  // Clears the state, so that what is found after the reading comes from the bytes.
  impl.ResetExtendedReplay(nullptr);
  EXPECT_FALSE(impl.UnderExtendedReplay(read));
  stream.Reset();
  impl.ReadExtendedReplay(read);
  EXPECT_EQ(read, written);
  EXPECT_EQ(impl.IsMultipleRun(read), HyxQelVariationWithParameters);
  impl.SetWithoutVariationalParameters({});
  // The kind of run changes, while the values reported for the replay stay the same.
  EXPECT_EQ(impl.IsMultipleRun(read), HyxQelVariationWithoutParameters);
  EXPECT_EQ(read, written);
}

TEST(StreamOfAModel, CorrectsEachRegisteredObjectOnceAtTheEnd) {
  struct Corrected : Node {
    void ExceptionalRattrap(HyxQelStream&) override { ++corrections; }
    int corrections = 0;
  };
  Model model;
  Corrected* const first = model.Add<Corrected>();
  Corrected* const second = model.Add<Corrected>();
  HyxQelStream stream;
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  // One object is registered twice and the correction is tried twice. It still happens once, so a
  // repeated registration adds nothing and the first attempt empties the list.
  for (HyxQelObject* object : {first, second, first}) engine.RegisterExceptionalRattrap(object);
  for (int attempt = 0; attempt < 2; ++attempt) engine.TryExceptionalRattrap(stream);
  EXPECT_EQ(first->corrections, 1);
  EXPECT_EQ(second->corrections, 1);
  EXPECT_FALSE(engine.WithExceptionalRattrap());
}
