/*
 * Keeps the upper half of a symmetric band matrix and solves systems with it by Cholesky factors.
 * The matrix is filled by SetCoef or AddSquare, then factored in place, then used by SolveCholesky
 * as often as needed. After Cholesky the coefficients are those of the factor, so the matrix has
 * to be reset and filled again before another factorization.
 */
#include "HyxMathNxNBandSymMatrix.h"
#include "HyxQelnull.h"
#include <algorithm>
#include <cmath>

void HyxMathNxNBandSymMatrix::SetSize(int n, int bandWidth) {
  if (n < 0 || bandWidth < 0) HyxQelnull();
  _n = n;
  _bandWidth = std::min(n, bandWidth);
  _coefs.assign(static_cast<size_t>(n) * _bandWidth, 0.0);
}

void HyxMathNxNBandSymMatrix::Reset() { std::fill(_coefs.begin(), _coefs.end(), 0.0); }

const double* HyxMathNxNBandSymMatrix::Locate(int row, int column) const {
  // Only the upper half is stored. With a band of 3, (4, 2) is found in row 2 at offset 2, while
  // (5, 2) has offset 3 and lies outside.
  if (row > column) std::swap(row, column);
  if (row < 0 || column >= _n) HyxQelnull();
  return column - row < _bandWidth ? GetRow(row) + (column - row) : nullptr;
}

double HyxMathNxNBandSymMatrix::GetCoef(int row, int column) const {
  const double* coef = Locate(row, column);
  return coef ? *coef : 0;
}

void HyxMathNxNBandSymMatrix::SetCoef(int row, int column, double value) {
  if (const double* coef = Locate(row, column)) *const_cast<double*>(coef) = value;
  else if (value != 0) HyxQelnull();
}

void HyxMathNxNBandSymMatrix::AddSquare(int first, int n, const double* v) {
  if (first < 0 || n > _bandWidth || n > _n - first) HyxQelnull();
  // Starting j at i adds each pair once, as its mirror image is the same stored coefficient.
  for (int i = 0; i < n; ++i)
    for (int j = i; j < n; ++j) GetRow(first + i)[j - i] += v[i] * v[j];
}

// A = U^T U, row after row: row k of U is row k of A less what the rows above contribute, divided by the root of its
// first coefficient.
HyxMathDiagnostic HyxMathNxNBandSymMatrix::Cholesky() {
  for (int k = 0; k < _n; ++k) {
    double* row = GetRow(k);
    // Kept because row[0] shrinks below; the pivot is judged by how much of this is left.
    const double diagonal = row[0];
    // Rows further up end before column k. With a band of 3, row 5 is changed by rows 3 and 4
    // only.
    for (int j = std::max(0, k - _bandWidth + 1); j < k; ++j) {
      const double* above = GetRow(j) + (k - j);   // from column k on
      const double factor = above[0];
      for (int i = 0; i < GetLength(j) - (k - j); ++i) row[i] -= factor * above[i];
    }
    // Negated so that NaN counts as singular too. For the matrix (4 2; 2 5), row 0 becomes (2, 1),
    // and row 1 keeps 5 - 1 * 1 = 4, whose root is 2.
    if (!(row[0] > _n * 0x1p-52 * diagonal)) return HyxMathSingular;
    const double root = std::sqrt(row[0]);
    for (int i = 0; i < GetLength(k); ++i) row[i] /= root;
  }
  return HyxMathSuccess;
}

void HyxMathNxNBandSymMatrix::SolveCholesky(const double* b, double* x, int width) const {
  if (b != x) std::copy_n(b, static_cast<size_t>(_n) * width, x);
  const auto row = [&](int r) { return x + static_cast<size_t>(r) * width; };
  for (int k = 0; k < _n; ++k) {   // U^T y = b
    const double* factor = GetRow(k);
    for (int c = 0; c < width; ++c) row(k)[c] /= factor[0];
    // Row k of U is column k of U^T, so a finished y[k] is taken out of the later rows at once.
    for (int i = 1; i < GetLength(k); ++i)
      for (int c = 0; c < width; ++c) row(k + i)[c] -= factor[i] * row(k)[c];
  }
  // Backwards, since row k needs the final values of the rows below it.
  for (int k = _n - 1; k >= 0; --k) {   // U x = y
    const double* factor = GetRow(k);
    for (int i = 1; i < GetLength(k); ++i)
      for (int c = 0; c < width; ++c) row(k)[c] -= factor[i] * row(k + i)[c];
    for (int c = 0; c < width; ++c) row(k)[c] /= factor[0];
  }
}
