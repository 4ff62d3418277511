/*
 * Ties records about objects to a table that finds them by object and also keeps them in a ring.
 * Insert puts a record in both, InsertAnyone in the ring only, so the ring can hold a further
 * record of an object that the hash part already knows. Record and table each undo the tie when
 * they end, whichever goes first.
 */
#include "HyxQelGeometryOfAnyone.h"
#include "HyxGeometricType.h"
#include "HyxIQelObject.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxQelnull.h"

HyxQelGeometryOfAnyone::HyxQelGeometryOfAnyone(HyxIQelObject* object) : _object(&HyxRequired(object)) {}

HyxQelGeometryOfAnyone::~HyxQelGeometryOfAnyone() {
  if (!_table) return;
  // Locate compares the objects, not the records, so it may find another record of the same
  // object. That one must stay in the hash part when this one, which is only in the ring, goes.
  if (_table->Locate(this) == this) _table->Remove(this);
  else _table->RemoveAnyone(this);
}

void HyxQelGeometryOfAnyone::Dump(HyxQelOutput& out) const { HyxQelName(_object, out) << "\n"; }

unsigned char HyxQelGeometryOfAnyone::isForCell() { return _object->IsATypeOf(HyxCellType) && GetFatAble(); }

HyxQelGeometryOfAnyoneHashTable::HyxQelGeometryOfAnyoneHashTable(int estimatedSize)
    : HyxQelHashTable(
          [](void* record) { return static_cast<Record*>(record)->_object->GetPersistentTag(); },
          [](void* a, void* b) { return int(static_cast<Record*>(a)->_object != static_cast<Record*>(b)->_object); },
          estimatedSize) {}

// The records aren't deleted. Their _table becomes null, so their own destructors don't turn to
// this table later.
HyxQelGeometryOfAnyoneHashTable::~HyxQelGeometryOfAnyoneHashTable() {
  while (Record* const record = _ring.First()) RemoveAnyone(record);
}

int HyxQelGeometryOfAnyoneHashTable::Insert(Record* record) {
  const int isNew = HyxQelHashTable::Insert(&HyxRequired(record));
  if (isNew) InsertAnyone(record);
  return isNew;
}

int HyxQelGeometryOfAnyoneHashTable::Remove(Record* record) {
  const int wasThere = HyxQelHashTable::Remove(&HyxRequired(record));
  if (wasThere) RemoveAnyone(record);
  return wasThere;
}

HyxQelGeometryOfAnyone* HyxQelGeometryOfAnyoneHashTable::Locate(const Record* record) const {
  return static_cast<Record*>(HyxQelHashTable::Locate(const_cast<Record*>(record)));
}

void HyxQelGeometryOfAnyoneHashTable::InsertAnyone(Record* record) {
  if (!record || record->_table) return;
  _ring.Append(record);
  record->_table = this;
  ++_count;
}

void HyxQelGeometryOfAnyoneHashTable::RemoveAnyone(Record* record) {
  if (!record || record->_table != this) return;
  _ring.Remove(record);
  record->_table = nullptr;
  --_count;
}
