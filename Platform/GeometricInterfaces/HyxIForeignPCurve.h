#pragma once
#include "HyxPCurve.h"

class HyxIForeignPCurve : public HyxPCurve {
  HyxDeclareInterface(HyxIForeignPCurve, HyxPCurve)
};
