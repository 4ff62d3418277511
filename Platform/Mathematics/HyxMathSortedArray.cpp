/*
 * Sorts doubles indirectly, through a list of positions that SortRows then uses to move whole
 * rows, and sorts integers in place.
 */
#include "HyxMathSortedArray.h"
#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>

void HyxMathSortedArray::HyxMathDoubleExtSort(int n, const double* values, int* positions) {
  if (n <= 0) return;
  std::iota(positions, positions + n, 0);
  std::stable_sort(positions, positions + n, [values](int i, int j) {
    // Every < with a NaN is false, so without the second half NaN would tie with all numbers,
    // which breaks the consistent order that stable_sort requires.
    return values[i] < values[j] || (!std::isnan(values[i]) && std::isnan(values[j]));
  });
}

void HyxMathSortedArray::HyxMathIntDirSort(int n, int* values) {
  if (n > 0) std::sort(values, values + n);
}

void HyxMathSortedArray::SortRows(int rows, int columns, double* values, int column) {
  if (rows <= 0 || column < 0 || column >= columns) return;
  std::vector<double> keys(rows);
  for (int row = 0; row < rows; ++row) keys[row] = values[size_t(row) * columns + column];
  std::vector<int> positions(rows);
  HyxMathDoubleExtSort(rows, keys.data(), positions.data());

  // Rows are written over the table itself, hence the copy; keys 3, 1, 2 give positions 1, 2, 0.
  const std::vector<double> unsorted(values, values + size_t(rows) * columns);
  for (const int row : positions) values = std::copy_n(&unsorted[size_t(row) * columns], columns, values);
}
