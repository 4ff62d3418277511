/*
 * Builds one text from a cause, a subject and a byte position, logs it and throws it as an error.
 */
#include "HyxMathStreamError.h"
#include "HyxMathStream.h"
#include "HyxQelErrorLog.h"

static const char* Text(HyxMathStreamError::Cause cause) {
  switch (cause) {
    case HyxMathStreamError::ReadTooFar: return "Reading beyond the end";
    case HyxMathStreamError::Damaged: return "Damaged data";
    case HyxMathStreamError::WriteOnly: return "The stream can only be written";
    case HyxMathStreamError::InvalidValue: return "Invalid value";
    case HyxMathStreamError::File: return "The file can't be read or written";
    case HyxMathStreamError::ReadOnly: return "The stream was opened to read, and stores nothing";
  }
  // Reached only with a value outside the enum, as each enumerator has its case above.
  return "Stream error";
}

void HyxMathStreamError::Raise(Cause cause, const char* what, unsigned long long position) {
  const HyxUnicodeString text = HyxUnicodeString::Format("%s: %s, at byte %llu", Text(cause), what, position);
  // Logged before the throw, so the text is kept even when a caller catches the error and drops
  // it.
  HyxQelErrorLog::Get()->Add(text.CastToCharPtr());
  (new HyxMathStreamError(cause, text))->Throw();
}

void HyxRaiseDamaged(const char* what, const HyxMathStream& stream) {
  HyxMathStreamError::Raise(HyxMathStreamError::Damaged, what, stream.Area().GetReadPosition());
}
