/*
 * Searches, cuts, hashes, reads and formats texts as plain bytes. Reading and printing numbers
 * share one locale, made at first use, so both keep to the decimal point whatever locale the
 * program has set.
 */
#include "HyxUnicodeString.h"
#include <algorithm>
#include <cmath>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <locale.h>

namespace {

// std::string::npos, which no int holds, becomes -1.
int ToPosition(std::string::size_type position) {
  return position == std::string::npos ? -1 : static_cast<int>(position);
}

// Numbers with a decimal point and letters as UTF-8, whatever the program's own locale wants.
locale_t PlainLocale() {
  static const locale_t locale = [] {
    const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    // On success newlocale takes `plain` over. On failure `plain` is untouched and serves instead.
    const locale_t withLetters = newlocale(LC_CTYPE_MASK, "C.UTF-8", plain);
    return withLetters ? withLetters : plain;
  }();
  return locale;
}

// std::vsnprintf under that locale.
int Print(char* text, size_t size, const char* format, va_list arguments) {
  // This changes the locale of the calling thread only, so other threads print undisturbed.
  const locale_t former = uselocale(PlainLocale());
  const int length = std::vsnprintf(text, size, format, arguments);
  uselocale(former);
  return length;
}

}

unsigned HyxUnicodeString::ComputeHashKey() const {   // FNV-1a
  unsigned hash = 2166136261u;
  for (const unsigned char byte : _text) hash = (hash ^ byte) * 16777619u;
  return hash;
}

int HyxUnicodeString::SearchSubString(const HyxUnicodeString& text, int from) const {
  return ToPosition(_text.find(text._text, std::max(from, 0)));
}

HyxUnicodeString HyxUnicodeString::SubString(int start, int length) const {
  const long long size = GetLengthInChar();
  const long long first = std::clamp<long long>(start, 0, size);
  // Counts from the start as given, in 64 bits so that the sum cannot overflow. In a text of 6
  // bytes, start -2 and length 5 give the bytes 0 to 2.
  const long long last = length < 0 ? size : std::clamp<long long>(static_cast<long long>(start) + length, first, size);
  return HyxUnicodeString(_text.substr(first, last - first));
}

void HyxUnicodeString::ToLower() {
  for (char& c : _text)
    if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
}

int HyxUnicodeString::ConvertToNum(double* out) const {
  char* end = nullptr;
  const double value = strtod_l(_text.c_str(), &end, PlainLocale());
  // A number too large for a double arrives as infinity and is refused here, as "nan" is.
  if (end == _text.c_str() || !std::isfinite(value)) return 0;
  *out = value;
  return 1;
}

HyxUnicodeString HyxUnicodeString::Format(const char* format, ...) {
  va_list arguments, again;
  va_start(arguments, format);
  // Measuring the length uses `arguments` up, so the printing needs a copy.
  va_copy(again, arguments);
  std::string text(std::max(Print(nullptr, 0, format, arguments), 0), '\0');
  Print(text.data(), text.size() + 1, format, again);
  va_end(again);
  va_end(arguments);
  return HyxUnicodeString(std::move(text));
}
