/*
 * Associates tuples of objects with numbers, as a typed layer over a table of untyped pointers.
 * Tuples are found by content, through HashKey and IsEqual, not by their address.
 */
#include "HyxHashTabNUpletHyxIQelObjectWithDouble.h"
#include "HyxIQelObject.h"
#include "HyxQelnull.h"

namespace {

HyxNUpletOfHyxIQelObject& Tuple(void* item) { return *static_cast<HyxNUpletOfHyxIQelObject*>(item); }

unsigned HashTuple(void* item) { return Tuple(item).HashKey(); }
int CompareTuples(void* a, void* b) { return Tuple(a).IsEqual(Tuple(b)); }

}

unsigned HyxNUpletOfHyxIQelObject::HashKey() const {
  unsigned key = 0, pos = 0;
  // The weight makes the order count: tags 5 and 7 give 5 + 14 = 19, while 7 and 5 give 17.
  for (HyxIQelObject* object : _objects) key += ++pos * HyxRequired(object).GetPersistentTag();
  return key;
}

// Answers 0 for equal tuples, as the table's comparison expects, and nonzero otherwise.
int HyxNUpletOfHyxIQelObject::IsEqual(const HyxNUpletOfHyxIQelObject& other) const {
  for (const auto* tuple : {this, &other})
    if (tuple->_objects.Locate(nullptr)) HyxQelnull();
  return !(_objects == other._objects);
}

HyxHashTabNUpletHyxIQelObjectWithDouble::HyxHashTabNUpletHyxIQelObjectWithDouble(int size)
    : HyxQelHashTableWithAssoc(HashTuple, CompareTuples, size) {}

int HyxHashTabNUpletHyxIQelObjectWithDouble::Insert(HyxNUpletOfHyxIQelObject* tuple, double* number) {
  return HyxQelHashTableWithAssoc::Insert(&HyxRequired(tuple), &HyxRequired(number));
}

int HyxHashTabNUpletHyxIQelObjectWithDouble::LocateItem(HyxNUpletOfHyxIQelObject* tuple, double*& number) const {
  // Starts from the caller's pointer, so that it is kept if the search leaves found alone.
  void* found = number;
  const int pos = HyxQelHashTableWithAssoc::LocateItem(&HyxRequired(tuple), found);
  number = static_cast<double*>(found);
  return pos;
}

HyxNUpletOfHyxIQelObject* HyxHashTabNUpletHyxIQelObjectWithDouble::GetItemAndAssoc(int pos, double*& number) const {
  number = static_cast<double*>(GetAssoc(pos));
  return static_cast<HyxNUpletOfHyxIQelObject*>(Get(pos));
}
