#pragma once
#include "HyxSurface.h"

class HyxMathSetOfPointsND;

// The straight lines between two quintic splines c1 and c2: (1 - v) c1(u) + v c2(u), with v from 0 to 1. The splines
// are no objects of their own. They are given by their points and their first and second derivatives at the same values
// of u, which become the knots in u. In v there is one patch.
class HyxGenericRuledSurface : public HyxSurface {
  HyxDeclareInterface(HyxGenericRuledSurface, HyxSurface)

  // Adds patches before the first knot or after the last one, and moves the limit on that side to the new end. The
  // patches that the surface has keep their shapes and their numbers.
  //
  // `params` holds the new knots, in dimension 1 and increasing. They must start on the last knot or end on the first;
  // otherwise HyxTalvexInputError::BadOrder is raised. For each of them, `values`, `first` and `second` hold the points
  // and the derivatives of both splines; at the joint the surface keeps its own. The offsets say, from 0, at which
  // coordinate of those sets the x, y and z of c1 and of c2 begin: 0 and 3 in sets of dimension 6. The sets are copied.
  virtual void Extend(const HyxMathSetOfPointsND* params, const HyxMathSetOfPointsND* values,
                      const HyxMathSetOfPointsND* first, const HyxMathSetOfPointsND* second, int startOffset,
                      int endOffset) = 0;
};
