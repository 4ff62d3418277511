#pragma once
#include "HyxGeometry.h"

class HyxMathFunctionX;

// A function of one variable on a range, such as the radius along a fillet. The factory creates constant, linear,
// S-type, spline and composite laws. A law is kept in a factory like other geometry, but it has no place in space: its
// bounding box is empty. It cannot be changed.
class HyxLaw : public HyxGeometry {
  HyxDeclareInterface(HyxLaw, HyxGeometry)

  // The order up to which the derivatives are continuous. It is 100 for a constant, a linear and an S-type law, and 2
  // for a spline. A composite law answers the worst of its joints: 2 at most, 0 at a corner, and -1 where the value
  // jumps.
  virtual short GetContinuity() const = 0;
  // The function that computes the values. It stays the law's, and is valid as long as the law lives.
  virtual const HyxMathFunctionX* GetFunction() const = 0;
  // The range of the variable, not of the values.
  virtual void GetRange(double& low, double& high) const = 0;
};
