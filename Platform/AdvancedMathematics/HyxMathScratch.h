#pragma once
#include <cstddef>
#include <iterator>
#include <memory>

// Numbers for the time of one call, on the stack as long as there are few.
class HyxMathScratch {
public:
  explicit HyxMathScratch(size_t n) : _heap(n > std::size(_stack) ? new double[n] : nullptr) {}
  operator double*() { return _heap ? _heap.get() : _stack; }

private:
  double _stack[64];
  std::unique_ptr<double[]> _heap;
};
