#pragma once

// The fatal trap for a null pointer or a broken invariant: raises HyxFatalError with the caller's place.
[[noreturn]] void HyxQelnull(const char* file = __builtin_FILE(), int line = __builtin_LINE());

// What it points to; the trap for null.
template <class T> T& HyxRequired(T* pointer, const char* file = __builtin_FILE(), int line = __builtin_LINE()) {
  if (!pointer) HyxQelnull(file, line);
  return *pointer;
}
