#pragma once
#include "HyxMetaClass.h"

class HyxUnicodeString;

// The states that ChangeComponentState tells of.
enum HyxComponentState {
  HyxComponentAlive = 0,
  HyxComponentNotPersistent = 1,   // still there, but no longer persistent
  HyxComponentRemoved = 2          // removed, or closed
};

// The root of all counted objects and interfaces. A new object has one reference, which belongs to its creator. Whoever
// keeps it calls AddRef, and Release when done; the last Release deletes it. HyxKept (HyxKept.h) does this for a scope.
// The count is not atomic: two threads must not call AddRef or Release on one object at the same time.
//
// Adapters and extensions are objects that are tied to another one, "the object behind". They share its count and its
// interfaces: the last Release through any of them ends the object, and each interface can be reached from every other.
// The object owns what is tied to it, and deletes it when its own derived classes are gone already. So the destructor
// of an adapter or extension must not use _Impl.
class HyxBaseUnknown {
public:
  HyxBaseUnknown() = default;
  // A copy has one reference and is tied to nothing. Assignment changes neither the count nor the ties.
  HyxBaseUnknown(const HyxBaseUnknown&) {}
  HyxBaseUnknown& operator=(const HyxBaseUnknown&) { return *this; }

  // Answers S_OK and puts the interface `iid` into `out`, with one reference that the caller releases. When the object
  // has no such interface it answers E_FAIL and puts null. With a null `out` it only answers, and adds no reference.
  // HyxQuery, at the end of this file, is the typed way to call it.
  virtual HRESULT QueryInterface(const GUID& iid, void** out);
  // AddRef and Release answer the new count. The Release that brings it to 0 deletes the object.
  virtual unsigned long AddRef();
  virtual unsigned long Release();
  // Answers the interface of that name, with one reference that the caller releases; null when the object has none.
  virtual HyxBaseUnknown* QueryInterface(const char* interfaceName);
  virtual ~HyxBaseUnknown();

  virtual HyxMetaClass* GetMetaObject() const;
  // The name of the object's class. An adapter answers the name of its interface.
  virtual const char* IsA() const;
  // Both answer 1 when the object is of that class or of one derived from it, else 0.
  virtual int IsAKindOf(const char* className) const;
  virtual int IsAKindOf(const GUID& id) const;
  // The object behind an adapter or extension; any other object answers itself. No reference is added, and only a
  // factory uses the argument.
  virtual HyxBaseUnknown* GetImpl(int = 0) const;
  // Answers 1 for an object that has been removed or closed and only lives on through its references. An adapter or
  // extension asks the object behind it; a class that doesn't override it always answers 0.
  virtual int IsNull() const;
  // Puts the name of the object's class into `name`, and answers 0.
  virtual int GetShortName(HyxUnicodeString& name) const;

  // Calls ChangeComponentState on everything that is tied to this object, and then on the object itself. `from` and
  // `to` are values of HyxComponentState; `context` is passed on as it is.
  void InvokeChangeComponentState(int from, int to, const void* context = nullptr);
  // Does nothing here. An extension overrides it to forget what it keeps of its object when `to` is
  // HyxComponentRemoved.
  virtual void ChangeComponentState(int from, int to, const void* context);

  // The first adapter or extension tied to this object that offers the interface `iid`; null when there is none. No
  // reference is added.
  HyxBaseUnknown* FindTie(const GUID& iid) const;

  // Makes the extension that offers an interface for a late type, which is a name that has no class of its own. It
  // loads the library declared for the two names if it has to. The caller releases the result, which is null when no
  // such extension is registered.
  static HyxBaseUnknown* QueryInterface(const char* interfaceName, const char* lateType);

  static HyxMetaClass* MetaObject();
  static const GUID& ClassId() { return MetaObject()->GetClassId(); }
  static const char* ClassName() { return "HyxBaseUnknown"; }

protected:
  // Ties this adapter or extension to `object`; its constructor calls it once. An embedded one lies in memory inside
  // the object, which destroys it and hands it out in a QueryInterface of its own.
  void Tie(HyxBaseUnknown* object, bool embedded = false);

  // A derived class may change the count itself, but leaves the last reference to Release, with the count at 1.
  unsigned _RefCount = 1;

private:
  bool _isEnding = false;

protected:
  HyxBaseUnknown* _Impl = nullptr;   // the object behind an interface

private:
  // The last in the chain of objects behind this one: for an adapter of an extension, the object behind both.
  HyxBaseUnknown* GetOwner();

  // In an object, the first thing tied to it. In a thing that is tied, the next one tied to the same object.
  HyxBaseUnknown* _nextTie = nullptr;
};

// The interface I of `object`, with one reference that the caller releases. It is null when the object has no such
// interface, or is null itself.
template <class I> I* HyxQuery(const HyxBaseUnknown* object) {
  void* found = nullptr;
  if (object) const_cast<HyxBaseUnknown*>(object)->QueryInterface(I::ClassId(), &found);
  return static_cast<I*>(static_cast<HyxBaseUnknown*>(found));
}
