#pragma once
#include "HyxPCurve.h"

// A spline through given points in the (u, v) plane of a surface, with an arc from each point to the next. It is cubic
// through points with tangents, or quintic through points with two derivatives. Its knots are the global parameters of
// the points. The knot vector is never periodic, and a cubic is only sure to be C1 at its knots, though they are
// simple.
class HyxPSpline : public HyxPCurve {
  HyxDeclareInterface(HyxPSpline, HyxPCurve)

  // The point and the first derivative of (u, v) at the start of an arc. Arcs are numbered from 1, and the number
  // behind the last one stands for the end of the curve. Any other raises
  // HyxTalvexInputError::InvalidInputValueBeetweenI.
  virtual void GetPointAndTangent(int arc, HyxSurParam& point, HyxMathVector2D& tangent) const = 0;
};
