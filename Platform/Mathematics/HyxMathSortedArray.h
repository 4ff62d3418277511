#pragma once

// Sorts by number, increasing. Equal values keep their order; NaN comes last.
class HyxMathSortedArray {
public:
  // of the values, from 0; the values stay
  static void HyxMathDoubleExtSort(int n, const double* values, int* positions);
  static void HyxMathIntDirSort(int n, int* values);                         // in place
  static void SortRows(int rows, int columns, double* values, int column);   // whole rows, by the values in that column
};
