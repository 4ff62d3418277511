#pragma once
#include "HyxMathConstants.h"
#include "HyxQelVirtual.h"
#include <vector>

// Symmetric matrix with coefficients near its diagonal only; (r, c) and (c, r) are one of them. Rows and columns count
// from 0.
class HyxMathNxNBandSymMatrix : public HyxQelVirtual {
public:
  // The band width is the number of diagonals on one side, the main one included. For splines it is the degree + 1.
  HyxMathNxNBandSymMatrix(int n, int bandWidth) { SetSize(n, bandWidth); }

  void SetSize(int n, int bandWidth);   // all coefficients become 0
  void Reset();                         // all coefficients become 0
  double GetCoef(int row, int column) const;
  void SetCoef(int row, int column, double value);   // outside the band only 0 is allowed
  // Adds v[i] v[j] at (first + i, first + j) for all i and j below n, which must not exceed the band width.
  void AddSquare(int first, int n, const double* v);

  // Turns a positive definite matrix into its factor, which SolveCholesky uses. Answers HyxMathSingular when a pivot
  // isn't above n * 2^-52 times its diagonal coefficient; the coefficients are lost then too.
  HyxMathDiagnostic Cholesky();
  // b and x each hold n rows of `width` numbers, and may be the same array.
  void SolveCholesky(const double* b, double* x, int width = 1) const;

private:
  const double* Locate(int row, int column) const;   // null outside the band
  // How many coefficients row r has: the band ends at the last column.
  int GetLength(int r) const { return _bandWidth < _n - r ? _bandWidth : _n - r; }
  double* GetRow(int r) { return _coefs.data() + static_cast<size_t>(r) * _bandWidth; }
  const double* GetRow(int r) const { return _coefs.data() + static_cast<size_t>(r) * _bandWidth; }

  int _n = 0, _bandWidth = 0;
  std::vector<double> _coefs;   // the upper half: each row from its diagonal coefficient on
};

class HyxMathNxNFullSymMatrix : public HyxMathNxNBandSymMatrix {
public:
  explicit HyxMathNxNFullSymMatrix(int n) : HyxMathNxNBandSymMatrix(n, n) {}
};
