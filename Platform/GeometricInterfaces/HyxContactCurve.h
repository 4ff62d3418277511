#pragma once
#include "HyxEdgeCurve.h"

class HyxContactCurve : public HyxEdgeCurve {
  HyxDeclareInterface(HyxContactCurve, HyxEdgeCurve)
};
