#pragma once
#include "HyxPCurve.h"

// An ellipse, or an arc of one, in the (u, v) plane of a surface. With X along its major axis and Y a quarter turn on,
// from u towards v, its point at the angle a is
//
//   (u, v) = centre + major * cos(a) * X + minor * sin(a) * Y
//
// The parameter is major * a. The maximal limits are one full turn from the start angle that it was created with.
// Angles are in radians, and the radii are measured in (u, v).
//
// When a mirror moves the ellipse, it may run the other way afterwards, with -Y in place of Y.
class HyxPEllipse : public HyxPCurve {
  HyxDeclareInterface(HyxPEllipse, HyxPCurve)

  virtual double GetMajorRadius() const = 0;
  virtual double GetMinorRadius() const = 0;
  // The angle from the direction of u to the major axis.
  virtual double GetAxisAngle() const = 0;
  // The angles of the current limits, which count from the major axis. Where the start would lie beyond 2 pi both are
  // given a turn earlier, so a creation always takes them.
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
  virtual void GetCenter(HyxSurParam&) const = 0;
};
