/*
 * Runs a logging solver as an operator through the hook that the toggle function hands out. The
 * solver appends a word to a shared log at each call of interest, so the order of calls and the
 * moment of its deletion can be compared as one string. The test creates, runs and deletes an
 * operator for each case, then compares the log and the number of files in the recording folder.
 */
#include "HyxMathOperatorHook.h"
#include "HyxQelOperator.h"
#include "HyxString.h"
#include "Talvex/Replay/Recording.h"
#include <gtest/gtest.h>

namespace {

// A solver that tells its operator's calls.
struct Solver : HyxMathOperatorCallback {
  explicit Solver(std::string& log, bool isRecordable = false) : log(log), isRecordable(isRecordable) {}
  ~Solver() override { log += " end"; }
  int Run() override {
    log += " run";
    return 5;
  }
  void WriteInput(HyxQelStream&) override { log += " input"; }
  void Dump(HyxQelOutput&) override { log += " dump"; }
  void DumpOutput(HyxQelOutput&) override { log += " dumpOutput"; }
  int IsRecordable() override { return isRecordable; }
  const HyxString* GetOperatorId() override { return &name; }
  void WriteOutput(HyxQelStream&) override { log += " output"; }
  bool ValidateOutput(HyxQelStream&, HyxQelOutput&, int) override { return true; }

  // A reference, because the destructor still appends " end" to it.
  std::string& log;
  const bool isRecordable;
  const HyxString name = "Solver";
};

}

TEST(OperatorHook, RunsAndRecordsASolverAsAnOperator) {
  HyxMathOperatorHook* const hook = HyxMathToggleOperatorHook();
  ASSERT_TRUE(hook);
  EXPECT_EQ(hook->RunOperator(nullptr), 0);
  hook->DeleteOperator(nullptr);

  const Recording recording("2");
  std::string log;
  Solver kept(log);
  const struct {
    Solver* solver;
    int owns;
    const char* expected;
    size_t records;
  } cases[] = {{&kept, 0, " run", 0}, {new Solver(log, true), 1, " input run output end", 1}};
  // The solver on the stack is passed with owns 0, so its log has no " end"; the one from new goes
  // away with its operator.
  for (const auto& [solver, owns, expected, records] : cases) {
    log.clear();
    HyxQelOperator* const op = hook->CreateOperator(solver, owns);
    EXPECT_STREQ(op->GetOperatorId()->CastToCharPtr(), "Solver");
    EXPECT_EQ(hook->RunOperator(op), 5);
    hook->DeleteOperator(op);
    EXPECT_EQ(log, expected);
    EXPECT_EQ(recording.folder.Names().size(), records);
  }
  // The first toggle gave a hook and this one gives null, so the two calls belong together.
  EXPECT_EQ(HyxMathToggleOperatorHook(), nullptr);
}
