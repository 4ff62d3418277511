#pragma once
#include "HyxPCurve.h"

class HyxPParabola : public HyxPCurve {
  HyxDeclareInterface(HyxPParabola, HyxPCurve)
};
