/*
 * Asks the extension of the named class for a new object, then that object for the interface; both
 * holders release theirs, so only the caller's reference remains.
 */
#include "HyxICreateInstance.h"
#include "HyxKept.h"

HRESULT HyxCreateClassInstance(const char* className, const GUID& iid, void** out) {
  *out = nullptr;
  const HyxKept<HyxBaseUnknown> creator(HyxBaseUnknown::QueryInterface("HyxICreateInstance", className));
  if (!creator) return E_FAIL;
  void* made = nullptr;
  if (static_cast<HyxICreateInstance&>(*creator).CreateInstance(&made) != S_OK || !made) return E_FAIL;
  const HyxKept<HyxBaseUnknown> object(static_cast<HyxBaseUnknown*>(made));
  return object->QueryInterface(iid, out);
}
