#pragma once
#include "HyxMathPoint.h"
#include "HyxQelVirtual.h"
#include "HyxQelnull.h"
#include <algorithm>
#include <vector>

// An array of points, vectors or integers that grows as needed. Positions count from 0. A position outside the array,
// or a negative size, raises HyxFatalError.
template <class T> class HyxMathSetOf : public HyxQelVirtual {
public:
  // It begins with n elements that are all 0, not with room for n: AddPoint appends behind them.
  explicit HyxMathSetOf(int n = 0) { SetNumberOfElements(n); }
  // Copies the n elements.
  HyxMathSetOf(int n, const T* elements) {
    if (n < 0 || (n > 0 && !elements)) HyxQelnull();
    _elements.assign(elements, elements + n);
  }

  int GetNumberOfPoints() const { return static_cast<int>(_elements.size()); }
  // Keeps the first n elements; those that are added are 0.
  void SetNumberOfElements(int n) {
    if (n < 0) HyxQelnull();
    _elements.resize(n);
  }

  // The reference is valid until the size changes or Compress is called.
  const T& GetPoint(int i) const { return _elements[Index(i)]; }
  void GetPoint(int i, T& out) const { out = GetPoint(i); }
  void SetPoint(int i, const T& value) { _elements[Index(i)] = value; }
  void AddPoint(const T& value) { _elements.push_back(value); }
  // For a loop over all elements, which may change them.
  auto begin() { return _elements.begin(); }
  auto end() { return _elements.end(); }

  // A new array with copies of all elements, which the caller frees with delete[].
  T* GetPoints() const {
    T* copy = new T[_elements.size()];
    std::copy(_elements.begin(), _elements.end(), copy);
    return copy;
  }
  // Gives unused memory back.
  void Compress() { _elements.shrink_to_fit(); }

private:
  int Index(int i) const {
    if (i < 0 || i >= GetNumberOfPoints()) [[unlikely]]
      HyxQelnull();
    return i;
  }

  std::vector<T> _elements;
};

class HyxMathSetOfPoints : public HyxMathSetOf<HyxMathPoint> {
public:
  using HyxMathSetOf::HyxMathSetOf;
};
class HyxMathSetOfVectors : public HyxMathSetOf<HyxMathVector> {
public:
  using HyxMathSetOf::HyxMathSetOf;
};
class HyxMathSetOfLongs : public HyxMathSetOf<int> {
public:
  using HyxMathSetOf::HyxMathSetOf;
};

// A rectangular array of points or vectors, stored row after row. On a surface the row counts along u, and the column
// along v. Rows and columns count from 0. One outside the grid, or a negative size, raises HyxFatalError.
template <class T> class HyxMathGridOf : public HyxQelVirtual {
public:
  // Copies rows * columns elements, row after row. With a null array, all elements are 0.
  explicit HyxMathGridOf(int rows = 0, int columns = 0, const T* elements = nullptr) {
    SetNumberOfElements(rows, columns);
    if (elements) std::copy_n(elements, _elements.size(), _elements.begin());
  }

  int GetNumberOfRows() const { return _rows; }
  int GetNumberOfColumns() const { return _columns; }
  // Gives the grid a new size. ALL elements become 0, also those that were there.
  void SetNumberOfElements(int rows, int columns) {
    if (rows < 0 || columns < 0) HyxQelnull();
    _elements.assign(static_cast<size_t>(rows) * columns, T());
    _rows = rows;
    _columns = columns;
  }

  const T& GetPoint(int row, int column) const { return _elements[Index(row, column)]; }
  void GetPoint(int row, int column, T& out) const { out = GetPoint(row, column); }
  void SetPoint(int row, int column, const T& value) { _elements[Index(row, column)] = value; }
  // For a loop over all elements, row after row, which may change them.
  auto begin() { return _elements.begin(); }
  auto end() { return _elements.end(); }
  // Gives unused memory back.
  void Compress() { _elements.shrink_to_fit(); }

private:
  size_t Index(int row, int column) const {
    if (row < 0 || row >= _rows || column < 0 || column >= _columns) [[unlikely]]
      HyxQelnull();
    return static_cast<size_t>(row) * _columns + column;
  }

  std::vector<T> _elements;
  int _rows = 0, _columns = 0;
};

class HyxMathGridOfPoints : public HyxMathGridOf<HyxMathPoint> {
public:
  using HyxMathGridOf::HyxMathGridOf;
};
// Where it holds the derivatives of a surface at a grid of points, each point has 2 columns for its first derivatives,
// or 3 for its second ones.
class HyxMathGridOfVectors : public HyxMathGridOf<HyxMathVector> {
public:
  using HyxMathGridOf::HyxMathGridOf;
};
