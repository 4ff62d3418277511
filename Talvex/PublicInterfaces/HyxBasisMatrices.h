#pragma once
#include "HyxMathMxNMatrix.h"
#include "HyxMathNxNBandSymMatrix.h"

class HyxKnotVector;
class HyxTolerance;

// Matrices for fitting and smoothing, made from the B-splines of one knot vector or from the products of those of two.
//
// A B-spline has the index of its control point, from 0. On a surface that is iV * nU + iU, so U runs fastest, unlike
// in a bipar. The matrices `values`, `first`, `second` and `third` are for the B-splines and their three derivatives;
// on a surface a derivative is taken that many times in u and as many times in v. The caller makes these matrices, and
// passes null for those that are not wanted. A null knot vector is fatal, and so is a matrix that is too small.

// Evaluates all B-splines at global parameters, which may come in any order. A matrix gets a row for each parameter and
// a column for each B-spline. The number of parameters is the number of rows of the first matrix that is given. Within
// AbsoluteEpsilon of a knot, the arc that ends there is used. A parameter farther than that outside the knots gets a
// row of zeros, even if they are periodic.
void BasisValuesForAllArcs(const HyxKnotVector*, const double* parameters, HyxMathMxNFullMatrix* values,
                           HyxMathMxNFullMatrix* first, HyxMathMxNFullMatrix* second, HyxMathMxNFullMatrix* third,
                           const HyxTolerance&);

// Evaluates all B-splines of a surface, with a row for each pair of parameters in U and V. Each direction is treated
// like a curve. Here `values` must not be null.
void BasisValuesForAllArcs(const HyxKnotVector* knotsU, const HyxKnotVector* knotsV, int pointCount,
                           const double* parametersU, const double* parametersV, HyxMathMxNFullMatrix* values,
                           HyxMathMxNFullMatrix* first, HyxMathMxNFullMatrix* second, HyxMathMxNFullMatrix* third,
                           const HyxTolerance&);

// L2NormForCrv and L2NormForSur fill Gram matrices: entry (i, j) is the integral of the product of B-splines i and j
// over all arcs, exact but for rounding. A band matrix needs a width of at least degree + 1. A periodic vector joins
// its last B-splines to its first ones, and needs the full width.
void L2NormForCrv(const HyxKnotVector*, HyxMathNxNBandSymMatrix* values, HyxMathNxNBandSymMatrix* first,
                  HyxMathNxNBandSymMatrix* second, HyxMathNxNBandSymMatrix* third);
void L2NormForCrv(const HyxKnotVector*, HyxMathNxNFullSymMatrix* values, HyxMathNxNFullSymMatrix* first,
                  HyxMathNxNFullSymMatrix* second, HyxMathNxNFullSymMatrix* third);
void L2NormForSur(const HyxKnotVector* knotsU, const HyxKnotVector* knotsV, HyxMathNxNFullSymMatrix* values,
                  HyxMathNxNFullSymMatrix* first, HyxMathNxNFullSymMatrix* second, HyxMathNxNFullSymMatrix* third);

// A new matrix R, which the caller deletes, that turns free points into the control points of a smooth curve. Whatever
// the free points are, the curve of R * free points has continuous derivatives up to the order at the `count` listed
// knots: after each of these knots, `order` control points follow from the earlier ones. Knots count from 0.
//
// The answer is null unless the order is from 0 to degree - 1, and the listed knots are inner ones, increasing, and of
// a multiplicity equal to the degree. It is null too if dependent points would lie beyond the end of a period.
HyxMathMxNFullMatrix* ReductionMatrixForCrv(const HyxKnotVector*, int order, int count, const int* knotNumbers);

// A new reduction matrix for a surface, which the caller deletes: the Kronecker product of the matrices of V and U.
// Coefficients of V within AbsoluteEpsilon of 0 or 1 count as exactly that. A null matrix is fatal.
HyxMathMxNFullMatrix* ReductionMatrixForSur(const HyxMathMxNFullMatrix* reductionU,
                                            const HyxMathMxNFullMatrix* reductionV, const HyxTolerance&);

// A new reduction matrix for a surface, which the caller deletes, from the matrices that ReductionMatrixForCrv makes
// for the two directions. It is fatal if either of those is null. Null knot numbers mean that no knot is listed,
// whatever the count.
HyxMathMxNFullMatrix* ReductionMatrixForSur(const HyxKnotVector* knotsU, const HyxKnotVector* knotsV, int order,
                                            int countU, const int* knotNumbersU, int countV, const int* knotNumbersV,
                                            const HyxTolerance&);
