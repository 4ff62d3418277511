#pragma once
#include "HyxPCurve.h"

// A circle, or an arc of one, in the (u, v) plane of a surface. In space it need not be a circle. At the angle a, in
// radians,
//
//   (u, v) = centre + radius * (cos(a), sin(a))
//
// The parameter is radius * a. The maximal limits are one full turn from the start angle that it was created with.
//
// When a mirror moves the circle, it may run the other way afterwards, with -sin(a) in that formula.
class HyxPCircle : public HyxPCurve {
  HyxDeclareInterface(HyxPCircle, HyxPCurve)

  // The radius is measured in (u, v), not in space.
  virtual double GetRadius() const = 0;
  // The angles of the current limits. Where the start would lie beyond 2 pi both are given a turn earlier, so a
  // creation always takes them.
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
  virtual void GetCenter(HyxSurParam&) const = 0;
};
