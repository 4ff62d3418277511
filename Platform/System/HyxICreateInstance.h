#pragma once
#include "HyxBaseUnknown.h"

inline constexpr GUID IID_HyxICreateInstance = HyxNameToGuid("HyxICreateInstance");

// Makes objects of a class that is known only by its name. The class gets an extension with this interface.
class HyxICreateInstance : public HyxBaseUnknown {
  HyxDeclareInterface(HyxICreateInstance, HyxBaseUnknown)

  // Answers S_OK, and puts a new object into `object` as a HyxBaseUnknown*. The caller releases it.
  virtual HRESULT CreateInstance(void** object) = 0;
};

// Makes an object of that class, and puts its interface `iid` into `out`, with one reference that the caller releases.
// A library that was declared for the class is loaded (HyxFillDictionary::DeclareLibrary). The name may come from a
// file: for any class without a HyxICreateInstance of its own it answers E_FAIL and puts null, also when a base class
// has one.
HRESULT HyxCreateClassInstance(const char* className, const GUID& iid, void** out);
