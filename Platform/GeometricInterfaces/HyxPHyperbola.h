#pragma once
#include "HyxPCurve.h"

class HyxPHyperbola : public HyxPCurve {
  HyxDeclareInterface(HyxPHyperbola, HyxPCurve)
};
