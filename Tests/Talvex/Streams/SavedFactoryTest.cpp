// The parts that make up the record of a factory: its header, the records of its objects, and that of its container.
#include "HyxCartesianPoint.h"
#include "HyxLine.h"
#include "HyxMathAxis.h"
#include "HyxPlane.h"
#include "HyxQelErrorLog.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelVersionDefinition.h"
#include "HyxTalvexError.h"
#include "Talvex/Capture.h"
#include "Talvex/Linked.h"
#include <gtest/gtest.h>

namespace {

using Error = HyxTalvexInternalError;
typedef HyxQelStream::u64 u64;

// A stream in memory, with one factory to write from and one to read into.
struct SavedFactory : testing::Test {
  void WriteHeader(int version, const HyxQelStreamControl* control = nullptr) {
    u64 position;
    unsigned short level;
    // The opening call fills in the position and the level, and the closing call needs both to
    // complete the record.
    engine.WriteHeaderVersion(stream, HeaderOpens, source.factory, position, level, version, control);
    engine.WriteHeaderVersion(stream, HeaderCloses, source.factory, position, level, version, control);
    stream.Reset();
  }
  const HyxQelVersionDefinition* ReadHeader() {
    u64 end;
    unsigned short level;
    const HyxQelVersionDefinition* version;
    engine.ReadHeaderVersion(stream, HeaderOpens, target.factory, end, level, version, 0);
    EXPECT_EQ(engine.GetReadPosition(), end);
    // Has to be fetched between the two calls, since closing the header puts the former control
    // back.
    control = engine.GetStrControl();
    engine.ReadHeaderVersion(stream, HeaderCloses, target.factory, end, level, version, 0);
    return version;
  }
  void ReplaceByte(u64 position, unsigned char byte) { engine.ModifyDataAt(position, &byte, 1); }

  // Writes the record of the object, and reads its head.
  HyxQelHeaderObjectStream Write(HyxIQelObject* object) {
    // Records are appended, so the length before writing is where the new one starts.
    const u64 start = stream.GetLength();
    engine.PrepareToObjectStreaming();
    engine.Serialize_Object(stream, object->IsQelKb());
    engine.ResetToRawBehaviour();
    return ReadHead(start);
  }
  HyxQelHeaderObjectStream ReadHead(u64 start) {
    HyxQelHeaderObjectStream head;
    u64 end, firstNested, endNested;
    engine.ReadHeaderObjectAt(start, 0, head, end, firstNested, endNested);
    return head;
  }
  HyxQelObject* Create(const HyxQelHeaderObjectStream& head, unsigned char isNewTag = 0) {
    return engine.Unserialize_Object(stream, target.container, HyxQelVersionDefinition::GetCurrent(), 0, isNewTag,
                                     head);
  }

  // Writes what belongs to the factory as a whole, and answers how many bytes that takes.
  u64 WriteContainer(int version) {
    engine.SetVersionNumber(version);
    const u64 start = stream.GetLength();
    source.container->Stream(stream);
    // Leaves the stream at the start of the new record, where ReadContainer expects it.
    engine.SetReadPosition(start);
    return stream.GetLength() - start;
  }
  void ReadContainer(Model& into, u64 length) {
    engine.PrepareToObjectUnstreaming();
    // Tells the engine how long the record is before anything is read. The links come first in it,
    // and UnStream gets them already resolved to objects of the target.
    engine.PrepareToProcessAnObject(length);
    HyxListPtrHyxIQelObject links;
    engine.ReadListOfLinkedObjects(into.factory, links);
    into.container->UnStream(stream, links);
    engine.ResetToRawBehaviour();
  }

  Model source, target;
  HyxQelStream stream;
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  HyxQelStreamControl control;   // in force behind the header that was read last
};

}

TEST_F(SavedFactory, HasAHeaderInTheLayoutOfItsVersion) {
  // The header grows with the versions: 18 bytes for 1000, 2 * 18 + 8 + 8 + 1 = 53 for 1718, each
  // behind 9 bytes for the length of the record. Version 1106 is labelled and read as 1105. Only
  // 1718 brings the creation version 1700 back; the others answer the version they were read as.
  const struct {
    int version, readAs;
    u64 bytes;   // behind the length of the record
    unsigned subVersion;
    int creationVersion;
  } cases[] = {{1000, 1000, 18, 0, 1000},         {1106, 1105, 17, 0, 1105},
               {1112, 1112, 21, 2, 1112},         {1113, 1113, 18, 0, 1113},
               {1120, 1120, 18 + 2, 3, 1120},     {1131, 1131, 2 * 18 + 2, 3, 1131},
               {1668, 1668, 2 * 18 + 8, 3, 1668}, {1718, 1718, 2 * 18 + 8 + 8 + 1, 3, 1700}};
  source.shared->_CreationVersion = 1700;
  for (const auto& [version, readAs, bytes, subVersion, creationVersion] : cases) {
    SCOPED_TRACE(version);
    const u64 start = stream.GetLength();
    WriteHeader(version);
    EXPECT_EQ(stream.GetLength() - start, 9 + bytes);
    EXPECT_EQ(source.shared->_VersionWritten, version);
    // Writing the header has rewound the stream to its beginning, where the header of the first
    // case lies.
    engine.SetReadPosition(start);
    // Set beforehand as a starting value. Version 1112 must come out as 2 although 0 is set here,
    // so its header decides.
    engine.SetCSV(version < 1120 ? 0 : 3);
    EXPECT_EQ(ReadHeader()->GetVersionNumber(), readAs);
    EXPECT_EQ(engine.GetCSV(), subVersion);
    EXPECT_EQ(target.shared->_VersionRead, readAs);
    EXPECT_EQ(target.shared->_CreationVersion, creationVersion);
    EXPECT_EQ(target.shared->_AuthenticatedMode, 2) << "the old records have set it";
  }
}

TEST_F(SavedFactory, CarriesTheControlForItsContentsOnly) {
  const HyxQelStreamControl given{1718, HyxQelStreamControl::LinksAsTagDifferences};
  WriteHeader(1718, &given);
  // Closing the header has taken the control out of force, so what is written next is not
  // affected.
  EXPECT_EQ(engine.GetStrControl().flags, 0u);
  ReadHeader();
  EXPECT_EQ(control.flags, given.flags);
  EXPECT_EQ(engine.GetStrControl().flags, 0u);
}

TEST_F(SavedFactory, OfAnUnknownVersionIsRefusedWithAReason) {
  const Capture errors(HyxQelOutput::GetErr());
  // Positions count from the start of the header: 9 bytes of record length, 4 more, then the
  // characters of the label. So 9 + 4 + 3 hits its fourth character and 9 + 4 + 10 its eleventh.
  const struct {
    const char* name;
    int version;
    u64 position;
    unsigned char byte;
  } cases[] = {
      {"label", 1718, 9 + 4 + 3, '_'}, {"letter of a sub-version", 1112, 9 + 4 + 10, 'D'}, {"empty label", 1718, 9, 1}};
  for (const auto& [name, version, position, byte] : cases) {
    const u64 start = stream.GetLength();
    WriteHeader(version);
    ReplaceByte(start + position, byte);
    engine.SetReadPosition(start);
    EXPECT_EQ(KeyOf([&] { ReadHeader(); }), Error::UnknownVersion) << name;
    EXPECT_TRUE(
        std::string(HyxQelExplicitErrorLoad::GetLoadError().CastToCharPtr()).starts_with("Unknown HyxQelVersion"));
    // The error came before the closing call could be made, so the opened factory is closed here,
    // or the next case would start inside it.
    engine.CloseFactoryForRead(stream.GetLength(), 0);
  }
}

TEST_F(SavedFactory, KeepsTheStateOfEachObject) {
  HyxIQelObject* const point = source.Point();
  EXPECT_EQ(Write(point).flags, 0x13);
  // A head of 18 bytes, 4 for the count of links and three coordinates of 8 bytes: 46 in all.
  EXPECT_EQ(stream.GetLength(), 18 + 4 + 3 * 8u);
  const u64 end = stream.GetLength();
  EXPECT_TRUE(point->IsQelKb()->IsAlreadyStreamed());
  // An object that is marked as streamed is passed over, which keeps it from being stored twice
  // when several others refer to it.
  engine.Serialize_Object(stream, point->IsQelKb());
  EXPECT_EQ(stream.GetLength(), end) << "a second record";

  HyxQelObject* const coloured = source.Point()->IsQelKb();
  coloured->PutColor(1, 2, 15, 0);
  coloured->NoShow();
  coloured->SetInfinite(1);
  coloured->SetMode(HyxQelImplicit);
  coloured->PermanentFrozen();
  const HyxQelHeaderObjectStream head = Write(static_cast<HyxIQelObject*>(coloured->GetInterface()));
  EXPECT_EQ(head.flags, 0x02 | 0x01 | 0x08 | 0x40 | 0x80);
  const HyxQelObject* const read = Create(head);
  EXPECT_EQ(read->GetPersistentTag(), coloured->GetPersistentTag());
  // The highest tag of the target follows each object that is made, so later objects cannot get a
  // tag that is in use.
  EXPECT_EQ(target.shared->_MaxTag, coloured->GetPersistentTag());
  unsigned red, green, blue;
  read->GetColor(red, green, blue);
  EXPECT_TRUE(red == 1 && green == 2 && blue == 15);
  EXPECT_TRUE(read->IsNoShow() && read->GetInfinite() && !read->IsExplicit());

  const HyxKeptInjectionTagMap map = HyxKeep(new HyxQelInjectionTagMap(target.container));
  // The same head is used again. Its own tag is taken by now and is also the highest, so the new
  // object gets the next one.
  EXPECT_EQ(Create(head, /*isNewTag*/ 1)->GetPersistentTag(), coloured->GetPersistentTag() + 1);
}

TEST_F(SavedFactory, GivesAnObjectItsValuesBack) {
  HyxCartesianPoint* const point = source.Point(0.1);
  const HyxQelHeaderObjectStream head = Write(point);
  HyxQelObject* const read = Create(head);
  const auto readData = [&](u64 length) {
    // The record starts at 0 and its head takes 18 bytes, so the data begins here.
    engine.SetReadPosition(18);
    engine.PrepareToObjectUnstreaming();
    engine.PrepareToProcessAnObject(length);
    HyxListPtrHyxIQelObject links;
    stream.ReadListOfLinkedObjects(links);
    read->SetStartUnstream();
    engine.UnStreamObject(stream, target.container, head.type, read, links, HyxQelVersionDefinition::GetCurrent());
  };
  readData(head.reserved[0]);
  // No double is exactly 0.1, so equality shows that the bits went through unchanged and were not
  // rounded.
  EXPECT_EQ(static_cast<HyxCartesianPoint*>(read->GetInterface())->GetX(), 0.1);
  EXPECT_TRUE(read->IsFinishedUnstreamed() && engine.IsAtEnd());
}

TEST_F(SavedFactory, RefusesObjectsThatNobodyCanMake) {
  const Capture output(HyxQelOutput::GetOut());
  HyxQelHeaderObjectStream head = Write(source.Point());
  // The first four rows spoil the type and the last two the tag. Tag 0 means that there is none,
  // and behind ~0u no higher tag is left to give out.
  const struct {
    const char* name;
    short type;
    unsigned tag, error;
  } cases[] = {
      {"container", 1, 5, Error::UnknownObjectType},       {"implicit surface", 452, 5, Error::UnknownObjectType},
      {"unknown type", 899, 5, Error::UnknownObjectType},  {"out of range", -1, 5, Error::UnknownObjectType},
      {"no tag", head.type, 0, Error::CorruptedContainer}, {"last tag", head.type, ~0u, Error::CorruptedContainer}};
  for (const auto& [name, type, tag, error] : cases) {
    head.type = type;
    head.tag = tag;
    EXPECT_EQ(KeyOf([&] { Create(head); }), error) << name;
  }
  EXPECT_EQ(target.container->GetObjectsCount(), 0u);
}

TEST_F(SavedFactory, KeepsWhatBelongsToTheFactory) {
  source.container->SetUnit(0.0254);
  source.container->SetModelSizeAndResolution(3e5, false, 1e-8 / 7);
  source.shared->DefineIsDoing(HyxQelFactoryCleanedFatEdge);
  source.shared->_MaxTag = 70;
  source.shared->_HighestLevel = 9000;
  source.shared->_ModificationTime.Settime_t(1700000000);
  HyxUuid identifier, read;
  source.container->GetCopyOfHyxUuid(identifier);
  // 68 bytes. The identifier adds 16, the highest level 4 and the status 2, so version 1111 takes
  // 68 + 22 = 90.
  const u64 sizes = 4 + 4 + 4 + 6 * 8 + 2 * 4;   // all that every version has
  const struct {
    int version;
    u64 bytes;
    bool hasIdentifier, hasLevel, hasStatus;
  } cases[] = {{1006, sizes, false, false, false},        {1007, sizes + 16, true, false, false},
               {1011, sizes + 20, true, true, false},     {1111, sizes + 22, true, true, true},
               {1112, sizes + 22 + 16, true, true, true}, {1671, sizes + 22 + 16, true, true, true},
               {1718, sizes + 22, true, true, true}};
  for (const auto& [version, bytes, hasIdentifier, hasLevel, hasStatus] : cases) {
    SCOPED_TRACE(version);
    Model into;
    // In the last case the target already has a higher tag than the 70 in the record. Reading must
    // keep the 80, or new objects could get tags that exist.
    into.shared->_MaxTag = version == 1718 ? 80 : 0;
    // Belongs to the session of the target. A record that holds a status replaces it, an older one
    // leaves it alone.
    into.shared->_Status |= HyxRootSharedDataQel::LightDesignModeInSession;
    EXPECT_EQ(WriteContainer(version), bytes);
    ReadContainer(into, bytes);
    into.container->GetCopyOfHyxUuid(read);
    EXPECT_EQ(read == identifier, hasIdentifier);
    EXPECT_EQ(into.shared->_HighestLevel == 9000, hasLevel);
    EXPECT_EQ(into.shared->HasBeenDone(HyxQelFactoryCleanedFatEdge), hasStatus);
    EXPECT_EQ(!(into.shared->_Status & HyxRootSharedDataQel::LightDesignModeInSession), hasStatus);
    EXPECT_EQ(into.shared->_MaxTag, version == 1718 ? 80u : 70u) << "an object that is there has a higher tag";
    EXPECT_EQ(into.container->GetUnit(), 0.0254);
    EXPECT_EQ(into.container->GetModelSize(), 3e5);
    EXPECT_EQ(into.container->GetResolution(HyxResolutionC0), source.container->GetResolution(HyxResolutionC0));
    EXPECT_EQ(into.shared->_ModificationTime.Gettime_t(), 1700000000);
  }
}

TEST_F(SavedFactory, TakesItsDatumsFromItsObjects) {
  // Asking for one datum makes the source create them, so its record refers to them by their tags.
  source.shared->GetDatum(HyxGeoFactory::O);
  const u64 length = WriteContainer(1718);
  HyxGeoFactory& factory = *target.factory;
  // Created before the record is read, because its links are looked up among the objects that
  // exist. The order gives each one the tag of its counterpart: the origin, three axes, three
  // planes.
  const std::array<HyxGeometry*, 7> datums = {
      factory.CreateCartesianPoint(HyxMathO), factory.CreateLine(HyxMathO, HyxMathI),
      factory.CreateLine(HyxMathO, HyxMathJ), factory.CreateLine(HyxMathO, HyxMathK),
      factory.CreatePlane(HyxMathOIJ),        factory.CreatePlane(HyxMathOJK),
      factory.CreatePlane(HyxMathOKI)};
  ReadContainer(target, length);
  EXPECT_EQ(target.shared->_Datums, datums);

  Model pointsOnly;
  // Seven points have the right tags but not the right types, so a check of the tags alone would
  // accept them.
  for (size_t i = 0; i < datums.size(); ++i) pointsOnly.Point();
  engine.SetReadPosition(0);
  EXPECT_EQ(KeyOf([&] { ReadContainer(pointsOnly, length); }), Error::CorruptedContainer);
}

TEST_F(SavedFactory, RefusesSizesThatNoModelHas) {
  // Three numbers of 4 bytes precede the six doubles. The unit is at 12 and the last of the six at
  // 12 + 8 * 5 = 52.
  const u64 unit = 3 * 4;
  for (int place = 0; place < 6; ++place) {
    // A test for size <= 0 alone would let the last two pass: infinity is greater, and a
    // comparison with NaN is false.
    for (const double size : {0.0, -1.0, HUGE_VAL, std::nan("")}) {
      const u64 length = WriteContainer(1718);
      const u64 start = stream.GetLength() - length;
      engine.ModifyDataAt(start + unit + 8 * place, &size, 8);
      EXPECT_EQ(KeyOf([&] { ReadContainer(target, length); }), Error::CorruptedContainer) << place << ": " << size;
    }
  }
  EXPECT_EQ(target.container->GetModelSize(), 1e5);
}
