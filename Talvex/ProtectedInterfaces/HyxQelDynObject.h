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

  // Answers the interface of the object, or null once the object has let go of this owner.
  HyxIQelUnknown* GetInterface() const;
  // Releases the extension whose GetMeta is `meta`. It answers 1, or 0 when there is none.
  unsigned char ReleaseByMeta(void* meta);

  void* GetMeta() override { return _GetMeta(); }
  // Answers the key that all object owners share.
  static void* _GetMeta();

  HyxQelNickName* _NickName = nullptr;   // not counted

private:
  friend HyxQelDynObject;

  HyxQelDynObject* _data;
};

// The dynamic data of an object: what only few objects need, such as attributes, a colour or extensions. An object
// makes it when it gets the first such item, and frees it when the last one goes.
class HyxQelDynObject {
  HyxDeclareClassPool(HyxQelDynObject, 40, hyxqelPoolGEOM)

  explicit HyxQelDynObject(HyxQelFusion* object);
  // Doesn't release the attributes that are left: call Clear first.
  virtual ~HyxQelDynObject();

  // Releases the attributes, and then the owner of the extensions.
  virtual void Clear();
  // Releases the attributes from the last to the first. The end of one of them may free this dynamic data.
  void ClearAllAttributes();

  // Counts the attributes and their list.
  virtual size_t GetDynamicMemoryBytes() const;
  virtual size_t GetStaticMemoryBytes() const { return sizeof(HyxQelDynObject); }
  // Writes only the nickname.
  virtual void Dump(HyxQelOutput&) const;

  // When there is no owner yet, it makes one if `create` is not 0, and answers null otherwise.
  HyxQelObjectOwner* GetOwner(unsigned char create = 0);
  HyxQelNickName* GetNickName() const { return _owner ? _owner->_NickName : nullptr; }
  // Tells whether anything but the counts needs this data. Whether the counts do, the object's flags tell.
  bool HoldsSomething() const;

  HyxQelFusion* const _Object;
  std::unique_ptr<HyxListPtrHyxQelAttribute> _Attributes;   // each is held by AddAttrRef
  std::uintptr_t _TemporaryValue = 0;
  unsigned _References = 0;                                  // used while they are too many for the object's flags
  unsigned short _StrongTopoLinks = 0, _WeakTopoLinks = 0;   // a count that reaches 65535 stays there
  unsigned char _Red = 0, _Green = 0, _Blue = 0;

  bool _IsKeptAlive : 1 = false;
  bool _HasTemporaryValue : 1 = false;
  bool _HasColor : 1 = false;
  bool _IsVisibleAsExplicit : 1 = false;
  bool _IsDifferentiallySaved : 1 = false;
  bool _IsModifiedSinceSave : 1 = false;
  bool _IsUndoLogged : 1 = false;
  bool _HasSharpnessInStream : 1 = false;   // its sharpness data is registered with the running save
  bool _HasLyingOnInStream : 1 = false;     // its lying-on data is registered with the running save

private:
  void ReleaseOwner();

  HyxQelObjectOwner* _owner = nullptr;
};
