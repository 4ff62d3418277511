#pragma once
#include "HyxBaseUnknown.h"

inline constexpr GUID IID_HyxIQelDomainBinder = HyxNameToGuid("HyxIQelDomainBinder");

// Loads the library of an attribute domain: one extension for each domain, whose name is its late type. Asking for it
// is enough, as making it loads the library that registers the domain's attributes.
class HyxIQelDomainBinder : public HyxBaseUnknown {
  HyxDeclareInterface(HyxIQelDomainBinder, HyxBaseUnknown)

  virtual const char* GetDomainName() const = 0;
};
