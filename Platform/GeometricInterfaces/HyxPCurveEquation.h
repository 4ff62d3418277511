#pragma once
#include "HyxPCurve.h"

class HyxPCurveEquation : public HyxPCurve {
  HyxDeclareInterface(HyxPCurveEquation, HyxPCurve)
};
