#pragma once

class HyxQelObject;

// The guard that reports attempts to change frozen geometry. While it is strict, such an attempt raises an error. It is
// strict from the start when the test harness treats the subject "HyxVd_FREEZE" hard, and later while the switch
// HyxTraces::HyxVd_FREEZE is on.
class HyxVd_FREEZE {
public:
  // Reports an attempt by the operator or method `name`. It raises HyxGeoObIntError, marked with `file` and `line`, if
  // `mustThrow` is set or the guard is strict, but never if `silenceable` is set. An attempt that raises is always
  // written on HyxQelOutput::GetOut. Others are written only if they are among the first 32 of the process.
  static void Error(HyxQelObject*, const char* name, unsigned char mustThrow, unsigned char silenceable,
                    const char* file = __builtin_FILE(), int line = __builtin_LINE());

  // With 1 the guard becomes strict. With 0 it becomes lenient, and no longer writes about attempts that don't raise.
  // Answers whether it was strict before.
  static unsigned char TemporayChange(unsigned char on);
};
