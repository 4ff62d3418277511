#pragma once
#include "HyxUnicodeString.h"
#include <string>
#include <unordered_map>
#include <vector>

// Message texts by key, from the file <name>.HyxNls in the folder "msgcatalog" of the runtime view, else in the one
// beside the libraries. One message a line:
//
//   # comment
//   key = text with {1} and {2}, a line break \n and a backslash \\.
//
// Blanks around key and text are dropped; of two lines with one key the last counts.
class HyxMsgCatalog {
public:
  // Reads the catalog once and keeps it for the process. Answers null when there is no such file, and when it can't be
  // read now; a later call may succeed.
  static const HyxMsgCatalog* LoadMsgCatalog(const char* name);

  HyxUnicodeString GetCatalogMsg(const char* key) const;   // the text as it stands; empty for an unknown key

  // The text with {n} replaced by the nth parameter, by nothing when that is missing. What is inserted isn't scanned
  // again.
  HyxUnicodeString BuildMessage(const char* key, const HyxUnicodeString* parameters = nullptr, int count = 0) const;

private:
  explicit HyxMsgCatalog(const std::vector<std::string>& lines);

  std::unordered_map<std::string, std::string> _messages;
};
