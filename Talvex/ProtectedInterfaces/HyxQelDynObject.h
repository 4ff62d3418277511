#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelUnknown.h"
#include <cstdint>
#include <memory>

class HyxIQelUnknown;
class HyxListPtrHyxQelAttribute;
class HyxQelDynObject;
class HyxQelFusion;
class HyxQelNickName;
class HyxQelOutput;

// Holds the extensions and the nickname of one object.
class HyxQelObjectOwner : public HyxQelOwner {
  HyxDeclareClassPool(HyxQelObjectOwner, 40, hyxqelPoolGEOM)

  explicit HyxQelObjectOwner(HyxQelDynObject* data) : _data(data) {}

  HyxIQelUnknown* GetInterface() const;      // of the object; null when there is none
  unsigned char ReleaseByMeta(void* meta);   // releases the extension of that key; 0 when there is none

  void* GetMeta() override { return _GetMeta(); }
  static void* _GetMeta();   // the key that all object owners share

  HyxQelNickName* _NickName = nullptr;   // not counted

private:
  friend HyxQelDynObject;

  HyxQelDynObject* _data;
};

// What few objects need. An object makes it with the first such item and frees it with the last.
class HyxQelDynObject {
  HyxDeclareClassPool(HyxQelDynObject, 40, hyxqelPoolGEOM)

  explicit HyxQelDynObject(HyxQelFusion* object);
  virtual ~HyxQelDynObject();   // attributes that are left aren't released

  virtual void Clear();        // releases the attributes, then the owner
  void ClearAllAttributes();   // the last one first. Their ends may free this record

  virtual size_t GetDynamicMemoryBytes() const;   // of the attributes
  virtual size_t GetStaticMemoryBytes() const { return sizeof(HyxQelDynObject); }
  virtual void Dump(HyxQelOutput&) const;   // the nickname

  HyxQelObjectOwner* GetOwner(unsigned char create = 0);   // null when there is none and none is asked for
  HyxQelNickName* GetNickName() const { return _owner ? _owner->_NickName : nullptr; }
  bool HoldsSomething() const;   // beside the counts, of which the object's flags tell

  HyxQelFusion* const _Object;
  std::unique_ptr<HyxListPtrHyxQelAttribute> _Attributes;   // one attribute reference on each
  std::uintptr_t _TemporaryValue = 0;
  unsigned _References = 0;                                  // while they are too many for the object's flags
  unsigned short _StrongTopoLinks = 0, _WeakTopoLinks = 0;   // the highest value stays for good
  unsigned char _Red = 0, _Green = 0, _Blue = 0;

  bool _IsKeptAlive : 1 = false;
  bool _HasTemporaryValue : 1 = false;
  bool _HasColor : 1 = false;
  bool _IsVisibleAsExplicit : 1 = false;
  bool _IsDifferentiallySaved : 1 = false;
  bool _IsModifiedSinceSave : 1 = false;
  bool _IsUndoLogged : 1 = false;
  bool _HasSharpnessInStream : 1 = false;   // these two: registered with the running save
  bool _HasLyingOnInStream : 1 = false;

private:
  void ReleaseOwner();

  HyxQelObjectOwner* _owner = nullptr;
};
