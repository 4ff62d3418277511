// Writing whole files. Each link on the way to one is opened before it is judged, and the new file is made in an open
// folder. So nobody can lead us elsewhere in between.
#include "HyxFile.h"
#include <algorithm>
#include <cerrno>
#include <climits>
#include <fcntl.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>
#include <utility>

namespace {

// An open file or folder, which closes itself. It is false when it can't be opened.
class Handle {
public:
  explicit Handle(int number) : _number(number) {}
  Handle(Handle&& other) noexcept : _number(std::exchange(other._number, -1)) {}
  Handle& operator=(Handle&& other) noexcept {
    std::swap(_number, other._number);
    return *this;
  }
  ~Handle() {
    if (_number >= 0) close(_number);
  }
  explicit operator bool() const { return _number >= 0; }
  int operator*() const { return _number; }

private:
  int _number;
};

// A name in an open folder. Without a folder, errno tells what is wrong with the path.
struct Place {
  Handle folder;
  std::string name;
};

Place NoPlace(int reason) {
  errno = reason;
  return {Handle(-1), ""};
}

// These handles serve to find and to ask what stands there, and not to read it.
Handle OpenFolder(const std::string& path) { return Handle(open(path.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC)); }
Handle OpenWithoutFollowing(const Handle& folder, const std::string& name) {
  return Handle(openat(*folder, name.c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC));
}

bool IsLink(const Handle& handle) {
  struct stat status;
  return handle && fstat(*handle, &status) == 0 && S_ISLNK(status.st_mode);
}

// In a folder that all share, and where nobody can remove what others have, a link may be a trap. There Linux follows
// only those of the user and of the folder's owner, unless it was told to be careless.
bool MayFollow(const Handle& link, const Handle& folder) {
  struct stat ofLink, ofFolder;
  if (fstat(*link, &ofLink) != 0 || fstat(*folder, &ofFolder) != 0) return false;
  constexpr mode_t shared = S_ISVTX | S_IWOTH;
  return (ofFolder.st_mode & shared) != shared || ofLink.st_uid == geteuid() || ofLink.st_uid == ofFolder.st_uid;
}

std::string ReadLink(const Handle& link) {
  char target[PATH_MAX];
  const ssize_t length = readlinkat(*link, "", target, sizeof target);
  return std::string(target, std::max<ssize_t>(length, 0));
}

// Links that the system itself makes can lead to what has no path, such as /dev/stdout to a pipe.
bool HasLinksOfSystem(const Handle& folder) {
  struct statfs system;
  return fstatfs(*folder, &system) == 0 && system.f_type == PROC_SUPER_MAGIC;
}

// Takes the first name off a path. It is empty when the path begins at the root.
std::string TakeName(std::string& path) {
  const size_t end = std::min(path.find('/'), path.size());
  std::string name = path.substr(0, end);
  path.erase(0, std::min(path.find_first_not_of('/', end), path.size()));
  return name;
}

// The place that a path leads to, along all links. Maybe nothing stands there yet.
Place FindBehindLinks(std::string path) {
  if (path.ends_with('/')) return NoPlace(EISDIR);
  access(path.c_str(), F_OK);     // has folders mounted that wait for their first use: the handles don't count as one
  constexpr int mostLinks = 40;   // that Linux follows
  int links = 0;
  Handle folder = OpenFolder(path.starts_with('/') ? "/" : ".");   // the program may have no access to its own folder
  while (folder && !path.empty()) {
    const std::string name = TakeName(path);
    if (name.empty()) {
      folder = OpenFolder("/");
      continue;
    }
    Handle found = OpenWithoutFollowing(folder, name);
    const bool isLast = path.empty();
    if (!IsLink(found)) {
      if (isLast && (found || errno == ENOENT)) return {std::move(folder), name};
      folder = std::move(found);
      continue;
    }
    struct stat behind;
    const bool hasNoPath = isLast && HasLinksOfSystem(folder) && fstatat(*folder, name.c_str(), &behind, 0) == 0 &&
                           !S_ISREG(behind.st_mode);
    if (hasNoPath) return {std::move(folder), name};
    if (++links > mostLinks) return NoPlace(ELOOP);
    if (!MayFollow(found, folder)) return NoPlace(EACCES);
    path = ReadLink(found) + (isLast ? "" : "/" + path);
  }
  return NoPlace(errno);
}

// A pipe may have the opening wait for its reader, and a write for room. A signal ends either, and it is tried again.
Handle OpenForWriting(const Handle& folder, const std::string& name, int flags, mode_t permissions = 0) {
  const int allFlags = O_WRONLY | O_CLOEXEC | flags;
  return Handle(TEMP_FAILURE_RETRY(openat(*folder, name.c_str(), allFlags, permissions)));
}

bool Write(const void* bytes, size_t length, const Handle& file) {
  const char* next = static_cast<const char*>(bytes);
  const char* const end = next + length;
  while (next < end) {
    const ssize_t written = TEMP_FAILURE_RETRY(write(*file, next, end - next));
    if (written <= 0) return false;
    next += written;
  }
  return true;
}

// Creates a file that nobody else has, under a name so short that every folder takes it.
Handle CreateNewFile(const Handle& folder, mode_t permissions, std::string& name) {
  Handle file(-1);
  unsigned number = 0;
  do {
    name = ".hyx" + std::to_string(number);
    file = OpenForWriting(folder, name, O_CREAT | O_EXCL, permissions);
    ++number;
  } while (!file && errno == EEXIST);
  return file;
}

// Where the old group can't be kept, the new one may do no more than everybody.
void HandOnAccess(const struct stat& old, const Handle& file) {
  constexpr uid_t sameOwner = -1;
  const bool keepsGroup = fchown(*file, old.st_uid, old.st_gid) == 0 || fchown(*file, sameOwner, old.st_gid) == 0;
  const mode_t ofAll = old.st_mode & S_IRWXO;
  fchmod(*file, keepsGroup ? old.st_mode : (old.st_mode & ~S_IRWXG) | ofAll << 3);
}

// Whatever stands there is replaced, except for a folder.
bool ReplaceFile(const Place& place, const void* bytes, size_t length) {
  const int folder = *place.folder;
  struct stat old;
  const bool hasOld = fstatat(folder, place.name.c_str(), &old, AT_SYMLINK_NOFOLLOW) == 0 && S_ISREG(old.st_mode);
  std::string newName;
  const Handle file = CreateNewFile(place.folder, hasOld ? S_IRUSR | S_IWUSR : 0666, newName);
  if (!file) return false;
  if (hasOld) HandOnAccess(old, file);
  const bool isWhole = Write(bytes, length, file) && fsync(*file) == 0;
  const bool isReplaced = isWhole && renameat(folder, newName.c_str(), folder, place.name.c_str()) == 0;
  if (isReplaced) return true;
  const int reason = errno;
  unlinkat(folder, newName.c_str(), 0);
  errno = reason;
  return false;
}

}

bool HyxStoreFile(const char* path, const void* bytes, size_t length) {
  const Place place = FindBehindLinks(HyxNativePath(path));
  if (!place.folder) return false;
  // That a file is opened leaves its bytes as they are. One that the user may not write to can't be opened.
  const Handle old = OpenForWriting(place.folder, place.name, HasLinksOfSystem(place.folder) ? 0 : O_NOFOLLOW);
  if (!old && errno != ENOENT) return false;
  struct stat status;
  const bool isReplaceable = !old || (fstat(*old, &status) == 0 && S_ISREG(status.st_mode));
  return isReplaceable ? ReplaceFile(place, bytes, length) : Write(bytes, length, old);   // a device or a pipe
}

bool HyxStoreFileAmongOthers(const char* path, const void* bytes, size_t length) {
  const std::string native = HyxNativePath(path);
  const size_t start = native.rfind('/') + 1;   // 0 without separator
  const Place place = {OpenFolder(start > 0 ? native.substr(0, start) : "."), native.substr(start)};
  return place.folder && ReplaceFile(place, bytes, length);
}
