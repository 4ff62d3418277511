#pragma once
#include "HyxCurve.h"

// A helix on a cylinder or a cone, or a flat spiral. At the angle a, after n = a / (2 pi) turns, its point is
//
//   O + (radius + growth * n) * (cos(a) * X + sin(a) * Y) + pitch * n * Z
//
// Z is the direction of the axis, and O the foot on the axis of the start point that it was created with. X points from
// O to that point, which lies `radius` away, and Y lies a quarter turn on in the sense in which the helix turns.
//
// The parameter is radius * a, on one arc that may span many turns. The maximal limits end where the helix comes within
// the resolution of its axis, or has risen or widened by GetInfinite() of its factory. Its definition cannot be
// changed.
class HyxHelix : public HyxCurve {
  HyxDeclareInterface(HyxHelix, HyxCurve)

  // One of the three laws, numbered from 1, that may shape a helix. The helices of this library have none: the answer
  // is always null.
  virtual const HyxLaw* GetLaw(int rank) const = 0;
};
