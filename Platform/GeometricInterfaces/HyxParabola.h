#pragma once
#include "HyxConic.h"

// A parabola. In its plane (O; U, V) it has its apex at O and opens towards U. Its point at the parameter t is
//
//   O + t^2 / (4 * focal) * U + t * V
//
// The maximal limits, which a new parabola has as its limits, reach as far from the apex as GetInfinite() of its
// factory.
class HyxParabola : public HyxConic {
  HyxDeclareInterface(HyxParabola, HyxConic)

  // The distance from the apex to the focus.
  virtual double GetFocal() const = 0;
};
