// Streams that are stored for tests, and loaded again.
#include "HyxQelStreamDebug.h"
#include "Talvex/Capture.h"
#include "Talvex/WithSetting.h"
#include "TemporaryFolder.h"
#include <gtest/gtest.h>

namespace {

struct StreamDumps : testing::Test {
  static int OpenFile(const std::string& path) { return HyxQelStreamDebug::OpenINCSTRFile(path.c_str()); }

  const TemporaryFolder folder;
  const WithSetting stored{&HyxSettings::QelStreamDebugSavePath, folder.path.c_str()};
  Capture trace{HyxQelOutput::GetOut()};
};

}

TEST_F(StreamDumps, OfAChainFitIntoOneFileAndADamagedOneIsRefused) {
  char bytes[] = "stream";
  for (int i = 1; i <= 3; ++i)
    EXPECT_EQ(HyxQelStreamDebug::SaveIncrementalStreamBufferAsINCSTR(bytes, sizeof bytes, i, 3), 0);
  const std::string path = folder.In("IncrementalSave.INCSTR"), good = folder.Read("IncrementalSave.INCSTR");
  EXPECT_EQ(good.size(), 8 + 3 * (8 + sizeof bytes));

  const auto withByte = [&](size_t place, char byte) {
    std::string bytes = good;
    bytes[place] = byte;
    return bytes;
  };
  constexpr size_t count = 0, firstLength = 8, highByte = 7;
  const std::pair<const char*, std::string> cases[] = {
      {"empty", ""},
      {"cut off", good.substr(0, good.size() - 1)},
      {"no streams", withByte(count, 0)},
      {"too many streams", withByte(count + highByte, 0x7F)},
      {"an empty stream", std::string(good).replace(firstLength, 8, 8, '\0')},
      {"a huge stream", withByte(firstLength + highByte, 0x7F)},
      {"a changed byte", withByte(good.size() - 1, good.back() ^ 1)}};
  for (const auto& [name, bytes] : cases) {
    std::ofstream(path, std::ios::binary) << bytes;
    EXPECT_EQ(OpenFile(path), 1) << name;
  }
  EXPECT_EQ(OpenFile(folder.In("missing.INCSTR")), 1);
}

TEST_F(StreamDumps, OfOrdinarySavesAreNumbered) {
  std::string bytes = "model";
  for (int i = 0; i < 2; ++i)
    EXPECT_EQ(HyxQelStreamDebug::SaveStandardStreamBufferAsNQel(bytes.data(), bytes.size()), 0);
  EXPECT_EQ(folder.Names(), (std::set<std::string>{"StandardSave1.NQel", "StandardSave2.NQel"}));
  EXPECT_EQ(folder.Read("StandardSave2.NQel"), bytes);
}
