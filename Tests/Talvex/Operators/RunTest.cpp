#include "Allocations.h"
#include "ErrorOf.h"
#include "HyxFedEx.h"
#include "HyxGetFunctionAddress.h"
#include "HyxGuards.h"
#include "HyxQelError.h"
#include "HyxSoftwareConfiguration.h"
#include "Probe.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/WithSetting.h"
#include <chrono>
#include <gtest/gtest.h>
#include <map>
#include <memory>
#include <regex>
#include <stdexcept>
#include <thread>
#include <tuple>
#include <vector>

namespace {

enum Ending { Result, OperatorError, ForeignException, Interrupt, RefusedInputs, ErrorBeforeRun, ErrorAfterRun };

// What the operators of one test have done, and the error that one of them has raised.
struct Story {
  std::string calls;
  HyxError* raised = nullptr;

  void Tell(const char* call, int level) { calls += call + std::to_string(level) + " "; }
  void Raise(HyxError* error) {
    raised = error;
    error->Throw();
  }
  void RaiseIf(bool isWanted) {
    if (isWanted) Raise(new HyxQelInputError("Refused", nullptr));
  }
};

class TalkativeExtension : public HyxExtGeoOperator {
public:
  TalkativeExtension(Story& story, Ending ending) : HyxExtGeoOperator(nullptr), _story(story), _ending(ending) {}

  bool BeforeRun(int level, int applicationLevel) override {
    EXPECT_EQ(applicationLevel, level);   // all operators here belong to the kernel
    _level = level;
    _story.Tell("before", level);
    _story.RaiseIf(_ending == ErrorBeforeRun);
    return true;
  }
  void CheckInputDefinitionCompliance() override {
    _story.Tell("check", _level);
    _story.RaiseIf(_ending == RefusedInputs);
  }
  void AfterRun(int success, int level, int result) override {
    EXPECT_EQ(result, success ? 7 : 0);
    _story.Tell(success ? "done" : "failed", level);
    _story.RaiseIf(_ending == ErrorAfterRun);
  }

private:
  Story& _story;
  const Ending _ending;
  int _level = 0;
};

// A topological operator that runs the inner one, or else ends in the given way.
class Talkative : public HyxQelOperator {
public:
  Talkative(Story& story, Ending ending, int level, std::unique_ptr<Talkative> inner)
      : HyxQelOperator(nullptr, new TalkativeExtension(story, inner ? Result : ending)), _story(story), _ending(ending),
        _level(level), _inner(std::move(inner)) {
    SetOperatorId(("operator " + std::to_string(level)).c_str());
    HyxExtGeoOperator::SetConfig(this, _configuration.get(), 0);
    EnableInterrupt([](int, int) { return true; });
  }

  bool IsAHyxTopOperator() override { return true; }

protected:
  int RunOperator() override {
    _story.Tell("run", _level);
    EXPECT_STREQ(HyxQelGetLevel1OperatorId()->CastToCharPtr(), "operator 1");
    EXPECT_EQ(HyxMathDirtyQelLevel(), 5001);
    if (_inner) return _inner->Run();
    _story.RaiseIf(_ending == OperatorError);
    if (_ending == ForeignException) throw std::runtime_error("foreign");
    if (_ending == Interrupt)
      _story.Raise(HyxErrorRaisedBy([&] { GetExtensible(true)->MustInterruptExecution(1, 2); }));
    return 7;
  }

private:
  Story& _story;
  const Ending _ending;
  const int _level;
  const std::unique_ptr<Talkative> _inner;
  const HyxKept<HyxSoftwareConfiguration> _configuration{GetQelSoftwareConfiguration(5000 + _level)};
};

}

TEST(OperatorRun, EndsInAnyWayAndLeavesNothingBehind) {
  const struct {
    const char* name;
    Ending ending;
    std::vector<const char*> calls;   // of the innermost operator
    const char* callsAround;          // of each operator around it, at its end
  } cases[] = {{"result", Result, {"before", "check", "run", "done"}, "done"},
               {"error", OperatorError, {"before", "check", "run", "failed"}, "failed"},
               {"foreign exception", ForeignException, {"before", "check", "run"}, nullptr},
               {"interrupt", Interrupt, {"before", "check", "run", "failed"}, "failed"},
               {"refused inputs", RefusedInputs, {"before", "check", "failed"}, "failed"},
               {"error in BeforeRun", ErrorBeforeRun, {"before"}, "failed"},
               {"error in AfterRun", ErrorAfterRun, {"before", "check", "run", "done"}, "failed"}};
  for (const auto& [name, ending, calls, callsAround] : cases) {
    for (const int depth : {1, 2, 3}) {
      SCOPED_TRACE(std::string(name) + " at level " + std::to_string(depth));
      Story story, expected;
      for (int level = 1; level < depth; ++level)
        for (const char* call : {"before", "check", "run"}) expected.Tell(call, level);
      for (const char* call : calls) expected.Tell(call, depth);
      for (int level = depth - 1; level > 0 && callsAround; --level) expected.Tell(callsAround, level);

      std::unique_ptr<Talkative> outermost;
      for (int level = depth; level > 0; --level)
        outermost = std::make_unique<Talkative>(story, ending, level, std::move(outermost));
      if (ending == ForeignException) {
        EXPECT_THROW(outermost->Run(), std::runtime_error);
      } else {
        int result = 0;
        const HyxKept<HyxError> error = Caught([&] { result = outermost->Run(); });
        EXPECT_EQ(error.get(), story.raised);
        EXPECT_EQ(result, ending == Result ? 7 : 0);
      }
      EXPECT_EQ(story.calls, expected.calls);
      EXPECT_FALSE(outermost->GetExtensible(false)->IsRunning());

      EXPECT_EQ(HyxQelGetLevel1OperatorId(), nullptr);
      EXPECT_EQ(HyxFedEx::Last(HyxFedEx::ConfigurationCode), nullptr);
      Story next;
      Talkative(next, Result, 1, nullptr).Run();
      EXPECT_EQ(next.calls, "before1 check1 run1 done1 ");
    }
  }
}

TEST(OperatorRun, CountsRunsInTheExtensionOnly) {
  Probe plain;
  plain.Run();
  EXPECT_EQ(AllocationsOf([&] { plain.Run(); }).value_or(0), 0);
  EXPECT_EQ(plain.GetExtensible(false), nullptr);
  EXPECT_EQ(plain.GetNumberOfReplay(), 0);

  Probe counted;
  const unsigned first = counted.GetSessionIdentifier();
  for (int i = 0; i < 31; ++i) counted.Run();
  EXPECT_EQ(counted.GetNumberOfReplay(), 31);
  counted.Run();
  EXPECT_EQ(counted.GetNumberOfReplay(), 0);
  EXPECT_EQ(counted.GetSessionIdentifier(), first + 32);
}

// The static object is there before anything that the run needs, and so ends after it.
TEST(OperatorRun, WorksWhenStaticObjectsEnd) {
  InNewProcess({}, [] {
    static const HyxAtScopeEnd last([] {
      Probe asking;
      Probe outer(
          [&] { return asking.Run() + asking.Extension().SetProgress(1, 2, false, "a name with many letters"); });
      if (outer.Run() != 1) std::_Exit(1);
    });
    Probe().Extension().SetProgress(1, 2, false, "another name with many letters");
  });
}

TEST(OperatorRun, NamesTheOperatorsBelowTheRunnerInItsPlace) {
  std::string names;
  const auto tell = [&] {
    const HyxString* const name = HyxQelGetLevel1OperatorId();
    names += std::string(name ? name->CastToCharPtr() : "-") + " ";
    return 0;
  };
  Probe third(tell, "third");
  Probe second([&] { return tell() + third.Run() + tell(); }, "second");
  Probe runner([&] { return tell() + second.Run() + tell(); }, "GMVarnelRunner");
  runner.Run();
  tell();
  EXPECT_EQ(names, "GMVarnelRunner second second second GMVarnelRunner - ");
}

TEST(OperatorRun, IsTracedWithItsLevelOfItsKind) {
  const WithSetting trace(&HyxSettings::HyxQelOperator_TraceRun, 1);
  Capture output(HyxQelOutput::GetOut());
  Story story;
  Talkative topological(story, Result, 1, nullptr);
  Probe nameless([] { return 0; });
  Probe geometric([&] { return nameless.Run(); }, "cut");
  geometric.Run();
  topological.Run();
  EXPECT_EQ(output.Take(), "-HyxQelOperator::RunOperator Geolevel =1 cut\n"
                           "--HyxQelOperator::RunOperator Geolevel =2 ??????\n"
                           "-HyxQelOperator::RunOperator TopoLevel=1 operator 1\n");
}

TEST(OperatorTimer, IsFoundByOtherLibraries) {
  for (const char* name :
       {"HyxQelOperator_Timer_Start", "HyxQelOperator_Timer_Stop", "HyxGetQelOperatorDebugGlobalShunt"})
    EXPECT_TRUE(HyxGetFunctionAddress("HyxTalvex", name)) << name;
}

// The timer keeps what it has been told to print, so each mode has a process of its own.
TEST(OperatorTimerDeathTest, PrintsWhatItsModeAsksForAndStops) {
  const std::string cpu = " CPU (ms) ALLTime: #, NonQel: #, CumulQel: #, LocalQel: #, Id:cut\n";
  const std::string elapsed = " Elps(ms) ALLTime: #, NonQel: #, CumulQel: #, LocalQel: #, Id:cut\n";
  const std::map<const char*, std::string> linesOfModes = {
      {"1", "-HyxQelOperator::RunOperator cut CPU: # Elapsed: #\n"}, {"-1", cpu + elapsed}, {"-2", cpu}, {"2", ""}};
  for (const auto& [mode, lines] : linesOfModes) {
    InNewProcess({{"HyxQelDebug", "1"}, {"HyxQelOperator_TraceTimer", mode}}, [&] {
      Capture output(HyxQelOutput::GetOut());
      Probe inner;
      Probe cut(
          [&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            return inner.Run();
          },
          "cut");
      cut.Run();
      EXPECT_EQ(std::regex_replace(output.Take(), std::regex("[0-9]+"), "#"), lines);

      double operatorCpu, totalCpu;
      int operatorElapsed, totalElapsed;
      HyxQelOperator_Timer_Stop(operatorCpu, operatorElapsed, totalCpu, totalElapsed);
      EXPECT_GE(operatorElapsed, 2);
      EXPECT_GE(totalElapsed, operatorElapsed);
      HyxQelOperator_Timer_Stop(operatorCpu, operatorElapsed, totalCpu, totalElapsed);
      EXPECT_EQ(std::tuple(operatorCpu, operatorElapsed, totalCpu, totalElapsed), std::tuple(0.0, 0, 0.0, 0));
    });
  }
}
