#pragma once
#include "HyxInlineArray.h"
#include "HyxQelClassPool.h"
#include <cstdint>
#include <memory>

class HyxIQelObject;
class HyxQelHashTable;

// Array of objects, each with an orientation from -1 to 2. Entries are equal when object and orientation both are.
// Indexes count from 0; a wrong one raises HyxQelIndexOutOfRangeError. Up to four entries need no heap.
class HyxQelArrayOfOrientedObjects {
  HyxDeclareClassPool(HyxQelArrayOfOrientedObjects, 10, hyxqelPoolTEMP)

  enum Management : unsigned { DuplicatesAuthorized = 1, NullAuthorized = 2, HoldsUseCounts = 16 };

  // Any other management bit is fatal. With a type other than 0, only objects of that geometric type are taken.
  explicit HyxQelArrayOfOrientedObjects(unsigned management = 0, unsigned type = 0);
  HyxQelArrayOfOrientedObjects(const HyxQelArrayOfOrientedObjects&);
  HyxQelArrayOfOrientedObjects& operator=(const HyxQelArrayOfOrientedObjects&);   // takes management and type too
  ~HyxQelArrayOfOrientedObjects();

  // Both answer the entry's index; where duplicates are refused and an equal entry is there, its index, and nothing
  // changes. What the array doesn't take is fatal.
  int Add(HyxIQelObject*, short orientation);
  int Modify(int index, HyxIQelObject*, short orientation);

  int Remove(HyxIQelObject*, short orientation);   // the last equal entry; its former index, -1 when absent
  HyxIQelObject* RemoveByIdx(int index);           // the object; null where use counts are held, for it may be gone
  void Clear();
  void RequireMemory(int capacity) const;   // a hint
  void PackMemory() const { _entries.Pack(); }

  int Size() const { return _entries.Size(); }
  HyxIQelObject* Get(int index, short& orientation) const;
  HyxIQelObject* operator[](int index) const;
  int operator[](HyxIQelObject*) const;                // the last index, whatever the orientation; -1 when absent
  int Find(HyxIQelObject*, short orientation) const;   // the last index; -1 when absent. A wrong orientation is fatal
  [[noreturn]] void InvalidInput() const;              // the fatal trap

  unsigned GetManagement() const { return _management; }
  unsigned GetGeometryType() const { return _type ? _type : 1; }
  short IsControllingType() const { return _type != 0; }
  short IsDuplicationAuthorized() const { return (_management & DuplicatesAuthorized) != 0; }
  short IsNullAuthorized() const { return (_management & NullAuthorized) != 0; }
  short IsAddRefReleaseManage() const { return (_management & HoldsUseCounts) != 0; }
  unsigned char SetDuplicationAuthorized(unsigned char);   // answers the former setting; the entries stay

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
  // of a long array: all its entries and some former ones, so that a new one needs no search
  std::unique_ptr<HyxQelHashTable> _seen;
};
