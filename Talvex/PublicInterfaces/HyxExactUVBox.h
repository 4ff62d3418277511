#pragma once
#include "HyxListOfHyxCrvLimits.h"
#include "HyxListOfHyxPCurves.h"
#include "HyxMathConstants.h"

class HyxCrvLimits;
class HyxSurLimits;
class HyxSurParam;
struct HyxMath2x2Matrix;

// Gives the smallest box in (u, v) that holds the curve between the limits, where HyxPCurve::GetBoundingBoxUV may give
// a larger one.
//
// Each of the two arrays has room for 4 values, or is null. Their order is: largest u, smallest u, largest v, smallest
// v. `parametersAtExtrema` gets the curve's global parameter there. `distancesOutside` tells how far the curve goes
// beyond the maximal limits of its surface: the distance in space between that point and its neighbour on the border,
// which is negative where the curve ends inside.
//
// The answer is HyxMathSuccess. It is 10 (HyxMathSingular), and nothing is written, for limits that are empty or no
// numbers and where the curve gives no numbers. A null curve, null limits or a null box is fatal.
HyxMathDiagnostic HyxExactUVBox(const HyxPCurve*, const HyxCrvLimits*, HyxSurLimits* box, double* parametersAtExtrema,
                                double* distancesOutside);

// Gives the smallest box that holds several curves of one surface, each between its own limits, along other axes: those
// of the columns of `frame`, in (u, v). The corners of the box come back as positions on the surface.
//
// The answer is HyxMathSuccess, and otherwise nothing is written. It is 4 for empty lists, lists of different lengths
// and curves on different surfaces. It is 10 for a frame without an inverse, and where HyxExactUVBox answers it. A null
// curve or null limits are fatal.
HyxMathDiagnostic HyxExact2DBox(const HyxListPtrHyxPCurve&, const HyxListPtrHyxCrvLimits&, HyxMath2x2Matrix& frame,
                                HyxSurParam& low, HyxSurParam& high);
