#pragma once
#include "HyxSurface.h"

// These evaluate through the definition or data given at creation.
class HyxProcSurface : public HyxSurface {
  HyxDeclareInterface(HyxProcSurface, HyxSurface)
};
