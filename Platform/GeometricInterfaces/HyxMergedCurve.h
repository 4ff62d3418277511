#pragma once
#include "HyxEdgeCurve.h"

// An edge curve that takes two curves as one; the second may be missing. The factory of this library creates none: its
// creators raise an error.
class HyxMergedCurve : public HyxEdgeCurve {
  HyxDeclareInterface(HyxMergedCurve, HyxEdgeCurve)
};
