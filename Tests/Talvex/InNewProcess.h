#pragma once
#include "TemporaryFolder.h"
#include "WithVariables.h"
#include <gtest/gtest.h>
#include <iostream>
#include <optional>

// For what the libraries do once in a process: runs the checks in a new one, which is started with these environment
// variables. What stands before this call in the test runs there too. The process ends right after the checks, so a
// persistent object that the test or its fixture made before them counts as a leak, unless it is KeptOnPurpose.
template <class Checks> void InNewProcess(std::initializer_list<WithVariables::Variable> variables, Checks checks) {
  const auto checkAndExit = [&] {
    checks();
    const testing::TestResult& result = *testing::UnitTest::GetInstance()->current_test_info()->result();
    for (int i = 0; i < result.total_part_count(); ++i) std::cerr << result.GetTestPartResult(i);
    std::exit(result.Failed());   // not _Exit, which would skip the search for leaks
  };
  GTEST_FLAG_SET(death_test_style, "threadsafe");   // starts the program anew
  const WithVariables environment(variables);
  EXPECT_EXIT(checkAndExit(), testing::ExitedWithCode(0), "");
}

// A new folder that a test has in common with the processes that it starts. It goes with the scope of the test.
class SharedFolder {
public:
  SharedFolder() {
    if (!isInNewProcess) setenv(_variable, path.c_str(), 1);
  }
  SharedFolder(const SharedFolder&) = delete;
  ~SharedFolder() {
    if (!isInNewProcess) unsetenv(_variable);
  }

  std::string In(const std::string& name) const { return path + "/" + name; }

private:
  static constexpr const char* _variable = "HyxTestFolder";   // names it to the new processes
  std::optional<TemporaryFolder> _own;

public:
  const bool isInNewProcess = std::getenv(_variable);
  const std::string path = isInNewProcess ? std::getenv(_variable) : _own.emplace().path;
};
