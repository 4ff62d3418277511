#pragma once
#include "HyxUnicodeString.h"
#include <cstdio>
#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

// Every path may come with '\' for '/'.

std::string HyxNativePath(const char* path);   // with '/'; for code that opens a path by other means than these
// not empty, no separator, neither "." nor "..": the only names taken from outside to look something up
bool HyxIsPlainName(const char* name);
int _HyxFileAccess(const char* path, int mode = 0);   // 0 = yes: mode 0 exists, 2 writable, 4 readable, 6 both
int _HyxCreateDirectory(const char* path);            // one folder; 0 = it is there now

// A file that closes itself, empty when it can't be opened. It is read and written with std::fgets and std::fwrite on
// file.get(); lines are read by while (std::fgets(...)), without a test of the end, so that a last line without line
// end counts.
struct HyxFClose {
  void operator()(std::FILE* file) const { std::fclose(file); }
};
typedef std::unique_ptr<std::FILE, HyxFClose> HyxFile;
HyxFile HyxFOpen(const char* path, const char* mode);

// at the last separator; without one the directory is empty
void HyxSplitPath(const char* path, HyxUnicodeString& directory, HyxUnicodeString& name);
HyxUnicodeString HyxJoinPath(const char* directory, const char* name);   // one separator between them
HyxUnicodeString HyxGetLibraryFolder();   // where our libraries lie. It waits for the loader: hold no lock

// Files of the runtime view: of the folders that the variable HyxRuntimeView lists, ':' between them.
class HyxSysRTVWalker {
public:
  // Searches view/folder/folder... for files of that name or, with `ending`, of names that end with it. There are no
  // wildcards.
  HyxSysRTVWalker(std::initializer_list<const char*> folders, const char* name, bool ending = false);

  // path of the next file, valid until the next call; null at the end. In the order of the view, then by name
  const char* Next();

private:
  std::vector<std::string> _files;
  size_t _next = 0;
};
