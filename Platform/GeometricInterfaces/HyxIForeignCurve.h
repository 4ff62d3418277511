#pragma once
#include "HyxCurve.h"

// Its shape is given by a foreign-data attribute, which reads GetEquation, GetGlobalEquation (over the current limits)
// and GetNumberOfComponent.
class HyxIForeignCurve : public HyxCurve {
  HyxDeclareInterface(HyxIForeignCurve, HyxCurve)
};
