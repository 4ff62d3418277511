#include "HyxQelnull.h"
#include "HyxVd_Anomaly.h"

namespace {

HyxVd_Anomaly& Anomaly(void* item) { return HyxRequired(static_cast<HyxVd_Anomaly*>(item)); }

// Anomalies of one id are many, so the master counts too.
unsigned HashOf(void* item) {
  const HyxVd_Anomaly& anomaly = Anomaly(item);
  return anomaly.HashKey() ^ HyxQelHashTable::HashKeyFunction(anomaly.GetMasterObject());
}

int Compare(void* a, void* b) { return Anomaly(a).IsEqual(Anomaly(b)); }

}

template <class Relation> int HyxQelHashTableOfAnomaly::FindFirst(Relation holds) const {
  for (int i = 0; i < Size(); ++i)
    if (holds(*Get(i))) return i;
  return -1;
}

HyxQelHashTableOfAnomaly::HyxQelHashTableOfAnomaly(int estimatedSize)
    : HyxQelHashTable(HashOf, Compare, estimatedSize) {}

HyxQelHashTableOfAnomaly::HyxQelHashTableOfAnomaly(const HyxQelHashTableOfAnomaly& other) : HyxQelHashTable(other) {
  for (int i = 0; i < Size(); ++i) Get(i)->AddRef();
}

HyxQelHashTableOfAnomaly::~HyxQelHashTableOfAnomaly() { RemoveAll(); }

HyxVd_Anomaly* HyxQelHashTableOfAnomaly::Get(int position) const {
  return static_cast<HyxVd_Anomaly*>(HyxQelHashTable::Get(position));
}

int HyxQelHashTableOfAnomaly::Insert(HyxVd_Anomaly* anomaly) {
  const int inserted = HyxQelHashTable::Insert(anomaly);
  if (inserted == 1) anomaly->AddRef();
  return inserted;
}

int HyxQelHashTableOfAnomaly::Remove(HyxVd_Anomaly* anomaly) {
  if (!anomaly) return -1;
  const HyxKeptAnomaly stored(Locate(*anomaly));   // takes over the reference of the set
  return stored ? HyxQelHashTable::Remove(stored.get()) : 0;
}

void HyxQelHashTableOfAnomaly::RemoveAll() {
  for (int i = 0; i < Size(); ++i) Get(i)->Release();
  HyxQelHashTable::RemoveAll();
}

HyxVd_Anomaly* HyxQelHashTableOfAnomaly::Locate(const HyxVd_Anomaly& anomaly) const {
  return Get(LocateReturnPos(anomaly));
}

int HyxQelHashTableOfAnomaly::LocateReturnPos(const HyxVd_Anomaly& anomaly) const {
  return Find(const_cast<HyxVd_Anomaly*>(&anomaly));
}

int HyxQelHashTableOfAnomaly::LocatePartial(const HyxVd_Anomaly& anomaly, HyxVd_Anomaly::PartialMode mode) const {
  return FindFirst([&](const HyxVd_Anomaly& stored) { return stored.PartiallyEqualTo(anomaly, mode) == 0; });
}

int HyxQelHashTableOfAnomaly::LocateWeak(const HyxVd_Anomaly& anomaly) const {
  return FindFirst([&](const HyxVd_Anomaly& stored) { return stored.WeaklyEqualTo(anomaly) == 0; });
}

int HyxQelHashTableOfAnomaly::LocateWithInclusion(const HyxVd_Anomaly& anomaly) const {
  return FindFirst([&](const HyxVd_Anomaly& stored) { return stored.IsEqualWithInclusion(anomaly) == 0; });
}
