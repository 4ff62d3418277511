// What NURBS, Bezier and spline kinds do alike with their definitions: check and copy what they are given, store it and
// dump it.
#pragma once
#include "HyxConcreteQel.h"
#include "HyxControlNet.h"
#include "HyxStoredValues.h"

// Copies a knot vector for a geometry. An invalid vector raises, but knots may be as close and as many as a stream
// allows. The copy has the tolerance of HyxKnotToleranceOf.
HyxKnotVector HyxCheckedKnots(const HyxGeometryQel&, const HyxKnotVector&);
// The tolerance object that the knot vectors of a geometry refer to. It has the scale of the geometry's factory, and
// never ends, so copies of a vector may outlive any factory.
const HyxTolerance& HyxKnotToleranceOf(const HyxGeometryQel&);
// Makes a knot vector, not periodic, whose end knots count degree + 1 times. There must be two parameters or more.
HyxKnotVector HyxClampedKnots(const HyxGeometryQel&, std::span<const double> params, int degree, int innerMultiplicity);

// Raises HyxTalvexInputError::InvalidInputValueBeetweenI unless the count is the one that the knot vector asks for.
void HyxCheckControlPointCount(const char* what, int count, const HyxKnotVector&);

// Raises unless the points lie inside the model (HyxCheckDefiningPoint) and the weights, one for each point, are above
// 0. The weights are read only for a rational net.
HyxControlNet HyxCheckedNet(const HyxGeometryQel&, std::vector<HyxMathPoint>, bool isRational, const double* weights,
                            const HyxSurface* itsSurface = nullptr);

// The index, from 0, of the control point with that rank, from 1. A rank out of range raises
// HyxTalvexInputError::InvalidInputValueBeetweenI.
int HyxControlPointIndex(int rank, const HyxKnotVector&);

// Writes a knot vector, or reads one. That gets the tolerance of HyxKnotToleranceOf.
void HyxStoreKnots(HyxStoredValues&, const HyxGeometryQel&, HyxKnotVector&);
// Writes as many control points as the knots ask for, with their weights, or reads them.
void HyxStoreNet(HyxStoredValues&, size_t count, HyxControlNet&);

void HyxDumpKnots(HyxQelOutput&, const char* name, const HyxKnotVector&);
void HyxDumpNet(HyxQelOutput&, const HyxControlNet&);
