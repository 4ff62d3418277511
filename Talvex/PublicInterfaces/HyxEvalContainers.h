#pragma once
#include "HyxEvalLocal.h"
#include <optional>

// What the results at many positions of a curve and of a surface share: a command, and a set or grid for each of
// Command::Evaluations that has been ordered since the last Compress.
template <class Command, class Points, class Vectors> class HyxEvalContainers {
public:
  explicit HyxEvalContainers(const char* ownerClass) : _ownerClass(ownerClass) {}

  const Command& GetCommand() const { return _command; }
  template <class... Sizes> void SetCommand(const Command& command, Sizes... sizesOfNewOnes) {
    ForEach(*this, [&](int index, auto& container) {
      if (command.IsSetToEval(index) && !container) container.emplace(sizesOfNewOnes...);
    });
    _command = command;
  }

  void Compress() {
    ForEach(*this, [&](int index, auto& container) {
      if (_command.IsSetToEval(index)) container->Compress();
      else container.reset();
    });
  }

  // Calls action(index, container) for each set or grid that the command orders.
  template <class Action> void ForEachOrdered(Action action) { ForEachOrdered(*this, action); }
  template <class Action> void ForEachOrdered(Action action) const { ForEachOrdered(*this, action); }

  Points& GetPoints() { return Ordered(_points, Command::Point, "GetPoints"); }
  const Points& GetPoints() const { return Ordered(_points, Command::Point, "GetPoints"); }
  Vectors& GetVectors(int index, const char* operation) { return Ordered(_vectors[index - 1], index, operation); }
  const Vectors& GetVectors(int index, const char* operation) const {
    return Ordered(_vectors[index - 1], index, operation);
  }

private:
  static constexpr int valueCount = std::size(Command::sFlagsForEval);

  static void ForEach(auto& self, auto action) {
    action(0, self._points);
    for (int index = 1; index < valueCount; ++index) action(index, self._vectors[index - 1]);
  }
  static void ForEachOrdered(auto& self, auto action) {
    ForEach(self, [&](int index, auto& container) {
      if (self._command.IsSetToEval(index)) action(index, *container);
    });
  }
  auto& Ordered(auto& container, int index, const char* operation) const {
    if (!_command.IsSetToEval(index)) [[unlikely]]
      HyxRaiseNotOrdered(operation, _ownerClass);
    return *container;
  }

  const char* _ownerClass;   // for errors
  Command _command = 0;
  std::optional<Points> _points;   // what is ordered exists
  std::optional<Vectors> _vectors[valueCount - 1];
};
