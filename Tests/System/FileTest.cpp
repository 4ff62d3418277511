/*
 * Tests how files are stored, opened, made and found, on a real file system inside a temporary
 * folder. The fixture turns relative names into paths there, and a derived one adds a folder
 * shared with other users. Most tests first put something awkward at or near the path, such as a
 * link, a pipe or a size limit, and then check the result of the call together with what the files
 * hold. Some change the state of the whole process, such as its user, working folder, signal
 * handlers or environment, and put it back before they end.
 */
#include "HyxFile.h"
#include "TemporaryFolder.h"
#include <atomic>
#include <csignal>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

namespace {

class Files : public testing::Test {
protected:
  std::string In(const std::string& path) const { return _temporary.In(path); }
  // Makes the missing parent folders first, so a test can name a nested path at once.
  void Write(const std::string& path, const char* text = "") const {
    std::filesystem::create_directories(std::filesystem::path(In(path)).parent_path());
    std::fputs(text, HyxFOpen(In(path).c_str(), "w").get());
  }

  const TemporaryFolder _temporary;
  // Initialised from _temporary, so it has to be declared after it.
  const std::string _folder = _temporary.path;
};

// Collects what Next yields until it returns null. The names are copied into strings, so the
// result does not depend on how long the walker keeps them.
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
  // Opening a pipe for writing normally waits for a reader. None exists here, so the refusal has
  // to come without waiting.
  ASSERT_EQ(mkfifo(In("pipe").c_str(), 0600), 0);
  for (const char* trap : {"link", "second name", "pipe"}) {
    for (const char* mode : {"w", "a"}) EXPECT_FALSE(HyxFOpenAmongOthers(In(trap).c_str(), mode)) << trap;
  }
  // Mode "w" empties a file on opening, so the kept text shows that the refusal came before that.
  EXPECT_EQ(_temporary.Read("precious"), "kept");

  // The second "w" empties the file again and the last "a" appends, which leaves "wa".
  for (const char* mode : {"w", "a", "w", "a"}) std::fputs(mode, HyxFOpenAmongOthers(In("own").c_str(), mode).get());
  EXPECT_EQ(_temporary.Read("own"), "wa");
}

TEST_F(Files, AreStoredWithoutHarmToTheirNeighbours) {
  std::filesystem::create_directory(In("elsewhere"));
  std::filesystem::create_symlink("elsewhere/first", In("link"));   // leads to nothing yet
  std::filesystem::create_symlink("link", In("second link"));
  // A link that leads to itself can never be resolved, so storing through it has to fail.
  std::filesystem::create_symlink("ring", In("ring"));
  // These are names that a temporary file beside the target might well take; they must be neither
  // overwritten nor removed.
  for (const char* neighbour : {"gear.part", "gear.tmp", ".hyx0"}) Write(neighbour, "kept");
  // Common file systems allow 255 bytes in a name, so a temporary name cannot be made by adding to
  // this one.
  const std::string longest(255, 'x');
  for (const std::string& name : {std::string("gear"), std::string("second link"), longest}) {
    // The first round creates the file and the second replaces it.
    for (const char* bytes : {"new", "newer"}) {
      EXPECT_TRUE(HyxStoreFile(In(name).c_str(), bytes, strlen(bytes)));
      EXPECT_EQ(_temporary.Read(name), bytes);
    }
  }
  EXPECT_FALSE(HyxStoreFile(In("ring").c_str(), "lost", 4));
  EXPECT_FALSE(HyxStoreFile(In("elsewhere").c_str(), "lost", 4));
  // Unlike HyxStoreFile, this replaces the link itself: "link" then holds "own", while the file it
  // led to still holds "newer".
  EXPECT_TRUE(HyxStoreFileAmongOthers(In("link").c_str(), "own", 3));

  EXPECT_EQ(_temporary.Read("elsewhere/first"), "newer");
  EXPECT_EQ(_temporary.Read("link"), "own");
  for (const char* neighbour : {"gear.part", "gear.tmp", ".hyx0"}) EXPECT_EQ(_temporary.Read(neighbour), "kept");
  // The full list of names also shows that no temporary file is left over.
  EXPECT_EQ(_temporary.Names(), (std::set<std::string>{".hyx0", "elsewhere", "gear", "gear.part", "gear.tmp", "link",
                                                       "ring", "second link", longest}));
}

TEST_F(Files, AreStoredInPipesToo) {
  int ends[2];
  ASSERT_EQ(pipe(ends), 0);
  // The path names an open pipe, which must be written to and not replaced by a new file. Three
  // bytes fit into its buffer, so one thread can write and then read.
  EXPECT_TRUE(HyxStoreFile(("/dev/fd/" + std::to_string(ends[1])).c_str(), "new", 3));
  char bytes[4] = "";
  EXPECT_EQ(read(ends[0], bytes, 3), 3);
  EXPECT_STREQ(bytes, "new");
  for (const int end : ends) close(end);
}

// A folder in which all users may write, and where others have put links to a file of ours.
class SharedFiles : public Files {
protected:
  static constexpr uid_t host = 12345, stranger = 12346;   // the owner of the folder, and somebody else

  void SetUp() override {
    if (geteuid() != 0) GTEST_SKIP() << "only root can make links of others";
    Write("private/model", "old");
    std::filesystem::create_directory(In("shared"));
    // The leading 1 is the sticky bit, as on /tmp: all users may add files, but may not remove or
    // rename those of others.
    ASSERT_EQ(chmod(In("shared").c_str(), 01777), 0);
    ASSERT_EQ(chown(In("shared").c_str(), host, host), 0);
  }
  // The link gets its owner under another name and is then renamed into place, replacing what was
  // there. So no link of the wrong owner is ever seen at the path, which matters when another
  // thread is storing to it.
  void Link(const char* target, const std::string& path, uid_t owner) const {
    std::filesystem::create_symlink(target, In("new link"));
    // lchown changes the link itself, where chown would change the file it leads to.
    EXPECT_EQ(lchown(In("new link").c_str(), owner, owner), 0);
    std::filesystem::rename(In("new link"), In(path));
  }
};

TEST_F(SharedFiles, AreStoredOnlyBehindLinksThatAreNoTraps) {
  // The tests run as root, so the link belongs in turn to the writer, to the owner of the folder
  // and to neither. Only the last is refused, and only in the folder open to all; in "private" the
  // same stranger's link is followed.
  const struct {
    const char* folder;
    uid_t owner;
    bool isFollowed;
  } cases[] = {{"shared", 0, true}, {"shared", host, true}, {"shared", stranger, false}, {"private", stranger, true}};
  for (const auto& [folder, owner, isFollowed] : cases) {
    // The link is tried both as the last part of the path and as a folder on the way to the file.
    const std::string toFile = std::string(folder) + "/link", toFolder = std::string(folder) + "/folder";
    Link("../private/model", toFile, owner);
    Link("../private", toFolder, owner);
    for (const std::string& path : {toFile, toFolder + "/model"}) {
      SCOPED_TRACE(path + " of " + std::to_string(owner));
      // An earlier round may have stored "new" here, which would hide a wrong result.
      Write("private/model", "old");
      EXPECT_EQ(HyxStoreFile(In(path).c_str(), "new", 3), isFollowed);
      EXPECT_EQ(_temporary.Read("private/model"), isFollowed ? "new" : "old");
    }
  }
}

TEST_F(SharedFiles, AreStoredSafelyWhileSomebodyExchangesThem) {
  std::atomic<bool> isOver = false;
  std::thread exchange([&] {
    while (!isOver) {
      // The link comes and goes while the main thread stores, so the path may change between a
      // check of it and its use.
      Link("../private/model", "shared/model", stranger);
      std::filesystem::remove(In("shared/model"));
    }
  });
  // The results are not checked, since a store may meet the link or an empty place. What counts is
  // that the private file is never reached.
  for (int i = 0; i < 300; ++i) HyxStoreFile(In("shared/model").c_str(), "new", 3);
  isOver = true;
  exchange.join();
  EXPECT_EQ(_temporary.Read("private/model"), "old");
}

// As for a program that somebody starts for another user, from a folder of his own.
TEST_F(Files, AreStoredUnderAnAbsolutePathFromAFolderThatIsClosedToTheUser) {
  const std::string closed = In("closed");
  const std::filesystem::path formerFolder = std::filesystem::current_path();
  const uid_t user = geteuid();
  std::filesystem::create_directory(closed);
  std::filesystem::current_path(closed);
  ASSERT_EQ(chmod(_folder.c_str(), 0777), 0);
  // From here the current folder cannot be opened or searched, so storing under an absolute path
  // must not depend on it.
  ASSERT_EQ(chmod(closed.c_str(), 0), 0);
  constexpr uid_t otherUser = 12345;
  if (user == 0) {   // nothing is closed to root
    // Only the effective user changes; the real one stays root, which allows the way back below.
    ASSERT_EQ(seteuid(otherUser), 0);
  }
  // The result is kept and checked only after the user and the folder have been restored.
  const bool isStored = HyxStoreFile(In("model").c_str(), "new", 3);
  ASSERT_EQ(seteuid(user), 0);
  chmod(closed.c_str(), 0700);
  std::filesystem::current_path(formerFolder);
  EXPECT_TRUE(isStored);
  EXPECT_EQ(_temporary.Read("model"), "new");
}

TEST_F(Files, HandOnTheirAccessWhenTheyAreReplaced) {
  Write("model", "old");
  constexpr gid_t otherGroup = 12345;
  // The expected group depends on whether this succeeded. Without the right to give the file away,
  // it stays in the user's own group.
  const bool mayGiveAway = chown(In("model").c_str(), getuid(), otherGroup) == 0;   // as root may
  // Under the usual umask of 022 a new file would get 0644, so 0660 shows that the access was
  // taken from the old file.
  std::filesystem::permissions(In("model"), std::filesystem::perms(0660));
  EXPECT_TRUE(HyxStoreFile(In("model").c_str(), "new", 3));
  struct stat status;
  ASSERT_EQ(stat(In("model").c_str(), &status), 0);
  EXPECT_EQ(status.st_mode & 0777, 0660u);
  EXPECT_EQ(status.st_gid, mayGiveAway ? otherGroup : getgid());
}

TEST_F(Files, StayWholeWhenTheDiskIsFull) {
  Write("model", "old");
  rlimit limit;
  getrlimit(RLIMIT_FSIZE, &limit);
  // Writing beyond 1000 bytes now fails, much as on a full disk. The hard limit stays as it was,
  // because an ordinary user could not raise it again.
  const rlimit small = {1000, limit.rlim_max};
  // The default action of this signal ends the process; ignored, it leaves the write to fail with
  // an error.
  const auto formerHandler = std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &small);
  const bool isStored = HyxStoreFile(In("model").c_str(), std::string(5000, 'x').c_str(), 5000);
  setrlimit(RLIMIT_FSIZE, &limit);
  std::signal(SIGXFSZ, formerHandler);
  EXPECT_FALSE(isStored);
  EXPECT_EQ(_temporary.Read("model"), "old");
  EXPECT_EQ(_temporary.Names(), std::set<std::string>{"model"});
}

// The pipe is mostly full, so the signals end a write that waits for room.
TEST_F(Files, GoWholeIntoAPipeAmongSignals) {
  // A pipe holds 65536 bytes by default on Linux, so this store has to wait for the reader several
  // times.
  const std::string pipe = In("pipe"), bytes(300000, 'x');
  ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
  // Without SA_RESTART among its flags, a handled signal makes a waiting write return early, with
  // an error or a part of the bytes written. The handler must exist, as the default action of
  // SIGUSR1 ends the process.
  struct sigaction doingNothing = {}, former;
  doingNothing.sa_handler = [](int) {};
  sigaction(SIGUSR1, &doingNothing, &former);

  size_t received = 0;
  // The initialiser of writer runs in the thread that creates the lambda, so the signals reach the
  // one that stores.
  std::thread reader([&, writer = pthread_self()] {
    const int end = open(pipe.c_str(), O_RDONLY);
    std::string part(100000, ' ');
    ssize_t count;
    do {
      for (int i = 0; i < 3; ++i) {
        pthread_kill(writer, SIGUSR1);
        usleep(500);
      }
      count = read(end, part.data(), part.size());
      received += count;
    } while (count > 0);
    close(end);
  });
  EXPECT_TRUE(HyxStoreFile(pipe.c_str(), bytes.data(), bytes.size()));
  // The reader must have ended before the former handler returns, or a late signal could end the
  // process.
  reader.join();
  sigaction(SIGUSR1, &former, nullptr);
  EXPECT_EQ(received, bytes.size());
}

TEST_F(Files, AreMadeAndReadByPathsOfEitherKind) {
  const std::string folder = In("new");
  const std::string path = _folder + "\\new\\lines.txt";
  EXPECT_EQ(_HyxCreateDirectory(folder.c_str()), 0);
  // A folder that is already there counts as success, but a missing parent is not made, and a file
  // of that name is an error.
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
  // The root keeps its slash as directory, and a path that ends in a separator has an empty name.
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
    // Joining gives back the path with native separators, so "a\\b" returns as "a/b".
    EXPECT_EQ(HyxJoinPath(directory, name), HyxNativePath(path).c_str());
  }
  EXPECT_EQ(HyxJoinPath("a/", "\\b"), "a/b");
}

TEST_F(Files, OfTheRuntimeViewAreFoundInItsOrder) {
  // The last path makes a folder called folder.txt, which must not be reported as a file. In
  // "second", b.txt is written before a.txt to show that names are sorted.
  for (const char* path : {"second/code/b.txt", "second/code/a.txt", "second/code/a.log", "first/code/z.txt",
                           "first/z.txt", "first/code/folder.txt/x"})
    Write(path);
  // The view is a list of folders split at colons. The empty entry and the absent folder are
  // passed over.
  setenv("HyxRuntimeView", (In("first") + "::" + In("absent") + ":" + In("second")).c_str(), 1);

  typedef std::vector<std::string> Paths;
  // With true as third argument the name is an ending; without it, below, it must match whole. The
  // order of the view comes first, then that of the names.
  EXPECT_EQ(Walk({{"code"}, ".txt", true}),
            (Paths{In("first/code/z.txt"), In("second/code/a.txt"), In("second/code/b.txt")}));
  EXPECT_EQ(Walk({{"code"}, "a.txt"}), Paths{In("second/code/a.txt")});
  EXPECT_EQ(Walk({{}, "z.txt"}), Paths{In("first/z.txt")});
  // first/z.txt exists there, but neither a name nor a folder may lead upwards with "..".
  EXPECT_EQ(Walk({{"code"}, "../z.txt"}), Paths{});
  EXPECT_EQ(Walk({{"code", ".."}, "z.txt"}), Paths{});

  unsetenv("HyxRuntimeView");
  EXPECT_EQ(Walk({{"code"}, ".txt", true}), Paths{});
}
