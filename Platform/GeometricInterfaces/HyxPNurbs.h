#pragma once
#include "HyxPCurve.h"
#include "HyxParameterizationOption.h"

// A NURBS curve in the (u, v) plane of a surface, which may be rational and may be periodic. Its global parameter is
// that of its knot vector, and its maximal limits go from the first knot to the last. Its control points are pairs of
// global parameters of the surface, and may lie beyond the limits of that.
//
// Control points and weights are numbered from 1, whatever the index offset of the knot vector. A rank out of range
// raises HyxTalvexInputError::InvalidInputValueBeetweenI.
class HyxPNurbs : public HyxPCurve {
  HyxDeclareInterface(HyxPNurbs, HyxPCurve)

  virtual int IsRational() const = 0;
  virtual int GetNumberOfControlPoints() const = 0;
  virtual void GetOneControlPoint(int rank, HyxSurParam&) const = 0;
  // Keeps the weight and the limits. A place of the surface outside the model raises
  // HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox.
  virtual void SetOneControlPoint(int rank, const HyxSurParam&) = 0;
  // Every weight of a curve that is not rational is 1.
  virtual double GetOneWeight(int rank) const = 0;

  // Replaces the whole definition and the surface, and sets the limits to the new maximal ones. `uvPairs` holds u and
  // then v for each control point that the knot vector asks for. `weights` has one value for each, and may be null
  // unless the curve is rational. The knot vector and both arrays are copied. The option makes no difference. Besides
  // the errors of an invalid knot vector, it raises a HyxTalvexInputError:
  // - InvalidPointer when the surface or an array that it needs is null;
  // - ObjectCannotBeReferredTo for a surface of another factory, or one that is defined on this curve;
  // - InvalidInputObjectNotInInfiniteBox for a place of the surface outside the model;
  // - InvalidInputValueLargerThanR for a weight that is not above 0;
  // - InvalidInputValueBeetweenR when a point stands on this curve, or on geometry that is defined on it, where the new
  //   definition doesn't reach. Then nothing has changed.
  virtual void SetDefinition(const HyxKnotVector&, const int& isRational, const double* uvPairs, const double* weights,
                             HyxSurface* support, HyxParameterizationOption = HyxParameterizationNew) = 0;
};
