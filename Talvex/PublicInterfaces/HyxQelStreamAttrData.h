#pragma once
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelVirtual.h"

// The objects that an attribute links to, in order. Each entry holds a reference on its object; so do those of a copy.
class HyxQelStreamAttrData : public HyxQelVirtual {
public:
  explicit HyxQelStreamAttrData(int capacity = 1) : _objects(capacity) {}
  HyxQelStreamAttrData(const HyxQelStreamAttrData& other) : HyxQelStreamAttrData() { Set(other._objects); }
  HyxQelStreamAttrData& operator=(const HyxQelStreamAttrData&);
  ~HyxQelStreamAttrData() override;

  const HyxListPtrHyxIQelObject& Get() const { return _objects; }
  void Add(HyxIQelObject*);                   // null is ignored
  void Remove(HyxIQelObject*);                // its first entry, if any
  void Set(const HyxListPtrHyxIQelObject&);   // takes the new references before it gives back the old ones

  // How references are taken and given back in the whole process. Without a hook nothing is counted.
  typedef int (*Hook)(HyxIQelObject*);
  static int SetAddReference(Hook);   // answers 1, as the next
  static int SetReleaseReference(Hook);
  static void AddReference(HyxIQelObject*);
  static void ReleaseReference(HyxIQelObject*);

private:
  HyxListPtrHyxIQelObject _objects;
};
