/*
 * Drives pointer-based hash tables through short scripts and one long random run. The tables hold
 * addresses of the tests' own ints, and the first one compares by value, so a second int with the
 * same value finds the first one's address. The random run repeats each operation on a plain
 * vector and demands the same positions. The pair table runs the same script with and without
 * regard to order, and a bucket map must refuse an empty connection.
 */
#include "ErrorOf.h"
#include "HyxAdaptiveHashTable.h"
#include "HyxNewHashTable2Entries.h"
#include <gtest/gtest.h>
#include <numeric>
#include <random>

namespace {

int ValueOf(void* element) { return *static_cast<int*>(element); }

// It has only seven different hashes, so its chains are long.
HyxAdaptiveHashTable TableOfValues() {
  // The values 5 and 12 both hash to 5, so the first test also meets unequal elements with one
  // hash.
  const auto hash = [](void* element) { return ValueOf(element) % 7u; };
  const auto compare = [](void* a, void* b) { return ValueOf(a) - ValueOf(b); };
  return HyxAdaptiveHashTable(0, hash, compare);
}

}

TEST(AdaptiveHashTable, AnswersWithTheStoredElement) {
  int stored = 5, equal = 5, other = 12;
  HyxAdaptiveHashTable table = TableOfValues();
  EXPECT_EQ(table.Locate(&stored), nullptr);
  EXPECT_EQ(table.LocateOrInsert(nullptr), nullptr);
  EXPECT_EQ(table.Insert(&stored), 1);
  EXPECT_EQ(table.Insert(&equal), 0);
  EXPECT_EQ(*static_cast<void**>(table.Locate(&equal)), &stored);
  EXPECT_EQ(*static_cast<void**>(table.LocateOrInsert(&other)), &other);
  // The index operator counts from 1, while Get and LocateItem count from 0.
  EXPECT_EQ(table[1], &stored);

  const HyxAdaptiveHashTable copy = table;
  void* removed = nullptr;
  EXPECT_EQ(table.Remove(&equal, &removed), 1);
  EXPECT_EQ(removed, &stored);
  EXPECT_EQ(table.Get(1), nullptr);
  table.RemoveAll();
  EXPECT_FALSE(table.Contains(&other));
  EXPECT_EQ(copy.LocateItem(&other), 1);
}

TEST(AdaptiveHashTable, KeepsPositionsDenseThroughGrowthAndRemovals) {
  std::vector<int> values(700);
  std::iota(values.begin(), values.end(), 0);
  HyxAdaptiveHashTable table = TableOfValues();
  std::vector<void*> expected;
  std::minstd_rand random;
  for (int step = 0; step < 5000; ++step) {
    void* element = &values[random() % values.size()];
    const auto place = std::find(expected.begin(), expected.end(), element);
    unsigned char inserted;
    // For a new element place is the end, so the expected position is the old size.
    ASSERT_EQ(table.LocateOrInsertReturnPos(element, &inserted), place - expected.begin());
    ASSERT_EQ(inserted, place == expected.end());
    if (inserted) {
      expected.push_back(element);
    } else {
      // The last element fills the gap: taking q from p, q, r, s leaves p, s, r.
      ASSERT_EQ(table.Remove(element), 1);
      *place = expected.back();
      expected.pop_back();
    }
  }
  ASSERT_EQ(table.Size(), static_cast<int>(expected.size()));
  for (int i = 0; i < table.Size(); ++i) EXPECT_EQ(table.Get(i), expected[i]);
}

TEST(HashTable2Entries, TakesAPairForItsReverseUnlessOrdered) {
  int a, b, c;
  for (const unsigned char ordered : {0, 1}) {
    HyxNewHashTable2Entries table(0, ordered);
    EXPECT_EQ(table.Insert(nullptr, &b), 0);
    EXPECT_EQ(table.Insert(&a, &b), 1);
    // The flag doubles as the expected answer: the reversed pair is found only when order is
    // ignored.
    EXPECT_EQ(table.Locate(&b, &a), !ordered);
    EXPECT_EQ(table.Insert(&b, &a), ordered);
    EXPECT_EQ(table.Insert(&c, &a), 1);

    HyxNewHashTable2Entries copy;
    copy = table;
    EXPECT_EQ(table.Remove(&b, &c), 0);
    EXPECT_EQ(table.Remove(&a, &b), 1);
    void *first, *second;
    // The pair of c and a was inserted last in both modes, so it moves into position 0.
    table.Get(0, first, second);
    EXPECT_TRUE(first == &c && second == &a);
    table.Insert(&b, &c);
    EXPECT_FALSE(table == copy);
    table.Remove(&b, &c);
    table.Insert(&a, &b);
    // The pairs now stand at other positions than in the copy, which equality ignores.
    EXPECT_TRUE(table == copy);
  }
}

TEST(KeyBucketMap, RefusesAConnectionWithoutBucket) {
  struct Derived : KeyBucketMap {
    using KeyBucketMap::InsertConnection;
  } map;
  EXPECT_EQ(ErrorOf([&] { map.InsertConnection({}); }), "HyxFatalError");
}
