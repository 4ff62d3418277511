#pragma once
#include "HyxCurveShape.h"
#include "HyxMathTransformation.h"

// Whether the other shape is the first one moved, within the resolution and up to a linear map of parameters. That map leads from the first to
// the other; it may be null, and stays as it is without a match.
//
// Shapes that have ends match end to end. Those that haven't, full turns and unbounded ones, may be shifted along each other: they are laid
// together at `near`, a parameter of the first one.
bool HyxMatchCurves(const HyxCurveShape&, const HyxMathTransformation&, const HyxCurveShape& other, double near, double resolution, HyxMathTransformation1D* map);
