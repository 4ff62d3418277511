#include "HyxError.h"
#include "HyxGetFunctionAddress.h"
#include "HyxWobMEM_AtExit.h"
#include "HyxWobMeasure.h"
#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>

namespace {

// Notes what it is told, and raises an error after it.
struct Hook : HyxOGM_STREAM {
  unsigned char IsReportingActive() override { return 1; }
  unsigned char GetVersionNumber(const HyxUnicodeString&, int&) override { return 0; }
  unsigned char GetVersionString(const int&, HyxUnicodeString&) override { return 0; }
  int WritePackedObjects(void*, HyxMathStream&, int) override { return 0; }
  int ReadPackedObjects(HyxMathStream&, void*&, int) override { return 0; }
  void ExtendByAttribute(int, const HyxUnicodeString&, HyxechAttribute*&) override {}
  int PublishMeasure(int, const char* operation, const HyxUnicodeString& domain, void*,
                     const HyxWobMeasureNode&) override {
    for (const HyxWobMeasureGlobal::Step& step : HyxWobMeasure::_Monitored->Steps)
      told += std::to_string(step.Level) + step.Operation + ".";
    told += std::string(" ") + operation + "@" + domain.CastToCharPtr() + ";";
    FillFile("row\n");
    (new HyxError(1))->Throw();
  }
  std::string told;
};

TEST(Measure, TellsTheHookOfEachStepThatEnds) {
  { const HyxWobMeasureNode unmeasured("GeoFactory", "GMLoad"); }
  EXPECT_EQ(HyxOGM_STREAM::IsActive(), nullptr);

  HyxDeclareFunction("HyxTalvex", "HyxWobMeasure_CREATOR",
                     reinterpret_cast<LibraryFunction>(+[]() -> HyxOGM_STREAM* { return new Hook; }));
  HyxWobMeasureGlobal measure;
  measure.Reporting = true;
  measure.HomeDirectory = testing::TempDir();
  const std::string file = measure.HomeDirectory + "GMStatistics.csv";
  std::remove(file.c_str());
  HyxWobMeasure::_Monitored = &measure;
  try {
    const HyxWobMeasureNode save(HyxWobMeasureDomain_GeoFactory, HyxWobMeasureOperation_GMSave);
    { const HyxWobMeasureNode check(HyxWobMeasureDomain_Command, HyxWobMeasureOperation_GMCheckUp); }
    measure.Muted = true;
    { const HyxWobMeasureNode muted(HyxWobMeasureDomain_Command, "Muted"); }
    measure.Muted = false;
    throw 1;
  } catch (int) {}
  ASSERT_NE(HyxOGM_STREAM::IsActive(), nullptr);
  std::string& told = static_cast<Hook*>(HyxOGM_STREAM::IsActive())->told;   // the process keeps the hook
  EXPECT_EQ(std::exchange(told, ""), "1GMSave.2GMCheckUp. GMCheckUp@Command;1GMSave. GMSave@GeoFactory;");
  EXPECT_EQ(measure.Sample, 2);
  EXPECT_EQ(measure.Level, 0);
  HyxWobMeasure::_Monitored = nullptr;

  std::ifstream rows(file);
  EXPECT_EQ(std::string(std::istreambuf_iterator<char>(rows), {}), "row\nrow\n");
  std::remove(file.c_str());
}

TEST(Measure, IsThereFromTheStartWhenTheEnvironmentNamesAFolder) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");   // starts the program anew
  setenv("HyxWobMeasureHome", "/some\\folder", 1);
  EXPECT_EXIT(
      {
        std::fputs(HyxWobMeasure::HasHomeDirectory(), stderr);
        std::exit(HyxWobMeasure::_Monitored->Reporting);
      },
      testing::ExitedWithCode(1), "^/some/folder/$");
  unsetenv("HyxWobMeasureHome");
}

TEST(Process, TellsItsSize) {
  const size_t before = HyxWobGetCurrentWorkingSet();
  const std::vector<char> large(64 << 20, 1);   // too large to lie in what was freed before
  EXPECT_GT(HyxWobGetCurrentWorkingSet(), before + large.size() / 2);
  EXPECT_GT(HyxWobGetUsedVirtualMemory(), HyxWobGetCurrentWorkingSet());
}

int Print(const char* text) { return std::fputs(text, stderr); }

TEST(ExitHooks, RunInReverseOrderAndMayFail) {
  EXPECT_EXIT(
      {
        HyxWobMEM_AtExit([] { return Print("first."); });
        HyxWobMEM_AtExit([]() -> int { (new HyxError(1))->Throw(); });
        HyxWobMEM_AtExit([] {
          HyxWobMEM_AtExit([] { return Print("inner,"); });
          return Print("last,");
        });
        std::exit(3);
      },
      testing::ExitedWithCode(3), "^last,inner,first\\.");
}

TEST(Timer, CountsWhileItRuns) {
  HyxWobTimer timer;
  double cpu = -1, elapsed = -1;
  timer._GetStopped(cpu, elapsed);
  EXPECT_EQ(cpu, 0);
  EXPECT_EQ(elapsed, 0);

  timer.Start();
  const std::clock_t start = std::clock();
  while (std::clock() - start < CLOCKS_PER_SEC / 50) {}
  timer.Stop();
  timer._GetStopped(cpu, elapsed);
  EXPECT_GE(cpu, 0.02);
  EXPECT_GE(elapsed, 0.02 * 0.9);
}

}
