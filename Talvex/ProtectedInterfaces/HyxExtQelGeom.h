#pragma once
#include "HyxBaseUnknown.h"

// The base of the object through which a part document holds its factory. The factory asks it for the document's
// container and life-cycle interfaces.
class HyxExtQelGeom : public HyxBaseUnknown {
  HyxDeclareClass(HyxExtQelGeom, HyxBaseUnknown)
};
