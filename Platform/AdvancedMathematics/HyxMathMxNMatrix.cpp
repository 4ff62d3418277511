/*
 * Multiplies dense matrices and solves square systems by Gaussian elimination. Solve and Inverse
 * copy the matrix into a LinearSystem, put b or the identity beside it, and take the solution from
 * the same place. The elimination destroys only that copy, and the output is written after it has
 * succeeded.
 */
#include "HyxMathMxNMatrix.h"
#include <algorithm>
#include <cmath>
#include <numeric>

HyxMathMxNMatrix::HyxMathMxNMatrix(int rows, int columns, double initial) : _rows(rows), _columns(columns) {
  if (rows < 0 || columns < 0) HyxQelnull();
  _coefs.assign(static_cast<size_t>(rows) * columns, initial);
}

void HyxMathMxNMatrix::Reset() { std::fill(_coefs.begin(), _coefs.end(), 0.0); }

void HyxMathMxNMatrix::SetSubMatrix(const HyxMathMxNMatrix& block, int firstRow, int firstColumn) {
  // Comparing with what is left after the offset avoids a sum of offset and size that could
  // overflow.
  if (firstRow < 0 || firstColumn < 0 || block._rows > _rows - firstRow || block._columns > _columns - firstColumn)
    HyxQelnull();
  for (int r = 0; r < block._rows; ++r)
    std::copy_n(block.GetRow(r), block._columns, GetRow(firstRow + r) + firstColumn);
}

void HyxMathMxNMatrix::Multiply(const HyxMathMxNMatrix& right, HyxMathMxNMatrix& product) const {
  if (_columns != right._rows) HyxQelnull();
  // Built apart, as writing into a product that is also a factor would spoil coefficients still to
  // be read.
  HyxMathMxNMatrix result(_rows, right._columns);
  for (int r = 0; r < _rows; ++r) {
    for (int k = 0; k < _columns; ++k) {
      const double factor = GetRow(r)[k];
      const double* from = right.GetRow(k);
      double* to = result.GetRow(r);
      for (int c = 0; c < right._columns; ++c) to[c] += factor * from[c];
    }
  }
  product = std::move(result);
}

void HyxMathMxNMatrix::Multiply(const double* x, double* y) const {
  for (int r = 0; r < _rows; ++r) y[r] = std::inner_product(x, x + _columns, GetRow(r), 0.0);
}

namespace {
// Equations a x = b for one or more right sides: each row holds n coefficients of a, then its share of b.
class LinearSystem {
public:
  // The right sides start as zeros, so Inverse has to set only the ones of the identity.
  LinearSystem(int n, const double* a, int width) : _n(n), _width(width), _rows(static_cast<size_t>(n) * (n + width)) {
    for (int r = 0; r < n; ++r) std::copy_n(a + static_cast<size_t>(r) * n, n, Row(r));
  }

  double* RightSide(int r) { return Row(r) + _n; }   // the solution after Solve

  // Gaussian elimination. Pivots are compared relative to the largest coefficient of their row.
  HyxMathDiagnostic Solve() {
    std::vector<double> largest(_n);
    for (int r = 0; r < _n; ++r)
      for (int c = 0; c < _n; ++c) largest[r] = std::max(largest[r], std::abs(Row(r)[c]));

    for (int k = 0; k < _n; ++k) {
      int pivot = k;
      double best = 0;
      for (int r = k; r < _n; ++r) {
        // Rows (1, 1000) and (1, 1) have shares 0.001 and 1, so the second becomes the pivot. A
        // row of zeros gives 0 / 0, which fails the comparison below and is never chosen.
        const double share = std::abs(Row(r)[k]) / largest[r];
        if (share > best) {
          pivot = r;
          best = share;
        }
      }
      // When no row qualifies, best is still 0 and the system counts as singular.
      if (!(best > _n * 0x1p-52)) return HyxMathSingular;
      std::swap_ranges(Row(k), Row(k + 1), Row(pivot));
      // The scale belongs to the row and has to move with it.
      std::swap(largest[k], largest[pivot]);
      // Starts right of the pivot: the coefficients below it keep old values, which the back
      // substitution never reads.
      for (int r = k + 1; r < _n; ++r) Subtract(Row(r)[k] / Row(k)[k], k, r, k + 1);
    }

    // From the last unknown up, each solved one is taken out of the rows above, where only the
    // right sides still matter. Rows (2, 1 | 5) and (0, 3 | 6) give 6 / 3 = 2, then (5 - 1 * 2) /
    // 2 = 1.5.
    for (int k = _n - 1; k >= 0; --k) {
      for (int i = 0; i < _width; ++i) RightSide(k)[i] /= Row(k)[k];
      for (int r = 0; r < k; ++r) Subtract(Row(r)[k], k, r, _n);
    }
    return HyxMathSuccess;
  }

private:
  double* Row(int r) { return _rows.data() + static_cast<size_t>(r) * (_n + _width); }
  void Subtract(double factor, int from, int to, int firstColumn) {   // a multiple of one row from another
    const double* source = Row(from);
    double* target = Row(to);
    for (int c = firstColumn; c < _n + _width; ++c) target[c] -= factor * source[c];
  }

  int _n, _width;
  std::vector<double> _rows;
};
}

HyxMathDiagnostic HyxMathNxNMatrix::Solve(const double* b, double* x) const {
  if (_rows != _columns) HyxQelnull();
  LinearSystem system(_rows, GetFullMatrixCoef(), 1);
  for (int r = 0; r < _rows; ++r) *system.RightSide(r) = b[r];
  if (const HyxMathDiagnostic diagnostic = system.Solve()) return diagnostic;
  for (int r = 0; r < _rows; ++r) x[r] = *system.RightSide(r);
  return HyxMathSuccess;
}

HyxMathDiagnostic HyxMathNxNMatrix::Inverse(HyxMathNxNMatrix& out) const {
  if (_rows != _columns) HyxQelnull();
  LinearSystem system(_rows, GetFullMatrixCoef(), _rows);
  for (int r = 0; r < _rows; ++r) system.RightSide(r)[r] = 1;
  if (const HyxMathDiagnostic diagnostic = system.Solve()) return diagnostic;
  // The system has its own copy of the coefficients, so out may be this very matrix.
  out = HyxMathNxNMatrix(_rows);
  for (int r = 0; r < out._rows; ++r) std::copy_n(system.RightSide(r), out._rows, out.GetRow(r));
  return HyxMathSuccess;
}
