/*
 * Checks an array of object pointers, each paired with a short orientation, against plain vectors
 * of the same pairs. EntriesOf reads an array back through Size and Get, and the fixture holds two
 * points, a and b, of its own model. After small cases on equality, permissions, use counts and
 * refused calls, a long random run drives array and vector side by side.
 */
#include "HyxQelArrayOfOrientedObjects.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>
#include <random>

namespace {

typedef HyxQelArrayOfOrientedObjects Array;
typedef std::vector<std::pair<HyxIQelObject*, short>> Entries;

Entries EntriesOf(const Array& array) {
  Entries entries(array.Size());
  for (int i = 0; i < array.Size(); ++i) entries[i].first = array.Get(i, entries[i].second);
  return entries;
}

struct OrientedObjects : testing::Test {
  // Two uses of a point exist without any array, so 0 means that no array holds it; a count below
  // 2 would wrap round, as the type is unsigned.
  static unsigned long ExtraUses(HyxIQelObject* object) { return object->IsQelKb()->QelAddRef(0) - 2; }

  Model model;
  HyxIQelObject* const a = model.Point();
  HyxIQelObject* const b = model.Point();
};

}

TEST_F(OrientedObjects, AreEqualOnlyWithTheSameOrientation) {
  Array array;
  EXPECT_EQ(array.Add(a, 0), 0);
  EXPECT_EQ(array.Add(a, 1), 1);
  EXPECT_EQ(array.Add(b, -1), 2);
  EXPECT_EQ(array.Add(a, 1), 1);
  // The pair (b, -1) is already at index 2, so Modify returns that index and leaves entry 0 alone;
  // (b, 2) is new and replaces entry 0 in place.
  EXPECT_EQ(array.Modify(0, b, -1), 2);
  EXPECT_EQ(array.Modify(0, b, 2), 0);
  EXPECT_EQ(EntriesOf(array), (Entries{{b, 2}, {a, 1}, {b, -1}}));

  EXPECT_EQ(array[b], 2);
  EXPECT_EQ(array.Find(b, 2), 0);
  EXPECT_EQ(array.Find(b, 0), -1);
  EXPECT_EQ(array.Remove(a, 0), -1);
  EXPECT_EQ(array.Remove(a, 1), 1);
  EXPECT_EQ(array[a], -1);
  EXPECT_EQ(array.RemoveByIdx(0), b);
  EXPECT_EQ(EntriesOf(array), (Entries{{b, -1}}));
}

TEST_F(OrientedObjects, TakeDuplicatesAndNullWhenAuthorized) {
  Array array(Array::DuplicatesAuthorized | Array::NullAuthorized, HyxPointType);
  for (const auto& [object, orientation] : Entries{{a, 1}, {nullptr, -1}, {a, 1}, {nullptr, 2}, {a, 1}})
    array.Add(object, orientation);
  EXPECT_EQ(array.Remove(a, 1), 4);
  EXPECT_EQ(array.SetDuplicationAuthorized(0), 1);
  // Forbidding duplicates leaves those already stored: (a, 1) is still at 0 and 2, and Add answers
  // with the later index. The assignment to copy then drops the second one.
  EXPECT_EQ(array.Add(a, 1), 2);

  Array copy;
  copy.Add(b, 0);
  copy = array;
  EXPECT_EQ(EntriesOf(copy), (Entries{{a, 1}, {nullptr, -1}, {nullptr, 2}}));
  EXPECT_EQ(copy.GetManagement(), Array::NullAuthorized);
  EXPECT_EQ(copy.GetGeometryType(), HyxPointType);
  EXPECT_EQ(Array().GetGeometryType(), 1u);
}

TEST_F(OrientedObjects, HoldOneUseForEachEntry) {
  const auto uses = [&] { return std::pair<int, int>(ExtraUses(a), ExtraUses(b)); };
  Array array(Array::HoldsUseCounts | Array::NullAuthorized);
  for (const auto& [object, orientation] : Entries{{a, 0}, {a, 0}, {a, 1}, {a, 2}, {nullptr, 0}, {b, 0}})
    array.Add(object, orientation);
  EXPECT_EQ(uses(), std::pair(3, 1));
  // Entry 0 passes from a to b, which makes 2 uses of each; entry 1 changes its orientation and
  // keeps its use of a.
  array.Modify(0, b, 1);
  array.Modify(1, a, -1);
  EXPECT_EQ(uses(), std::pair(2, 2));
  {
    const Array copy = array;
    array = *&array;
    EXPECT_EQ(uses(), std::pair(4, 4));
  }
  // With use counts held, the removed object is not handed back: the entry was b, yet null is
  // returned.
  EXPECT_EQ(array.RemoveByIdx(0), nullptr);
  array.Remove(a, 2);
  EXPECT_EQ(uses(), std::pair(1, 1));

  model.factory->Remove(a);   // now only the array's reference keeps it
  // Old and new object are the same here, so releasing the old use before taking the new one would
  // end the object.
  array.Modify(0, a, 0);
  EXPECT_TRUE(array[0]->IsQelKb()->IsRemoved());
  array.Clear();
  EXPECT_EQ(ExtraUses(b), 0u);
}

TEST_F(OrientedObjects, RefuseMisuseAndStayAsTheyAre) {
  constexpr const char* fatal = "HyxFatalError";
  constexpr const char* range = "HyxQelIndexOutOfRangeError";
  HyxIQelObject* const line = model.Add(HyxLineType)->Interface();
  Array array(Array::HoldsUseCounts, HyxPointType);
  array.Add(a, 0);
  short orientation;
  const std::tuple<const char*, const char*, std::function<void()>> cases[] = {
      {"management", fatal, [] { Array unknown(4); }},
      {"orientation too low", fatal, [&] { array.Add(b, -2); }},
      {"orientation too high", fatal, [&] { array.Modify(0, b, 3); }},
      {"orientation to find", fatal, [&] { array.Find(a, 4); }},
      {"orientation to remove", "none", [&] { EXPECT_EQ(array.Remove(a, 3), -1); }},
      {"null", fatal, [&] { array.Add(nullptr, 0); }},
      {"type", fatal, [&] { array.Add(line, 0); }},
      {"modify behind the end", range, [&] { array.Modify(1, b, 0); }},
      {"modify before the start", range, [&] { array.Modify(-1, b, 0); }},
      {"get", range, [&] { array.Get(1, orientation); }},
      {"index", range, [&] { array[-1]; }},
      {"remove", range, [&] { array.RemoveByIdx(1); }},
  };
  for (const auto& [name, error, misuse] : cases) {
    SCOPED_TRACE(name);
    EXPECT_EQ(ErrorOf(misuse), error);
    EXPECT_EQ(EntriesOf(array), (Entries{{a, 0}}));
    EXPECT_EQ(ExtraUses(b), 0u);
  }
}

// Long arrays find duplicates in another way than short ones.
TEST_F(OrientedObjects, RefuseDuplicatesWhileTheyGrowAndShrink) {
  std::vector<HyxIQelObject*> objects{nullptr};
  while (objects.size() < 120) objects.push_back(model.Point());
  std::mt19937 random(1);
  Array array(Array::NullAuthorized);
  Entries expected;
  for (int step = 0; step < 12000; ++step) {
    // For a remainder of 0 the unsigned subtraction wraps, and the conversion to short makes it
    // -1, so orientations run from -1 to 2.
    const Entries::value_type entry(objects[random() % objects.size()], short(random() % 4 - 1));
    // Equals size when the entry is new, which is also the index that Add gives an appended entry.
    const int equal = std::ranges::find(expected, entry) - expected.begin();
    const int size = expected.size();
    const int index = size ? random() % size : 0;
    // Removal takes 1 step in 10 in even thousands and 6 in 10 in odd ones, so the array grows and
    // shrinks by turns.
    const unsigned removalsInTen = step / 1000 % 2 ? 6 : 1;
    if (const unsigned choice = random() % 10; size && choice < removalsInTen) {
      array.RemoveByIdx(index);
      array.PackMemory();
      expected.erase(expected.begin() + index);
    } else if (size && choice == 9) {
      ASSERT_EQ(array.Modify(index, entry.first, entry.second), equal < size ? equal : index);
      if (equal == size) expected[index] = entry;
    } else {
      ASSERT_EQ(array.Add(entry.first, entry.second), equal);
      if (equal == size) expected.push_back(entry);
    }
  }
  EXPECT_EQ(EntriesOf(array), expected);
}
