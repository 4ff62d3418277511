#pragma once
#include "Forms.h"
#include "HyxMathNurbsBipar.h"

// Bipars to try operations on, and their points by the textbook.

// Clients may pass the directions as plain numbers, so the tests do too.
constexpr int AlongU = 1, AlongV = 2;

HyxKnotVector BezierKnots(int count, double first = 0, double last = 1);   // one arc with that many control points

// Without weights the bipar is not rational. The level is that of its configuration; with 0 it has none.
HyxMathNurbsBipar BiparOf(const HyxKnotVector& u, const HyxKnotVector& v, const std::vector<HyxMathPoint>&,
                          const std::vector<double>& weights = {}, int level = 0,
                          const HyxTolerance& = HyxGetDefaultTolerance());
HyxMathNurbsBipar RandomBipar(const HyxKnotVector& u, const HyxKnotVector& v, bool isRational, int level = 0);

// Calls the action with bipars of unequal degrees: rational and not, periodic in neither, either or both directions,
// and under the oldest and the newest rules. A failure names its case.
void ForEachRandomBipar(const std::function<void(HyxMathNurbsBipar&)>&);

const HyxKnotVector& KnotsAlong(const HyxMathNurbsBipar&, int direction);
std::pair<double, double> LimitsAlong(const HyxMathNurbsBipar&, int direction);
HyxMathPoint PointAt(const HyxMathNurbsBipar&, double u, double v);

// The largest distance from the other surface at equal parameters, over all patches of the bipar.
double DistanceBetween(const HyxMathNurbsBipar&, const std::function<HyxMathPoint(double u, double v)>&);
double DistanceBetween(const HyxMathNurbsBipar&, const HyxMathNurbsBipar&);
// Whether knots, points, weights, limits and offsets are the same to the last bit.
bool IsIdentical(const HyxMathNurbsBipar&, const HyxMathNurbsBipar&);
