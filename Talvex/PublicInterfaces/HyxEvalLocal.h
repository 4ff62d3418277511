#pragma once
#include "HyxMathPoint.h"
#include <iterator>

// Raises the error for reading or setting a value that a result's command doesn't order: "The value of GetFirstDeriv
// was not ordered." It is a HyxTalvexInputError, but with the key HyxTalvexInternalError::UnavailableResult. Among
// input errors, InvalidInputObjectNotInInfiniteBox has the same number.
[[noreturn, gnu::cold]] void HyxRaiseNotOrdered(const char* operation, const char* className);

// What the results at one position of a curve and of a surface share: a command, and three coordinates for each of
// Command::Evaluations, at first 0. The getters and setters of points and vectors call HyxRaiseNotOrdered for a value
// that the command doesn't order.
template <class Local, class Command> class HyxEvalLocal {
public:
  // Changes what is ordered. The values stay as they are.
  void SetCommand(const Command& command) { _command = command; }

  HyxMathPoint GetPoint() const { return HyxMathPoint(Get(Command::Point, "GetPoint")); }
  void SetPoint(const HyxMathPoint& point) { Set(Command::Point, "EvalPoint", {point.x, point.y, point.z}); }

  // GetValues, GetValue and SetValue reach the coordinates x, y, z of a value whether it is ordered or not. An index is
  // one of Command::Evaluations, and is not checked. In the array of all values, a value starts at three times its
  // index.
  double* GetValues() { return _values; }
  const double* GetValues() const { return _values; }
  double* GetValue(int index) { return _values + 3 * index; }
  const double* GetValue(int index) const { return _values + 3 * index; }
  void SetValue(int index, const double* value) { Store(index, {value[0], value[1], value[2]}); }

protected:
  explicit HyxEvalLocal(const Command& command) : _command(command) {}

  // `operation` is the name by which an error speaks of the caller of Get or Set.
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
    value[0] = vector.x;
    value[1] = vector.y;
    value[2] = vector.z;
  }

private:
  void RequireOrdered(int index, const char* operation) const {
    if (!_command.IsSetToEval(index)) [[unlikely]]
      HyxRaiseNotOrdered(operation, Local::className);
  }

  Command _command;
  double _values[3 * std::size(Command::sFlagsForEval)] = {};
};
