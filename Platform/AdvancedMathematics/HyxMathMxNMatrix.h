#pragma once
#include "HyxMathConstants.h"
#include "HyxQelVirtual.h"
#include "HyxQelnull.h"
#include <vector>

// Dense matrix, stored row after row; rows and columns count from 0.
class HyxMathMxNMatrix : public HyxQelVirtual {
public:
  HyxMathMxNMatrix(int rows, int columns, double initial = 0.0);

  void Reset();   // all coefficients 0
  double GetCoef(int row, int column) const { return _coefs[Index(row, column)]; }
  void SetCoef(int row, int column, double value) { _coefs[Index(row, column)] = value; }
  void GetSizeOfMatrix(int& rows, int& columns) const {
    rows = _rows;
    columns = _columns;
  }
  const double* GetFullMatrixCoef() const { return _coefs.data(); }
  // Copies a block into this matrix, in which it must fit.
  void SetSubMatrix(const HyxMathMxNMatrix& block, int firstRow, int firstColumn);

  // product = this * right. The product is given the size it needs, and may be one of the two factors.
  void Multiply(const HyxMathMxNMatrix& right, HyxMathMxNMatrix& product) const;
  // y = this * x. The two arrays must differ.
  void Multiply(const double* x, double* y) const;

protected:
  double* GetRow(int row) { return _coefs.data() + static_cast<size_t>(row) * _columns; }
  const double* GetRow(int row) const { return _coefs.data() + static_cast<size_t>(row) * _columns; }

  int _rows, _columns;

private:
  size_t Index(int row, int column) const {
    if (row < 0 || row >= _rows || column < 0 || column >= _columns) [[unlikely]]
      HyxQelnull();
    return static_cast<size_t>(row) * _columns + column;
  }

  std::vector<double> _coefs;
};

class HyxMathMxNFullMatrix : public HyxMathMxNMatrix {
public:
  using HyxMathMxNMatrix::HyxMathMxNMatrix;
};

// A square matrix. When it is singular, Solve and Inverse answer HyxMathSingular and leave their output alone. It
// counts as singular when no pivot exceeds n * 2^-52 times the largest coefficient of its row, so rows may differ in
// scale by any factor.
class HyxMathNxNMatrix : public HyxMathMxNMatrix {
public:
  explicit HyxMathNxNMatrix(int n) : HyxMathMxNMatrix(n, n) {}
  // Solves this * x = b. b and x may be the same array.
  HyxMathDiagnostic Solve(const double* b, double* x) const;
  HyxMathDiagnostic Inverse(HyxMathNxNMatrix& out) const;
};

class HyxMathNxNFullMatrix : public HyxMathNxNMatrix {
public:
  using HyxMathNxNMatrix::HyxMathNxNMatrix;
};
