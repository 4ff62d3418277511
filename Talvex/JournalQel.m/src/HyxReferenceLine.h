#pragma once
#include "HyxQelOutput.h"
#include "HyxReadableText.h"
#include <optional>
#include <string_view>
#include <vector>

// What stands between blanks and tabs.
std::vector<std::string_view> HyxWordsOf(std::string_view line);

// A line of a reference journal: its type, results, and behind "<" what these come from. "Info" and a number may
// follow. The text must outlive it.
class HyxReferenceLine {
public:
  // Errors begin with that word.
  HyxReferenceLine(std::string_view text, std::vector<std::string_view> words, const char* errorWord, HyxQelOutput& out)
      : _text(text), _words(std::move(words)), _errorWord(errorWord), _out(out) {}

  std::string_view GetText() const { return _text; }
  std::string_view GetFirstWord() const { return _words.front(); }

  // Calls takeObject(word, isOrigin) for each object, until that answers false, and then takeInfo(word) for the
  // information, if there is one. Answers false after an error, and when one of the two has answered false.
  template <class Object, class Info> bool Read(Object takeObject, Info takeInfo) const;

  // These write an error and answer false.
  bool Refuse(const char* what) const {
    _out << _errorWord << what << "\"" << HyxTextForMessage(_text) << "\"\n";
    return false;
  }
  bool RefuseNumber(std::string_view word, const char* place = "") const {
    _out << _errorWord << "Found \"" << HyxTextForMessage(word) << "\" instead of a positive number" << place << "\n";
    return false;
  }

  // The number from 1 to 2^32 - 1 that stands in the word from `start` on. Without one it writes an error.
  std::optional<unsigned> ReadTag(std::string_view word, size_t start = 0) const;

private:
  std::string_view _text;
  std::vector<std::string_view> _words;
  const char* _errorWord;
  HyxQelOutput& _out;
};

// Sets the number that the word begins with, or 0. Answers whether that is the whole word, and not negative.
bool HyxReadInfoNumber(std::string_view word, int& number);

template <class Object, class Info> bool HyxReferenceLine::Read(Object takeObject, Info takeInfo) const {
  bool isOrigin = false;
  for (size_t i = 1; i < _words.size(); ++i) {
    if (_words[i] == "Info") {
      if (i + 1 == _words.size()) return Refuse("No data after Info in ");
      if (i + 2 < _words.size()) return Refuse("Too much data after Info in ");
      return takeInfo(_words[i + 1]);
    }
    if (_words[i] != "<") {
      if (!takeObject(_words[i], isOrigin)) return false;
    } else if (isOrigin) {
      return Refuse("Multiple \"<\" signs in ");
    } else {
      isOrigin = true;
    }
  }
  return true;
}
