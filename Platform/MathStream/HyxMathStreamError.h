#pragma once
#include "HyxError.h"

// What damaged or unsuitable data raises. Its text names the cause, what was read or written, and the byte position.
class HyxMathStreamError : public HyxError {
  HyxDeclareClass(HyxMathStreamError, HyxError)

  enum Cause {   // GetId()
    ReadTooFar = 1,
    Damaged,
    WriteOnly,
    InvalidValue,
    File
  };
  // its text goes to HyxQelErrorLog too
  [[noreturn]] static void Raise(Cause, const char* what, unsigned long long position);

  HyxUnicodeString GetMessageText(int which) const override { return which == 0 ? _text : HyxUnicodeString(); }
  HyxUnicodeString GetNLSRequest() const override { return _text; }

private:
  HyxMathStreamError(Cause cause, const HyxUnicodeString& text) : HyxError(static_cast<unsigned>(cause)), _text(text) {}

  HyxUnicodeString _text;
};
