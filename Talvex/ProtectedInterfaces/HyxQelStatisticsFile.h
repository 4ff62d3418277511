#pragma once
#include <string>

// A table of comma-separated values that grows from run to run. One that can't be written is left out in silence.
class HyxQelStatisticsFile {
public:
  // Names the file. A new file begins with the heading.
  void Begin(const std::string& folder, const char* name, const char* heading);
  bool IsOn() const { return !_path.empty(); }
  void Append(const std::string& text);

  // Goes down into that folder, which is made when it is missing. Answers false when it can't be made.
  static bool Enter(std::string& folder, const char* name);
  // Answers the two columns that name the framework and the case of the test harness.
  static std::string HarnessColumns();

private:
  std::string _path;
};
