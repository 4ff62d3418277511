#pragma once
#include "HyxMathPoint.h"

class HyxPCurve;
class HyxSurface;

// One side of an edge: a p-curve, and the unit normals of its surface along that curve.
class HyxBissectorSide {
public:
  // Refers to the curve and its surface.
  explicit HyxBissectorSide(const HyxPCurve&);

  // The point and the normal at a global parameter of the curve, each with its derivatives by that parameter.
  struct Jet {
    HyxMathVector point[3], normal[3];
  };
  // Evaluates up to an order of 2 at most. At a pole of the surface the normal is that of a place nearby, in the
  // direction of the middle of the surface. When there is none either, it is a null vector.
  Jet Eval(double param, int order) const;

private:
  const HyxPCurve& _curve;
  const HyxSurface& _surface;
  HyxMathPoint2D _middle;   // of the limits of the surface
};
