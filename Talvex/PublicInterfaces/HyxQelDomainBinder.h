#pragma once
#include "HyxFillDictionary.h"
#include "HyxIQelDomainBinder.h"

// The binder of a domain lets the library that holds the domain's attribute classes be loaded on demand. That library
// has this line in one of its source files, outside any namespace:
//
//   HyxImplementDomainBinder(MyApplication)
//
// The program names the library for the domain. It is then loaded when one of the classes is first looked up by name:
//
//   HyxFillDictionary::DeclareLibrary("HyxIQelDomainBinder", "MyApplication", "MyLibrary");   // libMyLibrary.so
//
// The file must lie in the folder of HyxTalvex, or where the loader searches. If it isn't found, nothing is raised, and
// the model keeps the attributes unread.
//
// Attribute classes that are linked into the program need no binder.
#define HyxImplementDomainBinder(Domain)                                                                               \
  HyxDefineDomainBinder(Domain)                                                                                        \
  [[maybe_unused]] static const HyxFillDictionary entryOf##Domain##Ext = Domain##Ext::Register();

// Takes the place of HyxImplementDomainBinder in a library that has a start-up of its own. The binder is not registered
// at load, but when that start-up calls <Domain>Ext::Register().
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
