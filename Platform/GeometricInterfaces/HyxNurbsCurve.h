#pragma once
#include "HyxCurve.h"
#include "HyxParameterizationOption.h"

// A NURBS curve in space, which may be rational and may be periodic. Its global parameter is that of its knot vector:
// it has an arc between each two distinct knots, and its maximal limits go from the first knot to the last.
//
// Control points and weights are numbered from 1, whatever the index offset of the knot vector. A rank out of range
// raises HyxTalvexInputError::InvalidInputValueBeetweenI.
class HyxNurbsCurve : public HyxCurve {
  HyxDeclareInterface(HyxNurbsCurve, HyxCurve)

  virtual int IsRational() const = 0;
  virtual int GetNumberOfControlPoints() const = 0;
  // Control points are plain points: they are not multiplied by their weights.
  virtual void GetOneControlPoint(int rank, HyxMathPoint&) const = 0;
  // Keeps the weight and the limits. A point outside the model raises
  // HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox.
  virtual void SetOneControlPoint(int rank, const HyxMathPoint&) = 0;
  // Every weight of a curve that is not rational is 1.
  virtual double GetOneWeight(int rank) const = 0;

  // Replaces the whole definition, and sets the limits to the new maximal ones. All that is given is copied, the index
  // offset of the knot vector too. `weights` has one value for each control point, and may be null unless the curve is
  // rational. The option makes no difference. Besides the errors of an invalid knot vector, it raises a
  // HyxTalvexInputError:
  // - InvalidInputValueBeetweenI when the number of points is not the one that the knot vector asks for;
  // - InvalidInputObjectNotInInfiniteBox for a point outside the model;
  // - InvalidPointer for missing weights, and InvalidInputValueLargerThanR for a weight that is not above 0;
  // - InvalidInputValueBeetweenR when a point stands on this curve, or on geometry that is defined on it, where the new
  //   definition doesn't reach. Then nothing has changed.
  virtual void SetDefinition(const HyxKnotVector&, const int& isRational, const HyxMathSetOfPoints& controlPoints,
                             const double* weights, HyxParameterizationOption = HyxParameterizationNew) = 0;
};
