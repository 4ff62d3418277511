#pragma once
#include "HyxFillDictionary.h"
#include "HyxQelClassPool.h"
#include "HyxQelStreamVersion.h"

// Tells the stream library that this one has joined it. It is found by name:
//
//   HyxBaseUnknown::QueryInterface("HyxQelStreamBinder", "HyxTalvex")
class HyxQelStreamBinderGeoItf : public HyxQelStreamBinder {
  HyxDeclareExtension(HyxQelStreamBinderGeoItf, HyxQelStreamBinder, "HyxTalvex")
  HyxDeclareClassPool(HyxQelStreamBinderGeoItf, 5, hyxqelPoolTEMP)

  int Bind() override;
  static HyxFillDictionary Register();   // called by the library's start-up
};

// Each of these two makes a binder, with one reference that the caller releases.
extern "C" HyxQelStreamBinder* HyxTalvex_QelStreamBinderCreator();
extern "C" HyxBaseUnknown* CreateTIEHyxQelStreamBinderHyxQelStreamBinderGeoItf(HyxBaseUnknown*);
