/*
 * Checks typed hash tables whose hash and comparison are passed in, as well as tables for
 * interfaces, for reference-counted objects and for tuples with a number attached. Most checks
 * turn on the difference between an equal element and the very same one: lookups must hand back
 * the stored pointer, not the one asked with. The tables hold pointers, so the tests also pin down
 * who deletes the elements and how long references last.
 */
#include "HyxCartesianPoint.h"
#include "HyxGeometricTypeEntry.h"
#include "HyxHashTab.h"
#include "HyxHashTabNUpletHyxIQelObjectWithDouble.h"
#include "HyxQelSafeHashTable.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

namespace {

typedef HyxGeometricTypeEntry Entry;

// Types that end in the same digit share a hash.
HyxHashTabHyxGeometricTypeEntry TableOfTypes() {
  const auto hash = [](Entry* entry) { return entry->_Type % 10; };
  // Zero means equal. The other answer is just 1, so this comparison gives no order.
  const auto compare = [](Entry* a, Entry* b) { return int(a->_Type != b->_Type); };
  return {hash, compare};
}

// A client's own interface, of a kernel object or of none.
struct OtherInterface : HyxIQelUnknown {
  // Counts the living instances, which lets a test see that a table really deleted its elements.
  static inline int alive = 0;

  explicit OtherInterface(HyxQelObject* object) : object(object) { ++alive; }
  ~OtherInterface() override { --alive; }

  int IsATypeOf(unsigned) const override { return 0; }
  HyxQelObject* IsQelKb() const override { return object; }
  int IsSameTypeAs(HyxIQelUnknown*) const override { return 0; }
  // Follows object without a check, so it must not be called on an instance made with a null
  // object.
  const HyxTolerance& GetToleranceObject() const override { return object->GetInterface()->GetToleranceObject(); }

  HyxQelObject* object;
};

TEST(HashTab, AnswersWithTheStoredElement) {
  // All of these hash to 5, so looking for the absent one has to reject elements with the same
  // hash.
  Entry stored(5), equal(5), sameHash(15), absent(25);
  auto table = TableOfTypes();
  EXPECT_EQ(table.Insert(&stored), 1);
  EXPECT_EQ(table.Insert(&equal), 0);
  EXPECT_EQ(table.Insert(&sameHash), 1);
  EXPECT_EQ(table.Insert(nullptr), 0);
  EXPECT_EQ(table.Locate(&equal), &stored);
  EXPECT_EQ(table.Locate(&absent), nullptr);
  EXPECT_EQ(table.KeyLocate(5), &stored);
  EXPECT_EQ(table.KeyLocate(6), nullptr);

  const auto copy = table;
  EXPECT_EQ(table.Remove(&absent), nullptr);
  EXPECT_EQ(table.Remove(&equal), &stored);
  EXPECT_TRUE(table != copy);
  table.Insert(&equal);
  // The tables match although they hold different pointers, inserted in a different order:
  // equality goes by the comparison function.
  EXPECT_TRUE(table == copy);
  EXPECT_EQ(copy.Locate(&equal), &stored);
}

TEST(HashTab, EveryWalkMeetsEachElementOnce) {
  auto table = TableOfTypes();
  std::vector<Entry*> inserted, byElement, byPosition, byIterator;
  // A hundred types over ten hashes put ten elements behind each hash.
  for (unsigned type = 0; type < 100; ++type) {
    inserted.push_back(new Entry(type));
    table.Insert(inserted.back());
  }

  for (Entry* entry = table.Next(nullptr); entry; entry = table.Next(entry)) byElement.push_back(entry);
  // Both variables are the cursor: Next moves them on at each call, so they must keep their values
  // between calls.
  int bucket = 0, place = 0;
  while (Entry* entry = table.Next(bucket, place)) byPosition.push_back(entry);
  // The iterator runs from 1 to Size() inclusive, matching the index operator.
  for (HyxHashCodeIter i = table.CreateIterator(); i <= table.Size(); ++i) byIterator.push_back(table[i]);
  // Comparing whole vectors also requires each walk to follow the order of insertion.
  for (const auto& walked : {byElement, byPosition, byIterator}) EXPECT_EQ(walked, inserted);
  // Deletes the entries created above, so the pointers left in the vectors must not be followed
  // afterwards.
  table.ApplyDelete();
}

TEST(HashTab, TakesTheInterfacesOfOneObjectForEqualAndCanDeleteThem) {
  Model model;
  HyxCartesianPoint* const point = model.Point();
  HyxCartesianPoint* const other = model.Point();
  HyxHashTabHyxIQelUnknown table(HashKeyHyxIQelUnknown, CompareHyxIQelUnknown);
  // Allocated with new because ApplyDelete will delete it.
  HyxIQelUnknown* const stored = new OtherInterface(point->IsQelKb());
  table.Insert(stored);
  // The point and the stored interface are different pointers with the same kernel object, which
  // is what counts as equal.
  EXPECT_EQ(table.Locate(point), stored);
  EXPECT_EQ(table.Locate(other), nullptr);
  EXPECT_EQ(CompareHyxIQelUnknown(point, other), 1);

  table.Insert(new OtherInterface(other->IsQelKb()));
  table.ApplyDelete();
  EXPECT_EQ(OtherInterface::alive, 0);
  EXPECT_EQ(table.Size(), 0);

  OtherInterface withoutObject(nullptr);
  // An interface without a kernel object still gets a hash, but comparing it raises an error, and
  // so does hashing null.
  EXPECT_EQ(HashKeyHyxIQelUnknown(&withoutObject), 0xFFFFFFFF);
  EXPECT_TRUE(Caught([&] { CompareHyxIQelUnknown(point, &withoutObject); }));
  EXPECT_TRUE(Caught([] { HashKeyHyxIQelUnknown(nullptr); }));
}

TEST(SafeHashTable, HoldsOneReferenceOnEachObjectButAContainer) {
  Model model;
  HyxCartesianPoint* const point = model.Point();
  const unsigned tag = point->GetPersistentTag();
  {
    HyxQelSafeHashTable table;
    EXPECT_EQ(table.Insert(point), 1);
    EXPECT_EQ(table.Insert(point), 0);
    // Null gives -1, which differs from the 0 for an object that is already present.
    EXPECT_EQ(table.Insert(nullptr), -1);
    EXPECT_EQ(table.Insert(model.factory), 1);
    // The refused second insertion has added no reference.
    EXPECT_EQ(point->IsQelKb()->GetTrueUseCount(), 1u);
    EXPECT_EQ(model.factory->IsQelKb()->GetTrueUseCount(), 0u);
    EXPECT_EQ(table.Locate(model.Point()), 0);

    // The table's reference keeps the point alive, and the factory still finds it by its tag.
    model.factory->Remove(point);
    EXPECT_EQ(table.Locate(point), 1);
    EXPECT_EQ(table.KeyLocate(tag), model.factory->FindObjectFromTag(tag));
  }
  ASSERT_EQ(model.factory->FindObjectFromTag(tag), point);   // letting go removes nothing
  EXPECT_EQ(point->IsQelKb()->GetTrueUseCount(), 0u);
}

TEST(TupleTable, FindsTheNumberOfTheSameObjectsInTheSameOrder) {
  Model model;
  HyxIQelObject* const a = model.Point();
  HyxIQelObject* const b = model.Point();
  const auto tupleOf = [](std::initializer_list<HyxIQelObject*> objects) {
    HyxListPtrHyxIQelObject list;
    for (HyxIQelObject* object : objects) list.Append(object);
    return HyxNUpletOfHyxIQelObject(list);
  };
  HyxNUpletOfHyxIQelObject ab = tupleOf({a, b}), ba = tupleOf({b, a}), again = tupleOf({a, b});
  // The second object weighs double, so order matters: tags 1 and 2 give 5 one way round and 4 the
  // other.
  EXPECT_EQ(ab.HashKey(), a->GetPersistentTag() + 2 * b->GetPersistentTag());

  // Starting found at other shows below that a failed lookup leaves it untouched.
  double number = 3, other = 4, *found = &other;
  HyxHashTabNUpletHyxIQelObjectWithDouble table;
  EXPECT_EQ(table.Insert(&ab, &number), 1);
  EXPECT_EQ(table.Insert(&again, &other), 0);
  EXPECT_EQ(table.LocateItem(&ba, found), -1);
  EXPECT_EQ(found, &other);
  // The number is still the first one, as the refused insertion did not replace it.
  EXPECT_EQ(table.LocateItem(&again, found), 0);
  EXPECT_EQ(found, &number);

  EXPECT_EQ(table.Insert(&ba, &other), 1);
  EXPECT_EQ(table.GetItemAndAssoc(1, found), &ba);
  EXPECT_EQ(found, &other);
  // With two tuples stored the valid positions are 0 and 1, so these lie just outside.
  for (const int outside : {-1, 2}) EXPECT_EQ(table.GetItemAndAssoc(outside, found), nullptr);

  // Building a tuple around a null is allowed; looking it up is what fails.
  HyxNUpletOfHyxIQelObject withNull = tupleOf({a, nullptr});
  for (HyxNUpletOfHyxIQelObject* bad : {&withNull, static_cast<HyxNUpletOfHyxIQelObject*>(nullptr)})
    EXPECT_EQ(ErrorOf([&] { table.LocateItem(bad, found); }), "HyxFatalError");
}

}
