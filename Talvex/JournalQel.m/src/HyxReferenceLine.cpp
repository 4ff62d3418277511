/*
 * Splits a line into words and reads numbers from them, which must reach to the word's end.
 */
#include "HyxReferenceLine.h"
#include <charconv>

namespace {

template <class Number> bool ReadWhole(std::string_view word, Number& number) {
  const char* const end = word.data() + word.size();
  const auto [behind, error] = std::from_chars(word.data(), end, number);
  return error == std::errc() && behind == end;
}

}

std::vector<std::string_view> HyxWordsOf(std::string_view line) {
  constexpr const char* gaps = " \t";
  std::vector<std::string_view> words;
  size_t start = line.find_first_not_of(gaps);
  while (start != line.npos) {
    // Without a gap behind the word, npos becomes the line's size.
    const size_t end = std::min(line.find_first_of(gaps, start), line.size());
    words.push_back(line.substr(start, end - start));
    start = line.find_first_not_of(gaps, end);
  }
  return words;
}

bool HyxReadInfoNumber(std::string_view word, int& number) {
  // A failing from_chars leaves the number alone, so "x" gives 0, while "12x" gives 12 and the
  // answer false.
  number = 0;
  return ReadWhole(word, number) && number >= 0;
}

std::optional<unsigned> HyxReferenceLine::ReadTag(std::string_view word, size_t start) const {
  unsigned tag;
  // A start beyond the word's end makes substr throw.
  if (ReadWhole(word.substr(start), tag) && tag > 0) return tag;
  RefuseNumber(word);
  return std::nullopt;
}
