#pragma once
#include "HyxError.h"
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

  // Runs a step of a load, and answers its error, or null. The error leaves its text here, unless the step has left a
  // better one.
  template <class Step> static HyxError* ErrorOf(Step step) {
    SetLoadError("");
    HyxError* const error = HyxErrorRaisedBy(step);
    if (error && GetLoadError().GetLengthInChar() == 0) SetLoadError(error->GetNLSMessage());
    return error;
  }
  // Does the same, but lets the error go no further, and answers whether the step has succeeded.
  template <class Step> static bool Succeeds(Step step) {
    HyxError* error = ErrorOf(step);
    const bool hasSucceeded = !error;
    HyxError::Flush(error);
    return hasSucceeded;
  }
};

// Switches that a host or a test sets.
struct HyxVd_MEMORY {
  // The filler bytes that are weighed with a container: none for 0, and below 0 they are left as they are.
  static int _HyxQelTare;
  // Unless it is 0, severe errors of a checkup are raised.
  static int _CheckUpThrow;
};
