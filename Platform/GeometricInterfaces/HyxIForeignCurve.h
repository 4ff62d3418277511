#pragma once
#include "HyxCurve.h"

// A curve whose shape a client supplies, as an attribute of foreign data. That attribute reads GetEquation,
// GetNumberOfComponent and, over the current limits, GetGlobalEquation. The factory of this library creates none:
// CreateForeignCurve answers null.
class HyxIForeignCurve : public HyxCurve {
  HyxDeclareInterface(HyxIForeignCurve, HyxCurve)
};
