#pragma once
#include "HyxMathNurbsMultiForm.h"
#include <functional>
#include <random>
#include <string>

// Forms to try operations on, and their points by the textbook, computed with nothing of the library's.

HyxKnotVector KnotsOf(int degree, const std::vector<double>& knots, const std::vector<int>& multiplicities,
                      bool isPeriodic = false);

// No weights: not rational. The level is that of its configuration; 0: it has none.
HyxMathNurbsMultiForm FormOf(const HyxKnotVector&, const std::vector<HyxMathPoint>&,
                             const std::vector<double>& weights = {}, int level = 0);

// Uneven arcs that don't start at 0; the inner knots take every multiplicity from 1 to the degree.
HyxKnotVector RandomKnots(std::mt19937&, int degree, bool isPeriodic);
// Coordinates within -1 and 1, weights within 0.5 and 2.
HyxMathNurbsMultiForm RandomForm(std::mt19937&, const HyxKnotVector&, bool isRational, int formCount = 1,
                                 int level = 0);

// Degree 1 to 9, rational and not, clamped and periodic, under the oldest and the newest rules; two forms each. A
// failure names its case.
void ForEachRandomForm(const std::function<void(HyxMathNurbsMultiForm&, std::mt19937&)>&);

// The B-splines of all control points at t; at a knot, those of the arc that starts there.
std::vector<long double> BasisAt(const HyxKnotVector&, double t);
HyxMathPoint PointAt(const HyxMathNurbsMultiForm&, double t, int form = 1);

// The largest distance between points of equal parameter, over all forms and the range of the first one.
double DistanceBetween(const HyxMathNurbsMultiForm&, const HyxMathNurbsMultiForm&);
// to the last bit: knots, points, weights, limits, offsets
bool IsIdentical(const HyxMathNurbsMultiForm&, const HyxMathNurbsMultiForm&);
int MultiplicityAt(const HyxMathNurbsMultiForm&, double knot);   // 0 when no knot has exactly this value
