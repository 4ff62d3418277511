#pragma once
#include "HyxParameterizationOption.h"
#include "HyxSurface.h"

// A B-spline surface, rational or not: a grid of control points with a knot vector in u and one in v. The knot vectors
// give the degrees, the numbers of control points, and whether a direction is periodic. The maximal limits reach from
// the first knots to the last, and a new surface has those limits.
class HyxNurbsSurface : public HyxSurface {
  HyxDeclareInterface(HyxNurbsSurface, HyxSurface)

  virtual int IsRational() const = 0;

  // The ranks of control points count from 1, although a HyxMathGridOfPoints counts from 0. A rank that doesn't exist
  // raises HyxTalvexInputError::InvalidInputValueBeetweenI. All weights of a surface that is not rational are 1.
  virtual void GetOneControlPoint(int rankU, int rankV, HyxMathPoint&) const = 0;
  virtual double GetOneWeight(int rankU, int rankV) const = 0;

  // Replaces the definition with a copy of this one, and sets the limits to the new maximal ones. A row of the grid
  // holds the control points of one rank in u. The weights are given row after row, and are read only if `isRational`
  // is not 0. The option has no effect.
  //
  // It refuses an invalid knot vector, and these values, with these keys of HyxTalvexInputError:
  // - a grid of another size than the knot vectors ask for: InvalidInputValueBeetweenI;
  // - a control point outside the model: InvalidInputObjectNotInInfiniteBox;
  // - null weights for a rational surface: InvalidPointer;
  // - a weight that is not above 0: InvalidInputValueLargerThanR;
  // - a definition that doesn't reach a point which stands on this surface, or on geometry that is defined on it:
  //   InvalidInputValueBeetweenR.
  virtual void SetDefinition(const HyxKnotVector& u, const HyxKnotVector& v, const int& isRational,
                             const HyxMathGridOfPoints& controlPoints, const double* weights,
                             HyxParameterizationOption) = 0;

  // Replaces the definition with a longer one, which the caller has computed, and keeps the limits at their global
  // parameters. Knots that don't cover the limits raise HyxTalvexInputError::InvalidInputValueBeetweenR. The arguments
  // are read and checked as by SetDefinition; whether the shape within the limits stays the same is not checked.
  virtual void Extrapol(const HyxKnotVector& u, const HyxKnotVector& v, int isRational,
                        const HyxMathGridOfPoints& controlPoints, const double* weights) = 0;
};
