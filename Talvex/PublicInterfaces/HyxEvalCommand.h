#pragma once

// What the evaluation commands of curves and of surfaces share: a mask of the values that are wanted. An index is one
// of Command::Evaluations, and is not checked.
template <class Command> class HyxEvalCommand {
public:
  constexpr int GetMask() const { return _mask; }
  // Afterwards nothing is ordered, not even the point.
  constexpr void Reset() { _mask = 0; }

  constexpr int IsSetToEval(int index) const { return (_mask & Command::sFlagsForEval[index]) != 0; }
  // Orders a value in addition to those ordered already, and with it all values that share its bit.
  constexpr void OrderEval(int index) { _mask |= Command::sFlagsForEval[index]; }

protected:
  constexpr explicit HyxEvalCommand(int mask) : _mask(mask) {}

private:
  int _mask;
};
