/*
 * Checks that the sorts are stable and put NaN last, on values, rows and integers.
 */
#include "HyxMathSortedArray.h"
#include <cmath>
#include <gtest/gtest.h>

TEST(SortedArray, KeepsTheOrderOfEqualValuesAndPutsNaNLast) {
  const double values[] = {3, std::nan(""), 1, 3, -2, std::nan(""), 1};
  std::vector<int> positions(7);
  HyxMathSortedArray::HyxMathDoubleExtSort(7, values, positions.data());
  EXPECT_EQ(positions, std::vector({4, 2, 6, 0, 3, 1, 5}));

  double rows[] = {1, 30, 2, 10, 3, 30, 4, 20};
  // Sorts four rows of two by column 1; the rows (1, 30) and (3, 30) keep their order.
  HyxMathSortedArray::SortRows(4, 2, rows, 1);
  EXPECT_EQ(std::vector(rows, rows + 8), std::vector<double>({2, 10, 4, 20, 1, 30, 3, 30}));

  int numbers[] = {5, -1, 3};
  HyxMathSortedArray::HyxMathIntDirSort(3, numbers);
  EXPECT_EQ(std::vector(numbers, numbers + 3), std::vector({-1, 3, 5}));
}
