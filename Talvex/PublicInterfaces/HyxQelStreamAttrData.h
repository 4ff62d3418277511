#pragma once
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelVirtual.h"

// The objects that an attribute links to, in order. Each entry holds an internal reference on its object. A copy takes
// references of its own.
class HyxQelStreamAttrData : public HyxQelVirtual {
public:
  explicit HyxQelStreamAttrData(int capacity = 1) : _objects(capacity) {}
  HyxQelStreamAttrData(const HyxQelStreamAttrData& other) : HyxQelStreamAttrData() { Set(other._objects); }
  HyxQelStreamAttrData& operator=(const HyxQelStreamAttrData&);
  ~HyxQelStreamAttrData() override;

  const HyxListPtrHyxIQelObject& Get() const { return _objects; }

  // Appends the object; null is ignored.
  void Add(HyxIQelObject*);

  // Removes the first entry of the object, if there is one.
  void Remove(HyxIQelObject*);

  // Replaces all entries. It takes the new references before it gives back the old ones, so an object that is in both
  // lists stays alive.
  void Set(const HyxListPtrHyxIQelObject&);

  // AddReference and ReleaseReference take and give back a reference by calling a hook, and do nothing without one. The
  // two hooks serve the whole process, and the library installs them when it is loaded. Both setters always answer 1.
  typedef int (*Hook)(HyxIQelObject*);
  static int SetAddReference(Hook);
  static int SetReleaseReference(Hook);
  static void AddReference(HyxIQelObject*);
  static void ReleaseReference(HyxIQelObject*);

private:
  HyxListPtrHyxIQelObject _objects;
};
