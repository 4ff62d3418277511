#pragma once
#include "HyxBaseUnknown.h"

inline constexpr GUID IID_HyxIQelDomainBinder = HyxNameToGuid("HyxIQelDomainBinder");

// Loads the library that defines the attribute classes of a domain. Each domain registers one extension with this
// interface, under the domain's name as its late type. To ask for that extension is enough: making it loads the
// library, which then registers its attribute classes.
class HyxIQelDomainBinder : public HyxBaseUnknown {
  HyxDeclareInterface(HyxIQelDomainBinder, HyxBaseUnknown)

  virtual const char* GetDomainName() const = 0;
};
