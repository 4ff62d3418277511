#pragma once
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
  friend HyxUnicodeString operator+(HyxUnicodeString a, const HyxUnicodeString& b) { return a += b; }

  friend bool operator==(const HyxUnicodeString&, const HyxUnicodeString&) = default;   // by bytes, case-sensitive
  friend auto operator<=>(const HyxUnicodeString&, const HyxUnicodeString&) = default;
  unsigned ComputeHashKey() const;   // from the text alone

  const char* CastToCharPtr() const { return _text.c_str(); }   // valid until the text changes
  int GetLengthInChar() const { return static_cast<int>(_text.size()); }

  // first one at `from` or later; -1 when absent
  int SearchSubString(const HyxUnicodeString& text, int from = 0) const;
  HyxUnicodeString SubString(int start, int length = -1) const;   // -1: to the end; cut to what is there
  void ToLower();                                                 // ASCII letters only
  int ConvertToNum(double* out) const;   // 1 done; 0 and out untouched when it isn't one finite number

  [[gnu::format(printf, 1, 2)]] static HyxUnicodeString Format(const char* format, ...);

private:
  std::string _text;
};

template <> struct std::hash<HyxUnicodeString> {
  size_t operator()(const HyxUnicodeString& text) const { return text.ComputeHashKey(); }
};
