#pragma once
#include "HyxMathPoint.h"
#include "HyxQelVirtual.h"
#include "HyxQelnull.h"
#include <algorithm>
#include <vector>

// Growing array; positions count from 0.
template <class T> class HyxMathSetOf : public HyxQelVirtual {
public:
  explicit HyxMathSetOf(int n = 0) { SetNumberOfElements(n); }   // n elements of value 0
  HyxMathSetOf(int n, const T* elements) {                       // copies them
    if (n < 0 || (n > 0 && !elements)) HyxQelnull();
    _elements.assign(elements, elements + n);
  }

  int GetNumberOfPoints() const { return static_cast<int>(_elements.size()); }
  void SetNumberOfElements(int n) {   // elements are kept, new ones are 0
    if (n < 0) HyxQelnull();
    _elements.resize(n);
  }

  const T& GetPoint(int i) const { return _elements[Index(i)]; }
  void GetPoint(int i, T& out) const { out = GetPoint(i); }
  void SetPoint(int i, const T& value) { _elements[Index(i)] = value; }
  void AddPoint(const T& value) { _elements.push_back(value); }

  T* GetPoints() const {   // a new array of all; the caller frees it with delete[]
    T* copy = new T[_elements.size()];
    std::copy(_elements.begin(), _elements.end(), copy);
    return copy;
  }
  void Compress() { _elements.shrink_to_fit(); }   // gives unused memory back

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

// Rectangular array, stored row after row. On a surface the row counts along u, the column along v.
template <class T> class HyxMathGridOf : public HyxQelVirtual {
public:
  explicit HyxMathGridOf(int rows = 0, int columns = 0, const T* elements = nullptr) {   // copies them; null: all 0
    SetNumberOfElements(rows, columns);
    if (elements) std::copy_n(elements, _elements.size(), _elements.begin());
  }

  int GetNumberOfRows() const { return _rows; }
  int GetNumberOfColumns() const { return _columns; }
  void SetNumberOfElements(int rows, int columns) {   // all elements become 0
    if (rows < 0 || columns < 0) HyxQelnull();
    _elements.assign(static_cast<size_t>(rows) * columns, T());
    _rows = rows, _columns = columns;
  }

  const T& GetPoint(int row, int column) const { return _elements[Index(row, column)]; }
  void GetPoint(int row, int column, T& out) const { out = GetPoint(row, column); }
  void SetPoint(int row, int column, const T& value) { _elements[Index(row, column)] = value; }
  void Compress() { _elements.shrink_to_fit(); }   // gives unused memory back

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
// 2 columns a point hold first derivatives, 3 second ones
class HyxMathGridOfVectors : public HyxMathGridOf<HyxMathVector> {
public:
  using HyxMathGridOf::HyxMathGridOf;
};
