#pragma once
#include "HyxUnicodeString.h"

class HyxTime;

// 1 when the variable HyxQelDebug is set and not "0"; else every debug setting keeps its default
int HyxQelDebugAvailable();

// Debug settings, from the environment.
class HyxMathDebug {
public:
  static const char* _stringGetEnv(const char* name);   // null when undefined or without debugging
  static int _integerGetEnv(const char* name);          // 0 then, or when it is no number
};

// Counts pairs of an object and who holds it, only while the setting QelDebugRefForLock is on.
void CreateQelDebugReference(const void* object, const void* holder);
void DeleteQelDebugReference(const void* object, const void* holder);
void* FindQelDebugReference(const void* object, const void* holder);   // the object while a pair is left, else null

// 1: the next slow lookup by tag gives no warning. The lookup asks without argument, which ends it.
int hyxvdslownoslowoneshot(int set = 0);

// "12 345 678", valid until the thread's next call
const char* HyxQelNiceDigitsPrintStatic(long long value, int = 1, int = 1);

// Version of the stored data, raised by hand with each change of it. Old data is told by numbers up to 21.
class HyxQelBreakPoint {
public:
  static unsigned CurrentBuild() { return 100; }
  // the week of that number after 1 January 2024, its end excluded
  static void ConvertToTime(unsigned build, HyxTime& start, HyxTime& end);
};

// The test harness: a program that runs stored cases through the library and reads what it reports. It is there while
// the variable Ybo_LOG_NAME names the running case. Variables are read at the first question and kept.
class HyxQelIsUnderYbo {
public:
  // `name`, 256 bytes, gets the case's name
  static int IsUnderYbo(int = 0, int = 0, char* name = nullptr, void* = nullptr);
  static int IsUnderActivate();   // the number in the variable Ybo_Activate; 0 without harness
  static int IsUnderOLK();        // that in Ybo_OLK, likewise
  static int IsPerfOnly() { return 0; }
  static int IsUnderXScale() { return 0; }

  // Null when unset.
  static const char* GetYboName();   // the case
  static const char* GetFwName();    // the framework under test, from the variable Ybo_FW_NAME
  static const char* GetOutput();    // the folder in the variable Zud_Ybo_OUT, as the next two
  static const char* GetHyxMathYboLOG() { return GetOutput(); }
  static const char* GetWorkspaceLOG() { return GetOutput(); }

  static void Reread();   // reads the variables again, for tests
  static constexpr char DirectorySeparator = '/';
};

// The scenario that the harness runs. A test may set it.
class HyxMathYbo {
public:
  static int _ScenarioValid;
  static HyxUnicodeString _ScenarioName;
  // one buffer of 256 bytes, filled with the first 255 of that name; callers write into it too
  static char* GetCurrentScenario();
};
