/*
 * Exercises a list whose positions run from 1 to Size(), with int elements and with a type that
 * can only be compared for equality. The tests edit a list, check the count or position that a
 * call returns, and then compare the whole content as text. Several pass a list, or an element of
 * it, to its own methods, where reading and changing the same storage could collide.
 */
#include "HyxRawColl.h"
#include <functional>
#include <gtest/gtest.h>
#include <random>

namespace {

HyxRawCollint List(std::initializer_list<int> values) { return {values.begin(), static_cast<int>(values.size())}; }

std::string Text(const HyxRawCollint& list) {
  std::string text;
  for (int i = 1; i <= list.Size(); ++i) text += std::to_string(list[i]) + " ";
  return text;
}

// Has == but neither hash nor order.
struct Place {
  int x = 0, y = 0;
  friend bool operator==(const Place&, const Place&) = default;
};

}

TEST(Collection, RemovesDuplicatesBehindTheFirst) {
  HyxRawCollint list = List({1, 2, 1, 3, 2, 1});
  // The 9 shows that removed duplicates go behind what the list already holds, in the order in
  // which they stood.
  HyxRawCollint removed = List({9});
  EXPECT_EQ(list.RemoveDuplicates(&removed), 3);
  EXPECT_EQ(Text(list), "1 2 3 ");
  EXPECT_EQ(Text(removed), "9 1 2 1 ");

  const Place places[] = {{1, 2}, {2, 1}, {1, 2}};
  HyxRawColl<Place> route(places, 3);
  EXPECT_EQ(route.RemoveDuplicates(), 1);
  EXPECT_EQ(route[2], places[1]);
}

TEST(Collection, RemovesTheFirstOneEqualToEach) {
  HyxRawCollint list = List({5, 1, 5, 2, 5, 3});
  // Each value takes away at most one element. The first 5 takes position 1, the 3 takes the last
  // one, the second 5 takes position 2 of 1 5 2 5, and 7 finds nothing, so 1 2 5 remain.
  EXPECT_EQ(list.Remove(List({5, 3, 5, 7})), 3);
  EXPECT_EQ(Text(list), "1 2 5 ");
  EXPECT_EQ(list.Remove(list), 3);
  EXPECT_EQ(list.Size(), 0);
}

TEST(Collection, MayBeItsOwnArgument) {
  HyxRawCollint list = List({1, 2});
  EXPECT_EQ(list.Append(list), 4);
  EXPECT_EQ(Text(list), "1 2 1 2 ");
  // The result is appended to the third argument, here also the first. Both 2s of 1 2 1 2 match,
  // and the ones added meanwhile must not be visited again.
  HyxRawCollint::Intersection(list, List({2}), list);
  EXPECT_EQ(Text(list), "1 2 1 2 2 2 ");
  // The new value is a reference into the list, so it has to be read before the elements move.
  list.InsertAt(1, list[6]);
  EXPECT_EQ(Text(list), "2 1 2 1 2 2 2 ");
}

TEST(Collection, EditsByPosition) {
  HyxRawCollint list = List({1, 0, 2, 0, 3});
  EXPECT_EQ(list.RemoveNulls(), 2);
  // Three elements are left, so 4 is Size() + 1, the highest position allowed, and means
  // appending.
  EXPECT_EQ(list.InsertAt(4, 4), 4);
  // Only positions 3 and 4 exist from there on, so the count of 99 is cut to 2.
  EXPECT_EQ(list.RemovePosition(3, 99), 2);
  list.Swap(1, 2);
  EXPECT_EQ(Text(list), "2 1 ");
  list.Size(4, 7);
  EXPECT_EQ(Text(list), "2 1 7 7 ");
  // The search begins at the given position and so passes over the 7 at position 3. Below, the 2
  // stands before the start, and 0 means not found.
  EXPECT_EQ(list.Locate(7, 4), 4);
  EXPECT_EQ(list.Locate(2, 2), 0);
}

TEST(Collection, WrongPositionIsFatal) {
  HyxRawCollint list = List({1, 2});
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"AssertionFailed:iPos > 0 && iPos <= _Size", [&] { list[0] = 1; }},
      {"AssertionFailed:iPos > 0 && iPos <= _Size", [&] { list.RemovePosition(3); }},
      {"AssertionFailed:iPos >= 1 && iPos <= _Size+1", [&] { list.InsertAt(4, 1); }},
      {"AssertionFailed:iPos1 > 0 && iPos1 <= _Size && iPos2 > 0 && iPos2 <= _Size", [&] { list.Swap(1, 3); }},
  };
  for (const auto& [text, use] : cases) {
    try {
      use();
      ADD_FAILURE() << text;
    } catch (HyxError* error) {
      EXPECT_TRUE(error->IsAKindOf("HyxFatalError"));
      EXPECT_EQ(error->GetNLSRequest(), text);
      HyxError::Flush(error);
    }
  }
  EXPECT_EQ(Text(list), "1 2 ");
}

TEST(Collection, SortsStablyAndCompares) {
  HyxRawCollint list = List({31, 12, 11, 32});
  // Only the tens are compared, so 12 and 11 count as equal and must keep their order.
  list.QuickSort([](int a, int b) { return a / 10 - b / 10; });
  EXPECT_EQ(Text(list), "12 11 31 32 ");
  list.QuickSort();
  EXPECT_EQ(Text(list), "11 12 31 32 ");
  // The shorter list comes first whatever its values; these decide only between lists of equal
  // length.
  EXPECT_LT(HyxRawCollint::Compare(List({9}), List({1, 1})), 0);
  EXPECT_GT(HyxRawCollint::Compare(List({1, 3}), List({1, 2})), 0);
}

TEST(Collection, KeepsItsValuesWhateverAComparisonAnswers) {
  HyxRawCollint list, sorted;
  for (int i = 0; i < 1000; ++i) list.Append(i);
  std::minstd_rand random;
  for (int round = 0; round < 50; ++round) {
    // These answers contradict each other, so no order is right. The sort must still end without
    // losing or doubling a value, which the sorted copy shows by holding 0 to 999.
    list.QuickSort([&](int, int) { return random() % 5 ? -1 : 1; });
    sorted = list;
    sorted.QuickSort();
    for (int i = 0; i < 1000; ++i) ASSERT_EQ(sorted[i + 1], i);
  }
}
