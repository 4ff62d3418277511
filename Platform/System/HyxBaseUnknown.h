#pragma once
#include "HyxMetaClass.h"

class HyxUnicodeString;

// Root of all counted objects and interfaces. An object is made with count 1.
//
// Adapters and extensions are objects tied to another one, the object behind. Their count and their interfaces are
// those of that object: the last release through any of them ends it, and every interface is reached from every other.
// The object owns what is tied to it and deletes it when its own classes are gone already, so their destructors don't
// touch _Impl.
class HyxBaseUnknown {
public:
  HyxBaseUnknown() = default;
  HyxBaseUnknown(const HyxBaseUnknown&) {}                             // a copy starts at 1, bound to nothing
  HyxBaseUnknown& operator=(const HyxBaseUnknown&) { return *this; }   // keeps both

  // S_OK and the interface, with one reference for the caller; else E_FAIL and null. Without `out` it only answers.
  virtual HRESULT QueryInterface(const GUID& iid, void** out);
  virtual unsigned long AddRef();    // the new count
  virtual unsigned long Release();   // the new count; the last one deletes the object, once
  virtual HyxBaseUnknown* QueryInterface(const char* interfaceName);   // the same by name; null when none
  virtual ~HyxBaseUnknown();

  virtual HyxMetaClass* GetMetaObject() const;
  virtual const char* IsA() const;   // class name; an adapter's is that of its interface
  virtual int IsAKindOf(const char* className) const;
  virtual int IsAKindOf(const GUID& id) const;
  virtual HyxBaseUnknown* GetImpl(int = 0) const;           // the object behind; itself when there is none
  virtual int IsNull() const;                               // that of the object behind; 0 without
  virtual int GetShortName(HyxUnicodeString& name) const;   // the class name; 0 = done

  // Tells all that is tied to this object, then the object: (0, 2) closed or removed, (0, 1) no longer persistent, (1,
  // 0) persistent again.
  void InvokeChangeComponentState(int from, int to, const void* context = nullptr);
  // nothing; an extension forgets what it keeps of its object on to == 2
  virtual void ChangeComponentState(int from, int to, const void* context);

  // the first thing tied to it that answers iid, no reference added; null when none
  HyxBaseUnknown* FindTie(const GUID& iid) const;

  // A new extension registered for the pair, with one reference; null when none. Loads the library declared for the
  // pair.
  static HyxBaseUnknown* QueryInterface(const char* interfaceName, const char* lateType);

  static HyxMetaClass* MetaObject();
  static const GUID& ClassId() { return MetaObject()->GetClassId(); }
  static const char* ClassName() { return "HyxBaseUnknown"; }

protected:
  // Called once, in the constructor of an adapter or extension. An embedded one lies in memory inside the object, which
  // ends it itself and answers it in its own QueryInterface.
  void Tie(HyxBaseUnknown* object, bool embedded = false);

  // derived classes may count for themselves; they leave the last use to Release, with the count at 1
  unsigned _RefCount = 1;

private:
  bool _isEnding = false;

protected:
  HyxBaseUnknown* _Impl = nullptr;   // the object behind an interface

private:
  HyxBaseUnknown* GetOwner();   // the object behind; for an adapter of an extension the one behind both

  HyxBaseUnknown* _nextTie = nullptr;   // of an object the first thing tied to it, of that the next one
};

template <class I> I* HyxQuery(const HyxBaseUnknown* object) {
  void* found = nullptr;
  if (object) const_cast<HyxBaseUnknown*>(object)->QueryInterface(I::ClassId(), &found);
  return static_cast<I*>(static_cast<HyxBaseUnknown*>(found));
}
