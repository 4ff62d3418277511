#pragma once
#include "HyxParamData.h"
#include <vector>

// The positions along one direction in a set of parameters. Making it shorter keeps its memory, and what stands there.
class HyxParamArray {
public:
  explicit HyxParamArray(int size = 0) { Resize(size); }
  // compressed
  HyxParamArray(const HyxParamArray& other)
      : _positions(other._positions.begin(), other._positions.begin() + other._size), _size(other._size) {}
  HyxParamArray& operator=(const HyxParamArray&);

  int Size() const { return _size; }
  void Resize(int size);   // below 0: 0
  void Compress();

  HyxParamData* Data() { return _positions.data(); }   // null without memory
  const HyxParamData* Data() const { return _positions.data(); }

private:
  std::vector<HyxParamData> _positions;
  int _size = 0;   // of the part in use
};
