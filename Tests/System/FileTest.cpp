#include "HyxFile.h"
#include "TemporaryFolder.h"
#include <gtest/gtest.h>
#include <sys/stat.h>

namespace {

class Files : public testing::Test {
protected:
  std::string In(const std::string& path) const { return _temporary.In(path); }
  void Write(const std::string& path, const char* text = "") const {
    std::filesystem::create_directories(std::filesystem::path(In(path)).parent_path());
    std::fputs(text, HyxFOpen(In(path).c_str(), "w").get());
  }

  const TemporaryFolder _temporary;
  const std::string _folder = _temporary.path;
};

std::vector<std::string> Walk(HyxSysRTVWalker walker) {
  std::vector<std::string> files;
  while (const char* file = walker.Next()) files.push_back(file);
  return files;
}

}

// In a shared folder somebody may have put a link under a name that we are about to write.
TEST_F(Files, AmongThoseOfOthersAreNoLinksAndNoPipes) {
  Write("precious", "kept");
  std::filesystem::create_symlink(In("precious"), In("link"));
  std::filesystem::create_hard_link(In("precious"), In("second name"));
  ASSERT_EQ(mkfifo(In("pipe").c_str(), 0600), 0);
  for (const char* trap : {"link", "second name", "pipe"}) {
    for (const char* mode : {"w", "a"}) EXPECT_FALSE(HyxFOpenAmongOthers(In(trap).c_str(), mode)) << trap;
  }
  EXPECT_EQ(_temporary.Read("precious"), "kept");

  for (const char* mode : {"w", "a", "w", "a"}) std::fputs(mode, HyxFOpenAmongOthers(In("own").c_str(), mode).get());
  EXPECT_EQ(_temporary.Read("own"), "wa");
}

TEST_F(Files, AreMadeAndReadByPathsOfEitherKind) {
  const std::string folder = In("new");
  const std::string path = _folder + "\\new\\lines.txt";
  EXPECT_EQ(_HyxCreateDirectory(folder.c_str()), 0);
  EXPECT_EQ(_HyxCreateDirectory(folder.c_str()), 0);
  EXPECT_NE(_HyxCreateDirectory(In("absent/new").c_str()), 0);
  EXPECT_NE(_HyxFileAccess(path.c_str()), 0);
  EXPECT_FALSE(HyxFOpen(path.c_str(), "r"));

  Write("new/lines.txt", "first\nlast");
  EXPECT_EQ(_HyxFileAccess(path.c_str(), HyxFileReadable | HyxFileWritable), 0);
  EXPECT_NE(_HyxCreateDirectory(path.c_str()), 0);   // there is a file of that name

  std::string lines;
  char line[100];
  for (const HyxFile file = HyxFOpen(path.c_str(), "r"); std::fgets(line, sizeof line, file.get());) lines += line;
  EXPECT_EQ(lines, "first\nlast");
}

TEST(Path, IsSplitAtItsLastSeparatorAndJoined) {
  const std::tuple<const char*, const char*, const char*> cases[] = {
      // path, directory, name
      {"/a/b/c.txt", "/a/b", "c.txt"}, {"a\\b", "a", "b"},   // the other separator
      {"c.txt", "", "c.txt"},          {"/c.txt", "/", "c.txt"}, {"a/b/", "a/b", ""},
  };
  for (const auto& [path, directory, name] : cases) {
    SCOPED_TRACE(path);
    HyxUnicodeString first, last;
    HyxSplitPath(path, first, last);
    EXPECT_EQ(first, directory);
    EXPECT_EQ(last, name);
    EXPECT_EQ(HyxJoinPath(directory, name), HyxNativePath(path).c_str());
  }
  EXPECT_EQ(HyxJoinPath("a/", "\\b"), "a/b");
}

TEST_F(Files, OfTheRuntimeViewAreFoundInItsOrder) {
  for (const char* path : {"second/code/b.txt", "second/code/a.txt", "second/code/a.log", "first/code/z.txt",
                           "first/z.txt", "first/code/folder.txt/x"})
    Write(path);
  setenv("HyxRuntimeView", (In("first") + "::" + In("absent") + ":" + In("second")).c_str(), 1);

  typedef std::vector<std::string> Paths;
  EXPECT_EQ(Walk({{"code"}, ".txt", true}),
            (Paths{In("first/code/z.txt"), In("second/code/a.txt"), In("second/code/b.txt")}));
  EXPECT_EQ(Walk({{"code"}, "a.txt"}), Paths{In("second/code/a.txt")});
  EXPECT_EQ(Walk({{}, "z.txt"}), Paths{In("first/z.txt")});
  EXPECT_EQ(Walk({{"code"}, "../z.txt"}), Paths{});
  EXPECT_EQ(Walk({{"code", ".."}, "z.txt"}), Paths{});

  unsetenv("HyxRuntimeView");
  EXPECT_EQ(Walk({{"code"}, ".txt", true}), Paths{});
}
