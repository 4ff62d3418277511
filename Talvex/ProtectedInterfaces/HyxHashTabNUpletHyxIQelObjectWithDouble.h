#pragma once
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelClassPool.h"
#include "HyxQelHashTable.h"

// A tuple of objects, in order. It holds no references on them. A null object among them is fatal for HashKey and
// IsEqual.
class HyxNUpletOfHyxIQelObject {
  HyxDeclareClassPool(HyxNUpletOfHyxIQelObject, 5, hyxqelPoolTEMP)

  explicit HyxNUpletOfHyxIQelObject(const HyxListPtrHyxIQelObject& objects) : _objects(objects) {}
  virtual ~HyxNUpletOfHyxIQelObject() = default;

  // Positions count from 1, and one outside the tuple is fatal.
  HyxIQelObject* Get(int pos) const { return _objects[pos]; }

  // Answers the sum of the objects' tags, each multiplied by its position.
  unsigned HashKey() const;
  // Answers 0 when both hold the same objects in the same order, and 1 otherwise.
  int IsEqual(const HyxNUpletOfHyxIQelObject&) const;

private:
  HyxListPtrHyxIQelObject _objects;
};

// Maps tuples of objects to numbers. It owns neither, so both must outlive their stay. Null is fatal for both.
class HyxHashTabNUpletHyxIQelObjectWithDouble : public HyxQelHashTableWithAssoc {
  HyxDeclareClassPool(HyxHashTabNUpletHyxIQelObjectWithDouble, 5, hyxqelPoolTEMP)

  explicit HyxHashTabNUpletHyxIQelObjectWithDouble(int size = 0);

  // Answers 1. It answers 0 when an equal tuple is there already, which keeps its number.
  int Insert(HyxNUpletOfHyxIQelObject*, double* number);
  // Answers the position of the equal tuple, from 0, and gives its number. Without one it answers -1 and leaves
  // `number` alone.
  int LocateItem(HyxNUpletOfHyxIQelObject*, double*& number) const;
  // Answers the tuple at a position, and gives its number. Tuples stand in the order of their insertion, from 0.
  // Outside it answers null, and gives null.
  HyxNUpletOfHyxIQelObject* GetItemAndAssoc(int pos, double*& number) const;
};
