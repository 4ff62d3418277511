/*
 * Checks how progress bars report to an interrupt function and how a stop is found again later.
 * The fixture's Listen notes each call in told and asks for a stop at call number stopAt; both are
 * static because the bar takes a plain function. The bars also count their questions in one shared
 * HyxQelInterruptProgress, which Begin resets before and after each test.
 */
#include "HyxError.h"
#include "HyxQelProgressBar.h"
#include <gtest/gtest.h>
#include <memory>
#include <string>
#include <utility>
#include <vector>

// The function of a bar is a plain one, so what it is told and answers stands here.
class ProgressBar : public testing::Test {
protected:
  ProgressBar() {
    told.clear();
    stopAt = 0;
    Begin();
  }
  ~ProgressBar() override { Begin(); }

  static void Begin() { *HyxQelInterruptProgress::_Singleton = {}; }

  static bool Listen(int done, int total) {
    told.emplace_back(done, total);
    // The call is noted before the comparison, so the first call has number 1 and a stopAt of 0
    // never matches.
    return std::ssize(told) == stopAt;
  }

  // The number of the step at which the work is stopped, from 1; 0 when it comes to its end.
  static int Work(HyxQelProgressBar& bar) {
    const char* const steps[] = {nullptr, "cut", "join", "cut", nullptr, "cut"};
    for (int i = 1; i <= std::ssize(steps); ++i)
      if (!bar.SetProgress(i, std::size(steps), false, steps[i - 1])) return i;
    return 0;
  }

  static std::vector<std::pair<int, int>> told;
  static int stopAt;   // the call that is answered with stop; 0 for none
};
std::vector<std::pair<int, int>> ProgressBar::told;
int ProgressBar::stopAt = 0;

TEST_F(ProgressBar, TellsTheOutermostFunctionTheShareOfNestedWork) {
  const HyxKept<HyxQelProgressBar> outer(new HyxQelProgressBar);
  outer->SetInterruptFunction(Listen);
  const HyxKept<HyxQelProgressBar> middle(new HyxQelProgressBar(outer.get(), 20, 60));
  // The inner bar covers 50 to 100 of the middle one, which covers 20 to 60 of the outer: 40 to 60
  // there. So 1 of 4 is told as 45, 9 of 4 is held at 60, and 0 of 0 gives the start, 40.
  const HyxKept<HyxQelProgressBar> inner(new HyxQelProgressBar(middle.get(), 50, 100));
  EXPECT_TRUE(inner->HasInterruptFunction());

  EXPECT_TRUE(outer->SetProgress(3, 15));
  EXPECT_TRUE(middle->SetProgress(1, 2));
  EXPECT_TRUE(inner->SetProgress(1, 4));
  EXPECT_TRUE(inner->SetProgress(9, 4)) << "more than all";
  EXPECT_TRUE(inner->SetProgress(0, 0)) << "no work at all";
  EXPECT_EQ(told, (std::vector<std::pair<int, int>>{{3, 15}, {40, 100}, {45, 100}, {60, 100}, {40, 100}}));
}

TEST_F(ProgressBar, StopsAtTheSameQuestionWhenATriggerRepeatsIt) {
  const struct {
    int step;
    const char* label;
    // A labelled question is numbered among those with its label: step 4 is the second cut. One
    // without label is numbered among them all, so step 5 has number 5.
    int number;
  } cases[] = {{1, "", 1}, {2, "cut", 1}, {3, "join", 1}, {4, "cut", 2}, {5, "", 5}, {6, "cut", 3}};
  HyxQelInterruptProgress& progress = *HyxQelInterruptProgress::_Singleton;
  for (const auto& [step, label, number] : cases) {
    const HyxKept<HyxQelProgressBar> watched(new HyxQelProgressBar);
    watched->SetInterruptFunction(Listen);
    told.clear();
    stopAt = step;
    Begin();
    EXPECT_EQ(Work(*watched), step);
    EXPECT_EQ(progress._History, number) << step;
    EXPECT_EQ(progress._HistoryLabel, label) << step;

    Begin();
    // Label and number alone must stop the second bar, which has no interrupt function, at the
    // same step.
    progress._Trigger = number;
    progress._TriggerLabel = label;
    const HyxKept<HyxQelProgressBar> unwatched(new HyxQelProgressBar);
    EXPECT_EQ(Work(*unwatched), step);
  }
}

TEST_F(ProgressBar, RaisesTheInterruptErrorOnRequestWhateverTheTime) {
  const HyxKept<HyxQelProgressBar> bar(new HyxQelProgressBar);
  bar->SetInterruptFunction(Listen);
  bar->SetMinimumTime(3'600'000);
  stopAt = 2;
  EXPECT_TRUE(bar->SetProgress(1, 3));
  EXPECT_TRUE(bar->SetProgress(2, 3)) << "too early to ask again";
  // The second call never reached Listen, so this one is its call number 2, the one that stops.
  HyxError* error = HyxErrorRaisedBy([&] { bar->SetProgress(3, 3, true); });
  ASSERT_TRUE(error);
  EXPECT_STREQ(error->GetMsgId(), "MathInterruptedOperator_ERR_110");
  EXPECT_TRUE(error->IsAKindOf("HyxQelInputError"));
  HyxError::Flush(error);
}
