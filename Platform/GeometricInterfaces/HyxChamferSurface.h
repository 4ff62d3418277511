#pragma once
#include "HyxSurface.h"

// The surface that bevels the edge between two others. It has knots in u only, and is smooth in v.
//
// This library doesn't create this kind: CreateChamferSurface always answers null.
class HyxChamferSurface : public HyxSurface {
  HyxDeclareInterface(HyxChamferSurface, HyxSurface)
};
