#include "HyxKept.h"
#include "HyxQelExtKaGeometry.h"

HyxBaseUnknown* HyxQelExtensionKa::RequiredNativeInterface(const GUID& iid) {
  if (_native) {
    if (iid != _nativeId) HyxQelnull();
    return _native;
  }
  void* found = nullptr;
  if (QueryInterface(iid, &found) != S_OK || !found) HyxQelnull();
  const HyxKept<HyxBaseUnknown> native(static_cast<HyxBaseUnknown*>(found));
  // it would not live as long as this object
  if (native->GetImpl() != this && native->GetImpl() != GetImpl()) HyxQelnull();
  _nativeId = iid;
  return _native = native.get();
}
