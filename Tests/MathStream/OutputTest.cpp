/*
 * Checks that an output object prints as a standard stream does, and that one without a stream
 * drops what it is given. Most tests print into a text of their own; the test of the channels
 * changes static ones that the whole program shares, so it puts their former stream back.
 */
#include "HyxMathBox.h"
#include "HyxQelOutput.h"
#include "HyxString.h"
#include "HyxUnicodeString.h"
#include <gtest/gtest.h>
#include <iomanip>
#include <sstream>

TEST(Output, PrintsAsAStreamDoes) {
  std::ostringstream text;
  HyxQelOutput output(&text);
  char word[] = "word";
  char* missing = nullptr;
  output << 12 << ' ' << 0.1 << ' ' << std::string("text") << ' ' << word << missing
         << static_cast<const char*>(nullptr) << std::endl;
  // An unsigned char prints as a number, 65 and not A. The width of 4 holds for the 7 alone.
  output << static_cast<unsigned char>(65) << ' ' << std::hex << 255 << std::dec << ' ' << std::setw(4) << 7 << '\n';
  output << HyxString("name") << ' ' << HyxUnicodeString("\x92") << '\n';
  output << HyxMathPoint(1, 2.5, -3) << '\n'
         << HyxMathVector(4, 5, 6) << '\n'
         << HyxMathDirection(0, 0, 2) << '\n'
         << HyxMathBox(1, 2, 3, 4, 5, 6);
  EXPECT_EQ(text.str(), "12 0.1 text word\n65 ff    7\nname \x92\n1 2.5 -3\n4 5 6\n0 0 1\n1 2 3 4 5 6");
}

TEST(Output, KeepsItsPrecisionAndFormatsOneValue) {
  std::ostringstream text;
  HyxQelOutput output(&text);
  const int former = output.precision(3);
  // The format pads just the next value: the first 1.23 gets two blanks to fill six places, the
  // second none.
  output.SetFormat(6);
  output << 1.23456 << 1.23456;
  EXPECT_EQ(output.precision(former), 3);
  output << ' ' << 1.23456;
  EXPECT_EQ(text.str(), "  1.231.23 1.23456");
}

TEST(Output, DropsEverythingWithoutStream) {
  HyxQelOutput output(nullptr);
  output << "lost" << 1 << HyxMathPoint() << std::endl;
  output.precision(output.precision(17));
  output.SetFormat(3);
  output.Flush();
  EXPECT_FALSE(output.IsActive());
}

TEST(Output, ChannelsGoWhereTheirHostSendsThem) {
  EXPECT_FALSE(HyxQelOutput::GetYbo().IsActive());
  std::ostringstream text;
  std::ostream* former = HyxQelOutput::GetOut().GetStream();
  HyxQelOutput::GetOut().SetStream(&text);
  HyxQelOutput::GetStatus() << "dropped";
  // Mode 1 lets the status channel through to the stream of GetOut; mode 0 drops its text.
  HyxQelOutput::SetStatusMode(1);
  HyxQelOutput::GetStatus() << "half done";
  HyxQelOutput::SetStatusMode(0);
  HyxQelOutput::GetOut().SetStream(former);
  EXPECT_EQ(text.str(), "half done");
}
