#pragma once

// Raises HyxFatalError, for a null pointer, an index out of range or a broken invariant. The program doesn't end: the
// error is thrown as a HyxError* and can be caught like any other (see HyxError.h). Its text is always "HyxQelnull";
// its GetSourceFileName and GetSourceLineNumber give the place of this call, and so tell which check failed.
[[noreturn]] void HyxQelnull(const char* file = __builtin_FILE(), int line = __builtin_LINE());

// Answers what the pointer points to. A null pointer raises HyxFatalError with the place of this call.
template <class T> T& HyxRequired(T* pointer, const char* file = __builtin_FILE(), int line = __builtin_LINE()) {
  if (!pointer) HyxQelnull(file, line);
  return *pointer;
}
