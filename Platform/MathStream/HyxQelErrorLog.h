#pragma once
#include "HyxUnicodeString.h"
#include <vector>

class HyxQelOutput;

// Texts of the stream errors raised during one operation, kept for each thread.
class HyxQelErrorLog {
public:
  static void Open();   // may nest; the outermost one empties the log
  static void Close();
  static HyxQelErrorLog* Get();   // never null; still filled after Close

  bool IsEmpty() const { return _texts.empty(); }
  void Add(const char* text);        // nothing while the log is closed
  void Print(HyxQelOutput&) const;   // one line each

private:
  std::vector<HyxUnicodeString> _texts;
  int _depth = 0;   // number of Opens without their Close
};

// Why the last load of this thread failed, as the loading code says it.
class HyxQelExplicitErrorLoad {
public:
  static void SetLoadError(const HyxUnicodeString&);
  static const HyxUnicodeString& GetLoadError();
};

// Switches that a host or a test sets.
struct HyxVd_MEMORY {
  static int _HyxQelTare;     // filler bytes weighed with a container: 0 none, below 0 left as they are
  static int _CheckUpThrow;   // not 0: severe checkup errors raise
};
