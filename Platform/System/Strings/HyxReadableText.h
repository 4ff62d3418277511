#pragma once
#include <string>
#include <string_view>

// A text that came from a file, as it may go to a terminal. Control characters, and bytes that are no UTF-8, appear as
// "\x1B".
std::string HyxReadableText(std::string_view);
// The same for a text of several lines, whose line ends stay.
std::string HyxReadableLines(std::string_view);
// HyxReadableText for a message, which shows only the beginning of a long text.
std::string HyxTextForMessage(std::string_view);
