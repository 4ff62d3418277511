#pragma once
#include "HyxEdgeCurve.h"

// The edge curve along which two surfaces intersect, with a p-curve on each. The factory of this library creates none:
// its creators raise an error.
class HyxIntCurve : public HyxEdgeCurve {
  HyxDeclareInterface(HyxIntCurve, HyxEdgeCurve)
};
