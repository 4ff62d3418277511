#pragma once
#include "HyxQelHashTable.h"
#include "HyxVd_Anomaly.h"
#include <map>
#include <set>
#include <tuple>
#include <vector>

// A set of anomalies, which holds a reference on each. An anomaly must not change while it is in a set. A position
// counts from 0, and is valid until an anomaly is removed; -1 stands for none.
class HyxQelHashTableOfAnomaly : public HyxQelHashTable {
public:
  HyxDeclareClassPool(HyxQelHashTableOfAnomaly, 10, hyxqelPoolTEMP)

  explicit HyxQelHashTableOfAnomaly(int estimatedSize);
  HyxQelHashTableOfAnomaly(const HyxQelHashTableOfAnomaly&);
  HyxQelHashTableOfAnomaly& operator=(const HyxQelHashTableOfAnomaly&) = delete;
  ~HyxQelHashTableOfAnomaly() override;

  HyxVd_Anomaly* Get(int position) const;   // null outside
  // Answers 1; 0 when an equal anomaly is there already, which stays; -1 for null.
  int Insert(HyxVd_Anomaly*);
  // Removes the equal anomaly, and answers 1; 0 when there is none; -1 for null.
  int Remove(HyxVd_Anomaly*);
  void RemoveAll();

  // The first anomaly that has the relation to the given one.
  HyxVd_Anomaly* Locate(const HyxVd_Anomaly&) const;   // the equal one, or null
  int LocateReturnPos(const HyxVd_Anomaly&) const;     // the equal one
  int LocatePartial(const HyxVd_Anomaly&, HyxVd_Anomaly::PartialMode) const;
  int LocateWeak(const HyxVd_Anomaly&) const;
  int LocateWithInclusion(const HyxVd_Anomaly&) const;

private:
  // What anomalies have in common that are one and the same on different masters: whether they were left open, the type
  // of the master, the other objects in order, and the id.
  typedef std::tuple<bool, short, std::vector<const HyxQelObject*>, HyxUnicodeString> Kind;
  typedef std::map<Kind, std::set<int>> Kinds;
  static Kind KindOf(const HyxVd_Anomaly&, bool isLeftOpen);
  void Enter(int position);   // in _kinds
  void Leave(int position);
  template <class Relation> int FindFirst(Relation) const;

  Kinds _kinds;                              // each with the positions of its anomalies
  std::vector<Kinds::iterator> _kindsUsed;   // by position
};
