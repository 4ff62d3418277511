#pragma once
#include "HyxCurve.h"

// A chain of polynomial Bezier arcs, each of its own degree. The last control point of one arc is the first of the
// next, so the curve may have a corner there. Its definition cannot be changed.
//
// The global parameter starts at 0, and grows along each arc by Scale() of the tolerance object, which is 1 in a
// standard model. Arcs and control points are numbered from 1; a number out of range raises
// HyxTalvexInputError::InvalidInputValueBeetweenI.
class HyxBezierCurve : public HyxCurve {
  HyxDeclareInterface(HyxBezierCurve, HyxCurve)

  // A point that two arcs share counts once, so the number is the sum of the degrees plus 1.
  virtual int GetNumberOfControlPoints() const = 0;
  virtual int GetDegree(int arc) const = 0;
  virtual void GetOneControlPoint(int rank, HyxMathPoint&) const = 0;
};
