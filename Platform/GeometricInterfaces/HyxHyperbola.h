#pragma once
#include "HyxConic.h"

// One branch of a hyperbola. In its plane (O; U, V) it lies on the side of U, and its points are
//
//   O + major * cosh(a) * U + minor * sinh(a) * V
//
// The parameter is major * a, so it is 0 at the apex. The maximal limits, which a new hyperbola has as its limits,
// reach about as far from the apex as GetInfinite() of its factory.
class HyxHyperbola : public HyxConic {
  HyxDeclareInterface(HyxHyperbola, HyxConic)

  // The major radius is the half axis along U, and the minor one that along V. Either may be the larger.
  virtual double GetMajorRadius() const = 0;
  virtual double GetMinorRadius() const = 0;
};
