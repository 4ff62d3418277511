#pragma once
#include "HyxMathPoint.h"

class HyxTolerance;

// Control points and tangents for joining Bezier arcs smoothly.

// A polygon ends with p0, p1, p2 and the next one starts with p2, p3: the point after p3 that makes the joint C2.
// When p1 and p2 are one point, the mirror image of p0 in it.
void C2BezPt(const HyxMathPoint& p0, const HyxMathPoint& p1, const HyxMathPoint& p2, const HyxMathPoint& p3,
             HyxMathPoint& next, const HyxTolerance&);

// The length of the end derivatives with which a cubic on [0, 1] between two points comes near to a circular arc. Each
// argument is a point followed by the tip of its tangent. A tangent counts as at most a right angle away from the
// chord.
double CalculNormTg(const HyxMathPoint* first, const HyxMathPoint* second);
