#pragma once
#include "HyxIQelObject.h"
#include "HyxKept.h"
#include "HyxListOfHyxQelAttribute.h"
#include "HyxQelClassPool.h"

// Attributes that follow an object into its copy. It keeps both objects and the attributes alive. Null objects and null
// attributes are left out.
class HyxExtClonableAttributes {
public:
  HyxDeclareClassPool(HyxExtClonableAttributes, 1, hyxqelPoolTEMP)

  HyxExtClonableAttributes(HyxIQelObject* origin, HyxIQelObject* destination, const HyxListPtrHyxQelAttribute&);
  ~HyxExtClonableAttributes();
  HyxExtClonableAttributes(const HyxExtClonableAttributes&) = delete;
  HyxExtClonableAttributes& operator=(const HyxExtClonableAttributes&) = delete;

  HyxIQelObject* GetOrigin() const { return _origin.get(); }
  HyxIQelObject* GetDestination() const { return _destination.get(); }
  HyxListPtrHyxQelAttribute* GetAttributesList() { return &_attributes; }

private:
  HyxKept<HyxIQelObject> _origin, _destination;
  HyxListPtrHyxQelAttribute _attributes;
};

class HyxListPtrHyxExtClonableAttributes : public HyxListPtr<HyxExtClonableAttributes> {
public:
  using HyxListPtr::HyxListPtr;
};

// Whoever copies attributes passes itself to HyxQelAttribute::ReportClonableAttributes as one of these. This library
// never calls it.
class HyxExtClonableManager {
public:
  virtual void ReportClonableAttributes(HyxIQelObject* origin, HyxIQelObject* destination,
                                        const HyxListPtrHyxQelAttribute&) = 0;
  virtual ~HyxExtClonableManager() = default;
};
