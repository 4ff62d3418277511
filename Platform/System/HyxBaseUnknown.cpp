#include "HyxBaseUnknown.h"
#include "HyxFillDictionary.h"
#include "HyxUnicodeString.h"

HRESULT HyxBaseUnknown::QueryInterface(const GUID& iid, void** out) {
  if (_Impl) return _Impl->QueryInterface(iid, out);

  HyxBaseUnknown* found = GetMetaObject()->IsAKindOf(iid) ? this : FindTie(iid);
  for (const HyxMetaClass* meta = GetMetaObject(); !found && meta; meta = meta->GetBase())
    if (const HyxTieCreator create = HyxFillDictionary::Find(meta->GetClassId(), iid)) found = create(this);

  if (out) *out = found;
  if (!found) return E_FAIL;
  if (out) AddRef();
  return S_OK;
}

unsigned long HyxBaseUnknown::AddRef() { return _Impl ? _Impl->AddRef() : ++_RefCount; }

unsigned long HyxBaseUnknown::Release() {
  if (_Impl) return _Impl->Release();
  if (_isEnding) return _RefCount ? --_RefCount : 0;   // a reference that its own destructors took
  if (_RefCount > 1) return --_RefCount;
  _isEnding = true;
  _RefCount = 0;
  delete this;
  return 0;
}

HyxBaseUnknown* HyxBaseUnknown::QueryInterface(const char* interfaceName) {
  if (_Impl) return _Impl->QueryInterface(interfaceName);

  GetMetaObject();   // from now on its own classes are known by name
  void* found = nullptr;
  QueryInterface(HyxClassIdOf(interfaceName), &found);
  return static_cast<HyxBaseUnknown*>(found);
}

HyxBaseUnknown::~HyxBaseUnknown() {
  if (_Impl) {
    if (_isEnding) return;   // its owner has let go of it
    HyxBaseUnknown** link = &GetOwner()->_nextTie;
    while (*link && *link != this) link = &(*link)->_nextTie;
    if (*link) *link = _nextTie;
    return;
  }
  while (HyxBaseUnknown* const tied = _nextTie) {
    _nextTie = tied->_nextTie;
    tied->_isEnding = true;
    delete tied;
  }
}

HyxMetaClass* HyxBaseUnknown::MetaObject() {
  static HyxMetaClass* const meta = fct_RetrieveMetaObject("HyxBaseUnknown", nullptr);
  return meta;
}

HyxMetaClass* HyxBaseUnknown::GetMetaObject() const { return MetaObject(); }
const char* HyxBaseUnknown::IsA() const { return GetMetaObject()->IsA(); }
int HyxBaseUnknown::IsAKindOf(const char* className) const { return GetMetaObject()->IsAKindOf(className); }
int HyxBaseUnknown::IsAKindOf(const GUID& id) const { return GetMetaObject()->IsAKindOf(id); }
HyxBaseUnknown* HyxBaseUnknown::GetImpl(int) const { return _Impl ? _Impl : const_cast<HyxBaseUnknown*>(this); }
int HyxBaseUnknown::IsNull() const { return _Impl ? _Impl->IsNull() : 0; }

int HyxBaseUnknown::GetShortName(HyxUnicodeString& name) const {
  name = IsA();
  return 0;
}

void HyxBaseUnknown::InvokeChangeComponentState(int from, int to, const void* context) {
  for (HyxBaseUnknown* tied = _nextTie; tied; tied = tied->_nextTie) tied->ChangeComponentState(from, to, context);
  ChangeComponentState(from, to, context);
}

void HyxBaseUnknown::ChangeComponentState(int, int, const void*) {}

HyxBaseUnknown* HyxBaseUnknown::FindTie(const GUID& iid) const {
  for (HyxBaseUnknown* tied = _nextTie; tied; tied = tied->_nextTie)
    if (tied->IsAKindOf(iid)) return tied;
  return nullptr;
}

HyxBaseUnknown* HyxBaseUnknown::QueryInterface(const char* interfaceName, const char* lateType) {
  const HyxTieCreator create = HyxFillDictionary::Find(HyxClassIdOf(lateType), HyxClassIdOf(interfaceName));
  return create ? create(nullptr) : nullptr;
}

void HyxBaseUnknown::Tie(HyxBaseUnknown* object, bool embedded) {
  GetMetaObject();   // from now on its interface is known by name
  _Impl = object;
  if (!object || embedded) return;
  HyxBaseUnknown** last = &GetOwner()->_nextTie;
  while (*last) last = &(*last)->_nextTie;
  *last = this;
}

HyxBaseUnknown* HyxBaseUnknown::GetOwner() {
  HyxBaseUnknown* owner = this;
  while (owner->_Impl) owner = owner->_Impl;
  return owner;
}
