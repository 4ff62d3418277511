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
  // No reference is kept, so the interface must belong to this object, and live as long as it does.
  if (native->GetImpl() != this && native->GetImpl() != GetImpl()) HyxQelnull();
  _nativeId = iid;
  _native = native.get();
  return _native;
}
