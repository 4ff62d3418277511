#pragma once
#include "HyxMathPoint.h"

class HyxCurve;
class HyxPCurve;
class HyxSurParam;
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
  // Evaluates up to an order of 2 at most. At a pole, the normal is that to which the normals nearby lead.
  Jet Eval(double param, int order) const;

  // How far the global parameter of a curve goes from there while the curve advances by the resolution. Many curves run
  // from 0 to 1 over hundreds of millimetres.
  static double GetParamOfResolution(const HyxCurve&, double param);
  double GetParamOfResolution(double param) const;

private:
  bool IsCollapsed(const HyxMathVector (&surface)[10]) const;   // given the derivatives there
  bool IsInSmallPatch(const HyxSurParam&) const;
  HyxMathVector2D GetWayAside(const HyxSurParam&) const;   // to where the normal has clear derivatives

  const HyxPCurve& _curve;
  const HyxSurface& _surface;
  HyxMathPoint2D _middle;        // of the limits of the surface
  HyxMathVector2D _leastSpeed;   // with which the surface would be as long as the resolution, in u and in v
};
