#pragma once
#include "HyxEdgeCurve.h"

// Has one or two curves.
class HyxMergedCurve : public HyxEdgeCurve {
  HyxDeclareInterface(HyxMergedCurve, HyxEdgeCurve)
};
