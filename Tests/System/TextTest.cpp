#include "HyxReadableText.h"
#include "HyxUnicodeString.h"
#include <climits>
#include <clocale>
#include <gtest/gtest.h>

TEST(Text, FindsAndCutsWhatIsThere) {
  const HyxUnicodeString text("one two one");
  EXPECT_EQ(text.SearchSubString("one"), 0);
  EXPECT_EQ(text.SearchSubString("one", 1), 8);
  EXPECT_EQ(text.SearchSubString("one", -5), 0);
  EXPECT_EQ(text.SearchSubString("one", 99), -1);
  EXPECT_EQ(text.SearchSubString("three"), -1);

  const std::tuple<int, int, const char*> cases[] = {
      // start, length, part
      {4, 3, "two"},  {4, -1, "two one"},   // to the end
      {8, 99, "one"}, {8, INT_MAX, "one"}, {-2, 5, "one"}, {99, 1, ""}, {0, 0, ""},
  };
  for (const auto& [start, length, part] : cases)
    EXPECT_STREQ(text.SubString(start, length).CastToCharPtr(), part) << start << ", " << length;
}

TEST(Text, ReadsAndWritesNumbersAlikeInAnyLocale) {
  const std::string locale = std::setlocale(LC_NUMERIC, nullptr);
  std::setlocale(LC_NUMERIC, "de_DE.UTF-8");   // where it is installed, with a decimal comma
  const std::pair<const char*, double> cases[] = {{"1e-3", 1e-3}, {"  -2.5mm", -2.5}, {"+7", 7}};
  for (const auto& [text, number] : cases) {
    double read = 0;
    EXPECT_TRUE(HyxUnicodeString(text).ConvertToNum(&read)) << text;
    EXPECT_EQ(read, number) << text;
  }
  for (const char* text : {"", "mm", "nan", "-inf", "1e999"}) {
    double untouched = 42;
    EXPECT_FALSE(HyxUnicodeString(text).ConvertToNum(&untouched)) << text;
    EXPECT_EQ(untouched, 42) << text;
  }
  EXPECT_EQ(HyxUnicodeString::Format("%g mm", -2.5), "-2.5 mm");
  std::setlocale(LC_NUMERIC, locale.c_str());
}

TEST(Text, FormatsAnyLength) {
  EXPECT_EQ(HyxUnicodeString::Format("_%08X_%d", 0xBEEFu, -3), "_0000BEEF_-3");
  EXPECT_EQ(HyxUnicodeString::Format("%5000s", "end").GetLengthInChar(), 5000);
  EXPECT_EQ(HyxUnicodeString::Format("%ls, \x92", L"\u00C4pfel"), "\xC3\x84pfel, \x92");
}

TEST(Text, KeepsBytesThatAreNoLetters) {
  HyxUnicodeString text("\x92 \xC3\x84PFEL");
  text.ToLower();
  EXPECT_EQ(text, "\x92 \xC3\x84pfel");
}

TEST(ReadableText, ShowsWhatATerminalWouldObey) {
  const std::tuple<const char*, std::string, const char*> cases[] = {
      {"letters of any length", "Bolt \xC3\x84 \xE2\x82\xAC \xF0\x9F\x94\xA9",
       "Bolt \xC3\x84 \xE2\x82\xAC \xF0\x9F\x94\xA9"},
      {"escape sequence", "\x1B[2J\n", "\\x1B[2J\\x0A"},
      {"of two bytes",
       "\xC2\x9B"
       "2J",
       "\\xC2\\x9B2J"},
      {"of one byte, in an old encoding",
       "\x9B"
       "2J",
       "\\x9B2J"},
      {"letters that are cut short", "\xE2\x82", "\\xE2\\x82"},
      {"of too many bytes", "\xC0\x9B \xE0\x82\x9B \xF0\x80\x82\x9B",
       "\\xC0\\x9B \\xE0\\x82\\x9B \\xF0\\x80\\x82\\x9B"},
      {"half a letter of UTF-16, and none at all", "\xED\xA0\x80 \xF4\x90\x80\x80",
       "\\xED\\xA0\\x80 \\xF4\\x90\\x80\\x80"},
      {"zero and delete", std::string("\0\x7F", 2), "\\x00\\x7F"},
  };
  for (const auto& [name, text, readable] : cases) EXPECT_EQ(HyxReadableText(text), readable) << name;
  EXPECT_EQ(HyxTextForMessage(std::string(60, '\n')).size(), 240u);
  EXPECT_EQ(HyxTextForMessage(std::string(61, 'x')), std::string(60, 'x') + "...");
}
