#pragma once

class HyxKnotVector;
class HyxTolerance;

// These functions find the knot vector on which piecewise polynomials are a spline: for a curve, or for one direction
// of a surface. The answer is a new vector that is not periodic, and that the caller deletes.
//
// Each inner knot gets the multiplicity that fits the continuity found there, up to the second derivative. The values
// themselves are taken to join. Derivatives join if they differ by no more than a few AbsoluteEpsilon: degree + 1 of
// them on a curve, and on a surface the square of the other direction's degree + 1.
//
// The array of knots has one entry more than there are arcs. The coefficients stand in the order that
// FromPolynomialBasisToNurbsBasis describes, with 3 coordinates and not shifted. A null array is fatal. Knots that make
// no valid vector raise the HyxTalvexInputError that HyxKnotVector names for them.
HyxKnotVector* ComputeKnotVector(int degree, int arcCount, const double* knots, const double* coefficients,
                                 const HyxTolerance&);
HyxKnotVector* ComputeKnotVectorU(int degreeU, int degreeV, int arcCountU, int arcCountV, const double* knotsU,
                                  const double* coefficients, const HyxTolerance&);
HyxKnotVector* ComputeKnotVectorV(int degreeU, int degreeV, int arcCountU, int arcCountV, const double* knotsV,
                                  const double* coefficients, const HyxTolerance&);
