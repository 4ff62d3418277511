#pragma once
#include "HyxPCurve.h"

// A curve on a surface whose (u, v) a client supplies, as an attribute of foreign data. The factory of this library
// creates none: CreateForeignPCurve answers null.
class HyxIForeignPCurve : public HyxPCurve {
  HyxDeclareInterface(HyxIForeignPCurve, HyxPCurve)
};
