#pragma once
#include "HyxMathNurbsMultiForm.h"
#include <functional>
#include <random>
#include <string>

// Forms to try operations on, and their points by the textbook, computed with nothing of the library's.

HyxKnotVector KnotsOf(int degree, const std::vector<double>& knots, const std::vector<int>& multiplicities,
                      bool isPeriodic = false);

// Without weights the forms are not rational. The level is that of the configuration; with 0 there is none.
HyxMathNurbsMultiForm FormOf(const HyxKnotVector&, const std::vector<HyxMathPoint>&,
                             const std::vector<double>& weights = {}, int level = 0);

// The arcs are uneven and don't start at 0. The inner knots take every multiplicity from 1 to the degree.
HyxKnotVector RandomKnots(std::mt19937&, int degree, bool isPeriodic);
// The coordinates lie between -1 and 1, and the weights between 0.5 and 2.
HyxMathNurbsMultiForm RandomForm(std::mt19937&, const HyxKnotVector&, bool isRational, int formCount = 1,
                                 int level = 0);

// Calls the action with multi-forms of two forms each: of degree 1 to 9, rational and not, clamped and periodic, and
// under the oldest and the newest rules. A failure names its case.
void ForEachRandomForm(const std::function<void(HyxMathNurbsMultiForm&, std::mt19937&)>&);

// The B-splines of all control points at t; at a knot, those of the arc that starts there.
std::vector<long double> BasisAt(const HyxKnotVector&, double t);
HyxMathPoint PointAt(const HyxMathNurbsMultiForm&, double t, int form = 1);

// The largest distance between points of equal parameter, over all forms and the range of the first one.
double DistanceBetween(const HyxMathNurbsMultiForm&, const HyxMathNurbsMultiForm&);
// Whether knots, points, weights, limits and offsets are the same to the last bit.
bool IsIdentical(const HyxMathNurbsMultiForm&, const HyxMathNurbsMultiForm&);
int MultiplicityAt(const HyxMathNurbsMultiForm&, double knot);   // 0 when no knot has exactly this value
