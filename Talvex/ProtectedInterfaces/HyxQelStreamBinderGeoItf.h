#pragma once
#include "HyxFillDictionary.h"
#include "HyxQelClassPool.h"
#include "HyxQelStreamVersion.h"

// Tells the stream library that this one has joined it. Found as HyxBaseUnknown::QueryInterface("HyxQelStreamBinder",
// "HyxTalvex").
class HyxQelStreamBinderGeoItf : public HyxQelStreamBinder {
  HyxDeclareExtension(HyxQelStreamBinderGeoItf, HyxQelStreamBinder, "HyxTalvex")
  HyxDeclareClassPool(HyxQelStreamBinderGeoItf, 5, hyxqelPoolTEMP)

  int Bind() override;
  static HyxFillDictionary Register();   // for the start-up
};

// Each makes one, with a reference for the caller.
extern "C" HyxQelStreamBinder* HyxTalvex_QelStreamBinderCreator();
extern "C" HyxBaseUnknown* CreateTIEHyxQelStreamBinderHyxQelStreamBinderGeoItf(HyxBaseUnknown*);
