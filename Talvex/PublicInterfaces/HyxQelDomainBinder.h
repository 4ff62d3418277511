#pragma once
#include "HyxFillDictionary.h"
#include "HyxIQelDomainBinder.h"

// In one source file of the library that holds the attribute classes of a domain, outside any namespace: the domain's
// binder. A host that names the library for it has it loaded when one of the classes is first looked for:
//
//   HyxImplementDomainBinder(MyApplication)
//   HyxFillDictionary::DeclareLibrary("HyxIQelDomainBinder", "MyApplication", "MyLibrary");
#define HyxImplementDomainBinder(Domain)                                                                               \
  HyxDefineDomainBinder(Domain)                                                                                        \
  [[maybe_unused]] static const HyxFillDictionary entryOf##Domain##Ext = Domain##Ext::Register();

// The same for a library that calls <Domain>Ext::Register() in its own start-up.
#define HyxDefineDomainBinder(Domain)                                                                                  \
  extern "C" HyxBaseUnknown* CreateBOAHyxIQelDomainBinder##Domain##Ext(HyxBaseUnknown*);                               \
  class Domain##Ext : public HyxIQelDomainBinder {                                                                     \
    HyxDeclareExtension(Domain##Ext, HyxIQelDomainBinder, #Domain)                                                     \
    const char* GetDomainName() const override { return #Domain; }                                                     \
    static HyxFillDictionary Register() {                                                                              \
      return {MetaObject(), HyxIQelDomainBinder::MetaObject(), CreateBOAHyxIQelDomainBinder##Domain##Ext};             \
    }                                                                                                                  \
  };                                                                                                                   \
  HyxBaseUnknown* CreateBOAHyxIQelDomainBinder##Domain##Ext(HyxBaseUnknown*) { return new Domain##Ext; }
