#pragma once
#include "HyxMathPoint.h"

class HyxKnotVector;

// How much curves on one knot vector would change if a knot lost one copy, to rank knots for removal: 0 when it can go
// without a change, and of several forms the largest. `knot` counts from 0; the two ends of a vector that is not
// periodic are input errors, as is a knot that it doesn't have.
//
// The first `dimension` coordinates count, at most 3. With layout 0 the forms take turns, point by point; otherwise
// each one's points stand together. The weights stand as the points do; null: not rational. `work` has room for 5 *
// degree + 2 numbers. A null vector, points or work is fatal.
void AssignKnotWeight(const HyxKnotVector*, const HyxMathPoint* points, int formCount, int dimension, int knot,
                      int layout, const double* weights, double* work, double& knotWeight);

// The ratios with which z becomes a knot of this multiplicity m, standing at the given knot or just before it. `window`
// gets the 2 * degree knots around z, without the copy that is inserted; `alphas` and `complements` get degree - m + 1
// ratios, and 1 minus each; `product` is that of the latter.
void KnotInsertionAlphas(const HyxKnotVector*, int degree, double z, int knot, int multiplicity, double* alphas,
                         double* complements, double* window, double& product);
