// The numbers of the geometries that a record refers to.
#include "HyxCartesianPoint.h"
#include "HyxLine.h"
#include "HyxQelErrorLog.h"
#include "HyxQelIndex.h"
#include "HyxQelStream.h"
#include "Talvex/Capture.h"
#include "Talvex/Model.h"
#include "TestReplay.h"
#include <gtest/gtest.h>

namespace {

typedef std::vector<unsigned char> Bytes;
const HyxQelStreamControl control;
constexpr int version = HyxQelStreamVersion::NotSet;

// Inserts the geometry if it is new and gives its number, counted from 1. A known geometry keeps
// the number it has, and null gets 0.
unsigned NumberOf(HyxQelIndex& index, HyxIQelUnknown* geometry) {
  unsigned number;
  index.InsertGeometryAndGetIndex(geometry, number);
  return number;
}

// The pointer is looked at only after S_OK, as it has no value before. An unknown number and a
// removed object both give null.
HyxIQelUnknown* GeometryOf(const HyxQelIndex& index, unsigned number) {
  HyxIQelUnknown* geometry;
  return index.FromIndexToGeometry(number, geometry) == S_OK ? geometry : nullptr;
}

double XOf(HyxIQelUnknown* point) { return static_cast<HyxCartesianPoint*>(point)->GetMathPoint().x; }

// Saving takes two steps, first into the index's own buffer and then into a stream. The bytes are
// copied out because the stream's buffer ends with this function.
Bytes Saved(HyxQelIndex& index) {
  EXPECT_EQ(index.SaveIndexesIntoBuffer(version, control, nullptr), S_OK);
  HyxQelStream stream;
  EXPECT_EQ(index.WriteBufferIntoStream(stream), S_OK);
  HyxQelStream::u64 length;
  const auto* const bytes = static_cast<const unsigned char*>(stream.GetImpl()->GetBuffer(length));
  EXPECT_EQ(length, index.GetBufferLength());
  return Bytes(bytes, bytes + length);
}

// Only fetches the buffer. LoadIndexesFromBuffer has to follow before the numbers lead to objects,
// whereas listing the buffer works without it.
void Read(HyxQelIndex& index, Bytes& bytes, HyxExtQelReplay* replay) {
  HyxQelStream stream(bytes.data(), bytes.size());
  const unsigned length = static_cast<unsigned>(bytes.size());
  EXPECT_EQ(index.AllocatedAndReadBufferFromStream(replay, length, stream, version, control), S_OK);
}

// Scanning starts from null, moves on from the container it is given, and ends with null.
int OpenContainers() {
  int count = 0;
  for (HyxQelContainer* container = nullptr; (container = HyxQelContainer::Scan(container));) ++count;
  return count;
}

}

TEST(Index, GivesBackEachObjectUnderItsNumber) {
  Model first, second, output;
  HyxCartesianPoint* const point = first.Point(7);
  HyxLine* const line = second.factory->CreateLine(HyxMathO, HyxMathPoint(0, 5, 0));
  HyxCartesianPoint* const removed = second.Point();
  const HyxKept<HyxQelIndex> written(new HyxQelIndex), read(new HyxQelIndex);
  EXPECT_EQ(written->SaveIndexesIntoBuffer(version, control, nullptr), E_FAIL) << "nothing was inserted";
  // The order sets the numbers: the line is 1, the point 2, the removed point 3, and three
  // factories follow up to 6. The point and the line come from different models, so several
  // containers have to be saved.
  const std::vector<HyxIQelUnknown*> objects = {line,           point,         removed,
                                                output.factory, first.factory, first.factory->GetImplicitGeoFactory()};
  for (unsigned i = 0; i < objects.size(); ++i) EXPECT_EQ(NumberOf(*written, objects[i]), i + 1);
  EXPECT_EQ(NumberOf(*written, point), 2u);
  EXPECT_EQ(NumberOf(*written, nullptr), 0u);
  // Its number isn't given to another object. It leads to nothing, both here and after loading.
  second.factory->Remove(removed);
  EXPECT_FALSE(GeometryOf(*written, 3));

  Bytes bytes = Saved(*written);
  const int openBefore = OpenContainers();
  const HyxKept<TestReplay> replay(new TestReplay);
  Read(*read, bytes, replay.get());
  ASSERT_EQ(read->LoadIndexesFromBuffer(), S_OK);
  // Loading makes new objects: the pointer differs from the original, but x is still 7.
  EXPECT_NE(GeometryOf(*read, 2), point);
  EXPECT_EQ(XOf(GeometryOf(*read, 2)), 7);
  EXPECT_TRUE(GeometryOf(*read, 1)->IsATypeOf(HyxLineType));
  EXPECT_FALSE(GeometryOf(*read, 3));
  // The factories under 5 and 6 must be the very containers of the loaded point, not further
  // copies beside it.
  EXPECT_EQ(GeometryOf(*read, 5), static_cast<HyxGeometry*>(GeometryOf(*read, 2))->GetContainer(0, HyxQelExplicit));
  EXPECT_EQ(GeometryOf(*read, 6), static_cast<HyxGeometry*>(GeometryOf(*read, 2))->GetContainer(0, HyxQelImplicit));
  EXPECT_TRUE(GeometryOf(*read, 4)->IsATypeOf(HyxGeoFactoryType));
  // The numbers just outside the valid range of 1 to 6.
  for (const unsigned unknown : {0u, 7u}) EXPECT_FALSE(GeometryOf(*read, unknown)) << unknown;
  EXPECT_EQ(NumberOf(*read, GeometryOf(*read, 2)), 2u);

  // The replay given to Read closes the containers that were loaded for it. The index must then
  // give null, not a pointer to an object that is gone.
  replay->Close();
  EXPECT_EQ(OpenContainers(), openBefore);
  EXPECT_FALSE(GeometryOf(*read, 2));
}

TEST(Index, LeavesAFactoryWithoutGeometryAsItWas) {
  Model model;
  // Uses up tag 1 and leaves the factory empty. The next point must therefore get tag 2 in the
  // original as well as in the loaded factory.
  model.factory->Remove(model.Point());
  const HyxKept<HyxQelIndex> index(new HyxQelIndex);
  NumberOf(*index, model.factory);
  Bytes bytes = Saved(*index);
  Read(*index, bytes, nullptr);
  ASSERT_EQ(index->LoadIndexesFromBuffer(), S_OK);
  auto* const loaded = static_cast<HyxGeoFactory*>(GeometryOf(*index, 1));
  for (HyxGeoFactory* factory : {model.factory, loaded}) {
    EXPECT_EQ(HyxRootSharedDataQel::GetSharedData(factory)->_ObjectCount, 0u);
    EXPECT_EQ(factory->CreateCartesianPoint(1, 2, 3)->GetPersistentTag(), 2u);
  }
  // No replay was given when reading, so nothing else closes this container.
  HyxCloseQelContainer(loaded);
}

TEST(Index, ListsWhatItHasRead) {
  Model model;
  const HyxKept<HyxQelIndex> index(new HyxQelIndex);
  NumberOf(*index, model.Point());
  NumberOf(*index, model.factory);
  Bytes bytes = Saved(*index);
  Capture output(HyxQelOutput::GetYbo());
  EXPECT_EQ(index->DumpIndexesFromBuffer(HyxQelOutput::GetYbo()), E_FAIL) << "a buffer that was saved";
  Read(*index, bytes, nullptr);
  EXPECT_EQ(index->DumpIndexesFromBuffer(HyxQelOutput::GetYbo()), S_OK);
  // Padded to four places like the column of the table, since the number of the factory depends on
  // what was opened before.
  const std::string number = HyxUnicodeString::Format("%4u", model.shared->_FactoryNumber).CastToCharPtr();
  // The point has tag 1, and the factory itself is listed with tag 0 and an E. Both rows name the
  // same factory, so it is counted once.
  EXPECT_EQ(output.Take(), "   HyxQelIndex : Number of Entities = 2\n"
                           "     +-------+------------+------+\n"
                           "     | [ # ] |    Tag     | Fact |  \n"
                           "     +-------+------------+------+\n"
                           "     |     1 |          1 | " +
                               number +
                               " |   \n"
                               "     |     2 |          0 | " +
                               number +
                               " | E \n"
                               "   HyxQelIndex : Number of Factories = 1\n");
}

TEST(Index, IsRefusedOrSoundWhenItIsDamaged) {
  const Capture errors(HyxQelOutput::GetErr()), trace(HyxQelOutput::GetOut());
  Model first, second;
  const HyxKept<HyxQelIndex> index(new HyxQelIndex);
  const std::vector<HyxIQelUnknown*> objects = {first.Point(1), second.Point(2), second.factory};
  for (HyxIQelUnknown* object : objects) NumberOf(*index, object);
  const Bytes whole = Saved(*index);
  const int openBefore = OpenContainers();
  // Answers whether the index was loaded. Every geometry that it gives must then be usable.
  const auto load = [&](Bytes bytes) {
    const HyxKept<HyxQelIndex> damaged(new HyxQelIndex);
    const HyxKept<TestReplay> replay(new TestReplay);
    Read(*damaged, bytes, replay.get());
    const bool isLoaded = damaged->LoadIndexesFromBuffer() == S_OK;
    // The error text must be there exactly when loading fails, which also means that a success
    // leaves no old text behind.
    EXPECT_EQ(isLoaded, HyxQelExplicitErrorLoad::GetLoadError().GetLengthInChar() == 0);
    // A failed load has to clean up by itself, so this is checked before the replay is closed.
    if (!isLoaded) { EXPECT_EQ(OpenContainers(), openBefore); }
    for (unsigned number = 1; number <= objects.size(); ++number) {
      HyxIQelUnknown* const object = GeometryOf(*damaged, number);
      if (object && object->IsATypeOf(HyxCartesianPointType)) XOf(object);
    }
    replay->Close();
    EXPECT_EQ(OpenContainers(), openBefore);
    return isLoaded;
  };
  EXPECT_TRUE(load(whole));
  for (size_t place = 0; place < whole.size(); ++place) {
    SCOPED_TRACE(place);
    // Every shorter length is refused, from no bytes at all to one byte too few.
    EXPECT_FALSE(load({whole.begin(), whole.begin() + place}));
    Bytes changed = whole;
    // Flips the highest and the lowest bit, so 0x00 becomes 0x81 and 0x01 becomes 0x80. The answer
    // isn't checked, because a changed byte can still make a sound index; the checks inside load
    // hold either way.
    changed[place] ^= 0x81;
    load(changed);
  }
}
