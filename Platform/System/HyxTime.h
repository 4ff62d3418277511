#pragma once
#include "HyxUnicodeString.h"

// A moment, in whole seconds since 1970.
class HyxTime {
public:
  static HyxTime GetCurrentLocalTime();
  // Answers 0. When there is no such local date it answers E_FAIL and changes nothing.
  int Settime_t(long long seconds);
  long long Gettime_t() const { return _seconds; }
  HyxUnicodeString ConvertToString(const char* format) const;   // strftime formats, in local time

  friend auto operator<=>(const HyxTime&, const HyxTime&) = default;

private:
  long long _seconds = 0;
};

// Restarts the timer of that handle, or starts a new one for -1, and answers the handle to use from now on. A timer
// counts processor time and elapsed time.
int HyxResetTimes(int handle = -1);
// Gives the milliseconds since the timer was reset, or 0 for an unknown handle. They are cut to 32 bits, so differences
// must be taken unsigned.
void HyxGetTimes(int handle, unsigned* cpu, unsigned* elapsed);

// Unique identifier of 16 bytes: four big-endian words.
struct HyxUuid {
  static HyxUuid Create();   // new and unique
  int IsNull() const { return *this == HyxUuid(); }
  unsigned GetWord(int i) const;   // i from 0

  friend bool operator==(const HyxUuid&, const HyxUuid&) = default;

  unsigned char Bytes[16] = {};   // all zero = no identifier
};
