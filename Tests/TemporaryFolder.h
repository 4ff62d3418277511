#pragma once
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <set>
#include <string>

// A new folder that goes with the scope.
class TemporaryFolder {
public:
  TemporaryFolder() : path(mkdtemp(_name)) {}
  TemporaryFolder(const TemporaryFolder&) = delete;
  ~TemporaryFolder() { std::filesystem::remove_all(path); }

  std::string In(const std::string& name) const { return path + "/" + name; }
  std::string Read(const std::string& name) const {
    std::ifstream file(In(name), std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  // Answers the names of what lies in the folder, or in one below it.
  std::set<std::string> Names(const std::string& below = "") const {
    std::set<std::string> names;
    for (const auto& file : std::filesystem::directory_iterator(In(below))) names.insert(file.path().filename());
    return names;
  }

private:
  char _name[19] = "/tmp/HyxTestXXXXXX";

public:
  const std::string path;
};
