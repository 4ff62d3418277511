/*
 * Paths given by a caller pass through HyxNativePath, which turns '\' into '/', before the system
 * sees them. The functions that open files hand back an owning handle or nothing, so a caller has
 * to test for the empty case. The runtime-view walker does all its searching in the constructor,
 * by way of the plain-name test and the sorted folder search; Next then only hands out the stored
 * paths.
 */
#include "HyxFile.h"
#include "HyxGetEnv.h"
#include <algorithm>
#include <dlfcn.h>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string_view>
#include <sys/stat.h>
#include <unistd.h>

namespace {

// A missing folder gives an empty list, as `stop` ends the walk without an exception. `none` takes
// the error of a single file, which is then left out.
std::vector<std::string> FindFilesEndingWith(const char* ending, const std::filesystem::path& folder) {
  std::vector<std::string> files;
  std::error_code stop, none;
  for (std::filesystem::directory_iterator file(folder, stop), end; !stop && file != end; file.increment(stop))
    if (file->path().native().ends_with(ending) && file->is_regular_file(none)) files.push_back(file->path());
  // The system lists a folder in no fixed order, so the promised order by name comes from here.
  std::sort(files.begin(), files.end());
  return files;
}

}

std::string HyxNativePath(const char* path) {
  std::string native = path ? path : "";
  std::replace(native.begin(), native.end(), '\\', '/');
  return native;
}

bool HyxIsPlainName(const char* name) {
  const std::string_view text = name ? name : "";
  return !text.empty() && text != "." && text != ".." && text.find_first_of("/\\") == text.npos;
}

std::string HyxAsPlainName(std::string text) {
  constexpr size_t longestName = 200;   // in bytes; a file system allows 255 with all endings
  std::ranges::replace(text, '/', '_');
  std::ranges::replace(text, '\\', '_');
  text.resize(std::min(text.size(), longestName));
  // With the separators gone, only an empty text, "." and ".." can still fail the test; ".."
  // becomes "_..".
  return HyxIsPlainName(text.c_str()) ? text : "_" + text;
}

int _HyxFileAccess(const char* path, int mode) { return access(HyxNativePath(path).c_str(), mode); }

int _HyxCreateDirectory(const char* path) {
  std::error_code error;
  std::filesystem::create_directory(HyxNativePath(path), error);
  return error ? -1 : 0;
}

HyxFile HyxFOpen(const char* path, const char* mode) { return HyxFile(std::fopen(HyxNativePath(path).c_str(), mode)); }

HyxFile HyxFOpenAmongOthers(const char* path, const char* mode) {
  const bool appends = *mode == 'a';
  // As O_TRUNC is absent, an existing file keeps its content until the checks below have passed.
  // O_NONBLOCK keeps the open from waiting on a pipe without a reader. O_NOFOLLOW concerns the
  // last part of the path only.
  const int flags = O_WRONLY | O_CREAT | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC | (appends ? O_APPEND : 0);
  const int handle = open(HyxNativePath(path).c_str(), flags, 0666);
  if (handle < 0) return nullptr;
  struct stat status;
  // A second name of a file is as good as a link to it.
  const bool isPlainFile = fstat(handle, &status) == 0 && S_ISREG(status.st_mode) && status.st_nlink == 1;
  if (isPlainFile && (appends || ftruncate(handle, 0) == 0)) return HyxFile(fdopen(handle, mode));
  close(handle);
  return nullptr;
}

std::optional<std::vector<std::string>> HyxReadLines(const char* path) {
  constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
  std::vector<std::string> lines;
  std::ifstream file(HyxNativePath(path));
  for (std::string line; std::getline(file, line);) lines.push_back(line);
  // A file that can't be opened never reaches its end, so it gives no answer, while an empty file
  // gives an empty list.
  if (!file.eof()) return std::nullopt;
  if (!lines.empty() && lines[0].starts_with(byteOrderMark)) lines[0].erase(0, byteOrderMark.size());
  return lines;
}

void HyxSplitPath(const char* path, HyxUnicodeString& directory, HyxUnicodeString& name) {
  const std::string native = HyxNativePath(path);
  // rfind answers npos when it finds nothing, and adding 1 wraps that to 0. For "/tmp/a" start is
  // 5, which gives "/tmp" and "a"; for "/a" it is 1, which gives "/" and "a".
  const size_t start = native.rfind('/') + 1;                                      // 0 without separator
  directory = HyxUnicodeString(native.substr(0, start > 1 ? start - 1 : start));   // the root keeps its own
  name = HyxUnicodeString(native.substr(start));
}

HyxUnicodeString HyxJoinPath(const char* directory, const char* name) {
  std::string path = HyxNativePath(directory);
  std::string last = HyxNativePath(name);
  if (!path.empty()) {
    // "a//" and "/b" become "a/b". A directory of "/" is erased entirely and gets its one
    // separator back. With an empty directory the name stays as it is, leading separator included.
    path.erase(path.find_last_not_of('/') + 1);
    path += '/';
    last.erase(0, last.find_first_not_of('/'));
  }
  return HyxUnicodeString(path + last);
}

const char* HyxGetTempDirectory() {
  const char* const folder = HyxGetEnv("TMPDIR");
  return folder && *folder ? folder : "/tmp";
}

HyxUnicodeString HyxGetLibraryFolder() {
  Dl_info self = {};
  HyxUnicodeString folder, name;
  if (dladdr(reinterpret_cast<void*>(&HyxGetLibraryFolder), &self)) HyxSplitPath(self.dli_fname, folder, name);
  return folder;
}

HyxSysRTVWalker::HyxSysRTVWalker(std::initializer_list<const char*> folders, const char* name, bool ending) {
  const char* view = HyxGetEnv("HyxRuntimeView");
  // One name that isn't plain leaves the list empty, so no ".." or separator can lead the search
  // out of the listed folders.
  if (!view || !HyxIsPlainName(name) || !std::all_of(folders.begin(), folders.end(), HyxIsPlainName)) return;

  std::istringstream roots(view);
  for (std::string root; std::getline(roots, root, ':');) {
    if (root.empty()) continue;
    std::filesystem::path folder = HyxNativePath(root.c_str());
    for (const char* below : folders) folder /= below;
    std::error_code none;
    if (ending) std::ranges::move(FindFilesEndingWith(name, folder), std::back_inserter(_files));
    else if (std::filesystem::is_regular_file(folder / name, none)) _files.push_back(folder / name);
  }
}

const char* HyxSysRTVWalker::Next() {
  if (_next >= _files.size()) return nullptr;
  const std::string& file = _files[_next];
  ++_next;
  return file.c_str();
}
