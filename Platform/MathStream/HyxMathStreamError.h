#pragma once
#include "HyxError.h"

class HyxMathStream;

// The error of a stream whose data is damaged or unsuitable. Like every error it is thrown as a HyxError* (see
// HyxError.h). Its GetId() is a Cause, and its text names the cause, what was being read or written, and the position
// in bytes.
class HyxMathStreamError : public HyxError {
  HyxDeclareClass(HyxMathStreamError, HyxError)

  enum Cause {
    ReadTooFar = 1,   // a read or a position lies beyond the end
    Damaged,          // what was read can't be right, such as a length or a checksum
    WriteOnly,        // a stream that can only be written was asked to read
    InvalidValue,     // the stream can't do what it was asked with that value
    File,             // a file or a standard stream can't be read or written
    ReadOnly          // a stream that was opened to read was asked to store something
  };
  // Raises a new error, and adds its text to HyxQelErrorLog. `what` names the thing that was being read or written.
  [[noreturn]] static void Raise(Cause cause, const char* what, unsigned long long position);

  HyxUnicodeString GetMessageText(int which) const override {
    return which == RequestText ? _text : HyxUnicodeString();
  }
  HyxUnicodeString GetNLSRequest() const override { return _text; }

private:
  HyxMathStreamError(Cause cause, const HyxUnicodeString& text) : HyxError(static_cast<unsigned>(cause)), _text(text) {}

  HyxUnicodeString _text;
};

// Raises HyxMathStreamError::Damaged at the place up to which the stream has been read. `what` names the thing that
// can't be right.
[[noreturn]] void HyxRaiseDamaged(const char* what, const HyxMathStream&);
