#pragma once
#include "HyxEdgeCurve.h"

class HyxIntCurve : public HyxEdgeCurve {
  HyxDeclareInterface(HyxIntCurve, HyxEdgeCurve)
};
