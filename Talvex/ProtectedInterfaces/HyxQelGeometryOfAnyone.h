#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelHashTable.h"
#include "HyxRing.h"

class HyxIQelObject;
class HyxQelGeometryOfAnyoneHashTable;
class HyxQelGeometryOfFatAble;
class HyxQelOutput;

// A record of one object, which must outlive it. The records of an analysis stand in a table
// (HyxQelGeometryOfAnyoneHashTable). One that ends leaves its table.
class HyxQelGeometryOfAnyone {
public:
  HyxDeclareClassPool(HyxQelGeometryOfAnyone, 10, hyxqelPoolTEMP)

  explicit HyxQelGeometryOfAnyone(HyxIQelObject*);   // null raises HyxFatalError
  HyxQelGeometryOfAnyone(const HyxQelGeometryOfAnyone& other) : HyxQelGeometryOfAnyone(other._object) {}
  HyxQelGeometryOfAnyone& operator=(const HyxQelGeometryOfAnyone&) = delete;
  virtual ~HyxQelGeometryOfAnyone();

  virtual void Dump(HyxQelOutput&) const;                             // writes the name of the object and a line end
  virtual HyxQelGeometryOfFatAble* GetFatAble() { return nullptr; }   // this record, if it is of that class

  HyxIQelObject* GetObject() const { return _object; }
  unsigned char isForCell();   // whether it is the record of a cell with its geometry

  static short FatBreak(short value) { return value; }   // a place to stop at

private:
  friend HyxQelGeometryOfAnyoneHashTable;

  HyxIQelObject* _object;
  HyxQelGeometryOfAnyoneHashTable* _table = nullptr;   // the one whose ring it stands in
  HyxRingLinks<HyxQelGeometryOfAnyone> _links;
};

// Records by their objects, one for each, in the order of their insertion. It owns none of them. A loop such as
//
//   for (HyxQelGeometryOfAnyone* record : table.GetRing()) record->Dump(out);
//
// also meets the records that InsertAnyone has added, which Locate doesn't find.
class HyxQelGeometryOfAnyoneHashTable : HyxQelHashTable {
public:
  HyxDeclareClassPool(HyxQelGeometryOfAnyoneHashTable, 2, hyxqelPoolTEMP)
  using Record = HyxQelGeometryOfAnyone;
  using Ring = HyxRing<Record, &Record::_links>;

  explicit HyxQelGeometryOfAnyoneHashTable(int estimatedSize);
  HyxQelGeometryOfAnyoneHashTable(const HyxQelGeometryOfAnyoneHashTable&) = delete;
  ~HyxQelGeometryOfAnyoneHashTable() override;

  // These two answer 1, or 0 if there is a record of that object already, or none. Null raises HyxFatalError.
  int Insert(Record*);
  int Remove(Record*);
  Record* Locate(const Record*) const;   // the record of the same object, or null

  void InsertAnyone(Record*);
  void RemoveAnyone(Record*);

  const Ring& GetRing() const { return _ring; }
  int GetCount() const { return _count; }   // of the records in the ring

private:
  Ring _ring;
  int _count = 0;
};
