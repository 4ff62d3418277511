#pragma once
#include "HyxEdgeCurve.h"

// The edge curve along which two surfaces intersect, with a p-curve on each.
class HyxIntCurve : public HyxEdgeCurve {
  HyxDeclareInterface(HyxIntCurve, HyxEdgeCurve)
};
