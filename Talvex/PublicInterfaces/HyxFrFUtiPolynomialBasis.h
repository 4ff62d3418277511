#pragma once
#include "HyxMathPoint.h"

class HyxKnotVector;
class HyxMathSetOfPointsND;
class HyxTolerance;

// From piecewise polynomials, or from values and derivatives at the knots, to the control points on a given knot
// vector.
//
// Arcs and knots count from 0 here, whatever the index offset. Control points come in an array that the caller frees
// with delete[]. Up to 3 coordinates make one point, whose other components are 0; 3 n coordinates make n points in a
// row for each control point. Any other dimension is HyxTalvexInternalError::ObjectCreationFailed. A null pointer is
// fatal.

// The coefficient of u^k in coordinate c on arc i stands at (i * dimension + c) * (degree + 1) + k, where u is the
// distance from the start of the arc, or if shifted from its middle. Polynomials that join less smoothly than the
// multiplicities say are met exactly on some arcs only: on the first, then again and again on the last arc of the first
// control point still open.
HyxMathPoint* FromPolynomialBasisToNurbsBasis(const HyxKnotVector*, int dimension, const double* coefficients,
                                              int isShifted);

// Patch (i, j) is block i * arcs in V + j. It holds x, y and z in turn, each with the coefficient of u^k v^q at (degree
// in U + 1) * q + k. The control points come with U outer and V inner.
HyxMathPoint* FromPolynomialBasisToNurbsBasis(const HyxKnotVector* u, const HyxKnotVector* v,
                                              const double* coefficients, int isShiftedU, int isShiftedV);

// Cubic Hermite pieces. Coordinate c of the value and of the derivative at knot j stands at c * stride + j. A degree
// below 3 or a stride below the number of knots is ObjectCreationFailed. On simple knots the control points meet all
// data only if the derivatives are those of a C2 spline.
void GetHermitCoefficients(const double* values, const double* derivatives, int stride, const HyxKnotVector*,
                           int dimension,
                           double* coefficients);   // as FromPolynomialBasisToNurbsBasis takes them, not shifted
HyxMathPoint* GetHermitInterpolationResult(const double* values, const double* derivatives, int stride,
                                           const HyxKnotVector*, int dimension);
// The same; but with up to 3 coordinates, a curve that is not periodic starts and ends at the first and last value to
// the last bit.
HyxMathPoint* ComputeHermitInterpolation(const double* values, const double* derivatives, int stride,
                                         const HyxKnotVector*, int dimension);

// The data of the C2 spline through the first `count` points of a set, with the stride `count`. The dimension is 2 or
// 3; x, y and z say which coordinates of the set, from 0, are taken. The parameters are the knots of the given vector,
// which is then answered. With null they go by chord length, and the answer is a new cubic vector with simple knots,
// which the caller deletes; it is periodic for the whole of a periodic set. ObjectCreationFailed for a count or a
// coordinate that the set doesn't have, and for another number of knots than `count`.
const HyxKnotVector* HermitInterpolation(const HyxMathSetOfPointsND*, int dimension, int x, int y, int z,
                                         double* values, double* derivatives, int count, const HyxKnotVector*,
                                         const HyxTolerance&);
const HyxKnotVector* ComputePointsAndTangents(const HyxMathSetOfPointsND*, int dimension, int x, int y, int z,
                                              double* values, double* derivatives, int count,
                                              const HyxKnotVector*);   // with the default tolerance
