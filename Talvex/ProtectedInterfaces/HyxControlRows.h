#pragma once
#include "HyxMathPoint.h"
#include <span>
#include <vector>

// The control points of several forms as rows of numbers that may be combined linearly. Row i holds point i of each form in turn, as
// x, y, z, or for rational forms as x w, y w, z w, w. Rows count from 0.
class HyxControlRows {
public:
  HyxControlRows(int rowCount, int formCount, bool isRational)   // all 0
      : _width(formCount * (isRational ? 4 : 3)), _isRational(isRational), _values(static_cast<size_t>(rowCount) * _width) {}
  HyxControlRows(std::span<const HyxMathPoint>, std::span<const double> weights, int formCount);   // stored row after row; no weights: not rational

  int GetNumberOfRows() const { return static_cast<int>(_values.size() / _width); }
  int GetWidth() const { return _width; }   // numbers in a row
  bool IsRational() const { return _isRational; }
  double* operator[](int row) { return _values.data() + static_cast<size_t>(row) * _width; }   // the next rows follow it
  const double* operator[](int row) const { return _values.data() + static_cast<size_t>(row) * _width; }

  std::vector<HyxMathPoint> GetControlPoints() const;
  std::vector<double> GetWeights() const;   // none unless rational

private:
  int _width;
  bool _isRational;
  std::vector<double> _values;
};
