#pragma once
#include "HyxMathMxNMatrix.h"
#include "HyxMathNxNBandSymMatrix.h"

class HyxKnotVector;
class HyxTolerance;

// The linear algebra of the B-splines of one knot vector, or of the products of those of two, for fitting and
// smoothing.
//
// B-splines have the numbers of their control points, from 0. On a surface that is iV * nU + iU: U runs fastest, unlike
// in a bipar. Of four matrices, number k is for the derivative of order k, on a surface k times in u and k times in v;
// the caller makes them, and leaves out any with null. A missing knot vector and a matrix that is too small are fatal.

// A row for each parameter, in any order, and a column for each B-spline; the first matrix given tells the number of
// rows. Within AbsoluteEpsilon of a knot, the arc that ends there counts. A parameter further outside the knots gets a
// row of zeros.
void BasisValuesForAllArcs(const HyxKnotVector*, const double* parameters, HyxMathMxNFullMatrix* values,
                           HyxMathMxNFullMatrix* first, HyxMathMxNFullMatrix* second, HyxMathMxNFullMatrix* third,
                           const HyxTolerance&);
void BasisValuesForAllArcs(const HyxKnotVector* knotsU, const HyxKnotVector* knotsV, int pointCount,
                           const double* parametersU, const double* parametersV, HyxMathMxNFullMatrix* values,
                           HyxMathMxNFullMatrix* first, HyxMathMxNFullMatrix* second, HyxMathMxNFullMatrix* third,
                           const HyxTolerance&);   // the values are required

// Gram matrices: the integrals of the products of two B-splines over all arcs, exact but for rounding. A band has the
// width degree + 1 at least; a periodic vector joins the last B-splines to the first, and needs the full width.
void L2NormForCrv(const HyxKnotVector*, HyxMathNxNBandSymMatrix* values, HyxMathNxNBandSymMatrix* first,
                  HyxMathNxNBandSymMatrix* second, HyxMathNxNBandSymMatrix* third);
void L2NormForCrv(const HyxKnotVector*, HyxMathNxNFullSymMatrix* values, HyxMathNxNFullSymMatrix* first,
                  HyxMathNxNFullSymMatrix* second, HyxMathNxNFullSymMatrix* third);
void L2NormForSur(const HyxKnotVector* knotsU, const HyxKnotVector* knotsV, HyxMathNxNFullSymMatrix* values,
                  HyxMathNxNFullSymMatrix* first, HyxMathNxNFullSymMatrix* second, HyxMathNxNFullSymMatrix* third);

// The caller's matrix R for which control points = R * free points have continuous derivatives up to the order at the
// listed knots: after each of them, `order` points follow from those before. Knots count from 0. Null unless the order
// is from 0 to degree - 1 and the knots are inner ones, increasing, and of multiplicity degree; null too if such points
// would lie beyond the end of a period.
HyxMathMxNFullMatrix* ReductionMatrixForCrv(const HyxKnotVector*, int order, int count, const int* knotNumbers);

// The caller's Kronecker product of the matrices of V and U. Coefficients of V within AbsoluteEpsilon of 0 or 1 count
// as that. A missing matrix is fatal, and so is a direction for which ReductionMatrixForCrv has none. No knot numbers:
// the count is 0.
HyxMathMxNFullMatrix* ReductionMatrixForSur(const HyxMathMxNFullMatrix* reductionU,
                                            const HyxMathMxNFullMatrix* reductionV, const HyxTolerance&);
HyxMathMxNFullMatrix* ReductionMatrixForSur(const HyxKnotVector* knotsU, const HyxKnotVector* knotsV, int order,
                                            int countU, const int* knotNumbersU, int countV, const int* knotNumbersV,
                                            const HyxTolerance&);
