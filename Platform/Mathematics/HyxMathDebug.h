#pragma once
#include "HyxUnicodeString.h"

class HyxTime;

// Answers 1 when the environment variable HyxQelDebug is set and not "0". Otherwise every debug setting keeps its
// default.
int HyxQelDebugAvailable();

// Debug settings, from the environment.
class HyxMathDebug {
public:
  // The value of a variable; null when it is undefined, or when debugging is not available.
  static const char* _stringGetEnv(const char* name);
  // The same, for a variable that a program may set in its main function. HyxQelDebug is looked at anew too.
  static const char* ReadNow(const char* name);
  // The number in a variable; 0 when it is undefined or no number, or when debugging is not available.
  static int _integerGetEnv(const char* name);
};

// These three count pairs of an object and its holder, but only while the setting QelDebugRefForLock is on.
void CreateQelDebugReference(const void* object, const void* holder);
void DeleteQelDebugReference(const void* object, const void* holder);
void* FindQelDebugReference(const void* object, const void* holder);   // the object while a pair is left, else null

// Called with 1, it keeps the next slow lookup by tag on this thread from warning. It answers what was set before; the
// lookup calls it without argument, which ends the silence.
int hyxvdslownoslowoneshot(int set = 0);

// The number with its digits in groups, as in "12 345 678". The text is valid until the thread's next call.
const char* HyxQelNiceDigitsPrintStatic(long long value, int = 1, int = 1);

// Version of the stored data, raised by hand with each change of it. Old data is told by numbers up to 21.
class HyxQelBreakPoint {
public:
  static unsigned CurrentBuild() { return 100; }
  // Gives the week that lies `build` weeks after 1 January 2024. `end` is the first moment of the week after it.
  static void ConvertToTime(unsigned build, HyxTime& start, HyxTime& end);
};

// The test harness: a program that runs stored cases through the library and reads what it reports. It is there while
// the variable Ybo_LOG_NAME names the running case. Variables are read at the first question and kept.
class HyxQelIsUnderYbo {
public:
  // Answers 1 under the harness. `name`, unless it is null, must have room for 256 bytes and gets the name of the case.
  static int IsUnderYbo(int = 0, int = 0, char* name = nullptr, void* = nullptr);
  // The numbers in the variables Ybo_Activate and Ybo_OLK; both are 0 without the harness.
  static int IsUnderActivate();
  static int IsUnderOLK();
  static int IsPerfOnly() { return 0; }
  static int IsUnderXScale() { return 0; }

  // These texts are null when their variable is unset or empty.
  static const char* GetYboName();   // the case, from the variable Ybo_LOG_NAME
  static const char* GetFwName();    // the framework under test, from the variable Ybo_FW_NAME
  static const char* GetInput();     // the folder of the case's input, from the variable Zud_Ybo_IN
  static const char* GetOutput();    // the folder for output, from the variable Zud_Ybo_OUT
  static const char* GetHyxMathYboLOG() { return GetOutput(); }
  static const char* GetWorkspaceLOG() { return GetOutput(); }
  // The path of a file in the folder for output; empty when there is no such folder.
  static HyxUnicodeString GetOutputFile(const char* name);

  static void Reread();   // reads the variables again, for tests
  static constexpr char DirectorySeparator = '/';
};

// How strictly the harness judges what the library finds wrong. Each answer is 1 to treat it as a failure, and 0 to
// tolerate it. Without the harness everything is tolerated.
class HyxQelIsAuthorized {
public:
  // A subject, such as "HyxVd_CHECKUP", is treated hard when the variable Ybo_HardTreatment lists it, with commas
  // between.
  static int FrameworkWithHardTreatment(const char* subject, const char* = nullptr, int = 0);
  // With `isFile` 0 the name is a subject. Otherwise it is that of an authorisation, for one finding on a subject that
  // is treated hard: the finding is tolerated when the folder "Authorized" of the case's input holds a file of that
  // name.
  static int HardTreatment(const char* name, int isFile, void* = nullptr, int = 0, int = 0);
};

// Ends the process at once with that exit code, by which the harness knows why the case has failed. What was written to
// files and outputs is kept. Exit hooks don't run, as the objects are in the middle of their work.
[[noreturn]] void HyxQelExitForYbo(int code, int = 0);

// The scenario that the harness runs. A test may set it.
class HyxMathYbo {
public:
  static int _ScenarioValid;
  static HyxUnicodeString _ScenarioName;
  // Copies the first 255 bytes of _ScenarioName into one static buffer of 256 bytes for each thread, and answers that.
  // Callers write into the buffer too.
  static char* GetCurrentScenario();
  // The same while a scenario is running, and `otherwise` without one.
  static const char* GetScenarioOr(const char* otherwise) { return _ScenarioValid ? GetCurrentScenario() : otherwise; }
};
