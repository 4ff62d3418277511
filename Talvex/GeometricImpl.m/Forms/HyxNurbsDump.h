#pragma once
#include "HyxKnotVector.h"
#include "HyxQelOutput.h"

// The lines that the dumps of multi-forms and bipars have in common.

void HyxDumpNurbsBanner(HyxQelOutput&, const char* className, const void* object, bool isRational);
// Writes the heading of the control points. Sets the precision to 8, and answers the scale that divides lengths and
// knots:
// 1 without a tolerance.
double HyxDumpNurbsPointsHeading(HyxQelOutput&, const HyxTolerance*);
// The direction is "U", "V" or "". A null vector is written as one without knots.
void HyxDumpNurbsKnots(HyxQelOutput&, const char* direction, const HyxKnotVector*, double scale);
