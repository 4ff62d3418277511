#include "HyxMathDebug.h"
#include "HyxTime.h"
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <limits>
#include <unistd.h>

namespace {

// Settings are read at their first question, so they are there before any test.
const int isSet = [] {
  setenv("HyxQelDebug", "1", 1);
  setenv("QelDebugRefForLock", "1", 1);
  return 1;
}();

TEST(DebugSettings, AreTextsAndNumbers) {
  ASSERT_TRUE(HyxQelDebugAvailable());
  const std::pair<const char*, int> cases[] = {{"12", 12}, {"-3", -3}, {"12b", 0}, {"", 0}, {"99999999999", 0}};
  for (const auto& [text, number] : cases) {
    SCOPED_TRACE(text);
    setenv("HyxSomeSetting", text, 1);
    EXPECT_STREQ(HyxMathDebug::_stringGetEnv("HyxSomeSetting"), text);
    EXPECT_EQ(HyxMathDebug::_integerGetEnv("HyxSomeSetting"), number);
  }
  EXPECT_EQ(HyxMathDebug::_stringGetEnv("HyxNoSuchSetting"), nullptr);
}

TEST(DebugReferences, AreCountedInPairs) {
  int object = 0, holder = 0, other = 0;
  CreateQelDebugReference(&object, &holder);
  CreateQelDebugReference(&object, &holder);
  DeleteQelDebugReference(&object, &holder);
  EXPECT_EQ(FindQelDebugReference(&object, &holder), &object);
  EXPECT_EQ(FindQelDebugReference(&object, &other), nullptr);
  DeleteQelDebugReference(&object, &holder);
  DeleteQelDebugReference(&object, &holder);
  EXPECT_EQ(FindQelDebugReference(&object, &holder), nullptr);
}

TEST(DebugTexts, GroupDigitsByThousands) {
  const std::pair<long long, const char*> cases[] = {
      {0, "0"},       {999, "999"},      {12345678, "12 345 678"},
      {-100, "-100"}, {-1000, "-1 000"}, {std::numeric_limits<long long>::min(), "-9 223 372 036 854 775 808"},
  };
  for (const auto& [value, text] : cases) EXPECT_STREQ(HyxQelNiceDigitsPrintStatic(value), text);
}

TEST(SlowLookup, IsQuietOnce) {
  hyxvdslownoslowoneshot(1);
  EXPECT_EQ(hyxvdslownoslowoneshot(), 1);
  EXPECT_EQ(hyxvdslownoslowoneshot(), 0);
}

TEST(Build, StandsForAWeek) {
  HyxTime start, end;
  HyxQelBreakPoint::ConvertToTime(52, start, end);
  EXPECT_EQ(start.ConvertToString("%Y-%m-%d %H:%M"), "2024-12-30 00:00");
  EXPECT_EQ(end.ConvertToString("%Y-%m-%d %H:%M"), "2025-01-06 00:00");
}

TEST(TestHarness, IsThereWhileItNamesACase) {
  setenv("Ybo_Activate", "2", 1);
  HyxQelIsUnderYbo::Reread();
  EXPECT_FALSE(HyxQelIsUnderYbo::IsUnderYbo());
  EXPECT_EQ(HyxQelIsUnderYbo::IsUnderActivate(), 0);
  EXPECT_EQ(HyxQelIsUnderYbo::GetYboName(), nullptr);

  setenv("Ybo_LOG_NAME", std::string(300, 'n').c_str(), 1);
  setenv("Zud_Ybo_OUT", "/out", 1);
  HyxQelIsUnderYbo::Reread();
  char name[256];
  EXPECT_TRUE(HyxQelIsUnderYbo::IsUnderYbo(0, 0, name));
  EXPECT_EQ(name, std::string(255, 'n'));
  EXPECT_EQ(HyxQelIsUnderYbo::IsUnderActivate(), 2);
  EXPECT_STREQ(HyxQelIsUnderYbo::GetWorkspaceLOG(), "/out");
  EXPECT_EQ(HyxQelIsUnderYbo::GetOutputFile("log"), "/out/log");

  for (const char* variable : {"Ybo_Activate", "Ybo_LOG_NAME", "Zud_Ybo_OUT"}) unsetenv(variable);
  HyxQelIsUnderYbo::Reread();
}

TEST(TestHarness, TreatsTheListedSubjectsHardUnlessAFileAuthorisesAFinding) {
  const std::string input = testing::TempDir() + "DebugTest" + std::to_string(getpid());
  std::filesystem::create_directories(input + "/Authorized");
  for (const char* file : {"/Known.txt", "/Authorized/Line.Gap.txt"}) std::ofstream(input + file) << "";
  setenv("Zud_Ybo_IN", (input + "/").c_str(), 1);
  setenv("Ybo_HardTreatment", "Freeze,Check", 1);
  HyxQelIsUnderYbo::Reread();
  EXPECT_FALSE(HyxQelIsAuthorized::FrameworkWithHardTreatment("Check"));   // there is no case
  EXPECT_FALSE(HyxQelIsAuthorized::HardTreatment("Circle.Gap.txt", 1));

  setenv("Ybo_LOG_NAME", "Case", 1);
  HyxQelIsUnderYbo::Reread();
  const std::pair<const char*, int> subjects[] = {{"Freeze", 1}, {"Check", 1}, {"Che", 0}, {"Freeze,Check", 0}};
  for (const auto& [subject, isHard] : subjects) {
    EXPECT_EQ(HyxQelIsAuthorized::FrameworkWithHardTreatment(subject), isHard) << subject;
    EXPECT_EQ(HyxQelIsAuthorized::HardTreatment(subject, 0), isHard) << subject;
  }
  const std::pair<const char*, int> files[] = {{"Line.Gap.txt", 0}, {"Circle.Gap.txt", 1}, {"../Known.txt", 1}};
  for (const auto& [file, isHard] : files) EXPECT_EQ(HyxQelIsAuthorized::HardTreatment(file, 1), isHard) << file;

  for (const char* variable : {"Ybo_LOG_NAME", "Ybo_HardTreatment", "Zud_Ybo_IN"}) unsetenv(variable);
  HyxQelIsUnderYbo::Reread();
  std::filesystem::remove_all(input);
}

TEST(TestHarnessDeathTest, EndsACaseWithItsExitCode) {
  EXPECT_EXIT(HyxQelExitForYbo(66), testing::ExitedWithCode(66), "");
}

TEST(TestHarness, CutsTheNameOfTheScenario) {
  HyxMathYbo::_ScenarioName = std::string(300, 's').c_str();
  EXPECT_EQ(HyxMathYbo::GetCurrentScenario(), std::string(255, 's'));
  HyxMathYbo::_ScenarioName = "";
  EXPECT_STREQ(HyxMathYbo::GetCurrentScenario(), "");
}

}
