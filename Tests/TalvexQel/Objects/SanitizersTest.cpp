// Faults are planted in child processes, to show that the sanitizers see what lies in the pool of persistent objects.
#include "HyxAddressSanitizer.h"
#include "HyxCartesianPoint.h"
#include "HyxGMAdapter.h"
#include "HyxGeoFactory.h"
#include "HyxKnotVector.h"
#include "HyxQelContainerFunctions.h"
#include "KeptOnPurpose.h"
#include <cstdlib>
#include <gtest/gtest.h>

namespace {

class SanitizersDeathTest : public testing::Test {
protected:
  void SetUp() override {
#ifndef HYX_ADDRESS_SANITIZER
    GTEST_SKIP() << "needs the address sanitizer";
#endif
    GTEST_FLAG_SET(death_test_style, "threadsafe");   // starts the program anew
  }
};

[[noreturn]] void RunToTheEnd(void (*program)()) {
  program();
  std::exit(EXIT_SUCCESS);
}

// The second point has the size of the first, and must not get its memory.
void UseRemovedPoint() {
  HyxGeoFactory* const factory = HyxCreateQelContainer();
  HyxCartesianPoint* const point = factory->CreateCartesianPoint(1, 2, 3);
  factory->Remove(point);
  factory->CreateCartesianPoint(4, 5, 6);
  point->GetMathPoint();
}

void WriteBehindBlock() {
  constexpr int size = 20;   // no multiple of the steps in which the ordinary pool counts
  static_cast<char*>(HyxWobMEM::Allocate(size))[size] = 0;
}

void FreeBlockTwice() {
  void* const block = HyxWobMEM::Allocate(20);
  HyxWobMEM::Free(block);
  HyxWobMEM::Free(block);
}

void LeakKnotVectors() {
  for (int i = 0; i < 20; ++i) new HyxKnotVector;
}

// The library can still reach the container, and through it the point.
void LeaveContainerOpen() { HyxCreateQelContainer()->CreateCartesianPoint(1, 2, 3); }

void KeepContainerOpen() {
  const KeptOnPurpose kept;
  LeaveContainerOpen();
}

void LeakAfterKeeping() {
  KeepContainerOpen();
  LeakKnotVectors();
}

TEST_F(SanitizersDeathTest, ReportFaultsInThePoolWithTheCallsThatLedToThem) {
  const struct {
    const char* name;
    void (*program)();
    const char* report;
  } cases[] = {
      {"use after free", UseRemovedPoint,
       "freed by.*Remove.*allocated by.*CreateCartesianPoint.*(call on address|heap-use-after-free).*UseRemovedPoint"},
      {"overflow", WriteBehindBlock, "heap-buffer-overflow.*WriteBehindBlock"},
      {"freed twice", FreeBlockTwice, "heap-use-after-free.*FreeBlockTwice"},
      {"leak", LeakKnotVectors, "leak of [0-9]+ byte.s. in 20 object.*HyxKnotVector.*LeakKnotVectors"},
      {"open container", LeaveContainerOpen, "leak of.*CreateCartesianPoint.*LeaveContainerOpen"},
  };
  for (const auto& planted : cases) EXPECT_DEATH(RunToTheEnd(planted.program), planted.report) << planted.name;
}

TEST_F(SanitizersDeathTest, PassOverWhatIsKeptOnPurposeAndNothingElse) {
  EXPECT_EXIT(RunToTheEnd(KeepContainerOpen), testing::ExitedWithCode(EXIT_SUCCESS), "");
  EXPECT_DEATH(RunToTheEnd(LeakAfterKeeping), "leaked in 20 allocation");
}

}
