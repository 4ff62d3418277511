#pragma once
#include "HyxPCurve.h"

// A curve on a surface whose (u, v) an application supplies: they come from its HyxForeignPCurveData, which is one of
// its attributes.
class HyxIForeignPCurve : public HyxPCurve {
  HyxDeclareInterface(HyxIForeignPCurve, HyxPCurve)
};
