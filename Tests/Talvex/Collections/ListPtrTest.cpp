/*
 * Checks a list of pointers by writing lists as strings, one letter for each entry. A table of
 * small edits fixes the answers and the resulting order, and further tests cover copies, wrong
 * positions, comparison and sorting. Sorting is tried from within a comparison, from two threads
 * at once, and with comparisons that contradict themselves or throw. The last test runs the set
 * operations on a million entries.
 */
#include "ErrorOf.h"
#include "HyxListPtr.h"
#include <barrier>
#include <gtest/gtest.h>
#include <random>
#include <thread>

namespace {

typedef HyxListPtr<const char> Letters;

const char alphabet[] = "abcdefghijklmnopqrstuvwxyz";
// Equal letters share one address in the alphabet, so the list's comparison of pointers amounts to
// comparing letters. The digit 0 stands for a null entry.
const char* Letter(char letter) { return letter == '0' ? nullptr : &alphabet[letter - 'a']; }

Letters ListOf(const std::string& text) {
  Letters list;
  for (char letter : text) list.Append(Letter(letter));
  return list;
}

std::string TextOf(const Letters& list) {
  std::string text;
  for (const char* letter : list) text += letter ? *letter : '0';
  return text;
}

int Alphabetical(const char* a, const char* b) { return *a - *b; }

// The list is both the first operand and the result.
int SizeAfterIntersecting(Letters& list, const Letters& other) {
  // Intersection appends to its result and keeps repeats from the first operand: abcadefghi with
  // zca gains a, c, a and grows from 10 to 13.
  Letters::Intersection(list, other, list);
  return list.Size();
}

}

TEST(ListPtr, EditsGiveTheirAnswerAndKeepTheOrder) {
  struct Case {
    const char* name;
    const char* before;
    int (*edit)(Letters&);
    // Its meaning depends on the edit: RemovePosition answers with the size that is left,
    // RemoveValue with the position of the one entry it took out, and Remove with the number of
    // entries removed.
    int answer;
    const char* after;
  };
  // Remove takes out one entry, the earliest, for each entry of its argument: az0a takes two of
  // the three a's and the null from aba0ca, leaving bca. RemoveDuplicates keeps first occurrences
  // and can append the others, grouped by value, to the list itself: abacba becomes abc followed
  // by aab.
  const Case cases[] = {
      {"insert into a full list", "abcdefghij", [](Letters& l) { return l.InsertAt(3, l[10]); }, 11, "abjcdefghij"},
      {"insert behind the last", "ab", [](Letters& l) { return l.InsertAt(3, nullptr); }, 3, "ab0"},
      {"append itself", "abcdefghijk", [](Letters& l) { return l.Append(l); }, 22, "abcdefghijkabcdefghijk"},
      {"shrink, then grow with nulls", "abc",
       [](Letters& l) {
         l.Size(1);
         // Growing from 1 to 12 adds eleven nulls; the dropped b and c must not reappear.
         l.Size(12);
         return l.NbOccur(nullptr);
       },
       11, "a00000000000"},
      {"swap", "abc",
       [](Letters& l) {
         l.Swap(1, 3);
         return l.Locate(Letter('a'));
       },
       3, "cba"},
      {"locate from a position", "aba", [](Letters& l) { return l.Locate(Letter('a'), 2); }, 3, "aba"},
      {"locate beyond the end", "aba", [](Letters& l) { return l.Locate(Letter('a'), 9); }, 0, "aba"},
      {"remove a position", "abc", [](Letters& l) { return l.RemovePosition(2); }, 2, "ac"},
      {"remove more than is left", "abc", [](Letters& l) { return l.RemovePosition(2, ~0u); }, 1, "a"},
      {"remove a value", "abcb", [](Letters& l) { return l.RemoveValue(Letter('b')); }, 2, "acb"},
      {"remove an absent value", "ab", [](Letters& l) { return l.RemoveValue(Letter('z')); }, 0, "ab"},
      {"remove a list", "aba0ca", [](Letters& l) { return l.Remove(ListOf("az0a")); }, 3, "bca"},
      {"remove itself", "abcdefghijk", [](Letters& l) { return l.Remove(l); }, 11, ""},
      {"remove nulls", "0a00b", [](Letters& l) { return l.RemoveNulls(); }, 3, "ab"},
      {"duplicates come grouped", "abacba", [](Letters& l) { return l.RemoveDuplicates(&l); }, 3, "abcaab"},
      {"duplicates of a long list", "abcdefghijkl0l0ak", [](Letters& l) { return l.RemoveDuplicates(); }, 4,
       "abcdefghijkl0"},
      {"intersect into the first", "abcadefghi", [](Letters& l) { return SizeAfterIntersecting(l, ListOf("zca")); }, 13,
       "abcadefghiaca"},
      {"intersect with nothing", "ab", [](Letters& l) { return SizeAfterIntersecting(l, Letters()); }, 2, "ab"},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    Letters list = ListOf(c.before);
    EXPECT_EQ(c.edit(list), c.answer);
    EXPECT_EQ(TextOf(list), c.after);
  }
}

TEST(ListPtr, CopiesAndMovesAreIndependentAtEverySize) {
  // The lengths 0, 3 and 13 meet targets of 1 and 15 entries, so assignment both grows and shrinks
  // its target.
  for (const std::string from : {"", "abc", "abcdefghijklm"}) {
    for (const char* onto : {"z", "zzzzzzzzzzzzzzz"}) {
      Letters source = ListOf(from);
      Letters assigned = ListOf(onto);
      Letters moved = ListOf(onto);
      const Letters copy(source);
      const Letters fromArray(source.Storage(), source.Size());
      assigned = source;
      moved = std::move(source);
      // Overwriting the source would show up in any list that still shared its storage.
      source = ListOf("x");
      EXPECT_EQ(TextOf(copy), from);
      EXPECT_TRUE(assigned == copy && moved == copy && fromArray == copy && source != copy);
    }
  }
  const char* out[3] = {};
  // The limit of 2 leaves the third slot null, which prints as 0.
  EXPECT_EQ(ListOf("abc").FillArray(out, 2), 2);
  EXPECT_EQ(TextOf(Letters(out, 3)), "ab0");
}

TEST(ListPtr, WrongPositionsAreFatal) {
  Letters list = ListOf("ab");
  const auto stopOf = [](auto action) -> std::string {
    const HyxKept<HyxError> error = Caught(action);
    // Gives the message of a fatal error, which holds the violated condition, or "none" when no
    // fatal error came.
    return error && error->IsAKindOf("HyxFatalError") ? error->GetNLSRequest().CastToCharPtr() : "none";
  };
  // Positions run from 1 to 2 here, so these are the nearest wrong ones on either side.
  for (int pos : {0, 3}) {
    EXPECT_EQ(stopOf([&] { list[pos]; }), "AssertionFailed:iPos > 0 && iPos <= _Size");
    EXPECT_EQ(stopOf([&] { list.RemovePosition(pos); }), "AssertionFailed:iPos > 0 && iPos <= _Size");
    EXPECT_EQ(stopOf([&] { list.Swap(1, pos); }),
              "AssertionFailed:iPos1 > 0 && iPos1 <= _Size && iPos2 > 0 && iPos2 <= _Size");
    // Inserting right behind the last entry is valid, so the upper wrong position is 4 instead of
    // 3.
    EXPECT_EQ(stopOf([&] { list.InsertAt(pos ? 4 : 0, nullptr); }), "AssertionFailed:iPos >= 1 && iPos <= _Size+1");
  }
  EXPECT_EQ(TextOf(list), "ab");
}

TEST(ListPtr, ComparesByLengthThenByEntries) {
  // The shorter list comes first whatever it contains. At equal length the first difference
  // decides, and the comparison's own answer is passed on: d against b gives 2.
  for (const auto& [a, b, order] : {std::tuple{"zz", "aaa", -1}, {"aaa", "zz", 1}, {"adz", "aba", 2}, {"ab", "ab", 0}})
    EXPECT_EQ(Letters::Compare(ListOf(a), ListOf(b), Alphabetical), order) << a << ' ' << b;
}

TEST(ListPtr, SortsAlsoFromWithinAComparison) {
  Letters list = ListOf("thequickbrownfox"), inner = ListOf("bca");
  list.QuickSort([&](const char* a, const char* b) {
    // Sorts another list in the middle of the outer sort, which must still go on with its own
    // comparison. QuickSort_s hands over pointers to the entries, hence the double dereference.
    inner.QuickSort_s([](const char** x, const char** y) { return **y - **x; });
    return Alphabetical(a, b);
  });
  EXPECT_EQ(TextOf(list), "bcefhiknooqrtuwx");
  EXPECT_EQ(TextOf(inner), "cba");
}

TEST(ListPtr, ThreadsSortWithTheirOwnComparison) {
  Letters up = ListOf("thequickbrownfox"), down = up;
  std::barrier bothAreSorting(2);
  const auto sort = [&](Letters& list, int sign) {
    bool isFirst = true;
    list.QuickSort([&](const char* a, const char* b) {
      // Each thread waits in its first comparison until the other is sorting too, so both
      // comparisons are in use at once. Later calls must not wait, because the threads may need
      // different numbers of them and one could be left waiting forever.
      if (std::exchange(isFirst, false)) bothAreSorting.arrive_and_wait();
      return sign * Alphabetical(a, b);
    });
  };
  std::thread other(sort, std::ref(down), -1);
  sort(up, 1);
  other.join();
  EXPECT_EQ(TextOf(up), "bcefhiknooqrtuwx");
  EXPECT_EQ(TextOf(down), "xwutrqoonkihfecb");
}

TEST(ListPtr, NoComparisonMakesSortingLoseEntries) {
  Letters list = ListOf(alphabet);
  std::minstd_rand random;
  // The answers ignore the entries and so fit no order. The result is arbitrary, but every letter
  // must still be there.
  for (int round = 0; round < 50; ++round)
    list.QuickSort([&](const char*, const char*) { return random() % 5 ? -1 : 1; });
  int calls = 0;
  const auto failing = [&](const char*, const char*) {
    ++calls;
    // Throws out of the middle of a sort, when entries may be half moved.
    if (calls == 30) HyxFatalError::Stop("no order");
    return -1;
  };
  EXPECT_EQ(ErrorOf([&] { list.QuickSort(failing); }), "HyxFatalError");
  // A proper sort gives back the alphabet only if no letter was lost or doubled by the rounds
  // above.
  list.QuickSort(Alphabetical);
  EXPECT_EQ(TextOf(list), alphabet);
}

TEST(ListPtr, SetOperationsCopeWithAMillionEntries) {
  std::vector<double> things(500000);
  HyxListPtr<double> all, odd, common;
  for (double& thing : things) all.Append(&thing);
  for (int pos = 1; pos <= all.Size(); pos += 2) odd.Append(all[pos]);
  // Each pointer now occurs twice, which makes a million entries.
  all.Append(all);

  HyxListPtr<double>::Intersection(all, odd, common);
  // The 250000 pointers from odd positions are each met twice in the first operand.
  EXPECT_EQ(common.Size(), 500000);
  // Takes both copies of those pointers, so the ones from even positions remain, twice each, until
  // the duplicates go.
  EXPECT_EQ(all.Remove(common), 500000);
  EXPECT_EQ(all.RemoveDuplicates(), 250000);
  EXPECT_EQ(all[250000], &things.back());
}
