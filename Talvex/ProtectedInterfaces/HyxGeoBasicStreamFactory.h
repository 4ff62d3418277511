#pragma once
#include "HyxExtQelReplay.h"

// Records the operators of this library, and makes them again. Their loaders are exported by name, HyxLoad<name>.
class HyxGeoBasicStreamFactory : public HyxExtQelReplay {
  HyxDeclareClass(HyxGeoBasicStreamFactory, HyxExtQelReplay)
  HyxDeclareClassPool(HyxGeoBasicStreamFactory, 20, hyxqelPoolTEMP)

  int GetSharedlibOfOperator(const char* name, char*& library) override;
  int GetAvailableOperators(HyxListValHyxString& names) override;

  static void Register();   // lets it be made by its name
};
