#pragma once
#include "HyxEdgeCurve.h"

// An edge curve that is made of another edge curve and a surface. The factory of this library creates none: its creator
// raises an error.
class HyxContactCurve : public HyxEdgeCurve {
  HyxDeclareInterface(HyxContactCurve, HyxEdgeCurve)
};
