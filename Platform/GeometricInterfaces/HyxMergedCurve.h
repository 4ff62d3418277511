#pragma once
#include "HyxEdgeCurve.h"

// An edge curve that takes two curves as one; the second may be missing.
class HyxMergedCurve : public HyxEdgeCurve {
  HyxDeclareInterface(HyxMergedCurve, HyxEdgeCurve)
};
