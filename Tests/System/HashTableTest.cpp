/*
 * Tests two hash tables that store addresses and a dictionary from strings to pointer values. The
 * tables get their hash and comparison from functions passed in, and the elements stay in arrays
 * of the test, which must outlive their use. The hash is coarse on purpose, so that finding,
 * removing and comparing have to cope with many collisions.
 */
#include "HyxHashDico.h"
#include <gtest/gtest.h>

namespace {

// Ten neighbours share a hash: 120 to 129 all give 12.
unsigned HashTens(void* number) { return *static_cast<int*>(number) / 10; }
// Returns 0 for equal numbers, as HyxHashTable expects, while HyxSysSimpleHashTable takes Agree,
// which is nonzero for them.
int Differ(void* a, void* b) { return *static_cast<int*>(a) != *static_cast<int*>(b); }
int Agree(void* a, void* b) { return !Differ(a, b); }

// Packs a number into a pointer that is never followed. Zero becomes null, which is also the
// answer for an absent key.
void* Count(long count) { return reinterpret_cast<void*>(count); }

}

TEST(HashTable, FindsEqualElementsAmongThoseWithTheSameHash) {
  int numbers[500];
  int probe = 123, absent = 1000;
  HyxHashTable table(HashTens, Differ);
  HyxSysSimpleHashTable simple(HashTens, Agree, -5);
  for (int i = 0; i < 500; ++i) {
    numbers[i] = i;
    EXPECT_TRUE(table.Insert(&numbers[i]));
    EXPECT_TRUE(simple.Insert(&numbers[i]));
  }
  // The probe is another int with the value 123, so it is refused by value, and Locate returns the
  // address stored first.
  EXPECT_FALSE(table.Insert(&probe));
  EXPECT_FALSE(simple.Insert(&probe));
  EXPECT_FALSE(table.Insert(nullptr));
  EXPECT_EQ(table.Locate(&probe), &numbers[123]);
  EXPECT_EQ(simple.Locate(&probe), &numbers[123]);
  EXPECT_EQ(table.Locate(&absent), nullptr);
  // The argument is a hash, not an element: 12 finds 120, the first inserted of its ten, and no
  // number below 500 has the hash 100.
  EXPECT_EQ(table.KeyLocate(12), &numbers[120]);
  EXPECT_EQ(table.KeyLocate(100), nullptr);

  int next = 0;
  for (void* number = simple.Next(nullptr); number; number = simple.Next(number)) {
    EXPECT_EQ(number, &numbers[next]);
    ++next;
  }
  EXPECT_EQ(next, 500);
}

TEST(HashTable, StaysWholeWhileElementsAreRemoved) {
  int numbers[500];
  HyxHashTable table(HashTens, Differ, 3);
  for (int i = 0; i < 500; ++i) {
    numbers[i] = i;
    table.Insert(&numbers[i]);
  }
  const HyxHashTable before = table;

  // Walking down means that whatever fills the gap of a removed element has been looked at
  // already. The multiples of 3 from 0 to 498 remain, which makes 167.
  for (HyxHashCodeIter i = table.Size(); i >= 1; --i)
    if (*static_cast<int*>(table[i]) % 3) table.Remove(table[i]);
  EXPECT_EQ(table.Size(), 167);
  for (int& number : numbers) EXPECT_EQ(table.Locate(&number), number % 3 ? nullptr : &number);

  EXPECT_FALSE(table == before);
  for (int& number : numbers) table.Insert(&number);
  EXPECT_TRUE(table == before);   // in whatever order
}

TEST(Dictionary, CountsWords) {
  HyxHashDico counts;
  // An absent word gives null, read as 0, so its first count is 1. "Edge" is a key of its own.
  for (const char* word : {"edge", "face", "edge", "Edge", "edge"})
    counts.Set(word, Count(reinterpret_cast<long>(counts.Locate(word)) + 1));
  EXPECT_EQ(counts.Size(), 3);
  EXPECT_EQ(counts.Locate("edge"), Count(3));
  EXPECT_EQ(counts.Locate("vertex"), nullptr);
  EXPECT_FALSE(counts.Insert("edge", Count(9)));
  EXPECT_EQ(counts.Remove("edge"), Count(3));
  EXPECT_EQ(counts.ItemName(1), "Edge");   // the last one moved into the gap
  EXPECT_EQ(counts.ItemName(2), "face");

  HyxHashDico other;
  other.Insert("face", Count(1));
  EXPECT_FALSE(other == counts);
  other.Insert("Edge", Count(1));
  EXPECT_TRUE(other == counts);
}

TEST(Dictionary, IsWalkedByPlaceAndByKey) {
  HyxHashDico dictionary;
  for (const char* key : {"a", "b", "c"}) dictionary.Insert(key, Count(*key));

  std::string keys;
  int i = 0, j = 0;
  for (HyxUnicodeString key; dictionary.Next(i, j, &key);) keys += key.CastToCharPtr();
  EXPECT_EQ(keys, "abc");

  HyxUnicodeString key;
  EXPECT_EQ(dictionary.Next(nullptr, &key), Count('a'));
  // The same variable is the key to start from and the place for the next one, so the old key must
  // be read before it is overwritten.
  EXPECT_EQ(dictionary.Next(&key, &key), Count('b'));
  EXPECT_EQ(key, "b");
  const HyxUnicodeString absent("d"), last("c");
  EXPECT_EQ(dictionary.Next(&absent, &key), nullptr);
  EXPECT_EQ(dictionary.Next(&last, &key), nullptr);

  int answer = 0;
  dictionary.ApplyGlobalFunct([](void* value) { return value == Count('c') ? 5 : 0; }, &key, &key, &answer);
  EXPECT_EQ(answer, 5);
  EXPECT_EQ(key, "c");

  // The position found here is passed on at once, before a change of the dictionary could move the
  // entry.
  EXPECT_EQ(dictionary.LocatePosition("b", i, j), Count('b'));
  EXPECT_EQ(dictionary.RemovePosition(i, j, &key), Count('b'));
  EXPECT_EQ(key, "b");
  EXPECT_EQ(dictionary.Locate("b"), nullptr);
}
