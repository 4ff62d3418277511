#pragma once
#include "HyxParamData.h"
#include <vector>

// The positions along one direction in a set of parameters. An array that is made shorter keeps its memory, and the
// positions in it come back when it grows again.
class HyxParamArray {
public:
  explicit HyxParamArray(int size = 0) { Resize(size); }
  // A copy gets only the positions in use.
  HyxParamArray(const HyxParamArray& other)
      : _positions(other._positions.begin(), other._positions.begin() + other._size), _size(other._size) {}
  HyxParamArray& operator=(const HyxParamArray&);

  int Size() const { return _size; }
  // A negative size counts as 0.
  void Resize(int size);
  // Gives unused memory back.
  void Compress();

  // Answers null while the array has no memory.
  HyxParamData* Data() { return _positions.data(); }
  const HyxParamData* Data() const { return _positions.data(); }

private:
  std::vector<HyxParamData> _positions;
  int _size = 0;   // of the part in use
};
