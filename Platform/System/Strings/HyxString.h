#pragma once
#include "HyxStandardLibrary.h"
#include <string>

// Plain text value for identifiers, file names and words; "" means: no name.
class HyxString {
public:
  HyxString(const char* text = nullptr) {
    if (text) _text = text;
  }

  HyxString& Append(const HyxString& other) {
    _text += other._text;
    return *this;
  }
  HyxString& operator+=(const HyxString& other) { return Append(other); }
  friend bool operator==(const HyxString&, const HyxString&) = default;

  const char* CastToCharPtr() const { return _text.c_str(); }   // valid until the text changes
  int GetLength() const { return static_cast<int>(_text.size()); }

private:
  std::string _text;
};

template <> struct std::hash<HyxString> {
  size_t operator()(const HyxString& text) const {
    return std::hash<std::string_view>()({text.CastToCharPtr(), static_cast<size_t>(text.GetLength())});
  }
};
