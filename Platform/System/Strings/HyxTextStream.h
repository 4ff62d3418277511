#pragma once
#include <locale>
#include <sstream>

// Collects a text that programs may read again or compare. So its numbers look alike under every locale of the program,
// where a std::ostringstream may write 1234 as "1.234".
class HyxTextStream : public std::ostringstream {
public:
  HyxTextStream() { imbue(std::locale::classic()); }
};
