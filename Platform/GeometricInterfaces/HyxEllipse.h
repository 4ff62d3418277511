#pragma once
#include "HyxConic.h"

// An ellipse, or an arc of one. In its plane (O; U, V), the point at the angle a is
//
//   O + major * cos(a) * U + minor * sin(a) * V
//
// The parameter is major * a, and the minor radius is never the larger one. The maximal limits are one full turn from
// the start angle that the ellipse was created with.
class HyxEllipse : public HyxConic {
  HyxDeclareInterface(HyxEllipse, HyxConic)

  virtual double GetMajorRadius() const = 0;
  virtual double GetMinorRadius() const = 0;
  // The angles of the current limits. Where the start would lie beyond 2 pi both are given a turn earlier, so a
  // creation always takes them.
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
};
