#pragma once

class HyxCrvParam;
class HyxCurve;
class HyxQelOutput;
class HyxSurLimits;
class HyxSurParam;
class HyxSurface;
class HyxTolerance;
struct HyxMathTransformation2D;

// Whether two positions or two boxes of positions are one for the kernel. Null geometry is fatal.

// These answer 1 when the points at the two positions lie nearer to each other than the tolerance, which is a length.
// Without a tolerance that is the resolution of the first geometry's factory. Positions given as numbers are global
// parameters.
//
// The distance is written to the trace, which must not be null. Equal positions on one and the same geometry are not
// evaluated, and write nothing.
unsigned char CompareCrvParams(const HyxCurve* first, const HyxCurve* second, const HyxCrvParam& onFirst,
                               const HyxCrvParam& onSecond, const double* tolerance, HyxQelOutput* trace);
unsigned char CompareCrvParams(const HyxCurve* first, const HyxCurve* second, double onFirst, double onSecond,
                               const double* tolerance, HyxQelOutput* trace);
unsigned char CompareSurParams(const HyxSurface* first, const HyxSurface* second, const HyxSurParam& onFirst,
                               const HyxSurParam& onSecond, const double* tolerance, HyxQelOutput* trace);
unsigned char CompareSurParams(const HyxSurface* first, const HyxSurface* second, double u1, double v1, double u2,
                               double v2, const double* tolerance, HyxQelOutput* trace);

enum HyxSurLimitsDirection { HyxSurLimitsInU = 0, HyxSurLimitsInV = 1 };
// Answers 1 when the two boxes have the same bounds in this direction, within the parametric epsilon of the surface's
// tolerance. All empty boxes are equal.
int IsEqualUOrVForSurLimits(int direction, const HyxSurLimits&, const HyxSurLimits&, const HyxSurface*);

extern "C" {
// Answers 1 when the two positions lie on one arc, and their parameters are equal within the absolute epsilon of the
// tolerance. Without a tolerance, that of the curve counts; one of the two is needed.
int IsEqualForCrvParam(const HyxCrvParam*, const HyxCrvParam*, const HyxCurve*, const HyxTolerance*);
int IsEqualUForSurLimits(const HyxSurLimits&, const HyxSurLimits&, const HyxSurface*);
int IsEqualVForSurLimits(const HyxSurLimits&, const HyxSurLimits&, const HyxSurface*);
// Answers what HyxSurLimits::IsContaining does for a map and two periods.
int IsContainingForSurLimits(const HyxSurLimits& container, const HyxSurLimits& contained, const HyxSurface*,
                             HyxMathTransformation2D& map, double periodU, double periodV, double tolerance);
}
