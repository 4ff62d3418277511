#pragma once
#include "HyxFillDictionary.h"
#include "HyxICreateInstance.h"
#include "HyxIQelStreamFactory.h"

// A stream factory makes the operators of a library again from their records. It is a class of that library, derived
// from HyxExtQelReplay, and has a default constructor. This line in one of the library's source files, outside any
// namespace, lets it be made by its name, which is what a record holds:
//
//   HyxImplementStreamFactory(MyStreamFactory)
//
// A program that is not linked with the library names it for the class:
//
//   HyxFillDictionary::DeclareLibrary("HyxICreateInstance", "MyStreamFactory", "MyLibrary");
#define HyxImplementStreamFactory(Class)                                                                               \
  HyxDefineStreamFactory(Class)                                                                                        \
  [[maybe_unused]] static const HyxFillDictionary entryOf##Class##Create = Class##Create::Register();

// Takes the place of HyxImplementStreamFactory in a library that has a start-up of its own. The class is not registered
// at load, but when that start-up calls <Class>Create::Register().
#define HyxDefineStreamFactory(Class)                                                                                  \
  extern "C" HyxBaseUnknown* CreateTIEHyxICreateInstance##Class##Create(HyxBaseUnknown*);                              \
  class Class##Create : public HyxICreateInstance {                                                                    \
    HyxDeclareExtension(Class##Create, HyxICreateInstance, #Class)                                                     \
    explicit Class##Create(HyxBaseUnknown* factory) { Tie(factory); }                                                  \
    static HyxBaseUnknown* CreateItself() { return new Class##Create(nullptr); }                                       \
    HRESULT CreateInstance(void** factory) override {                                                                  \
      *factory = static_cast<HyxBaseUnknown*>(new Class);                                                              \
      return S_OK;                                                                                                     \
    }                                                                                                                  \
    static HyxFillDictionary Register() {                                                                              \
      HyxFillDictionary(Class::MetaObject(), HyxIQelStreamFactory::MetaObject(), nullptr);                             \
      return {MetaObject(), HyxICreateInstance::MetaObject(), CreateTIEHyxICreateInstance##Class##Create};             \
    }                                                                                                                  \
  };                                                                                                                   \
  HyxBaseUnknown* CreateTIEHyxICreateInstance##Class##Create(HyxBaseUnknown* factory) {                                \
    return new Class##Create(factory);                                                                                 \
  }
