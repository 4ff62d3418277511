#pragma once
#include "HyxMathInterval.h"
#include <vector>

class HyxCrvLimits;
class HyxCurve;

// The global parameters between the limits, cut at the knots of the curve. The limits must not be empty.
std::vector<HyxMathInterval> HyxArcIntervals(const HyxCurve&, const HyxCrvLimits&);
