#pragma once
#include "HyxSurface.h"

class HyxRuledSurface : public HyxSurface {
  HyxDeclareInterface(HyxRuledSurface, HyxSurface)

  // Two new curves in that factory, each with the v at which it lies.
  virtual void ExtractProfiles(HyxGeoFactory*, HyxCurve*& first, double& firstParam, HyxCurve*& second,
                               double& secondParam) const = 0;
};
