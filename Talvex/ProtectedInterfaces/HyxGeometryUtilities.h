#pragma once

class HyxMathFunctionX;
class HyxMathFunctionXY;
class HyxSurface;
class HyxSurLimits;
class HyxSurParam;
class HyxTolerance;
struct HyxMathBox;
struct HyxMathPoint;
struct HyxMathTransformation;
struct HyxMathTransformation2D;
struct HyxMathVector;

// Small computations on geometry, for the kernel's libraries.

// Turns a transformation into the same one in a model that is larger by the ratio: its translation grows, and all else
// stays. Answers 1, or 0 and changes nothing for a ratio that is 0, infinite, no number, or so small that its inverse
// is infinite.
unsigned char HyxXScale(HyxMathTransformation&, double ratio);

// Gives a box that holds the part of the surface within the limits. Beyond its maximal limits the surface is taken to
// end; where it is closed, limits that lie across the seam stand for the whole turn. Empty limits give an empty box. A
// null surface is fatal.
void ComputeSurfaceBox(const HyxSurface*, const HyxSurLimits&, HyxMathBox&);

// Computes the point of a surface (x, y, z) at the parameters (u(t), v(t)), and the derivatives by t up to the order.
// Those above it are left alone. Answers 0; or 1, and writes nothing, for a null function or an order that is not 0, 1
// or 2.
int Eval3DOn2DCurve(double t, const HyxMathFunctionX* u, const HyxMathFunctionX* v, int order,
                    const HyxMathFunctionXY* x, const HyxMathFunctionXY* y, const HyxMathFunctionXY* z,
                    HyxMathPoint& point, HyxMathVector& firstDerivative, HyxMathVector& secondDerivative);

// Gives the position on an offset surface that corresponds to a position on its base. The base is not looked at, and
// may be null; a null offset is fatal.
void GetEquivalentOffsetParam(const HyxSurface* base, const HyxSurParam& onBase, const HyxSurface* offset,
                              HyxSurParam& onOffset);

// Computes the angle of a fillet's section, which is an arc from A to B about the centre C, and its first two
// derivatives along the fillet. They go to the position `out` of the three arrays. These hold the coordinates of the
// three points, and their first and second derivatives, from the positions `a`, `b` and `c` on.
//
// An angle of pi or more counts as pi, and has the derivatives 0. So small an angle that it has no direction counts as
// 0. Its first derivative is given the sign, unless that is 0, and its second is 0. Mode 1 has a wider threshold for
// such angles than any other. With a mode above 0, a second derivative beyond 10 / Scale() counts as 0.
void ComputeGenericFilletAngleDataAtPoint(double radius, double sign, int mode, const HyxTolerance&, int a, int b,
                                          int c, int out, double* values, double* firstDerivatives,
                                          double* secondDerivatives);

// Whether a value counts as 0 in the data of a cone: a number without dimension (Scale0), and a parameter (Scale1).
unsigned char IsConeZero_Scale0(double value, const HyxTolerance&);
unsigned char IsConeZero_Scale1(double value, const HyxTolerance&);

// Answers 1 for the identity. With `checksMatrix` it is also 0 when both coefficients beside the diagonal are more than
// rounding.
//
// For a map that keeps all angles, `ratio` gets its factor on lengths, and `orientation` 1, or -1 when it mirrors. They
// are given together, or both null. For any other map the answer is 0, or HyxGeoObInError if `raisesIfNotSimilitude` is
// not 0.
unsigned char IsIdentity2D(const HyxMathTransformation2D&, int raisesIfNotSimilitude, double* ratio, int* orientation,
                           unsigned char checksMatrix);
