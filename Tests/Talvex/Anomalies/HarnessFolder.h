#pragma once
#include "HyxMathDebug.h"
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

// A folder of the test harness, for the life of this object. The harness has it for its input, its output and its
// temporary files.
class HarnessFolder {
public:
  HarnessFolder() {
    std::filesystem::create_directories(_path + "/Authorized");
    for (const char* const variable : _variables) setenv(variable, _path.c_str(), 1);
    HyxQelIsUnderYbo::Reread();
  }
  HarnessFolder(const HarnessFolder&) = delete;
  ~HarnessFolder() {
    for (const char* const variable : _variables) unsetenv(variable);
    HyxQelIsUnderYbo::Reread();
    std::filesystem::remove_all(_path);
  }

  void Write(const char* name, const char* text) const { std::ofstream(_path + "/" + name) << text; }
  std::string Read(const char* name) const {
    std::ifstream file(_path + "/" + name);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  // Answers the path of the first file with that ending; empty when there is none.
  std::string Find(const char* ending) const {
    for (const auto& file : std::filesystem::directory_iterator(_path))
      if (file.path().extension() == ending) return file.path();
    return "";
  }

private:
  static constexpr const char* _variables[] = {"Zud_Ybo_IN", "Zud_Ybo_OUT", "Zud_Ybo_TMP"};
  const std::string _path = testing::TempDir() + "Harness" + std::to_string(getpid());
};
