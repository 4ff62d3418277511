#pragma once
#include "HyxProfileSurface.h"

// The extrusion of a profile along a direction D: profile(u) + v D. So v is a length. The maximal limits in v reach
// across the whole model. The normal lies along profile'(u) x D, so it points outwards if the profile runs
// counterclockwise about D.
class HyxTabulatedCylinder : public HyxProfileSurface {
  HyxDeclareInterface(HyxTabulatedCylinder, HyxProfileSurface)

  virtual void GetDirection(HyxMathDirection&) const = 0;

  // The start and the end are the limits in v: signed lengths along the direction, from the profile.
  virtual double GetStart() const = 0;
  virtual double GetEnd() const = 0;
};
