#pragma once
#include <istream>

// Keeps an input from throwing at its end or at a fault while this lives, though its owner has asked for that
// (std::ios::exceptions). The state of the input tells of both, and stays.
class HyxQuietInput {
public:
  explicit HyxQuietInput(std::istream& input) : _input(input), _thrown(input.exceptions()) {
    input.exceptions(std::ios::goodbit);
  }
  HyxQuietInput(const HyxQuietInput&) = delete;
  ~HyxQuietInput() {
    try {
      _input.exceptions(_thrown);
    } catch (const std::ios::failure&) {   // about the state that the input is in; the setting is back
    }
  }

private:
  std::istream& _input;
  const std::ios::iostate _thrown;
};
