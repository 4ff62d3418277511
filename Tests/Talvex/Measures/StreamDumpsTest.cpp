// Streams that are stored for tests, and loaded again.
#include "HyxQelDebug.h"
#include "HyxQelStream.h"
#include "HyxQelStreamDebug.h"
#include "Talvex/Capture.h"
#include "Talvex/Model.h"
#include "Talvex/WithSetting.h"
#include "TemporaryFolder.h"
#include <gtest/gtest.h>
#include <regex>

namespace {

// Copies the buffer of the stream, so the text stays valid and can be changed without touching the
// stream.
std::string BytesOf(const HyxQelStream& stream) {
  unsigned long long length;
  const void* const bytes = stream.GetImpl()->GetBuffer(length);
  return {static_cast<const char*>(bytes), length};
}

struct StreamDumps : testing::Test {
  // Saves a factory three times, with one more point each time.
  void SaveChain() {
    // One model serves all three saves, so the streams build on each other and count as a chain
    // only together and in this order.
    Model model;
    for (HyxQelStream& stream : chain) {
      model.Point();
      HyxQelDebug::QelIncrementalSaveContainer(model.factory, stream, HyxQelDebug::DefaultVersion);
    }
  }
  static int OpenFile(const std::string& path) { return HyxQelStreamDebug::OpenINCSTRFile(path.c_str()); }

  HyxQelStream chain[3];
  const TemporaryFolder folder;
  // The setting points into the path of the folder, which is therefore declared before it and
  // destroyed after it.
  const WithSetting stored{&HyxSettings::QelStreamDebugSavePath, folder.path.c_str()};
  Capture trace{HyxQelOutput::GetOut()};
};

}

TEST_F(StreamDumps, OfAChainAreLoadedAndSavedAsOneModel) {
  SaveChain();
  HyxQelStreamDebug tools;
  for (HyxQelStream& stream : chain) EXPECT_EQ(tools.AppendIncrementalStreamBuffer(&stream), 0);
  EXPECT_EQ(tools.ReadIncrementalStreamBuffer(), 0);
  EXPECT_EQ(tools.WriteIncrementalStreamBuffer(folder.path.c_str()), 0);
  EXPECT_EQ(tools.WriteIncrementalStreamBuffer(folder.path.c_str()), 1);   // closed by now
  HyxGeoFactory* loaded;
  // The file of the last increment must hold the whole model, with the points of the two streams
  // before it.
  HyxQelDebug::Load(folder.In("Increment_3.NQel").c_str(), loaded, 0, nullptr);
  ASSERT_TRUE(loaded);
  EXPECT_EQ(HyxQelContainer::GetContainer(loaded, HyxQelImplicit)->GetObjectsCount(), 3u);
  HyxCloseQelContainer(loaded);
}

TEST_F(StreamDumps, OfAChainFitIntoOneFileAndADamagedOneIsRefused) {
  SaveChain();
  // The file begins with 8 bytes for the number of streams. Each stream adds 8 bytes for its
  // length and then its content.
  size_t size = 8;
  for (int i = 0; i < 3; ++i) {
    std::string bytes = BytesOf(chain[i]);
    size += 8 + bytes.size();
    EXPECT_EQ(HyxQelStreamDebug::SaveIncrementalStreamBufferAsINCSTR(bytes.data(), int(bytes.size()), i + 1, 3), 0);
  }
  const std::string path = folder.In("IncrementalSave.INCSTR"), good = folder.Read("IncrementalSave.INCSTR");
  EXPECT_EQ(good.size(), size);
  EXPECT_EQ(OpenFile(path), 0);

  const auto withByte = [&](size_t place, char byte) {
    std::string bytes = good;
    bytes[place] = byte;
    return bytes;
  };
  // Places in the file: the count at 0, the length of the first stream at 8. The lowest byte comes
  // first, so the highest of a number is 7 further on, and 0x7F there makes it huge but not
  // negative.
  constexpr size_t count = 0, firstLength = 8, highByte = 7;
  // Each case spoils one thing. The last flips a single bit of the content, so count and lengths
  // still fit and only a check of the bytes themselves can notice it.
  const std::pair<const char*, std::string> cases[] = {
      {"empty", ""},
      {"cut off", good.substr(0, good.size() - 1)},
      {"no streams", withByte(count, 0)},
      {"too many streams", withByte(count + highByte, 0x7F)},
      {"an empty stream", std::string(good).replace(firstLength, 8, 8, '\0')},
      {"a huge stream", withByte(firstLength + highByte, 0x7F)},
      {"a changed byte", withByte(good.size() - 1, good.back() ^ 1)}};
  for (const auto& [name, bytes] : cases) {
    // The stream is a temporary, so the file is written and closed before it is opened below.
    std::ofstream(path, std::ios::binary) << bytes;
    EXPECT_EQ(OpenFile(path), 1) << name;
  }
  EXPECT_EQ(OpenFile(folder.In("missing.INCSTR")), 1);
}

TEST_F(StreamDumps, OfOrdinarySavesAreNumbered) {
  std::string bytes = "model";
  for (int i = 0; i < 2; ++i)
    EXPECT_EQ(HyxQelStreamDebug::SaveStandardStreamBufferAsNQel(bytes.data(), bytes.size()), 0);
  // Two saves with equal content must give two files, not overwrite one.
  EXPECT_EQ(folder.Names().size(), 2u);
  for (const std::string& name : folder.Names()) {
    EXPECT_TRUE(std::regex_match(name, std::regex("StandardSave[0-9]+\\.NQel"))) << name;
    EXPECT_EQ(folder.Read(name), bytes);
  }
}
