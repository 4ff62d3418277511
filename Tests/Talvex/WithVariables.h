#pragma once
#include <cstdlib>
#include <utility>
#include <vector>

// Defines environment variables until the end of the scope. The library of a process started meanwhile is loaded with
// them.
class WithVariables {
public:
  using Variable = std::pair<const char*, const char*>;

  WithVariables(std::initializer_list<Variable> variables) : _variables(variables) {
    for (const auto& [name, value] : _variables) setenv(name, value, 1);
  }
  WithVariables(const WithVariables&) = delete;
  ~WithVariables() {
    for (const auto& variable : _variables) unsetenv(variable.first);
  }

private:
  std::vector<Variable> _variables;
};
