#pragma once
#include "HyxMathNxNBandSymMatrix.h"

// Matrix A whose rows each hold one run of coefficients, for products and least squares. Its owner may keep it and
// resize it for the next block. Arrays of right sides and results hold `width` doubles a row.
class HyxMathMxNBandMatrix : public HyxQelVirtual {
public:
  HyxMathMxNBandMatrix(int rows, int columns, int bandWidth);   // no row yet, room for these

  void SetRowSize(int columns, int bandWidth);   // drops all rows
  void SetMaxColSize(int rows);                  // makes room for that many rows
  void SetColSize(int rows);                     // keeps the first rows; 0 drops all
  // Appends a row that has `bandWidth` values from that column on. Values beyond the last column are left out.
  void SetCoef(int firstColumn, const double* values);

  // out = A in. The two arrays must differ.
  void Multiply(const double* in, int width, double* out) const;
  // Replaces b by A^T b. The array must have room for the larger of the two.
  void TransMultiply(double* inout, int width) const;

  // Least squares: with b = A^T (right side), Solve gives the x for which A x comes nearest to it.
  void TransGramProduct();   // prepares Solve: factors A^T A of the present rows
  // Answers HyxMathSingular, and leaves x alone, when the columns of A are dependent.
  HyxMathDiagnostic Solve(const double* b, int width, double* x) const;

private:
  template <class Do> void ForEachCoef(Do action) const {   // action(row, column, coefficient)
    for (size_t row = 0; row < _firstColumns.size(); ++row)
      for (int i = 0; i < _bandWidth; ++i) action(row, _firstColumns[row] + i, _coefs[row * _bandWidth + i]);
  }

  int _columns = 0, _bandWidth = 0;
  std::vector<int> _firstColumns;   // of each row
  std::vector<double> _coefs;       // row after row
  HyxMathNxNBandSymMatrix _gram{0, 0};
  HyxMathDiagnostic _gramDiagnostic = HyxMathSingular;
};
