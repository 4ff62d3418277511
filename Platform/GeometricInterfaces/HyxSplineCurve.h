#pragma once
#include "HyxCurve.h"

// A spline through given points in space, with an arc from each point to the next. It is cubic through points with
// tangents, or quintic through points with two derivatives. Its definition cannot be changed.
//
// Its knots are the global parameters of the points. The knot vector is never periodic, and a cubic is only sure to be
// C1 at its knots, though they are simple.
class HyxSplineCurve : public HyxCurve {
  HyxDeclareInterface(HyxSplineCurve, HyxCurve)

  // The point and the first derivative at the start of an arc. Arcs are numbered from 1, and the number behind the last
  // one stands for the end of the curve. Any other raises HyxTalvexInputError::InvalidInputValueBeetweenI.
  virtual void GetPointAndTangent(int arc, HyxMathPoint& point, HyxMathVector& tangent) const = 0;
};
