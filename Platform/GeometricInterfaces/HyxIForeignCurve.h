#pragma once
#include "HyxCurve.h"

// A curve whose shape an application supplies: it is evaluated through its HyxForeignCurveData, which is one of its
// attributes.
class HyxIForeignCurve : public HyxCurve {
  HyxDeclareInterface(HyxIForeignCurve, HyxCurve)
};
