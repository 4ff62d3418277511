#pragma once
#include "HyxGuid.h"

class HyxQelItfInternalData;
class HyxQelItfMetaClass;
class HyxQelVirtual;
class HyxQelVirtualMetaClass;

// Light interface over a working object. Several of them, each with a count of its own, form a group around one object.
class HyxQelVirtualItf {
public:
  virtual HRESULT QueryInterface(const GUID&, void** out) = 0;
  virtual unsigned AddRef() = 0;
  virtual unsigned Release() = 0;   // the last one deletes this interface
  virtual const HyxQelItfMetaClass& GetItfMetaClass() const = 0;
  virtual ~HyxQelVirtualItf() = default;
  virtual HyxQelItfInternalData& GetInternalData() = 0;
};
class HyxIQelVirtual : public HyxQelVirtualItf {};   // base of public interfaces
class HyxIPrtVirtual : public HyxQelVirtualItf {};   // base of protected interfaces

// What becomes of the object with the last interface of its group.
enum HyxQelItfDestrBehavior { HyxQelItfKeepObject = 0, HyxQelItfDeleteObject = 1 };

// Description of an interface: one for each, registered as long as it exists.
class HyxQelItfMetaClass {
public:
  typedef HyxQelVirtualItf* (*RootMaker)(HyxQelVirtual&, HyxQelItfDestrBehavior);
  typedef HyxQelVirtualItf* (*LinkedMaker)(HyxQelVirtualItf&);

  HyxQelItfMetaClass(const GUID&, const HyxQelItfMetaClass& base, const HyxQelVirtualMetaClass& objectClass, RootMaker,
                     LinkedMaker);
  HyxQelItfMetaClass(const HyxQelItfMetaClass&) = delete;
  HyxQelItfMetaClass& operator=(const HyxQelItfMetaClass&) = delete;
  ~HyxQelItfMetaClass();

  int IsAKindOf(const GUID&) const;   // that interface itself, or one derived from it

  // null when none, or when the object is of another class
  static const HyxQelItfMetaClass* Find(const GUID&, const HyxQelVirtual& object);

  // A new interface with one reference, the first of its group or one more; null when it can't be made.
  HyxQelVirtualItf* MakeRootItf(HyxQelVirtual&, HyxQelItfDestrBehavior) const;
  HyxQelVirtualItf* MakeLinkedItf(HyxQelVirtualItf&) const;

private:
  const GUID _id;
  const HyxQelItfMetaClass& _base;   // itself for the two roots
  const HyxQelVirtualMetaClass& _objectClass;
  const RootMaker _makeRoot;
  const LinkedMaker _makeLinked;
};

// Member of every interface class: its place in the group.
class HyxQelItfInternalData {
public:
  HyxQelItfInternalData(HyxQelVirtual& object, HyxQelItfDestrBehavior, HyxQelVirtualItf* self);   // starts a group
  HyxQelItfInternalData(HyxQelVirtualItf& other, HyxQelVirtualItf* self);                         // joins the other's
  HyxQelItfInternalData(const HyxQelItfInternalData&) = delete;
  HyxQelItfInternalData& operator=(const HyxQelItfInternalData&) = delete;

  // S_OK and one reference: the interface of that id in the group, made when missing. Else E_FAIL and null.
  HRESULT QueryInterface(const GUID&, void** out);
  HyxQelVirtual* Remove(HyxQelVirtualItf* self);   // called by self's destructor; the object it has to delete, or null
  HyxQelVirtual* GetObject() const { return _object; }

private:
  HyxQelVirtual* _object;
  HyxQelItfDestrBehavior _behavior;
  HyxQelVirtualItf* _self;
  HyxQelItfInternalData* _next;   // the group is a ring
};

// The two bases to construct upon.
struct HyxIQelVirtualImpl {
  static const HyxQelItfMetaClass& HyxIQelVirtual_MetaClass();
};
struct HyxIPrtVirtualImpl {
  static const HyxQelItfMetaClass& HyxIPrtVirtual_MetaClass();
};
