/*
 * Makes a text fit for a terminal. One loop goes through it, copies each character that
 * PrintableBytes accepts and writes a refused byte as a hexadecimal escape. The public functions
 * differ in the limit they set and in how they treat line ends.
 */
#include "HyxReadableText.h"
#include <algorithm>
#include <cstdio>

namespace {

constexpr size_t longestInMessage = 60;

// The bytes of the first character, or 0 when it must not be shown as it is.
size_t PrintableBytes(std::string_view text) {
  const unsigned char first = text.front();
  if (first < 0x80) return first >= ' ' && first != 0x7F;
  const size_t length = first < 0xC0 ? 0 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : first < 0xF8 ? 4 : 0;
  if (length == 0 || text.size() < length) return 0;
  // Takes the length bits off: 0xE2 begins 3 bytes, 0x7F >> 3 is 0x0F, and 2 remains.
  unsigned character = first & 0x7F >> length;
  for (const unsigned char byte : text.substr(1, length - 1)) {
    if ((byte & 0xC0) != 0x80) return 0;
    character = character << 6 | (byte & 0x3F);
  }
  // A smaller character takes fewer bytes. Those from 0x80 to 0x9F control the terminal.
  constexpr unsigned smallest[] = {0, 0, 0xA0, 0x800, 0x10000};
  const bool isHalf = character >= 0xD800 && character < 0xE000;   // of a character in UTF-16
  return character >= smallest[length] && character <= 0x10FFFF && !isHalf ? length : 0;
}

std::string MakeReadable(std::string_view text, size_t longest) {
  std::string readable;
  for (size_t count = 0; !text.empty(); ++count) {
    // Counts characters and escapes, not bytes. A text of exactly `longest` characters is used up
    // before this test and gets no dots.
    if (count == longest) return readable + "...";
    const size_t length = PrintableBytes(text);
    if (length > 0) {
      readable += text.substr(0, length);
    } else {
      char number[5];
      std::snprintf(number, sizeof number, "\\x%02X", static_cast<unsigned char>(text.front()));
      readable += number;
    }
    // After a refused byte only that byte goes, so a good character right behind it is still
    // found.
    text.remove_prefix(std::max<size_t>(length, 1));
  }
  return readable;
}

}

// No text has more characters than bytes, so this limit never cuts.
std::string HyxReadableText(std::string_view text) { return MakeReadable(text, text.size()); }
std::string HyxReadableLines(std::string_view text) {
  std::string readable;
  while (!text.empty()) {
    // Without a line end, find answers npos, and the minimum makes the whole rest one line.
    const std::string_view line = text.substr(0, std::min(text.find('\n'), text.size() - 1) + 1);
    const std::string_view lineEnd = line.ends_with("\r\n") ? "\r\n" : line.ends_with("\n") ? "\n" : "";
    readable += HyxReadableText(line.substr(0, line.size() - lineEnd.size()));
    readable += lineEnd;
    text.remove_prefix(line.size());
  }
  return readable;
}

std::string HyxTextForMessage(std::string_view text) { return MakeReadable(text, longestInMessage); }
