#pragma once
#include "HyxUnicodeString.h"
#include <cstdio>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// All functions here take '\' in a path as '/'.

// The path with '/' as its separator, for code that opens it by other means than the functions here.
std::string HyxNativePath(const char* path);
// A plain name is not empty, has no separator, and is neither "." nor "..". Only such names are taken from outside to
// look something up.
bool HyxIsPlainName(const char* name);
// Makes a plain name of anybody's text, for a file that is called after it: each separator becomes '_', and the end of
// a long text is cut off.
std::string HyxAsPlainName(std::string text);

// The modes of _HyxFileAccess; they can be added up.
enum HyxFileAccessMode { HyxFileExists = 0, HyxFileWritable = 2, HyxFileReadable = 4 };
// Answers 0 when the file allows that access.
int _HyxFileAccess(const char* path, int mode = HyxFileExists);
// Creates one folder, not its parents. Answers 0 when the folder is there afterwards.
int _HyxCreateDirectory(const char* path);

// A file that closes itself, empty when it can't be opened. It is read and written with std::fgets and std::fwrite on
// file.get(); lines are read by while (std::fgets(...)), without a test of the end, so that a last line without line
// end counts.
struct HyxFClose {
  void operator()(std::FILE* file) const { std::fclose(file); }
};
typedef std::unique_ptr<std::FILE, HyxFClose> HyxFile;
HyxFile HyxFOpen(const char* path, const char* mode);
// Opens a file in a folder in which others may write too, such as that of temporary files. The mode is "w" or "a".
// Unlike HyxFOpen it follows no link, and takes no device or pipe.
HyxFile HyxFOpenAmongOthers(const char* path, const char* mode);

// The lines of a text file, without their ends and without the byte-order mark that some editors put in front. There is
// no answer when the file can't be read to its end, be it for want of file handles.
std::optional<std::vector<std::string>> HyxReadLines(const char* path);

// Writes a whole file, so that it outlives a crash of the system. An old file keeps its bytes until all new ones are on
// the disk, and hands on its permissions, its group and its owner as far as the system allows. The answer is false when
// the file can't be written; then the old one stays, and errno tells why.
//
// Links on the way to the file are followed. But in a folder that all users share, such as /tmp, only those count that
// the user or the owner of the folder has made: others may be traps.
bool HyxStoreFile(const char* path, const void* bytes, std::size_t length);
// The same for a folder in which others may write too: a link at the path is replaced, and not followed.
bool HyxStoreFileAmongOthers(const char* path, const void* bytes, std::size_t length);

// Splits a path at its last separator. Without a separator the directory is empty.
void HyxSplitPath(const char* path, HyxUnicodeString& directory, HyxUnicodeString& name);
// Joins them with exactly one separator.
HyxUnicodeString HyxJoinPath(const char* directory, const char* name);
// The folder of temporary files, from the variable TMPDIR; "/tmp" when that is unset or empty.
const char* HyxGetTempDirectory();
// The folder in which our libraries lie. It waits for the system's loader, so the caller must hold no lock.
HyxUnicodeString HyxGetLibraryFolder();

// Finds files in the runtime view, which is the folders that the variable HyxRuntimeView lists with ':' between them.
class HyxSysRTVWalker {
public:
  // Searches the subfolder folders[0]/folders[1]/... of each folder of the view for files of that name or, with
  // `ending`, for files whose names end with it. There are no wildcards.
  HyxSysRTVWalker(std::initializer_list<const char*> folders, const char* name, bool ending = false);

  // The path of the next file, valid until the next call; null at the end. Files come in the order of the view, and
  // within a folder by name.
  const char* Next();

private:
  std::vector<std::string> _files;
  size_t _next = 0;
};
