/*
 * Stores a matrix as one short run of coefficients a row, and solves least squares through the
 * normal equations. The first columns and the coefficients lie in two arrays that grow and shrink
 * together. TransGramProduct factors A^T A of the rows present at that moment, and Solve uses this
 * factor alone: rows added later count only after another call.
 */
#include "HyxMathMxNBandMatrix.h"
#include "HyxHashedArray.h"
#include "HyxQelnull.h"
#include <algorithm>

HyxMathMxNBandMatrix::HyxMathMxNBandMatrix(int rows, int columns, int bandWidth) {
  SetRowSize(columns, bandWidth);
  SetMaxColSize(rows);
}

void HyxMathMxNBandMatrix::SetRowSize(int columns, int bandWidth) {
  if (bandWidth < 1 || columns < bandWidth) HyxQelnull();
  _columns = columns;
  _bandWidth = bandWidth;
  // Until TransGramProduct runs for the new sizes, Solve answers singular instead of using the old
  // factor.
  _gramDiagnostic = HyxMathSingular;
  SetColSize(0);
}

void HyxMathMxNBandMatrix::SetMaxColSize(int rows) {
  // Only a reservation: beyond this limit the arrays still grow as rows are appended. The division
  // needs the band width from SetRowSize.
  const size_t room = std::clamp(rows, 0, HyxMaxReservedAhead / _bandWidth);
  _firstColumns.reserve(room);
  _coefs.reserve(room * _bandWidth);
}

void HyxMathMxNBandMatrix::SetColSize(int rows) {
  if (rows < 0) HyxQelnull();
  _firstColumns.resize(rows);
  _coefs.resize(static_cast<size_t>(rows) * _bandWidth);
}

void HyxMathMxNBandMatrix::SetCoef(int firstColumn, const double* values) {
  if (firstColumn < 0 || firstColumn >= _columns) HyxQelnull();
  // Every stored run lies inside the matrix: one that would stick out begins earlier, with zeros.
  const int surplus = std::max(0, firstColumn + _bandWidth - _columns);
  // With 10 columns and a band of 4, a run from column 8 has a surplus of 2: it is stored from
  // column 6 as 0, 0, values[0], values[1].
  _firstColumns.push_back(firstColumn - surplus);
  _coefs.insert(_coefs.end(), surplus, 0.0);
  _coefs.insert(_coefs.end(), values, values + _bandWidth - surplus);
}

void HyxMathMxNBandMatrix::Multiply(const double* in, int width, double* out) const {
  std::fill_n(out, _firstColumns.size() * width, 0.0);
  ForEachCoef([=](size_t row, size_t column, double coef) {
    for (int i = 0; i < width; ++i) out[row * width + i] += coef * in[column * width + i];
  });
}

void HyxMathMxNBandMatrix::TransMultiply(double* inout, int width) const {
  // The sum is built apart, since each row of b is still read after the first results exist.
  std::vector<double> product(static_cast<size_t>(_columns) * width);
  ForEachCoef([&](size_t row, size_t column, double coef) {
    for (int i = 0; i < width; ++i) product[column * width + i] += coef * inout[row * width + i];
  });
  std::copy(product.begin(), product.end(), inout);
}

void HyxMathMxNBandMatrix::TransGramProduct() {
  _gram.SetSize(_columns, _bandWidth);
  for (size_t row = 0; row < _firstColumns.size(); ++row)
    _gram.AddSquare(_firstColumns[row], _bandWidth, &_coefs[row * _bandWidth]);
  _gramDiagnostic = _gram.Cholesky();
}

HyxMathDiagnostic HyxMathMxNBandMatrix::Solve(const double* b, int width, double* x) const {
  if (_gramDiagnostic == HyxMathSuccess) _gram.SolveCholesky(b, x, width);
  return _gramDiagnostic;
}
