/*
 * Keeps a set of anomalies without equal ones and holds a reference on each. The base table finds
 * equal anomalies and gives each a position. Beside it, _kinds groups positions by what partial
 * comparison looks at, and _kindsUsed remembers the group of each position. Insert, Remove and
 * RemoveAll must change all three together, or LocatePartial would answer wrong positions.
 */
#include "HyxQelHashTableOfAnomaly.h"
#include "HyxQelnull.h"
#include <algorithm>

namespace {

HyxVd_Anomaly& Anomaly(void* item) { return HyxRequired(static_cast<HyxVd_Anomaly*>(item)); }

// Anomalies of one id are many, so the master counts too.
unsigned HashOf(void* item) {
  const HyxVd_Anomaly& anomaly = Anomaly(item);
  return anomaly.HashKey() ^ HyxQelHashTable::HashKeyFunction(anomaly.GetMasterObject());
}

// Answers 0 for equal anomalies, as IsEqual does.
int Compare(void* a, void* b) { return Anomaly(a).IsEqual(Anomaly(b)); }

}

HyxQelHashTableOfAnomaly::HyxQelHashTableOfAnomaly(int estimatedSize)
    : HyxQelHashTable(HashOf, Compare, estimatedSize) {}

// The anomalies are shared, not copied, and inserted in order of position.
HyxQelHashTableOfAnomaly::HyxQelHashTableOfAnomaly(const HyxQelHashTableOfAnomaly& other)
    : HyxQelHashTableOfAnomaly(other.Size()) {
  for (int i = 0; i < other.Size(); ++i) Insert(other.Get(i));
}

HyxQelHashTableOfAnomaly::~HyxQelHashTableOfAnomaly() { RemoveAll(); }

HyxVd_Anomaly* HyxQelHashTableOfAnomaly::Get(int position) const {
  return static_cast<HyxVd_Anomaly*>(HyxQelHashTable::Get(position));
}

int HyxQelHashTableOfAnomaly::Insert(HyxVd_Anomaly* anomaly) {
  const int inserted = HyxQelHashTable::Insert(anomaly);
  // Only 1 stands for a new entry. For any other answer no reference is taken and the groups stay
  // as they are.
  if (inserted != 1) return inserted;
  anomaly->AddRef();
  Enter(Size() - 1);
  return inserted;
}

int HyxQelHashTableOfAnomaly::Remove(HyxVd_Anomaly* anomaly) {
  if (!anomaly) return -1;
  // The given anomaly may be merely equal to the stored one, and it is the stored one whose
  // reference is given up.
  const int position = LocateReturnPos(*anomaly);
  if (position < 0) return 0;
  const HyxKeptAnomaly stored(Get(position));   // takes over the reference of the set
  // The last anomaly moves into the gap.
  const int last = Size() - 1;
  // Both groups are left while _kindsUsed still has the old positions. Removing position 1 of 5
  // takes out 1 and 4; the anomaly from 4 then enters again at 1.
  Leave(position);
  if (position != last) Leave(last);
  HyxQelHashTable::Remove(stored.get());
  _kindsUsed.pop_back();
  if (position != last) Enter(position);
  return 1;
}

void HyxQelHashTableOfAnomaly::RemoveAll() {
  // The references must go before the base table forgets the pointers.
  for (int i = 0; i < Size(); ++i) Get(i)->Release();
  HyxQelHashTable::RemoveAll();
  _kinds.clear();
  _kindsUsed.clear();
}

HyxQelHashTableOfAnomaly::Kind HyxQelHashTableOfAnomaly::KindOf(const HyxVd_Anomaly& anomaly, bool isLeftOpen) {
  std::vector<const HyxQelObject*> objects;
  for (const auto& object : anomaly.GetObjects()) objects.push_back(object.get());
  // Sorting makes the order of the objects irrelevant, in line with InvolvesTheSameAs.
  std::sort(objects.begin(), objects.end());
  const HyxQelObject* const master = anomaly.GetMasterObject();
  return {isLeftOpen, master ? master->GetType() : short(0), std::move(objects), anomaly.GetAnomalyID()};
}

// The kind is worked out only here, so what it is made of should not change while the anomaly is
// in the set.
void HyxQelHashTableOfAnomaly::Enter(int position) {
  const HyxVd_Anomaly& anomaly = *Get(position);
  const Kinds::iterator kind =
      _kinds.try_emplace(KindOf(anomaly, anomaly.GetAnomalyType() == HyxAnomalyLeftOpen)).first;
  kind->second.insert(position);
  // A new anomaly extends the list; one moved into a gap replaces the entry there.
  if (position == int(_kindsUsed.size())) _kindsUsed.push_back(kind);
  else _kindsUsed[position] = kind;
}

void HyxQelHashTableOfAnomaly::Leave(int position) {
  const Kinds::iterator kind = _kindsUsed[position];
  kind->second.erase(position);
  // Empty groups are dropped, so LocatePartial can take the first position of any group it finds.
  if (kind->second.empty()) _kinds.erase(kind);
}

template <class Relation> int HyxQelHashTableOfAnomaly::FindFirst(Relation holds) const {
  for (int i = 0; i < Size(); ++i)
    if (holds(*Get(i))) return i;
  return -1;
}

HyxVd_Anomaly* HyxQelHashTableOfAnomaly::Locate(const HyxVd_Anomaly& anomaly) const {
  return Get(LocateReturnPos(anomaly));
}

int HyxQelHashTableOfAnomaly::LocateReturnPos(const HyxVd_Anomaly& anomaly) const {
  return Find(const_cast<HyxVd_Anomaly*>(&anomaly));
}

int HyxQelHashTableOfAnomaly::LocatePartial(const HyxVd_Anomaly& anomaly, HyxVd_Anomaly::PartialMode mode) const {
  const auto holds = [&](const HyxVd_Anomaly& stored) { return stored.PartiallyEqualTo(anomaly, mode) == 0; };
  // Equal masters and ids do not imply equal objects, so the groups are of no help and all
  // anomalies are compared.
  if (mode == HyxVd_Anomaly::OnSameMaster) return FindFirst(holds);
  int first = Size();
  // Both groups are tried, and the smaller position wins: 7 and 3 give 3. In the mode for left
  // open ones, the comparison itself rejects the other group.
  for (const bool isLeftOpen : {true, false}) {
    const auto kind = _kinds.find(KindOf(anomaly, isLeftOpen));
    if (kind == _kinds.end()) continue;
    const int candidate = *kind->second.begin();   // stands for all, since they are alike
    if (holds(*Get(candidate))) first = std::min(first, candidate);
  }
  return first < Size() ? first : -1;
}

int HyxQelHashTableOfAnomaly::LocateWeak(const HyxVd_Anomaly& anomaly) const {
  return FindFirst([&](const HyxVd_Anomaly& stored) { return stored.WeaklyEqualTo(anomaly) == 0; });
}

// The stored anomaly must include the objects of the given one, not the other way round.
int HyxQelHashTableOfAnomaly::LocateWithInclusion(const HyxVd_Anomaly& anomaly) const {
  return FindFirst([&](const HyxVd_Anomaly& stored) { return stored.IsEqualWithInclusion(anomaly) == 0; });
}
