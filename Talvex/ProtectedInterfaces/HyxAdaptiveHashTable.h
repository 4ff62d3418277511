#pragma once
#include "HyxQelHashTable.h"
#include "KeyBucketMap.h"

// A set of pointers, which it doesn't own. Null is never in it. Its comparison answers 0 for EQUAL elements; by default
// it compares addresses.
class HyxAdaptiveHashTable : public KeyBucketArray<void*> {
public:
  explicit HyxAdaptiveHashTable(int minimumSize = 0, HyxHashFct hash = HyxQelHashTableBase::HashKeyFunction,
                                HyxCompareFct compare = HyxQelHashTableBase::CompareFunction)
      : KeyBucketArray(minimumSize), _hash(std::move(hash)), _compare(std::move(compare)) {}

  // Answers 1 if it has added the element, and 0 if the element is null or an equal one is there.
  int Insert(void* element);

  // Answers the position, from 0, of the equal element, and inserts this one if there is none. For null it answers -1.
  int LocateOrInsertReturnPos(void* element, unsigned char* inserted = nullptr);

  // Removes the equal element, and puts it in `*removed` if that is given. Answers 1, or 0 if there is none.
  int Remove(void* element, void** removed = nullptr);

  // LocateReturnPos and LocateItem answer the position, from 0, of the equal element, and -1 if there is none.
  int LocateReturnPos(void* element) const;
  int LocateItem(void* element) const { return LocateReturnPos(element); }
  unsigned char Contains(void* element) const { return LocateReturnPos(element) >= 0; }
  unsigned char Contain(void* element) const { return Contains(element); }
  unsigned char IsInside(void* element) const { return Contains(element); }

  // Locate and LocateOrInsert don't answer the stored pointer but its ADDRESS: a void** that is valid until the next
  // insertion or removal. They answer null if there is no such element.
  void* Locate(void* element) const { return Slot(LocateReturnPos(element)); }
  void* LocateOrInsert(void* element) { return Slot(LocateOrInsertReturnPos(element)); }

  // Get and GetItem count from 0, but operator[] counts from 1. Outside the table all three answer null.
  void* Get(int position) const { return At(position); }
  void* GetItem(int position) const { return At(position); }
  void* operator[](int position) const { return position > 0 ? At(position - 1) : nullptr; }

protected:
  unsigned char AreInternalAndExternalElementEquivalent(void* stored, void* searched) const {
    return _compare(stored, searched) == 0;
  }

private:
  int Find(void* element, HashQuery&) const;
  void* Slot(int position) const { return position < 0 ? nullptr : const_cast<void**>(&_elements[position]); }

  HyxHashFct _hash;
  HyxCompareFct _compare;
};
