#pragma once
#include "HyxMathPoint.h"
#include <iterator>

// HyxTalvexInputError with the key 0x2000d: a value of a result is touched that its command doesn't order.
[[noreturn, gnu::cold]] void HyxRaiseNotOrdered(const char* operation, const char* className);

// What the results at one position of a curve and of a surface share: a command, and three coordinates for each of
// Command::Evaluations, at first 0. Getters and setters of points and vectors raise HyxRaiseNotOrdered for a value that
// the command doesn't order.
template <class Local, class Command> class HyxEvalLocal {
public:
  void SetCommand(const Command& command) { _command = command; }   // the values stay

  HyxMathPoint GetPoint() const { return HyxMathPoint(Get(Command::Point, "GetPoint")); }
  void SetPoint(const HyxMathPoint& point) { Set(Command::Point, "EvalPoint", {point.x, point.y, point.z}); }

  // These heed no command, and don't check the index.
  double* GetValues() { return _values; }   // value i starts at 3 i
  const double* GetValues() const { return _values; }
  double* GetValue(int index) { return _values + 3 * index; }
  const double* GetValue(int index) const { return _values + 3 * index; }
  void SetValue(int index, const double* value) { Store(index, {value[0], value[1], value[2]}); }

protected:
  explicit HyxEvalLocal(const Command& command) : _command(command) {}

  // `operation` is what the error calls it.
  HyxMathVector Get(int index, const char* operation) const {
    RequireOrdered(index, operation);
    const double* const value = GetValue(index);
    return {value[0], value[1], value[2]};
  }
  void Set(int index, const char* operation, const HyxMathVector& vector) {
    RequireOrdered(index, operation);
    Store(index, vector);
  }
  void Store(int index, const HyxMathVector& vector) {
    double* const value = GetValue(index);
    value[0] = vector.x, value[1] = vector.y, value[2] = vector.z;
  }

private:
  void RequireOrdered(int index, const char* operation) const {
    if (!_command.IsSetToEval(index)) [[unlikely]]
      HyxRaiseNotOrdered(operation, Local::className);
  }

  Command _command;
  double _values[3 * std::size(Command::sFlagsForEval)] = {};
};
