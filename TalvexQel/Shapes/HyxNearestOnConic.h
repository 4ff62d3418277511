#pragma once
#include "HyxArcs.h"
#include "HyxMathPoint.h"

// The angle within the range, of one turn at most, at which the ellipse (major cos a, minor sin a) is nearest to the
// point: the nearest of all. Either half axis may be the longer one.
double HyxNearestOnEllipse(const HyxMathPoint2D&, double major, double minor, const HyxRange& angles);

// The same for the branch (major cosh a, minor sinh a) of a hyperbola.
double HyxNearestOnHyperbola(const HyxMathPoint2D&, double major, double minor, const HyxRange& angles);
