/*
 * Answers debug and test-harness questions from environment variables, which are mostly read once
 * and then kept. Debug settings pass through one cached switch, which also decides, at the first
 * call, whether references are counted under a mutex. The harness questions share a single record,
 * filled at the first question and replaced as a whole by Reread; the strictness tests combine it
 * with a lookup of files in the input folder. The texts that are composed here lie in buffers of
 * each thread.
 */
#include "HyxMathDebug.h"
#include "HyxFile.h"
#include "HyxGetEnv.h"
#include "HyxTime.h"
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <iostream>
#include <map>
#include <mutex>
#include <string_view>
#include <utility>

namespace {

// The number that the text is; 0 when it is null or no number.
int ToInteger(const char* text) {
  if (!text) return 0;
  const char* const end = text + std::strlen(text);
  int value = 0;
  const auto [stop, error] = std::from_chars(text, end, value);
  // The whole text must be the number: "12" gives 12, but "12ms", " 12", "+12" and a value too
  // large for int give 0.
  return error == std::errc() && stop == end ? value : 0;
}

bool IsDebugging() {
  const char* const value = HyxGetEnv("HyxQelDebug");
  return value && std::strcmp(value, "0") != 0;
}

struct References {
  std::mutex mutex;
  std::map<std::pair<const void*, const void*>, int> counts;   // by object and holder
};

// Null while references are not counted.
References* CountedReferences() {
  // The choice is made once, so a later change of the variable has no effect. The object is never
  // deleted, so calls during the destruction of statics still find it.
  static References* const references = HyxMathDebug::_integerGetEnv("QelDebugRefForLock") ? new References : nullptr;
  return references;
}

const char* ReadVariable(const char* name) {
  const char* const value = HyxGetEnv(name);
  return value && *value ? value : nullptr;
}

// Members are initialised in the order of their declaration. caseName must stay ahead of activate
// and olk, which test it.
struct Harness {
  const char* caseName = ReadVariable("Ybo_LOG_NAME");
  const char* framework = ReadVariable("Ybo_FW_NAME");
  const char* input = ReadVariable("Zud_Ybo_IN");
  const char* output = ReadVariable("Zud_Ybo_OUT");
  const char* hardSubjects = ReadVariable("Ybo_HardTreatment");
  int activate = caseName ? ToInteger(ReadVariable("Ybo_Activate")) : 0;
  int olk = caseName ? ToInteger(ReadVariable("Ybo_OLK")) : 0;
};

Harness& TestHarness() {
  static Harness harness;
  return harness;
}

// Whether a text with commas between its entries has that one.
bool Lists(std::string_view text, std::string_view entry) {
  // Entries are compared whole and spaces count: "A,BC" lists "BC", but neither "B" nor " BC".
  // Without a comma left, substr takes all the rest, which is the last entry.
  for (;;) {
    const size_t end = text.find(',');
    if (text.substr(0, end) == entry) return true;
    if (end == text.npos) return false;
    text.remove_prefix(end + 1);
  }
}

bool IsAuthorizationThere(const char* name) {
  const char* const input = HyxQelIsUnderYbo::GetInput();
  if (!input || !HyxIsPlainName(name)) return false;
  const HyxUnicodeString folder = HyxJoinPath(input, "Authorized");
  return _HyxFileAccess(HyxJoinPath(folder.CastToCharPtr(), name).CastToCharPtr()) == 0;
}

}

int HyxQelDebugAvailable() {
  static const bool isAvailable = IsDebugging();
  return isAvailable;
}

const char* HyxMathDebug::_stringGetEnv(const char* name) { return HyxQelDebugAvailable() ? HyxGetEnv(name) : nullptr; }
const char* HyxMathDebug::ReadNow(const char* name) { return IsDebugging() ? HyxGetEnv(name) : nullptr; }
int HyxMathDebug::_integerGetEnv(const char* name) { return ToInteger(_stringGetEnv(name)); }

void CreateQelDebugReference(const void* object, const void* holder) {
  References* const references = CountedReferences();
  if (!references) return;
  const std::lock_guard lock(references->mutex);
  ++references->counts[{object, holder}];
}

void DeleteQelDebugReference(const void* object, const void* holder) {
  References* const references = CountedReferences();
  if (!references) return;
  const std::lock_guard lock(references->mutex);
  const auto entry = references->counts.find({object, holder});
  // A pair leaves the map at 0, so that being in the map means being held. Deleting an unknown
  // pair does nothing.
  if (entry != references->counts.end() && --entry->second == 0) references->counts.erase(entry);
}

void* FindQelDebugReference(const void* object, const void* holder) {
  References* const references = CountedReferences();
  if (!references) return nullptr;
  const std::lock_guard lock(references->mutex);
  return references->counts.contains({object, holder}) ? const_cast<void*>(object) : nullptr;
}

int hyxvdslownoslowoneshot(int set) {
  static thread_local int isQuiet = 0;
  return std::exchange(isQuiet, set);
}

const char* HyxQelNiceDigitsPrintStatic(long long value, int, int) {
  thread_local char text[32];
  // The longest value has 19 digits and a sign. With 6 spaces and the final null it takes 27 bytes
  // of text.
  char digits[24];
  const int length = std::snprintf(digits, sizeof digits, "%lld", value);
  int written = 0;
  const auto write = [&](char character) {
    text[written] = character;
    ++written;
  };
  for (int i = 0; i < length; ++i) {
    // A space goes where a multiple of three digits is left: 12345678 has length 8, so at i = 2
    // and 5. For -123456 the place i = 1 is passed over, as only the sign stands before it.
    const bool startsGroup = (length - i) % 3 == 0 && i > (value < 0);
    if (startsGroup) write(' ');
    write(digits[i]);
  }
  write('\0');
  return text;
}

void HyxQelBreakPoint::ConvertToTime(unsigned build, HyxTime& start, HyxTime& end) {
  const auto beginOfWeek = [](unsigned week) {
    std::tm day{};
    day.tm_year = 2024 - 1900;
    // mktime carries surplus days into the next months: week 5 gives 36 January, which is 5
    // February. The moment is midnight in local time.
    day.tm_mday = static_cast<int>(1 + 7 * week);
    day.tm_isdst = -1;
    return static_cast<long long>(std::mktime(&day));
  };
  start.Settime_t(beginOfWeek(build));
  end.Settime_t(beginOfWeek(build + 1));
}

int HyxQelIsUnderYbo::IsUnderYbo(int, int, char* name, void*) {
  const char* const caseName = GetYboName();
  if (caseName && name) std::snprintf(name, 256, "%s", caseName);
  return caseName != nullptr;
}

int HyxQelIsUnderYbo::IsUnderActivate() { return TestHarness().activate; }
int HyxQelIsUnderYbo::IsUnderOLK() { return TestHarness().olk; }
const char* HyxQelIsUnderYbo::GetYboName() { return TestHarness().caseName; }
const char* HyxQelIsUnderYbo::GetFwName() { return TestHarness().framework; }
const char* HyxQelIsUnderYbo::GetInput() { return TestHarness().input; }
const char* HyxQelIsUnderYbo::GetOutput() { return TestHarness().output; }
void HyxQelIsUnderYbo::Reread() { TestHarness() = Harness(); }

HyxUnicodeString HyxQelIsUnderYbo::GetOutputFile(const char* name) {
  return GetOutput() ? HyxJoinPath(GetOutput(), name) : HyxUnicodeString();
}

int HyxQelIsAuthorized::FrameworkWithHardTreatment(const char* subject, const char*, int) {
  const Harness& harness = TestHarness();
  return harness.caseName && harness.hardSubjects && subject && Lists(harness.hardSubjects, subject);
}

int HyxQelIsAuthorized::HardTreatment(const char* name, int isFile, void*, int, int) {
  if (!isFile) return FrameworkWithHardTreatment(name);
  // Without an input folder, or with a name that HyxIsPlainName refuses, no authorisation is
  // found, and the answer under the harness is 1.
  return HyxQelIsUnderYbo::IsUnderYbo() && name && !IsAuthorizationThere(name);
}

void HyxQelExitForYbo(int code, int) {
  // _Exit need not flush any stream, so both flushes must come before it.
  std::cout.flush();
  std::fflush(nullptr);
  std::_Exit(code);
}

int HyxMathYbo::_ScenarioValid = 0;
HyxUnicodeString HyxMathYbo::_ScenarioName;

char* HyxMathYbo::GetCurrentScenario() {
  thread_local char name[256];
  // Each call copies the name afresh, so what a caller wrote into the buffer is lost at the
  // thread's next call.
  std::snprintf(name, sizeof name, "%s", _ScenarioName.CastToCharPtr());
  return name;
}
