#pragma once
#include "HyxPCurve.h"

// A parabola in the (u, v) plane of a surface. With X along its axis and Y a quarter turn on, from u towards v, its
// point at the parameter t is
//
//   (u, v) = apex + t^2 / (4 * focal) * X + t * Y
//
// The maximal limits reach as far as the surface goes, and always hold the limits.
class HyxPParabola : public HyxPCurve {
  HyxDeclareInterface(HyxPParabola, HyxPCurve)
};
