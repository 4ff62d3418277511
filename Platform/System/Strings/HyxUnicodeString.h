#pragma once
#include "HyxStandardLibrary.h"
#include <string>
#include <utility>

// Text value. The bytes stay as given, UTF-8 by convention. Positions and lengths count bytes, positions from 0.
class HyxUnicodeString {
public:
  HyxUnicodeString(const char* text = nullptr) {
    if (text) _text = text;
  }
  explicit HyxUnicodeString(std::string text) : _text(std::move(text)) {}

  HyxUnicodeString& Append(const HyxUnicodeString& other) {
    _text += other._text;
    return *this;
  }
  HyxUnicodeString& operator+=(const HyxUnicodeString& other) { return Append(other); }
  friend HyxUnicodeString operator+(HyxUnicodeString a, const HyxUnicodeString& b) {
    a += b;
    return a;
  }

  friend bool operator==(const HyxUnicodeString&, const HyxUnicodeString&) = default;   // by bytes, case-sensitive
  friend auto operator<=>(const HyxUnicodeString&, const HyxUnicodeString&) = default;
  unsigned ComputeHashKey() const;   // from the text alone

  const char* CastToCharPtr() const { return _text.c_str(); }   // valid until the text changes
  int GetLengthInChar() const { return static_cast<int>(_text.size()); }

  // The first position from `from` on at which the text occurs; -1 when there is none.
  int SearchSubString(const HyxUnicodeString& text, int from = 0) const;
  // A length of -1 reaches to the end. A range that goes beyond the text is cut to what is there.
  HyxUnicodeString SubString(int start, int length = -1) const;
  void ToLower();   // ASCII letters only
  // Reads the number with which the text begins, and answers 1. When it begins with no finite number, it answers 0 and
  // leaves `*out` alone.
  int ConvertToNum(double* out) const;

  // Numbers get a decimal point under every locale, as ConvertToNum reads them, and wide letters become UTF-8.
  [[gnu::format(printf, 1, 2)]] static HyxUnicodeString Format(const char* format, ...);

private:
  template <class Self, class Base> friend class HyxStreamValues;   // whose texts may be longer than an int counts

  std::string _text;
};

template <> struct std::hash<HyxUnicodeString> {
  size_t operator()(const HyxUnicodeString& text) const { return text.ComputeHashKey(); }
};
