#pragma once
#include "HyxInlineArray.h"
#include "HyxQelClassPool.h"
#include <cstdint>
#include <memory>
#include <unordered_set>

class HyxIQelObject;
class HyxQelHashTable;

// An array of objects, each with an orientation from -1 to 2. Two entries are equal if both their objects and their
// orientations are. Indexes count from 0, and an index outside the array raises HyxQelIndexOutOfRangeError. Up to four
// entries need no heap memory.
class HyxQelArrayOfOrientedObjects {
  HyxDeclareClassPool(HyxQelArrayOfOrientedObjects, 10, hyxqelPoolTEMP)

  // The bits of `management`, which may be combined with |.
  enum Management : unsigned {
    DuplicatesAuthorized = 1,   // equal entries may stand in the array
    NullAuthorized = 2,         // an entry may have a null object
    HoldsUseCounts = 16,        // each entry holds a reference (AddRef) on its object
  };

  // A bit in `management` that is none of Management raises HyxFatalError. If `type` is not 0, the array takes only
  // objects of that HyxGeometricType.
  explicit HyxQelArrayOfOrientedObjects(unsigned management = 0, unsigned type = 0);

  // Copying and assigning take over the management and the type together with the entries.
  HyxQelArrayOfOrientedObjects(const HyxQelArrayOfOrientedObjects&);
  HyxQelArrayOfOrientedObjects& operator=(const HyxQelArrayOfOrientedObjects&);
  ~HyxQelArrayOfOrientedObjects();

  // Add appends an entry, Modify replaces one, and both answer its index. If duplicates are not authorized and an equal
  // entry is there, they change nothing and answer the index of that entry. An object or an orientation that the array
  // doesn't take raises HyxFatalError.
  int Add(HyxIQelObject*, short orientation);
  int Modify(int index, HyxIQelObject*, short orientation);

  // Removes the last equal entry. Answers the index that it had, and -1 if there is none.
  int Remove(HyxIQelObject*, short orientation);

  // Answers the object of the removed entry. An array that holds use counts answers null instead, because the object
  // may have gone with its reference.
  HyxIQelObject* RemoveByIdx(int index);

  // Removes all entries of these objects. The others keep their order.
  void RemoveObjects(const std::unordered_set<HyxIQelObject*>&);
  void Clear();

  // The capacity is only a hint of how many entries will come.
  void RequireMemory(int capacity) const;
  void PackMemory() const { _entries.Pack(); }

  int Size() const { return _entries.Size(); }
  HyxIQelObject* Get(int index, short& orientation) const;
  HyxIQelObject* operator[](int index) const;

  // Answers the last index of the object, whatever its orientation, and -1 if it isn't there.
  int operator[](HyxIQelObject*) const;

  // Answers the last index of an equal entry, and -1 if there is none. An orientation outside -1 to 2 raises
  // HyxFatalError.
  int Find(HyxIQelObject*, short orientation) const;

  // Always raises HyxFatalError.
  [[noreturn]] void InvalidInput() const;

  unsigned GetManagement() const { return _management; }
  // An array that takes objects of any type answers 1, which is HyxGeometryType.
  unsigned GetGeometryType() const { return _type ? _type : 1; }
  short IsControllingType() const { return _type != 0; }
  short IsDuplicationAuthorized() const { return (_management & DuplicatesAuthorized) != 0; }
  short IsNullAuthorized() const { return (_management & NullAuthorized) != 0; }
  short IsAddRefReleaseManage() const { return (_management & HoldsUseCounts) != 0; }

  // Answers the former setting. Duplicates that are in the array already stay there.
  unsigned char SetDuplicationAuthorized(unsigned char authorized);

private:
  typedef uintptr_t Entry;   // the object's address, with orientation + 1 in its two low bits

  bool Takes(HyxIQelObject*, short orientation) const;
  Entry At(int index) const;
  int FindLast(Entry) const;
  int FindRefusedDuplicate(Entry);
  void Hold(Entry);
  void LetGo(Entry) const;

  unsigned _management, _type;
  mutable HyxInlineArray<Entry, 4> _entries;
  // Only a long array has this table. It holds all present entries and some former ones, so an entry that is not in it
  // is known to be new without a search.
  std::unique_ptr<HyxQelHashTable> _seen;
};
