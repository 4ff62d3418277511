#pragma once
#include "HyxMathPoint.h"

class HyxKnotVector;
class HyxMathSetOfPointsND;
class HyxTolerance;

// These functions compute the control points on a given knot vector, from piecewise polynomials or from values and
// derivatives at the knots.
//
// Arcs, knots and coordinates count from 0 here, whatever the index offset. Control points come in a new array, which
// the caller frees with delete[]. A dimension of up to 3 gives one HyxMathPoint for each control point, whose other
// coordinates are 0. A dimension of 3 n gives n points in a row for each control point. Any other dimension raises
// HyxTalvexInternalError::ObjectCreationFailed. A null pointer is fatal, unless it is said otherwise.

// The control points of a curve. The coefficient of u^k in coordinate c on arc i has the index
// (i * dimension + c) * (degree + 1) + k. Here u is the distance from the start of the arc, or with `isShifted` from
// its middle.
//
// Polynomials that join less smoothly than the multiplicities promise are not met on every arc. The first arc then
// decides its control points. After that, the last arc on which the first undecided control point acts decides the
// undecided ones among its own, and so on.
HyxMathPoint* FromPolynomialBasisToNurbsBasis(const HyxKnotVector*, int dimension, const double* coefficients,
                                              int isShifted);

// The control points of a surface, with V running fastest. The coefficients come patch after patch, and there too the
// arc in V runs fastest. A patch holds x, y and z in turn, and each of these has the coefficient of u^k v^q at the
// index (degree in U + 1) * q + k. A parameter is the distance from the start of its arc, or if it is shifted from the
// middle.
HyxMathPoint* FromPolynomialBasisToNurbsBasis(const HyxKnotVector* u, const HyxKnotVector* v,
                                              const double* coefficients, int isShiftedU, int isShiftedV);

// Writes for each arc the cubic that has the given values and derivatives at its two knots. Coordinate c of the value
// and of the derivative at knot j has the index c * stride + j. The coefficients stand as
// FromPolynomialBasisToNurbsBasis takes them, not shifted. A degree below 3, or a stride below the number of knots,
// raises HyxTalvexInternalError::ObjectCreationFailed.
void GetHermitCoefficients(const double* values, const double* derivatives, int stride, const HyxKnotVector*,
                           int dimension, double* coefficients);

// The control points of the cubics that GetHermitCoefficients makes of the same arguments. On knots of multiplicity 1
// they meet all the data only if the derivatives are those of a C2 spline.
HyxMathPoint* GetHermitInterpolationResult(const double* values, const double* derivatives, int stride,
                                           const HyxKnotVector*, int dimension);

// Answers the control points of GetHermitInterpolationResult. But if the dimension is at most 3 and the knots are not
// periodic, the first and the last of them are the first and the last value to the last bit.
HyxMathPoint* ComputeHermitInterpolation(const double* values, const double* derivatives, int stride,
                                         const HyxKnotVector*, int dimension);

// Writes the values and derivatives of the C2 spline through the first `count` points of a set, as
// GetHermitCoefficients takes them with the stride `count`. The dimension is 2 or 3, and x, y and z tell which
// coordinates of the set are taken.
//
// If a knot vector is given, its knots are the parameters of the points, and it is the answer. With null the parameters
// go by chord length, and the answer is a new cubic vector with these knots, which the caller deletes. That vector is
// periodic if all points of a periodic set are taken.
//
// HyxTalvexInternalError::ObjectCreationFailed is raised for points or coordinates that the set doesn't have, and for a
// vector that doesn't have `count` knots.
const HyxKnotVector* HermitInterpolation(const HyxMathSetOfPointsND*, int dimension, int x, int y, int z,
                                         double* values, double* derivatives, int count, const HyxKnotVector*,
                                         const HyxTolerance&);

// Does what HermitInterpolation does, with the default tolerance.
const HyxKnotVector* ComputePointsAndTangents(const HyxMathSetOfPointsND*, int dimension, int x, int y, int z,
                                              double* values, double* derivatives, int count, const HyxKnotVector*);
