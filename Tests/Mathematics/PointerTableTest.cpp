/*
 * Checks the pointer hash tables and their variants for tags, counts and numbers. One test replays
 * random operations on a table and a plain list, so that answers and the order of items must
 * agree. The others use a few items whose hashes, counts and values can be followed by hand.
 */
#include "HyxQelHashTable.h"
#include <algorithm>
#include <climits>
#include <gtest/gtest.h>
#include <random>
#include <set>

namespace {

void* Pointer(uintptr_t number) { return reinterpret_cast<void*>(number); }

}

// Thousands of random operations, compared with a plain list that is searched from its beginning.
TEST(PointerTable, DoesWhatAPlainListDoes) {
  // The second hash has only five values, so up to 300 items crowd together and the table must
  // tell items of equal hash apart.
  const std::pair<const char*, HyxHashFct> hashes[] = {
      {"address", nullptr},
      {"crowded", [](void* item) { return unsigned(reinterpret_cast<uintptr_t>(item) / 16 % 5); }},
  };
  for (const auto& [name, hash] : hashes) {
    SCOPED_TRACE(name);
    HyxQelHashTableWithAssoc table(hash, nullptr, -3);
    std::vector<std::pair<void*, void*>> list;
    std::mt19937 random(7);
    for (int step = 0; step < 6000; ++step) {
      // Items are multiples of 16 from 16 to 4800, never null, which Insert refuses with -1.
      void* const item = Pointer(16 * (random() % 300 + 1));
      void* const assoc = Pointer(step);
      const auto found = std::find_if(list.begin(), list.end(), [&](const auto& entry) { return entry.first == item; });
      const bool isThere = found != list.end();
      switch (random() % 4) {
        case 0:
          // Inserting an item that is there must keep its old associate, so the list stays as it
          // is.
          ASSERT_EQ(table.Insert(item, assoc), !isThere);
          if (!isThere) list.emplace_back(item, assoc);
          break;
        case 1:
          ASSERT_EQ(table.Remove(item), isThere);
          if (!isThere) break;
          *found = list.back();   // the last one moves into the gap
          list.pop_back();
          break;
        case 2:
          ASSERT_EQ(table.SetAssoc(item, assoc), isThere);
          if (isThere) found->second = assoc;
          break;
        default:
          ASSERT_EQ(table.LocateAssoc(item), isThere ? found->second : nullptr);
          // Locate is asked too, because LocateAssoc answers null both for a missing item and for
          // the null associate made at step 0.
          ASSERT_EQ(table.Locate(item), isThere ? item : nullptr);
      }
    }
    ASSERT_EQ(table.Size(), static_cast<int>(list.size()));
    void* item = nullptr;
    for (int i = 0; i < table.Size(); ++i) {
      item = table.Next(item);
      EXPECT_EQ(item, list[i].first);
      EXPECT_EQ(table.Get(i), list[i].first);
      EXPECT_EQ(table.GetAssoc(i), list[i].second);
    }
    EXPECT_EQ(table.Next(item), nullptr);
    EXPECT_EQ(table.Get(table.Size()), nullptr);
  }
}

TEST(PointerTable, WalksThroughItemsOfOneHash) {
  const auto tens = [](void* item) { return unsigned(reinterpret_cast<uintptr_t>(item) / 10); };
  HyxQelHashTable table(tens, [](void* a, void* b) { return a != b; });
  for (const int number : {71, 33, 38, 5, 30, 35}) table.Insert(Pointer(number));
  EXPECT_EQ(table.Insert(Pointer(38)), 0);
  EXPECT_EQ(table.Insert(nullptr), -1);
  std::vector<void*> thirties;
  // KeyLocate takes a hash, not an item. 33, 38, 30 and 35 have the hash 3 and come in the order
  // of their insertion.
  for (void* item = table.KeyLocate(3); item; item = table.KeyNext(item)) thirties.push_back(item);
  EXPECT_EQ(thirties, std::vector({Pointer(33), Pointer(38), Pointer(30), Pointer(35)}));
  EXPECT_EQ(table.KeyLocate(4), nullptr);

  const HyxQelHashTable copy = table;
  table.RemoveAll();
  EXPECT_EQ(table.Locate(Pointer(33)), nullptr);
  EXPECT_EQ(copy.Locate(Pointer(33)), Pointer(33));
}

TEST(PointerTable, KeepsTagsCountsAndNumbers) {
  HyxQelTagHashTable tags;
  EXPECT_EQ(tags.Insert(Pointer(0x80000001)), 1);
  EXPECT_EQ(tags.Insert(Pointer(0xFFFFFFFF80000001)), 0);   // the same tag, widened with its sign
  EXPECT_EQ(tags.Insert(Pointer(0)), -1);

  HyxQelCountHashTable counts(10);
  for (const int number : {16, 32, 16, 16}) counts.Insert(Pointer(number));
  // Insert answers the new count of the item. 16 came first, so its count of 3 is at position 0;
  // position 2 is past the end and counts 0.
  EXPECT_EQ(counts.Insert(Pointer(32)), 2);
  EXPECT_EQ(counts.GetCount(0), 3);
  EXPECT_EQ(counts.GetCount(2), 0);

  HyxQelMapHyxULONGPTR numbers;
  unsigned long long key = 1, value = 9;
  EXPECT_EQ(numbers.Locate(0, value), 0);
  EXPECT_EQ(value, 9);
  EXPECT_EQ(numbers.Insert(0, ULLONG_MAX), 1);
  // Insert keeps the value that is there, whereas Set below replaces 7 by 8.
  EXPECT_EQ(numbers.Insert(0, 5), 0);
  numbers.Set(ULLONG_MAX, 7);
  numbers.Set(ULLONG_MAX, 8);
  EXPECT_EQ(numbers.Locate(ULLONG_MAX, value), 1);
  EXPECT_EQ(value, 8);
  EXPECT_EQ(numbers.Remove(ULLONG_MAX), 1);
  EXPECT_EQ(numbers.Size(), 1);
  numbers.Get(0, key, value);
  EXPECT_EQ(key, 0);
  EXPECT_EQ(value, ULLONG_MAX);
}

TEST(PointerTable, HasUnlikeHashesForKeysWhoseHalvesAreEqual) {
  std::set<unsigned> hashes;
  // Combining the halves by exclusive or would give 0 for each of these keys.
  for (unsigned long long i = 0; i < 1000; ++i) hashes.insert(HyxHashOf(i << 32 | i));
  EXPECT_GT(hashes.size(), 990u);
}

TEST(PointerTable, TakesAPrimeNumberOfBuckets) {
  // INT_MAX is itself a prime, so a search from INT_MAX - 1 must end there without overflow.
  for (const auto& [wanted, buckets] :
       {std::pair(-5, 7), {8, 11}, {150, 151}, {1000000, 1000003}, {INT_MAX - 1, INT_MAX}})
    EXPECT_EQ(HyxQelHashTableBase::UpToNiceModulo(wanted), buckets);
}
