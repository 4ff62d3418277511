#pragma once
#include "HyxProfileSurface.h"

struct HyxMathAxis;

// A profile that is turned about the third direction of an axis system. Its point at (u, v) is profile(u), turned by v
// radians in the sense from the first direction towards the second. So the angle is v here, whereas on a sphere or a
// cylinder it is u that goes round the axis. A copy that was scaled by a factor takes the angle times that factor as v.
// The profile need not lie in a plane with the axis.
//
// The normal points to the axis where the profile runs along the third direction, and away from it where the profile
// runs back. So the profile of a bottle runs from the neck down to the bottom, if its normal is to point out of the
// bottle. In an axis system of the left hand it is the other way round.
//
// The maximal limits in v are one full turn from the start angle of the creation. Those in u end where the profile,
// beyond the part that was given, first meets the axis.
class HyxRevolutionSurface : public HyxProfileSurface {
  HyxDeclareInterface(HyxRevolutionSurface, HyxProfileSurface)

  virtual void GetAxis(HyxMathAxis&) const = 0;

  // The two angles are the limits in v, in radians. Where the start would exceed 2 pi, both are answered one turn
  // lower.
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
};
