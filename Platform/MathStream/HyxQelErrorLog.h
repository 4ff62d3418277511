#pragma once
#include "HyxUnicodeString.h"
#include <vector>

class HyxQelOutput;

// Texts of the stream errors raised during one operation, kept for each thread.
class HyxQelErrorLog {
public:
  static void Open();   // calls may nest; the outermost one empties the log
  static void Close();
  static HyxQelErrorLog* Get();   // never null; it keeps its texts after Close

  bool IsEmpty() const { return _texts.empty(); }
  void Add(const char* text);        // does nothing while the log is closed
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
  // The filler bytes that are weighed with a container: none for 0, and below 0 they are left as they are.
  static int _HyxQelTare;
  // Unless it is 0, severe errors of a checkup are raised.
  static int _CheckUpThrow;
};
