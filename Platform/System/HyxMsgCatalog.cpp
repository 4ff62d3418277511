/*
 * Finds, parses and caches message catalogs, and fills parameters into their texts. A catalog is
 * read on first request, stays unchanged afterwards and is never freed, so messages are looked up
 * without a lock.
 */
#include "HyxMsgCatalog.h"
#include "HyxFile.h"
#include <charconv>
#include <map>
#include <memory>
#include <mutex>
#include <string_view>

namespace {

std::string_view Trim(std::string_view text) {
  const size_t first = text.find_first_not_of(" \t\r");
  if (first == text.npos) return {};
  return text.substr(first, text.find_last_not_of(" \t\r") - first + 1);
}

// Reads each escape as a pair from left to right, so an escaped backslash before an n gives a
// backslash and an n, not a line break. Other pairs and a lone backslash at the end stay as they
// are.
std::string Unescape(std::string_view text) {
  std::string result;
  for (size_t i = 0; i < text.size(); ++i) {
    const char next = text[i] == '\\' && i + 1 < text.size() ? text[i + 1] : 0;
    if (next == 'n' || next == '\\') {
      result += next == 'n' ? '\n' : '\\';
      ++i;
    } else {
      result += text[i];
    }
  }
  return result;
}

// The path of a catalog's file; empty when there is none.
std::string FindFile(const std::string& name) {
  HyxSysRTVWalker view({"msgcatalog"}, name.c_str());
  if (const char* const path = view.Next()) return path;
  const std::string shipped =
      HyxJoinPath(HyxGetLibraryFolder().CastToCharPtr(), ("msgcatalog/" + name).c_str()).CastToCharPtr();
  return _HyxFileAccess(shipped.c_str()) == 0 ? shipped : "";
}

}

const HyxMsgCatalog* HyxMsgCatalog::LoadMsgCatalog(const char* name) {
  struct Loaded {
    std::mutex mutex;
    std::map<std::string, std::unique_ptr<const HyxMsgCatalog>, std::less<>> catalogs;
  };
  static auto* const loaded = new Loaded;   // outlives every static object

  // The name becomes part of a path below, so it is checked first.
  if (!HyxIsPlainName(name)) return nullptr;
  std::unique_lock lock(loaded->mutex);
  if (const auto found = loaded->catalogs.find(name); found != loaded->catalogs.end()) return found->second.get();
  // The file is read without the lock, so that a slow read doesn't hold up requests for other
  // catalogs.
  lock.unlock();
  const std::string path = FindFile(std::string(name) + ".HyxNls");
  if (path.empty()) return nullptr;
  const auto lines = HyxReadLines(path.c_str());
  if (!lines) return nullptr;   // such as for want of file handles: the next call tries again
  std::unique_ptr<const HyxMsgCatalog> catalog(new HyxMsgCatalog(*lines));
  lock.lock();
  // Another thread may have been faster; then its catalog counts.
  return loaded->catalogs.try_emplace(name, std::move(catalog)).first->second.get();
}

HyxMsgCatalog::HyxMsgCatalog(const std::vector<std::string>& lines) {
  for (const std::string& text : lines) {
    const std::string_view line = Trim(text);
    // The first equals sign divides the line, so the text may contain more of them, but the key
    // can't.
    const size_t equals = line.find('=');
    if (line.starts_with('#') || equals == line.npos) continue;
    _messages[std::string(Trim(line.substr(0, equals)))] = Unescape(Trim(line.substr(equals + 1)));
  }
}

HyxUnicodeString HyxMsgCatalog::GetCatalogMsg(const char* key) const {
  const auto found = _messages.find(key ? key : "");
  return found == _messages.end() ? HyxUnicodeString() : HyxUnicodeString(found->second);
}

HyxUnicodeString HyxMsgCatalog::BuildMessage(const char* key, const HyxUnicodeString* parameters, int count) const {
  const HyxUnicodeString message = GetCatalogMsg(key);
  const char* const end = message.CastToCharPtr() + message.GetLengthInChar();
  std::string built;
  for (const char* text = message.CastToCharPtr(); text < end; ++text) {
    int number = 0;
    // Without digits the parser stops at text + 1, so {} and {x} are copied as they stand. A
    // number too large for int leaves 0, and such a placeholder gives nothing. With count 1, {1}
    // gives parameters[0] and {2} gives nothing.
    const char* const last = *text == '{' ? std::from_chars(text + 1, end, number).ptr : text;
    if (last > text + 1 && *last == '}') {
      if (number >= 1 && number <= count) built += parameters[number - 1].CastToCharPtr();
      // Goes to the closing brace, which the loop's increment then skips.
      text = last;
    } else {
      built += *text;
    }
  }
  return HyxUnicodeString(built);
}
