#pragma once
#include "HyxUnicodeString.h"

// A moment, in whole seconds since 1970.
class HyxTime {
public:
  static HyxTime GetCurrentLocalTime();
  int Settime_t(long long seconds);   // 0; E_FAIL and unchanged when there is no such local date
  long long Gettime_t() const { return _seconds; }
  HyxUnicodeString ConvertToString(const char* format) const;   // strftime formats, in local time

  friend auto operator<=>(const HyxTime&, const HyxTime&) = default;

private:
  long long _seconds = 0;
};

// Timers count processor and elapsed time.
int HyxResetTimes(int handle = -1);   // restarts that timer, a new one for -1; answers the handle to use from now on
// milliseconds since the reset, cut to 32 bits: differences are unsigned; 0 for an unknown handle
void HyxGetTimes(int handle, unsigned* cpu, unsigned* elapsed);

// Unique identifier of 16 bytes: four big-endian words.
struct HyxUuid {
  static HyxUuid Create();   // new and unique
  int IsNull() const { return *this == HyxUuid(); }
  unsigned GetWord(int i) const;   // i from 0

  friend bool operator==(const HyxUuid&, const HyxUuid&) = default;

  unsigned char Bytes[16] = {};   // all zero = no identifier
};
