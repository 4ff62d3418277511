#pragma once

// Sorts by number, increasing. Equal values keep their order; NaN comes last.
class HyxMathSortedArray {
public:
  // Writes into `positions` the positions of the values, from 0, in sorted order. The values stay where they are.
  static void HyxMathDoubleExtSort(int n, const double* values, int* positions);
  // Sorts the values in place.
  static void HyxMathIntDirSort(int n, int* values);
  // Sorts the rows of a table by their values in one column, which counts from 0.
  static void SortRows(int rows, int columns, double* values, int column);
};
