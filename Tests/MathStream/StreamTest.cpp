/*
 * Checks the binary stream that models are stored in. A table of kinds pairs each way to write a
 * value with the read that must give it back, and several tests run through it: on intact bytes,
 * on cut ones, on changed ones and through files. Cause turns a raised error into a number, so
 * that a test can tell a stream error from another error or none. The remaining tests cover the
 * byte layout, nested headers, the moment at which a file is replaced, and what happens to a
 * stream after an error.
 */
#include "HyxGetFunctionAddress.h"
#include "HyxKept.h"
#include "HyxMathStream.h"
#include "HyxMathStreamError.h"
#include "HyxMathTransformation.h"
#include "HyxQelErrorLog.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamVersion.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxTime.h"
#include "HyxUnicodeString.h"
#include "HyxWobMeasure.h"
#include "Talvex/InNewProcess.h"
#include <atomic>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <functional>
#include <gtest/gtest.h>
#include <sstream>
#include <thread>
#include <unistd.h>

namespace {

typedef unsigned long long u64;
typedef std::function<void(HyxMathStreamImpl&)> Action;

constexpr unsigned noError = 0, otherError = ~0u;

// The cause of the stream error that the action raises; else noError or otherError.
unsigned Cause(const std::function<void()>& action) {
  // Errors are raised as pointers. The number is taken before Flush, after which the error isn't
  // used again. Exceptions of other types pass through and fail the test.
  try {
    action();
  } catch (HyxError* error) {
    const unsigned cause = error->IsAKindOf("HyxMathStreamError") ? error->GetId() : otherError;
    HyxError::Flush(error);
    return cause;
  }
  return noError;
}

// Raises a stream error when what a test has read is not right.
void Expect(bool isRight) {
  // A wrong value counts as damage, just like what the stream notices itself. The test that cuts
  // the data relies on this: it accepts no cause but damage and reading too far.
  if (!isRight) HyxMathStreamError::Raise(HyxMathStreamError::Damaged, "value of the test", 0);
}

// A stream together with its implementation, made from whatever arguments the implementation
// takes. The dot reaches the methods of HyxMathStream, the arrow those of the implementation.
struct Stream : HyxMathStream {
  Stream() : HyxMathStream(new HyxMathStreamImpl) {}
  template <class... T>
  explicit Stream(T&&... arguments) : HyxMathStream(new HyxMathStreamImpl(std::forward<T>(arguments)...)) {}
  HyxMathStreamImpl* operator->() const { return GetImpl(); }
};

// One entry of the table. The read must take exactly the bytes of the write, since ReadAll runs
// the entries one after another on the same stream; it raises an error through Expect when a value
// is wrong.
struct Kind {
  const char* name;
  Action write, read;
};

typedef HyxMathStreamImpl Impl;

template <class T>
Kind Single(const char* name, T given, void (Impl::*write)(T, const char*), void (Impl::*read)(T&, const char*)) {
  return {name, [=](auto& s) { (s.*write)(given, "label"); },
          [=](auto& s) {
            T value{};
            (s.*read)(value, "label");
            // Comparing bytes tells -0.0 from 0.0, which == would not.
            Expect(std::memcmp(&value, &given, sizeof(T)) == 0);
          }};
}

const Kind kinds[] = {
    Single<unsigned char>("UChar", 200, &Impl::WriteUChar, &Impl::ReadUChar),
    Single<short>("Short", -2, &Impl::WriteShort, &Impl::ReadShort),
    Single<unsigned short>("UShort", 65535, &Impl::WriteUShort, &Impl::ReadUShort),
    Single<int>("Long", -70000, &Impl::WriteLong, &Impl::ReadLong),
    Single<unsigned>("ULong", 4000000000, &Impl::WriteULong, &Impl::ReadULong),
    Single<u64>("ULONG64", ~0ull - 1, &Impl::WriteULONG64, &Impl::ReadULONG64),
    Single<float>("Float", 0.1f, &Impl::WriteFloat, &Impl::ReadFloat),
    Single<double>("Double", -0.0, &Impl::WriteDouble, &Impl::ReadDouble),
    {
        "Booleans",
        [](auto& s) {
          // A boolean takes one byte, so the number 2 written behind the three is read as a
          // fourth. Whatever isn't 0 comes back as 1.
          s.WriteBoolean(reinterpret_cast<const unsigned char*>("\0\1\2"), 3);
          s.WriteUChar(2);
        },
        [](auto& s) {
          unsigned char read[4];
          s.ReadBoolean(read, 4);
          Expect(read[0] == 0 && read[1] == 1 && read[2] == 1 && read[3] == 1);
        },
    },
    {
        "Point and vector",
        [](auto& s) {
          s.WritePoint({1, 2, 3});
          s.WriteVector({4, 5, 6});
        },
        [](auto& s) {
          HyxMathPoint point;
          HyxMathVector vector;
          s.ReadPoint(point);
          s.ReadVector(vector);
          Expect(point.x == 1 && point.z == 3 && vector.x == 4 && vector.z == 6);
        },
    },
    {
        "Doubles",
        [](auto& s) {
          s.WriteDouble(std::vector<double>{1, 2, 3}.data(), 3);
        },
        [](auto& s) {
          double read[3];
          s.ReadDouble(read[0]);   // single reads take what one array write gave
          s.ReadDouble(read + 1, 2);
          // A count below zero reads nothing, so the first number stays 1.
          s.ReadDouble(read, -1);
          Expect(read[0] == 1 && read[1] == 2 && read[2] == 3);
        },
    },
    {
        "String",
        [](auto& s) {
          s.WriteString("text");
          s.WriteString("");
          s.WriteString(nullptr);
        },
        [](auto& s) {
          std::string read;
          Expect(s.ReadString(read) && read == "text");
          Expect(s.ReadString(read) && read.empty());
          // A null text is kept apart from an empty one: both leave the string empty, but only the
          // null one is answered with false.
          Expect(!s.ReadString(read) && read.empty());
        },
    },
    {
        "Unicode",
        [](auto& s) { s.WriteUnicode("h\xC3\xB6he \x92"); },
        [](auto& s) {
          HyxUnicodeString read;
          s.ReadUnicode(read);
          Expect(read == "h\xC3\xB6he \x92");
        },
    },
    {
        "Uuid",
        [](auto& s) { s.WriteHyxUuid(HyxUuid()); },
        [](auto& s) {
          // The variable starts with a new id, so a read that leaves it alone is noticed.
          HyxUuid read = HyxUuid::Create();
          s.ReadHyxUuid(read);
          Expect(read.IsNull());
        },
    },
    {
        "Transformation",
        [](auto& s) { s.WriteTransformation(HyxMathTransformation(HyxMathPoint(1, 2, 3), -2)); },
        [](auto& s) {
          HyxMathTransformation read;
          s.ReadTransformation(read);
          HyxMathPoint centre;
          double ratio = 0;
          Expect(read.IsScaling(centre, ratio) && ratio == -2 && centre.DistanceTo({1, 2, 3}) < 1e-12);
        },
    },
    {
        "Packed numbers",
        [](auto& s) {
          // A byte holds seven bits of the number, so 127 is the last value that fits into one
          // byte and 128 the first that needs two.
          s.WriteULong_Scalable(std::vector<unsigned>{0, 127, 128, ~0u}.data(), 4);
        },
        [](auto& s) {
          unsigned read[4];
          s.ReadULong_Scalable(read, 4);
          Expect(read[0] == 0 && read[1] == 127 && read[2] == 128 && read[3] == ~0u);
        },
    },
    {
        "Differences of tags",
        [](auto& s) {
          s.WriteTagDifferenceAsHyxULONG64_Scalable(100, 97);
          s.WriteTagDifferenceAsHyxULONG64_Scalable(100, 105);
          // The tags are unsigned, but their difference has a sign and can exceed 32 bits: 0 -
          // 4294967295 comes back as -4294967295.
          s.WriteTagDifferenceAsHyxULONG64_Scalable(0, ~0u);
        },
        [](auto& s) {
          long long read[3];
          s.ReadLONG64_Scalable(read, 3);
          Expect(read[0] == 3 && read[1] == -5 && read[2] == -4294967295LL);
        },
    },
    {
        "Filled later",
        [](auto& s) {
          const u64 first = s.OpenWriteULong();
          const u64 second = s.OpenWriteULong();
          // Places that were left open can be filled in any order and more than once. The last
          // value counts, so the first place ends with 3.
          s.CloseWriteULong(first, 1);
          s.CloseWriteULong(second, 2);
          s.CloseWriteULong(first, 3);
        },
        [](auto& s) {
          unsigned read[2];
          s.OpenCloseReadULong(read[0]);
          s.OpenCloseReadULong(read[1]);
          Expect(read[0] == 3 && read[1] == 2);
        },
    },
    {
        "Stream header",
        [](auto& s) {
          // Opening a header gives a position and a level, and both must be handed to the close
          // that belongs to it. When reading, the position is the end of the record, which lets
          // the close jump over what wasn't read.
          u64 outer, inner;
          unsigned short outerLevel, innerLevel;
          s.OpenWriteStreamHeader(outer, outerLevel);
          s.WriteUnicode("outer");
          s.OpenWriteStreamHeader(inner, innerLevel);
          s.WriteDouble(5);
          s.CloseWriteStreamHeader(inner, innerLevel);
          s.WriteLong(7);
          s.CloseWriteStreamHeader(outer, outerLevel);
        },
        [](auto& s) {
          u64 outer, inner;
          unsigned short outerLevel, innerLevel;
          HyxUnicodeString text;
          int last = 0;
          s.OpenReadStreamHeader(outer, outerLevel);
          s.ReadUnicode(text);
          s.OpenReadStreamHeader(inner, innerLevel);
          s.CloseReadStreamHeader(inner, innerLevel);   // leaves the number out
          s.ReadLong(last);
          Expect(innerLevel == outerLevel + 1 && text == "outer" && last == 7 && s.ThrowOnReadingTooFar(outer) == 0);
          s.CloseReadStreamHeader(outer, outerLevel);
        },
    },
    {
        "Object records",
        [](auto& s) {
          HyxQelHeaderObjectStream container, object;
          container.type = 1;
          object.flags = HyxQelHeaderObjectStream::HasTag | HyxQelHeaderObjectStream::HasColour;
          object.type = 44;
          object.tag = 12;
          object.redGreen = 0x5A;
          object.extended.bits = HyxQelHeaderExtraBits::Persistent;
          u64 outer, inner;
          // The order matters: the container's header, the objects in it, the close of that part,
          // then the container's own data and the final close.
          s.OpenWriteObjectHeader(container, outer);
          s.OpenWriteObjectHeader(object, inner);
          s.WriteDouble(5);
          s.CloseWriteHeaderData(inner);
          s.CloseWriteHeaderContainer(outer);
          s.WriteLong(7);
          s.CloseWriteHeaderDataContainer(outer);
        },
        [](auto& s) {
          const u64 start = s.GetReadPosition();
          HyxQelHeaderObjectStream header;
          u64 end, first, firstEnd, objectEnd, none;
          Expect(s.ReadHeaderObjectAt(start, 0, header, end, first, firstEnd) == 1 && header.type == 1);
          // The object lies directly in the container and holds no other, so the answer is 0, and
          // its own end must be the one the container gave for its first object.
          Expect(s.ReadHeaderObjectAt(first, 0, header, objectEnd, none, none) == 0 && objectEnd == firstEnd);
          Expect(header.flags == 0x0B && header.type == 44 && header.tag == 12);
          Expect(header.redGreen == 0x5A && header.extended.bits == 4 && header.reserved[0] == 8);
          short type;
          u64 length;
          unsigned tag;
          int own;
          // This goes straight to the container's own data behind the objects: four bytes that
          // hold the 7, with the end of the record right after them.
          s.PositionHeaderObjectAt(start, type, length, tag);
          s.ReadLong(own);
          Expect(type == 1 && length == 4 && own == 7 && s.GetReadPosition() == end);
        },
    },
    {
        "Attribute record",
        [](auto& s) {
          u64 position;
          // The length is given as 0 here and filled in by the close. Reading finds 4, the size of
          // the one number inside.
          s.OpenWriteAttrHeader({3, 9, 0}, position);
          s.WriteLong(7);
          s.CloseWriteAttrHeader(position);
        },
        [](auto& s) {
          HyxQelAttrHeaderStream header;
          u64 end;
          s.OpenReadAttrHeader(header, end);
          Expect(header.number == 3 && header.kind == 9 && header.length == 4);
          s.CloseReadAttrHeader(end);
        },
    },
    {
        "Checksum",
        [](auto& s) {
          u64 start, sum;
          s.OpenBufferCheckForWrite(start);
          s.WriteString("checked text");
          s.CloseBufferCheckForWrite(start, sum);
        },
        [](auto& s) {
          u64 sum;
          // The check wants the end of the checked bytes: 8 for the sum itself, 4 for the count of
          // the string and 12 for its letters. It moves only past the sum, so the other 16 are
          // skipped by hand.
          s.BufferCheckForRead(s.GetReadPosition() + 8 + 4 + 12, sum);
          s.Advance(4 + 12);
        },
    },
    {
        "Configuration",
        [](auto& s) { s.WriteConfig(HyxKept<HyxSoftwareConfiguration>(GetQelSoftwareConfiguration(5200)).get()); },
        [](auto& s) {
          // This configuration is only there to be filled: its level and its being closed come
          // from the stream.
          const HyxKept<HyxSoftwareConfiguration> read(HyxCreateSoftwareConfiguration(HyxRulesToRead));
          s.ReadConfig(read.get(), 0);
          Expect(read->GetLevel() == 5200 && !read->IsOpen());
        },
    },
};

// Writing and reading go through the table in the same order, so each read starts where its own
// write did.
void WriteAll(HyxMathStreamImpl& stream) {
  for (const Kind& kind : kinds) kind.write(stream);
}
void ReadAll(HyxMathStreamImpl& stream) {
  for (const Kind& kind : kinds) kind.read(stream);
}

}

TEST(Stream, ReadsBackWhatWasWritten) {
  Stream stream;
  for (const Kind& kind : kinds) {
    SCOPED_TRACE(kind.name);
    kind.write(*stream.GetImpl());
    EXPECT_EQ(Cause([&] { kind.read(*stream.GetImpl()); }), noError);
    // Being at the end shows that the read took all the bytes of its kind; with fewer, the next
    // kind would start in the wrong place.
    EXPECT_TRUE(stream->IsAtEnd());
  }
}

// Files are kept for years: their bytes don't follow the machine or the code.
TEST(Stream, KeepsItsByteLayout) {
  Stream stream;
  u64 position;
  unsigned short level;
  stream->SetSingleStreamControl({1718, HyxQelStreamControl::CompactKnotVectors});
  stream.OpenWriteStreamHeader(position, level);
  stream.WriteShort(-2);
  stream.WriteString("ab");
  // 300 is 2 * 128 + 44. The low seven bits come first, with the top bit set because more follows:
  // 0xAC, then 0x02.
  stream.WriteULong_Scalable(std::vector<unsigned>{300}.data(), 1);
  // The difference is -5. The sign goes into the lowest bit, so that small negative numbers stay
  // short: 2 * 5 - 1 = 9, one byte.
  stream.WriteTagDifferenceAsHyxULONG64_Scalable(100, 105);
  stream.CloseWriteStreamHeader(position, level);
  // Numbers start with their lowest byte: 1718 is 0x06B6, stored as B6 06 0 0. The second byte,
  // 0x17, begins the length of all that follows the first nine bytes: 4 + 8 + 2 + 4 + 2 + 2 + 1 =
  // 23. The string ab has the count 3, one more than its letters. The size of 32 must be given,
  // since the text holds zero bytes.
  const std::string expected("\xA1\x17\0\0\0\0\0\0\0"
                             "\xB6\x06\0\0"
                             "\0\x10\0\0\0\0\0\0"
                             "\xFE\xFF"
                             "\x03\0\0\0"
                             "ab"
                             "\xAC\x02"
                             "\x09",
                             32);
  u64 length;
  const char* bytes = static_cast<const char*>(stream->GetBuffer(length));
  EXPECT_EQ(std::string(bytes, length), expected);

  u64 start, sum;
  stream->OpenBufferCheckForWrite(start);
  stream->WriteText("checksum of 20 bytes");
  stream->CloseBufferCheckForWrite(start, sum);
  // The fixed sum pins the algorithm: with another one, the sums in files already stored would no
  // longer match.
  EXPECT_EQ(sum, 0x1F67D2F58E94AF12ull);
}

TEST(Stream, ChecksTheHeadOfARecordToo) {
  Stream stream;
  u64 position, start, sum, end;
  unsigned short level;
  stream->OpenWriteStreamHeader(position, level);
  stream->WriteText("head");
  stream->EndHeadForWrite();
  stream->WriteText("outside");
  stream->OpenBufferCheckForWrite(start);
  stream->WriteText("checked");
  stream->CloseBufferCheckForWrite(start, sum);
  stream->CloseWriteStreamHeader(position, level);

  // Reading has to mark the end of the head at the same place as writing did, because the check
  // covers the head as well as the bytes behind the sum.
  const auto read = [&] {
    stream->Reset();
    stream->OpenReadStreamHeader(end, level);
    stream->Advance(4);
    stream->EndHeadForRead();
    stream->Advance(7);
    stream->BufferCheckForRead(end, sum);
  };
  EXPECT_EQ(Cause(read), noError);
  // The header takes 9 bytes and the head 4, so the seven bytes of the word outside lie at 13 to
  // 19. A change there goes unnoticed; one in the head, in the sum or in the checked text must be
  // found.
  const u64 headStart = 9, outsideStart = headStart + 4;
  for (u64 place = headStart; place < stream->GetLength(); ++place) {
    unsigned char byte;
    stream->ReadDataAt(place, &byte, 1);
    const unsigned char changed = byte ^ 1;
    stream->ModifyDataAt(place, &changed, 1);
    const bool isOutside = place >= outsideStart && place < outsideStart + 7;
    EXPECT_EQ(Cause(read), isOutside ? noError : unsigned{HyxMathStreamError::Damaged}) << place;
    // The byte is put back, so that each round tests a single change.
    stream->ModifyDataAt(place, &byte, 1);
  }
}

TEST(Stream, RefusesDamagedData) {
  Stream good;
  WriteAll(*good.GetImpl());
  std::string bytes(good.GetLength(), '\0');
  u64 copied;
  good.GetMemoryCopy(bytes.size(), bytes.data(), copied);

  // Every length short of the whole is tried, so the cut falls inside each value once. No cut may
  // pass as good data or raise another kind of error.
  for (size_t length = 0; length < bytes.size(); ++length) {
    std::string cut = bytes.substr(0, length);
    Stream stream(cut.data(), length);
    const unsigned cause = Cause([&] { ReadAll(*stream.GetImpl()); });
    EXPECT_TRUE(cause == HyxMathStreamError::ReadTooFar || cause == HyxMathStreamError::Damaged) << "cut at " << length;
  }
  // A changed byte may pass as another value, but each kind is read on its own, so that every length and count gets its
  // turn.
  for (const Kind& kind : kinds) {
    Stream one;
    kind.write(*one.GetImpl());
    for (u64 position = 0; position < one.GetLength(); ++position) {
      unsigned char former;
      one->ReadDataAt(position, &former, 1);
      // The values are the smallest, the largest and one with all bits but the top one, which
      // makes counts and lengths vanish or grow huge.
      for (const unsigned char changed : {0x00, 0x7F, 0xFF}) {
        one->ModifyDataAt(position, &changed, 1);
        one.Reset();
        // No error at all is accepted as well, since a changed number may still be a valid one.
        EXPECT_NE(Cause([&] { kind.read(*one.GetImpl()); }), otherError) << kind.name << " at " << position;
      }
      one->ModifyDataAt(position, &former, 1);
    }
  }
}

TEST(Stream, RefusesCountsAndPositionsBeyondItsEnd) {
  Stream stream;
  stream.WriteULONG64(~0ull);
  EXPECT_EQ(Cause([&] { stream.CheckCount(~0ull, 8); }), HyxMathStreamError::Damaged);
  EXPECT_EQ(Cause([&] { stream.CheckCount(1, 8); }), noError);
  // The stream holds 8 bytes, so the count must be refused before anything is stored: the target
  // is null.
  EXPECT_EQ(Cause([&] { stream.ReadUChar(nullptr, 1ll << 32); }), HyxMathStreamError::ReadTooFar);
  EXPECT_EQ(Cause([&] { stream->SetReadPosition(9); }), HyxMathStreamError::ReadTooFar);
  EXPECT_EQ(Cause([&] { stream.Advance(~0ull); }), HyxMathStreamError::ReadTooFar);
  // The place must lie wholly inside: four bytes from 5 on would end at 9, one beyond the end.
  EXPECT_EQ(Cause([&] { stream.CloseWriteULong(5, 1); }), HyxMathStreamError::ReadTooFar);
  EXPECT_EQ(Cause([] { Stream(u64(0), HyxQelStreamWrite).Reset(); }), HyxMathStreamError::WriteOnly);
  // A stream without an implementation raises an error too, but not a stream error.
  EXPECT_EQ(Cause([] { HyxMathStream().WriteLong(1); }), otherError);
}

TEST(Stream, CarriesOneControlInItsOutermostHeader) {
  const auto write = [](HyxMathStream& stream, const std::function<void()>& content) {
    u64 position;
    unsigned short level;
    stream.OpenWriteStreamHeader(position, level);
    content();
    stream.CloseWriteStreamHeader(position, level);
  };
  Stream part, whole;
  part->SetSingleStreamControl({1700, HyxQelStreamControl::CompactKnotVectors});
  write(part, [&] { write(part, [] {}); });
  whole->BootSingleVersion();
  // The part brings its own header with its own control, which must hold inside that header only.
  write(whole, [&] { part->WriteWithStreamHeader(*whole.GetImpl()); });

  Stream read;
  // The bytes move to a stream on which no control was set, so what it reports below has to come
  // from the data.
  read->WriteStream(*whole.GetImpl());
  u64 end, partEnd, innerEnd;
  unsigned short level, partLevel, innerLevel;
  read.OpenReadStreamHeader(end, level);
  EXPECT_EQ(read.GetVersionNumber(), HyxQelStreamVersionOfNQelSaved());
  read.OpenReadStreamHeader(partEnd, partLevel);
  read.OpenReadStreamHeader(innerEnd, innerLevel);
  HyxQelStreamControl control;
  // The inner header is open here and the control of the part around it still applies: version
  // 1700.
  EXPECT_TRUE(read->IsSingleStreamControl(&control));
  EXPECT_EQ(control.version, 1700);
  EXPECT_EQ(read->GetStrControl().flags, HyxQelStreamControl::CompactKnotVectors);
  read.CloseReadStreamHeader(partEnd, partLevel);   // the inner one is left open, as after an error
  EXPECT_EQ(read.GetVersionNumber(), HyxQelStreamVersionOfNQelSaved());
  EXPECT_EQ(read->GetStrControl().flags, 0u);
}

TEST(Stream, EndsHeadersThatAnErrorLeftOpen) {
  Stream stream;
  u64 outer, inner;
  unsigned short outerLevel, innerLevel;
  stream.OpenWriteStreamHeader(outer, outerLevel);
  stream.OpenWriteStreamHeader(inner, innerLevel);
  stream.WriteLong(1);
  // Closing the outer header by its level also ends the inner one. Nothing follows, so both
  // records end where the stream does, as the reads below find.
  stream.CloseWriteStreamHeader(outer, outerLevel);
  stream.OpenReadStreamHeader(outer, outerLevel);
  stream.OpenReadStreamHeader(inner, innerLevel);
  EXPECT_EQ(inner, stream.GetLength());
  EXPECT_EQ(outer, stream.GetLength());
}

// Gives each test a folder of its own with a file that says old, by which a test sees whether a
// save has replaced it.
class StreamFile : public testing::Test {
protected:
  void SetUp() override {
    std::filesystem::create_directory(folder);
    std::ofstream(path) << "old";
  }
  void TearDown() override { std::filesystem::remove_all(folder); }
  std::string Content() const {
    std::ostringstream content;
    content << std::ifstream(path).rdbuf();
    return content.str();
  }

  // The process number keeps test programs that run at the same time out of each other's folder.
  // The path below is built from this member, so this one must stay declared first.
  const std::string folder = testing::TempDir() + "HyxStream" + std::to_string(getpid());
  const std::string path = folder + "/model";
};

TEST_F(StreamFile, TakesTheBytesOfWholeRecords) {
  std::filesystem::permissions(path, std::filesystem::perms(0640));
  {
    Stream stream(path.c_str(), HyxQelStreamWrite);
    const u64 count = stream.OpenWriteULong();
    u64 position;
    unsigned short level;
    stream.OpenWriteStreamHeader(position, level);
    // An open record keeps the file as it was. Only closing the outermost header saves, and then
    // the file has the full length of the stream.
    EXPECT_EQ(Content(), "old");
    WriteAll(*stream.GetImpl());
    stream.CloseWriteStreamHeader(position, level);
    EXPECT_EQ(Content().size(), stream.GetLength());
    stream.CloseWriteULong(count, 1);   // behind the save: the stream's end saves again
  }
  // The save replaces the content, but the permissions set at the start must survive it.
  EXPECT_EQ(std::filesystem::status(path).permissions(), std::filesystem::perms(0640));

  std::ifstream input(path);
  // The same file is read by its path and through an input stream; both have to give the same
  // values.
  for (auto* read : {new HyxMathStreamImpl(path.c_str(), HyxQelStreamRead), new HyxMathStreamImpl(input)}) {
    HyxMathStream stream(read);
    u64 end;
    unsigned short level;
    unsigned count;
    stream.OpenCloseReadULong(count);
    EXPECT_EQ(count, 1u);
    stream.OpenReadStreamHeader(end, level);
    EXPECT_EQ(Cause([&] { ReadAll(*read); }), noError);
    EXPECT_EQ(stream.GetCurrentPosition(), end);
  }
}

TEST_F(StreamFile, StaysWholeWhenASaveFails) {
  u64 position;
  unsigned short level;
  // The stream is a temporary and ends with this statement while its record is still open. Its end
  // must not save half a record over the old file.
  Stream(path.c_str(), HyxQelStreamWrite).OpenWriteStreamHeader(position, level);   // a record that an error cut short
  EXPECT_EQ(Content(), "old");

  Stream stream((folder + "/absent/model").c_str(), HyxQelStreamWrite);
  stream->WriteText("new");
  EXPECT_EQ(Cause([&] { stream->CloseWriteEndOfFile(); }), HyxMathStreamError::File);

  // A stream that has failed doesn't pretend to store what comes later.
  Stream failed(path.c_str(), HyxQelStreamWrite);
  failed->OpenWriteStreamHeader(position, level);
  // After Discard the stream counts as failed: closing the record raises an error instead of
  // saving, and the old file stays.
  failed->Discard();
  EXPECT_EQ(Cause([&] { failed->CloseWriteStreamHeader(position, level); }), HyxMathStreamError::File);
  EXPECT_EQ(Content(), "old");

  EXPECT_EQ(Cause([&] { Stream((folder + "/absent").c_str(), HyxQelStreamRead); }), HyxMathStreamError::File);
  // A folder can't be read as a file; this has to be an error, not an empty model.
  EXPECT_EQ(Cause([&] { Stream(folder.c_str(), HyxQelStreamRead); }), HyxMathStreamError::File);
  std::ifstream absent(folder + "/absent");
  EXPECT_EQ(Cause([&] { Stream stream(absent); }), HyxMathStreamError::File);
}

TEST_F(StreamFile, IsNotSavedIntoWhileItIsOpenToRead) {
  Stream stream(path.c_str(), HyxQelStreamRead);
  u64 position;
  unsigned short level;
  // Writing is refused as soon as a record is opened, before any byte of the file could change.
  EXPECT_EQ(Cause([&] { stream->OpenWriteStreamHeader(position, level); }), HyxMathStreamError::ReadOnly);
  EXPECT_EQ(Cause([&] { stream->CloseWriteEndOfFile(); }), HyxMathStreamError::ReadOnly);
}

// A viewer may load a model again and again while somebody works on it.
TEST_F(StreamFile, IsReadWholeWhileSomebodySavesIt) {
  const std::string shortModel = "short", longModel(5000, 'x');
  std::ofstream(path) << shortModel;
  std::atomic<bool> isOver = false;
  std::thread user([&] {
    for (bool isLong = true; !isOver; isLong = !isLong) {
      // The temporary output closes at the end of this statement, so the file is complete before
      // it is renamed. The rename replaces the model in one step. A reader that took the length
      // from one file and the bytes from the other would get neither text.
      std::ofstream(path + ".new") << (isLong ? longModel : shortModel);
      std::filesystem::rename(path + ".new", path);
    }
  });
  int broken = 0;
  for (int i = 0; i < 3000; ++i) {
    const unsigned cause = Cause([&] {
      const Stream stream(path.c_str(), HyxQelStreamRead);
      u64 length;
      const char* const bytes = static_cast<const char*>(stream->GetBuffer(length));
      const std::string text(bytes, length);
      broken += text != shortModel && text != longModel;
    });
    // Failures are counted and compared only after the thread has been joined, so nothing leaves
    // the test while it still runs.
    broken += cause != noError;
  }
  isOver = true;
  user.join();
  EXPECT_EQ(broken, 0);
}

TEST(Stream, GivesAnOutputStreamWhatWasAdded) {
  std::ostringstream output;
  {
    Stream stream(output, u64(0));
    stream->WriteText("one ");
    stream->CloseWriteEndOfFile();
    EXPECT_EQ(output.str(), "one ");
    // Bytes that were already handed to the output can't be changed any more.
    EXPECT_EQ(Cause([&] { stream->ModifyDataAt(0, "two", 3); }), HyxMathStreamError::InvalidValue);
    stream->WriteText("two");
  }
  // The second text was never sent by a call: the stream's destructor did it.
  EXPECT_EQ(output.str(), "one two");

  // On Linux every write to this device fails as if the disk were full.
  std::ofstream full("/dev/full");
  full.exceptions(std::ios::badbit);   // which the stream's end must not let through
  Stream stream(full, u64(0));
  stream->WriteText("lost");
  EXPECT_EQ(Cause([&] { stream->CloseWriteEndOfFile(); }), HyxMathStreamError::File);
  // This leaves bytes for the destructor to send, which fails again. An exception that escaped
  // from there would end the whole program.
  stream->WriteText("lost");
}

// The library that defines the objects stores them; this one keeps their addresses.
struct ObjectStore : HyxOGM_STREAM {
  unsigned char IsReportingActive() override { return 0; }
  unsigned char GetVersionNumber(const HyxUnicodeString&, int&) override { return 0; }
  unsigned char GetVersionString(const int&, HyxUnicodeString&) override { return 0; }
  int PublishMeasure(int, const char*, const HyxUnicodeString&, void*, const HyxWobMeasureNode&) override { return 0; }
  void ExtendByAttribute(int, const HyxUnicodeString&, HyxechAttribute*&) override {}
  int WritePackedObjects(void* packed, HyxMathStream& stream, int) override {
    const auto& objects = *static_cast<std::vector<void*>*>(packed);
    stream.WriteLong(static_cast<int>(objects.size()));
    // An address means something only within this process, which is enough here, as the same test
    // reads it back.
    for (void* object : objects) stream.WriteULONG64(reinterpret_cast<uintptr_t>(object));
    return 0;
  }
  int ReadPackedObjects(HyxMathStream& stream, void*& packed, int expectedCount) override {
    int count;
    stream.ReadLong(count);
    EXPECT_EQ(count, expectedCount);
    auto* objects = new std::vector<void*>;
    for (int i = 0; i < count; ++i) {
      u64 address;
      stream.ReadULONG64(address);
      objects->push_back(reinterpret_cast<void*>(address));
    }
    packed = objects;
    return 0;
  }
};

TEST(Stream, KeepsListsOfObjectsInOrder) {
  // The objects are never used as such. Two different addresses are all the test needs, so plain
  // numbers lend theirs.
  int places[2];
  HyxIQelObject* const a = reinterpret_cast<HyxIQelObject*>(&places[0]);
  HyxIQelObject* const b = reinterpret_cast<HyxIQelObject*>(&places[1]);
  typedef std::vector<HyxIQelObject*> List;

  typedef HyxOGM_STREAM* (*Creator)();
  const auto offer = [](Creator creator) {
    HyxDeclareFunction("HyxTalvex", "HyxWobMeasure_CREATOR", reinterpret_cast<LibraryFunction>(creator));
  };
  Stream stream;
  InNewProcess({}, [&] {   // since a library that was found is kept
    offer([]() -> HyxOGM_STREAM* { return nullptr; });
    // Without a library that stores objects the write is refused, and the length of 0 shows that
    // it was refused before the first byte.
    EXPECT_EQ(Cause([&] { stream.WriteGeometryKb(&a, 1); }), HyxMathStreamError::InvalidValue);
    EXPECT_EQ(stream.GetLength(), 0u);
  });
  offer([]() -> HyxOGM_STREAM* {
    static ObjectStore store;
    return &store;
  });
  for (const List& list : {List{}, List{nullptr, nullptr}, List{a, b}, List{nullptr, b, nullptr, a}}) {
    stream.WriteGeometryKb(list.data(), static_cast<int>(list.size()));
    // The list starts full of a, so null entries have to be written by the read and not merely
    // left out.
    List read(list.size(), a);
    stream.ReadGeometryKb(read.data(), static_cast<int>(read.size()));
    EXPECT_EQ(read, list);
  }
  offer(nullptr);
}

TEST(StreamVersion, HasAOneByteCode) {
  // With a size of 0 the function only answers how many versions there are; the second call fills
  // the list.
  std::vector<int> versions(HyxQelStreamVersionsAvailable(0, nullptr));
  const int count = static_cast<int>(versions.size());
  HyxQelStreamVersionsAvailable(count, versions.data());
  for (const int version : versions)
    EXPECT_EQ(HyxQelStreamVersionNative_atoi(HyxQelStreamVersionNative_itoa(version)), version);
  EXPECT_EQ(HyxQelStreamVersionNative_itoa(1718), 46);
  EXPECT_EQ(HyxQelStreamVersionNative_itoa(6666), 255);
  // A version that isn't in the list gets code 0, and a code that belongs to none, such as the
  // number of versions, gives 999.
  EXPECT_EQ(HyxQelStreamVersionNative_itoa(1719), 0);
  EXPECT_EQ(HyxQelStreamVersionNative_atoi(static_cast<unsigned char>(count)), 999);
}

TEST(StreamErrorLog, KeepsTheTextsOfOneOperation) {
  const auto fail = [] { Cause([] { HyxMathStreamError::Raise(HyxMathStreamError::Damaged, "knot vector", 12); }); };
  std::ostringstream text;
  HyxQelOutput output(&text);
  HyxQelErrorLog::Open();
  fail();
  // This pair lies inside the first one, so it neither empties the log nor ends its recording.
  HyxQelErrorLog::Open();
  HyxQelErrorLog::Close();
  HyxQelErrorLog::Close();
  // No operation is open any more, so this error isn't kept. The text of the first stays readable
  // until the next Open, which empties the log.
  fail();
  HyxQelErrorLog::Get()->Print(output);
  EXPECT_EQ(text.str(), "Damaged data: knot vector, at byte 12\n");
  HyxQelErrorLog::Open();
  EXPECT_TRUE(HyxQelErrorLog::Get()->IsEmpty());
  HyxQelErrorLog::Close();
}
