#pragma once
#include "HyxPCurve.h"

// One branch of a hyperbola in the (u, v) plane of a surface. With X along its axis and Y a quarter turn on, from u
// towards v, its points are
//
//   (u, v) = centre + major * cosh(a) * X + minor * sinh(a) * Y
//
// The parameter is major * a. The maximal limits reach as far as the surface goes, and always hold the limits.
class HyxPHyperbola : public HyxPCurve {
  HyxDeclareInterface(HyxPHyperbola, HyxPCurve)
};
