/*
 * Checks which fields decide the order that the comparison functions give, and whether these are
 * read as signed or unsigned. ExpectAscending calls a function with a pair in both orders and with
 * one value twice, and expects -1, 1 and 0. In the statistics records, words that shouldn't count
 * often hold values that would reverse the order.
 */
#include "HyxGeometricTypeEntry.h"
#include "HyxQelCompareFunctions.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

namespace {

template <class Compare, class T> void ExpectAscending(const char* name, Compare compare, const T& low, const T& high) {
  SCOPED_TRACE(name);
  EXPECT_EQ(compare(&low, &high), -1);
  EXPECT_EQ(compare(&high, &low), 1);
  EXPECT_EQ(compare(&high, &high), 0);
}

}

TEST(CompareFunctions, TagsAreUnsigned) {
  const HyxKept<Node> low(new Node), high(new Node);
  low->SetTag(5);
  // As a signed number this tag would be negative and come before 5.
  high->SetTag(0xF0000000);
  ExpectAscending("tag", HyxQelObjectTagCompareFunction, *low, *high);
  EXPECT_EQ(ErrorOf([&] { HyxQelObjectTagCompareFunction(low.get(), nullptr); }), "HyxFatalError");
}

TEST(CompareFunctions, TypeEntriesGoByNameNumberOrSum) {
  Model model;
  HyxGeometricTypeEntry points(HyxCartesianPointType), others(HyxGeometryType), empty(HyxLineType);
  points._Objects.Append(model.Point());
  points._Objects.Append(model.Point());
  others._Objects.Append(model.Add()->Interface());
  others._Cumulated = 0x80000001;
  ExpectAscending("name", QelTypeSortByName, points, others);
  ExpectAscending("number", QelTypeSortByNumberOfObjects, others, points);
  ExpectAscending("sum", QelTypeSortByCumulated, points, others);
  EXPECT_EQ(QelTypeSortByName(&points, &empty), -1);
  EXPECT_EQ(QelTypeSortByName(&empty, &empty), 0);
  EXPECT_EQ(ErrorOf([&] { QelTypeSortByName(nullptr, &empty); }), "HyxFatalError");
}

TEST(CompareFunctions, StatisticsRecordsGoByTheirOwnWords) {
  using Words = std::array<uint32_t, 5>;
  using LongWords = std::array<uint64_t, 4>;
  constexpr uint32_t high = 0x80000000;
  ExpectAscending("sum", HyxQelOptUDStatCompareFunction, Words{9, 9, 9, 0, 5}, Words{0, 0, 0, high, 1});
  // The sums are 5 and 6, while the fourth word alone would give the opposite order.
  ExpectAscending("sum of both", HyxQelOptUDStatCompareFunction, Words{0, 0, 0, 5, 0}, Words{0, 0, 0, 3, 3});
  ExpectAscending("long sum", HyxQelOptUDStatHDCompareFunction, LongWords{9, 9, 5, 5}, LongWords{0, 0, 1, 1ull << 63});
  ExpectAscending("fifth first", HyxQelOptUDStatObjCompareFunction, Words{9, 9, 9, 9, 1}, Words{0, 0, 0, 0, high});
  // With equal fifth words the fourth decides, and high read as signed is the lowest number, below
  // 0.
  ExpectAscending("then the signed fourth", HyxQelOptUDStatObjCompareFunction, Words{9, 9, 9, high, 1},
                  Words{0, 0, 0, 0, 1});
  ExpectAscending("second", HyxQelOptUDStatSPCompareFunction, Words{9, 1, 9, 9, 9}, Words{0, high, 0, 0, 0});
  const Words record = {1, 1, 1, 1, 1};
  // A null record gives 0 here, whereas tags and type entries raise an error.
  EXPECT_EQ(HyxQelOptUDStatSPCompareFunction(&record, nullptr), 0);
}
