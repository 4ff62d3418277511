#pragma once
#include "HyxSurface.h"

class HyxMathSetOfPointsND;

class HyxGenericFillet : public HyxSurface {
  HyxDeclareInterface(HyxGenericFillet, HyxSurface)

  // Fills sets of dimension 1, 10, 10 and 10.
  virtual void GetData(HyxMathSetOfPointsND& params, HyxMathSetOfPointsND& values, HyxMathSetOfPointsND& first,
                       HyxMathSetOfPointsND& second) const = 0;
};
