#pragma once
#include "HyxMathPoint.h"

class HyxTolerance;

// Control points and tangents for joining Bezier arcs smoothly.

// For a control polygon that ends with p0, p1, p2 and a following one that starts with p2, p3, this gives the point
// after p3 that makes the second derivative continuous at the joint. If p1 and p2 are within AbsoluteEpsilon of each
// other, it gives the mirror image of p0 in p2.
void C2BezPt(const HyxMathPoint& p0, const HyxMathPoint& p1, const HyxMathPoint& p2, const HyxMathPoint& p3,
             HyxMathPoint& next, const HyxTolerance&);

// The length of the end derivatives with which a cubic on [0, 1] between two points comes near to a circular arc. Each
// argument is an array of two points: an end of the cubic, and the tip of its tangent there. A tangent that is more
// than a right angle away from the chord counts as square to it.
double CalculNormTg(const HyxMathPoint* first, const HyxMathPoint* second);
