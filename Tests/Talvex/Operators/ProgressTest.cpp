#include "ErrorOf.h"
#include "Probe.h"
#include <algorithm>
#include <gtest/gtest.h>
#include <vector>

namespace {

std::vector<int> told;   // the percents that the user's function was given
int stopAt = 0;          // the call that it answers with stop; 0 for none
constexpr int parts = 2;

bool Listen(int done, int total) {
  told.push_back(100 * done / total);
  return std::ssize(told) == stopAt;
}

// Works in two parts, each of which runs another operator, unless it is of depth 0.
class Assembly : public HyxQelOperator {
public:
  Assembly(int depth, bool sharesProgress) : _depth(depth), _sharesProgress(sharesProgress) {}

protected:
  int RunOperator() override {
    HyxExtGeoOperator& extension = *GetExtensible(true);
    for (int part = 0; part < parts; ++part) {
      const int start = 100 * part / parts, end = 100 * (part + 1) / parts;
      if (_depth > 0) {
        Assembly inner(_depth - 1, _sharesProgress);
        if (_sharesProgress)
          inner.GetExtensible(true)->SetParentProgressBar(extension.GetProgressBar(), start, end - 10);
        inner.Run();
      }
      extension.MustInterruptExecution(end, 100);
    }
    return 1;
  }

private:
  const int _depth;
  const bool _sharesProgress;
};

// How many questions were asked in the last outermost run.
int Questions() { return HyxQelInterruptProgress::_Singleton->_Counter; }

}

TEST(OperatorProgress, OfNestedRunsReachesTheOutermostFunctionInItsShare) {
  told.clear();
  stopAt = 0;
  Assembly assembly(2, true);
  assembly.EnableInterrupt(Listen);
  EXPECT_EQ(assembly.Run(), 1);
  // The innermost operator covers 0 to 40 percent of one that covers 0 to 40 percent of the outermost.
  EXPECT_EQ(told, (std::vector{8, 16, 20, 28, 36, 40, 50, 58, 66, 70, 78, 86, 90, 100}));
}

TEST(OperatorProgress, StopsTheRunAtAnyQuestionAndATriggerRepeatsIt) {
  for (const bool sharesProgress : {true, false}) {
    const int calls = sharesProgress ? 14 : parts;   // of the function
    for (int call = 1; call <= calls; ++call) {
      SCOPED_TRACE(testing::Message() << "call " << call << ", shared " << sharesProgress);
      told.clear();
      stopAt = call;
      Assembly interrupted(2, sharesProgress);
      interrupted.EnableInterrupt(Listen);
      EXPECT_EQ(MessageIdOf([&] { interrupted.Run(); }), "MathInterruptedOperator_ERR_110");
      EXPECT_EQ(std::ssize(told), call);
      const int question = HyxQelInterruptProgress::_Singleton->_History;
      EXPECT_EQ(question, Questions());

      Assembly repeated(2, sharesProgress);   // nobody listens
      repeated.GetExtensible(true)->ActivateTrigger(question, nullptr, false);
      EXPECT_EQ(MessageIdOf([&] { repeated.Run(); }), "MathInterruptedOperator_ERR_110");
      EXPECT_EQ(Questions(), question);
      repeated.GetExtensible(true)->ResetTrigger();
      EXPECT_EQ(repeated.Run(), 1);
      EXPECT_EQ(Questions(), 14);
    }
  }
}

TEST(OperatorProgress, IsToldToTheFunctionOfTheTransactionAround) {
  told.clear();
  stopAt = 2;
  HyxQelTransaction transaction(HyxQelTransaction::OperatorRun);
  EXPECT_EQ(Probe().Extension().GetProgressBar(), nullptr);
  transaction.SetInterruptFunction(Listen);
  EXPECT_EQ(MessageIdOf([] { Assembly(0, false).Run(); }), "MathInterruptedOperator_ERR_110");
  EXPECT_EQ(told, (std::vector{50, 100}));

  stopAt = 3;
  EXPECT_EQ(MessageIdOf([] { HyxExtGeoOperator::S_MustInterruptExecution(1, 4); }), "MathInterruptedOperator_ERR_110");
}

TEST(OperatorProgress, IsPartOfThatOfAnOperatorWhoseSettingsWereTaken) {
  told.clear();
  stopAt = 0;
  Probe outer, inner;
  outer.EnableInterrupt(Listen);
  for (int i = 0; i < 2; ++i) {   // an operator may take them again before its next run
    inner.CopyBaseClassDataPreRunFrom(&outer);
    EXPECT_TRUE(inner.Extension().SetProgress(1, 4, false, "cut"));
  }
  EXPECT_EQ(told, (std::vector{25, 25}));
}
