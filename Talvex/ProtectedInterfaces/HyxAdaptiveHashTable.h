#pragma once
#include "HyxQelHashTable.h"
#include "KeyBucketMap.h"

// Set of pointers, which are not owned; null is never in it. Its comparison answers 0 = EQUAL; by default addresses are
// compared.
class HyxAdaptiveHashTable : public KeyBucketArray<void*> {
public:
  explicit HyxAdaptiveHashTable(int minimumSize = 0, HyxHashFct hash = HyxQelHashTableBase::HashKeyFunction,
                                HyxCompareFct compare = HyxQelHashTableBase::CompareFunction)
      : KeyBucketArray(minimumSize), _hash(std::move(hash)), _compare(std::move(compare)) {}

  int Insert(void* element);   // 1; 0 when it is null or an equal one is there
  int LocateOrInsertReturnPos(void* element, unsigned char* inserted = nullptr);   // -1 for null
  int Remove(void* element, void** removed = nullptr);                             // 1; 0 when absent

  int LocateReturnPos(void* element) const;   // -1 when absent
  int LocateItem(void* element) const { return LocateReturnPos(element); }
  unsigned char Contains(void* element) const { return LocateReturnPos(element) >= 0; }
  unsigned char Contain(void* element) const { return Contains(element); }
  unsigned char IsInside(void* element) const { return Contains(element); }

  // These answer the ADDRESS of the stored pointer, a void** that holds until the next insertion or removal; null
  // without one.
  void* Locate(void* element) const { return Slot(LocateReturnPos(element)); }
  void* LocateOrInsert(void* element) { return Slot(LocateOrInsertReturnPos(element)); }

  void* Get(int position) const { return At(position); }   // from 0; null outside
  void* GetItem(int position) const { return At(position); }
  void* operator[](int position) const { return position > 0 ? At(position - 1) : nullptr; }   // from 1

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
