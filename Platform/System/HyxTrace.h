#pragma once

// Named on/off switch. It writes nothing itself; name and description are for the reader.
class HyxTrace {
public:
  constexpr HyxTrace(const char* /*name*/, const char* /*description*/, int startsActive = 0) : active(startsActive) {}

  int active;   // on unless it is 0; holders read and write it at any time
};
