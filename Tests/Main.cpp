// The main function of every test program. With the environment variable HYX_TEST_NAMES, which `./test NAME` sets,
// only the tests run whose full name matches that regular expression.
#include <cstdio>
#include <cstdlib>
#include <gtest/gtest.h>
#include <regex.h>
#include <string>

namespace {

// The filter of GoogleTest that selects the matching tests: their names, with colons between them.
std::string FilterOfTestsMatching(const regex_t& names) {
  const testing::UnitTest& all = *testing::UnitTest::GetInstance();
  std::string filter;
  for (int i = 0; i < all.total_test_suite_count(); ++i) {
    const testing::TestSuite& suite = *all.GetTestSuite(i);
    for (int j = 0; j < suite.total_test_count(); ++j) {
      const std::string name = std::string(suite.name()) + "." + suite.GetTestInfo(j)->name();
      if (regexec(&names, name.c_str(), 0, nullptr, 0) == 0) filter += name + ":";
    }
  }
  return filter;
}

// Answers false when the pattern is no regular expression.
bool SelectTests(const char* pattern) {
  regex_t names;
  if (regcomp(&names, pattern, REG_EXTENDED | REG_NOSUB) != 0) return false;
  GTEST_FLAG_SET(filter, FilterOfTestsMatching(names));
  regfree(&names);
  return true;
}

}

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);

  // A filter that is given holds: a death test starts the program anew with one.
  const char* const pattern = std::getenv("HYX_TEST_NAMES");
  if (pattern && GTEST_FLAG_GET(filter) == "*" && !SelectTests(pattern)) {
    std::fprintf(stderr, "'%s' is no regular expression.\n", pattern);
    return EXIT_FAILURE;
  }
  return RUN_ALL_TESTS();
}
