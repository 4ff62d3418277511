/*
 * Holds the optional data of an object: its attributes, and an owner for its nickname and
 * extensions that is created on request. When attributes or owner are released, the member is
 * emptied first, so code that comes back here finds nothing to release twice.
 */
#include "HyxQelDynObject.h"
#include "HyxListOfHyxQelAttribute.h"
#include "HyxQelAttribute.h"
#include "HyxQelFusion.h"
#include "HyxQelNickName.h"

HyxIQelUnknown* HyxQelObjectOwner::GetInterface() const {
  // Null once the data has let go of this owner, which clears _data.
  return _data && _data->_Object ? _data->_Object->GetInterface() : nullptr;
}

unsigned char HyxQelObjectOwner::ReleaseByMeta(void* meta) {
  HyxQelExclusive* const extension = SearchByMeta(meta);
  if (extension) LetGo(extension);
  return extension != nullptr;
}

void* HyxQelObjectOwner::_GetMeta() {
  // The address of key identifies this kind of owner; its value doesn't matter.
  static char key;
  return &key;
}

HyxQelDynObject::HyxQelDynObject(HyxQelFusion* object) : _Object(object) {}

HyxQelDynObject::~HyxQelDynObject() { ReleaseOwner(); }

void HyxQelDynObject::Clear() {
  ClearAllAttributes();
  ReleaseOwner();
}

void HyxQelDynObject::ClearAllAttributes() {
  const auto attributes = std::move(_Attributes);
  // Positions start at 1, and the last attribute goes first.
  for (int pos = attributes ? attributes->Size() : 0; pos > 0; --pos) (*attributes)[pos]->ReleaseAttrRef();
}

size_t HyxQelDynObject::GetDynamicMemoryBytes() const {
  if (!_Attributes) return 0;
  size_t bytes = sizeof *_Attributes;
  for (const HyxQelAttribute* attribute : *_Attributes) bytes += attribute->GetEstimatedMemoryBytes();
  return bytes;
}

void HyxQelDynObject::Dump(HyxQelOutput& out) const {
  if (const HyxQelNickName* const nickName = GetNickName()) nickName->Dump(out);
}

HyxQelObjectOwner* HyxQelDynObject::GetOwner(unsigned char create) {
  if (!_owner && create) _owner = new HyxQelObjectOwner(this);
  return _owner;
}

bool HyxQelDynObject::HoldsSomething() const {
  // An attribute list or owner that exists but is empty doesn't count.
  return _IsKeptAlive || _HasTemporaryValue || _HasColor || _IsVisibleAsExplicit || _IsDifferentiallySaved ||
         _IsModifiedSinceSave || _HasSharpnessInStream || _HasLyingOnInStream ||
         (_Attributes && _Attributes->Size() > 0) || (_owner && (_owner->_NickName || !_owner->IsEmpty()));
}

void HyxQelDynObject::ReleaseOwner() {
  HyxQelObjectOwner* const owner = std::exchange(_owner, nullptr);
  if (!owner) return;
  owner->_data = nullptr;   // somebody else may still hold it
  owner->Release(this);
}
