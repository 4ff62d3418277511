/*
 * Finds out when the checker starts to work on a factory. In the first test, check captures the
 * output and looks for the line of the first run, while the number of new objects and the running
 * transaction change around it. The second test asks directly for the save that precedes a change.
 */
#include "HyxQelIncrementalStreamChecker.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelOutput.h"
#include "HyxQelTransaction.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "TalvexQel/WholeModel.h"

// The checker counts the objects of the whole process.
TEST(IncrementChecker, BeginsOnceEnoughObjectsAreNew) {
  InNewProcess({{"NbIntervalObjects", "50"}}, [] {
    Model model;
    HyxCartesianPoint* point = nullptr;
    const auto check = [&] {
      Capture trace(HyxQelOutput::GetOut());
      QelIncrementalStreamChecker::CheckIncrementalStreamFactory(point);
      return trace.Take().find("StreamCheckIndex = 0 = IncrementalStreamCheckTime = ") != std::string::npos;
    };
    EXPECT_FALSE(check());
    // With the interval set to 50, fifty new points are not yet enough; the fifty-first, made
    // below, is.
    for (int i = 0; i < 50; ++i) point = model.factory->CreateCartesianPoint(i, 0, 0);
    EXPECT_FALSE(check());
    model.factory->CreateCartesianPoint(0, 0, 0);
    {
      // There are enough objects by now, but during a container load the checker still holds back.
      const HyxQelTransaction load(HyxQelTransaction::ContainerLoad);
      EXPECT_FALSE(check());
    }
    EXPECT_TRUE(check());
    EXPECT_TRUE(model.container->GetIncrementalGlobalData()->HasBeenSavedIncrementally());
    EXPECT_FALSE(check());
  });
}

TEST(IncrementChecker, SavesAFactoryBeforeItChanges) {
  Model model;
  QelIncrementalStreamChecker::FirstSaveBeforeUpdate(nullptr);
  QelIncrementalStreamChecker::FirstSaveBeforeUpdate(model.factory);
  EXPECT_TRUE(model.container->GetIncrementalGlobalData()->HasBeenSavedIncrementally());
}
