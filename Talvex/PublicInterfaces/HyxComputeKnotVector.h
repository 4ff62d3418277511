#pragma once

class HyxKnotVector;
class HyxTolerance;

// The knot vector, not periodic, on which piecewise polynomials are a spline: each inner knot gets the multiplicity
// that fits the continuity found there, up to C2. The values themselves are taken to join. Derivatives join within a
// few AbsoluteEpsilon: degree + 1 of them on a curve, the square of the other direction's degree + 1 on a surface.
//
// There is one knot more than arcs. The coefficients stand as FromPolynomialBasisToNurbsBasis takes them with 3
// coordinates, not shifted. The caller deletes the answer. A null pointer is fatal, and what the constructor of
// HyxKnotVector refuses is raised.
HyxKnotVector* ComputeKnotVector(int degree, int arcCount, const double* knots, const double* coefficients,
                                 const HyxTolerance&);
HyxKnotVector* ComputeKnotVectorU(int degreeU, int degreeV, int arcCountU, int arcCountV, const double* knotsU,
                                  const double* coefficients, const HyxTolerance&);
HyxKnotVector* ComputeKnotVectorV(int degreeU, int degreeV, int arcCountU, int arcCountV, const double* knotsV,
                                  const double* coefficients, const HyxTolerance&);
