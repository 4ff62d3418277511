#pragma once
#include "HyxSurface.h"

class HyxSweepSegmentSurface : public HyxSurface {
  HyxDeclareInterface(HyxSweepSegmentSurface, HyxSurface)
};
