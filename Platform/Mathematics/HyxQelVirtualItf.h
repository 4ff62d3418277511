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

  // The description of that interface for objects of this one's class; null when there is none.
  static const HyxQelItfMetaClass* Find(const GUID&, const HyxQelVirtual& object);

  // Both make an interface with one reference, and answer null when it can't be made. MakeRootItf starts a group around
  // the object; MakeLinkedItf adds to the group of the interface given.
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

  // Answers S_OK and gives the group's interface of that id, which is made when it is missing, with one reference for
  // the caller. When there is no such interface it answers E_FAIL and gives null.
  HRESULT QueryInterface(const GUID&, void** out);
  // The destructor of `self` calls it to leave the group. Answers the object that `self` has to delete, or null.
  HyxQelVirtual* Remove(HyxQelVirtualItf* self);
  HyxQelVirtual* GetObject() const { return _object; }

private:
  HyxQelVirtual* _object;
  HyxQelItfDestrBehavior _behavior;
  HyxQelVirtualItf* _self;
  HyxQelItfInternalData* _next;   // the group is a ring
};

// The descriptions of the two root interfaces, which those of all others have as their base.
struct HyxIQelVirtualImpl {
  static const HyxQelItfMetaClass& HyxIQelVirtual_MetaClass();
};
struct HyxIPrtVirtualImpl {
  static const HyxQelItfMetaClass& HyxIPrtVirtual_MetaClass();
};
