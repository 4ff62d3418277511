#pragma once

class HyxQelObject;

// Reports attempts to change frozen geometry. While the guard is strict they raise an error; at first it isn't.
class HyxVd_FREEZE {
public:
  // An attempt by the operator or method `name`. It raises HyxGeoObIntError, from that place, when it must or the guard
  // is strict, but never when it is silenceable. An attempt that raises is always told on the standard trace, others
  // only among the first 32 of the process.
  static void Error(HyxQelObject*, const char* name, unsigned char mustThrow, unsigned char silenceable,
                    const char* file = __builtin_FILE(), int line = __builtin_LINE());

  // 1 makes the guard strict; 0 makes it lenient, and silent on attempts that don't raise. Answers whether it was
  // strict.
  static unsigned char TemporayChange(unsigned char on);
};
