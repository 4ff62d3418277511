#pragma once
#include "HyxMathPoint.h"

class HyxKnotVector;

// Gives in `knotWeight` a measure of how much curves on one knot vector would change if a knot lost one copy. It serves
// to rank knots for removal, and is 0 if the copy can go without a change. Of several forms the largest measure counts.
// Each form whose weights differ so much that one might fall to 0 without the copy writes a line on the standard trace,
// as a circle of three quadratic arcs may.
//
// `knot` counts from 0. A knot that doesn't exist, and either end of a vector that is not periodic, raises a
// HyxTalvexInputError. Only the first `dimension` coordinates count, and there are at most 3. With the layout 0 the
// forms take turns, point by point; with any other the points of each form stand together. The weights stand like the
// points, or are null for curves that are not rational. `work` needs room for 5 * degree + 2 numbers. Null for the
// vector, the points or `work` is fatal.
void AssignKnotWeight(const HyxKnotVector*, const HyxMathPoint* points, int formCount, int dimension, int knot,
                      int layout, const double* weights, double* work, double& knotWeight);

// Computes the ratios with which an insertion makes z a knot of this multiplicity. The value z lies at the given knot,
// counted from 0, or in the arc before it. `window` gets the 2 * degree repeated knots around z, without the copy that
// is inserted. `alphas` gets degree - multiplicity + 1 ratios, `complements` gets 1 minus each of them, and `product`
// the product of the complements. A degree other than the vector's is fatal.
void KnotInsertionAlphas(const HyxKnotVector*, int degree, double z, int knot, int multiplicity, double* alphas,
                         double* complements, double* window, double& product);
