#pragma once
#include "HyxSurface.h"

class HyxMathSetOfPointsND;

// A fillet that is given by sampled values and their derivatives alone, without supports. It has knots in u only, and
// is smooth in v.
//
// This library doesn't create this kind: CreateGenericFillet always answers null.
class HyxGenericFillet : public HyxSurface {
  HyxDeclareInterface(HyxGenericFillet, HyxSurface)

  // Fills the caller's sets with the samples: `params`, of dimension 1, with their parameters, and the other three,
  // each of dimension 10, with their values and their first and second derivatives.
  virtual void GetData(HyxMathSetOfPointsND& params, HyxMathSetOfPointsND& values, HyxMathSetOfPointsND& first,
                       HyxMathSetOfPointsND& second) const = 0;
};
