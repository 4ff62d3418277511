#pragma once
#include "HyxBaseUnknown.h"

// Numbers the geometries that a record refers to.
class HyxQelIndex : public HyxBaseUnknown {
  HyxDeclareClass(HyxQelIndex, HyxBaseUnknown)

  // Does nothing, and always answers E_FAIL: the replay closes the factories that a load has attached to it.
  HRESULT CloseFactories() { return E_FAIL; }
};
