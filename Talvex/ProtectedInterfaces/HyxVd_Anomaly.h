#pragma once
#include "HyxKept.h"
#include "HyxListOfHyxQelObjects.h"
#include "HyxQelClassPool.h"
#include "HyxQelObject.h"
#include "HyxRawColl.h"
#include "HyxUnicodeString.h"
#include <memory>
#include <vector>

// Where an anomaly comes from. HyxVd_CheckupTables::OriginLabels has the words for reports.
enum HyxVd_Anomaly_Type {
  HyxAnomalyUnclassified = 0,
  HyxAnomalyLoaded = 1,         // on an object that comes from a file
  HyxAnomalyLeftOpen = 2,       // of an operator that is known to leave such ones, but wasn't allowed to
  HyxAnomalyLeftClosed = 3,     // never given here
  HyxAnomalyFromInput = 4,      // never given here
  HyxAnomalyInternal = 5,       // in the middle of an operation, or on a temporary model
  HyxAnomalyFromLoaded = 6,     // topology around it comes from a file
  HyxAnomalyRepeated = 7,       // known already, or copied
  HyxAnomalyAuthorized = 8,     // allowed to the operator
  HyxAnomalyUnexplained = 9,    // a real defect
  HyxAnomalyManual = 10,        // on an object that was made by hand
  HyxAnomalyOnRoot = 11,        // on an object that no other refers to, and that is no body
  HyxAnomalyNotPertinent = 12   // of an operator for which such anomalies mean nothing
};

// What is asked about the objects of an anomaly, as bits. Without further objects, what is asked of each of them holds.
enum HyxVd_Anomaly_Feature : unsigned {
  HyxMasterIsLoaded = 0x1,
  HyxObjectsAreLoaded = 0x10,
  HyxMasterIsTopology = 0x100,
  HyxObjectsAreTopology = 0x1000,
  HyxMasterIsRoot = 0x10000   // no other object refers to it
};

// A defect that may be tolerated: what it is, the object that has it, and the other objects involved. It is counted,
// and keeps the memory of its objects, which may be removed meanwhile.
class HyxVd_Anomaly {
public:
  HyxDeclareClassPool(HyxVd_Anomaly, 100, hyxqelPoolTEMP)

  // The id is the family, a dot and the name: "Mapping.GapXYZ". The values are what was measured, as texts. Null
  // objects in the array are left out. Without a master, a family or a name only the type is taken. The caller has the
  // first reference.
  static HyxVd_Anomaly* CreateAnomaly(const char* family, const char* name, HyxQelObject* master,
                                      HyxQelObject* const* objects, int objectCount,
                                      const HyxListValHyxUnicodeString& values, HyxVd_Anomaly_Type);
  static HyxVd_Anomaly* CreateAnomaly();
  HyxVd_Anomaly(const HyxVd_Anomaly&) = delete;
  HyxVd_Anomaly& operator=(const HyxVd_Anomaly&) = delete;

  // Both answer the new count. The last Release deletes the anomaly.
  unsigned short AddRef();
  unsigned short Release();

  const HyxUnicodeString& GetAnomalyID() const { return _id; }
  void SetAnomalyID(const char*);   // null is ignored
  HyxVd_Anomaly_Type GetAnomalyType() const { return _type; }
  void SetAnomalyType(HyxVd_Anomaly_Type type) { _type = type; }
  HyxQelObject* GetMasterObject() const { return _master.get(); }
  void SetMasterObject(HyxQelObject*);   // does nothing once there is one
  const std::vector<HyxKept<HyxQelObject>>& GetObjects() const { return _objects; }
  void GetListOfObjects(HyxListPtrHyxQelObject&) const;   // replaces what the list holds
  void SetListOfObjects(const HyxListPtrHyxQelObject&);   // appends them, without nulls
  const HyxListValHyxUnicodeString& GetListOfValues() const { return _values; }
  void SetListOfValues(const HyxListValHyxUnicodeString&);   // appends

  unsigned HashKey() const { return _id.ComputeHashKey(); }
  // Whether there is no object any more that has the anomaly.
  bool IsRemoved() const { return !_master || _master->IsRemoved(); }
  // Answers those of the features that hold. An anomaly without a master is fatal.
  static unsigned GetFeaturesOfAnomaly(const HyxVd_Anomaly*, unsigned asked);

  // Relations to another anomaly. Beware: each answers 0 when it holds, and 1 otherwise.

  // The same anomaly: same id, same master, same objects in any order.
  int IsEqual(const HyxVd_Anomaly&) const;
  // The same anomaly, but this one may have more objects.
  int IsEqualWithInclusion(const HyxVd_Anomaly&) const;
  enum PartialMode : short {
    OnSameKind = 0,           // same id and objects, on a master of the same kind: topology, edge curve or macro point
    OnSameKindLeftOpen = 1,   // the same, and this one is of the type HyxAnomalyLeftOpen
    OnSameMaster = 2          // same id and master
  };
  // An anomaly without a master is fatal.
  int PartiallyEqualTo(const HyxVd_Anomaly&, PartialMode) const;
  // The same kind of defect. All confusions on geometry are one kind.
  int WeaklyEqualTo(const HyxVd_Anomaly&) const;

  void Dump() const;   // on HyxQelOutput::GetOut

private:
  HyxVd_Anomaly() = default;
  ~HyxVd_Anomaly() = default;
  void AddObjects(HyxQelObject* const* objects, int count);
  bool Involves(const HyxQelObject*) const;
  bool InvolvesAllOf(const HyxVd_Anomaly&) const;
  bool InvolvesTheSameAs(const HyxVd_Anomaly&) const;

  HyxKept<HyxQelObject> _master;
  std::vector<HyxKept<HyxQelObject>> _objects;   // the others; none is null
  HyxUnicodeString _id;
  HyxVd_Anomaly_Type _type = HyxAnomalyUnclassified;
  HyxListValHyxUnicodeString _values;
  unsigned short _referenceCount = 1;
};

// Holds one reference on an anomaly, and releases it at the end of the scope.
struct HyxAnomalyReleaser {
  void operator()(HyxVd_Anomaly* anomaly) const { anomaly->Release(); }
};
typedef std::unique_ptr<HyxVd_Anomaly, HyxAnomalyReleaser> HyxKeptAnomaly;
