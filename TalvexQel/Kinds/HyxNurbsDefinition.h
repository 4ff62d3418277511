// What NURBS, Bezier and spline kinds do alike with their definitions: check and copy what they are given, and dump it.
#pragma once
#include "HyxConcreteQel.h"
#include "HyxControlNet.h"

// Its copy for a geometry. An invalid vector raises, but knots may be as close and as many as a stream allows. The copy
// has a tolerance of the geometry's scale that never ends, so copies of it may outlive any factory.
HyxKnotVector HyxCheckedKnots(const HyxGeometryQel&, const HyxKnotVector&);
// of two parameters or more
HyxKnotVector HyxClampedKnots(const HyxGeometryQel&, std::span<const double> params, int degree, int innerMultiplicity);

void HyxCheckControlPointCount(const char* what, int count, const HyxKnotVector&);   // InvalidInputValueBeetweenI

// The points lie inside the model. The weights, one for each point, are above 0; they are read only when it is
// rational.
HyxControlNet HyxCheckedNet(const HyxGeometryQel&, std::vector<HyxMathPoint>, bool isRational, const double* weights);

// from 0, of a rank from 1. Out of range: InvalidInputValueBeetweenI
int HyxControlPointIndex(int rank, const HyxKnotVector&);

void HyxDumpKnots(HyxQelOutput&, const char* name, const HyxKnotVector&);
void HyxDumpNet(HyxQelOutput&, const HyxControlNet&);
